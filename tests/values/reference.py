#!/usr/bin/env python3
"""Writes the tables of results that the engine's arithmetic is tested against.

Values come from Python's decimal and datetime. Only the number of decimals that a numeric result keeps follows
the engine's own rule, since that rule is the engine's choice. Run it again after changing it; the seed is fixed.
"""
import calendar
import datetime
import os
import random
from decimal import ROUND_DOWN, ROUND_FLOOR, ROUND_HALF_UP, Decimal, getcontext

getcontext().prec = 300
random.seed(38)
HERE = os.path.dirname(os.path.abspath(__file__))


def write(name, rows):
    with open(os.path.join(HERE, name), "w", encoding="ascii") as f:
        f.writelines("{" + ", ".join(row) + "},\n" for row in rows)


def text(value):
    return f'"{value + 0:f}"' if isinstance(value, Decimal) else f'"{value}"'  # + 0: no negative zero


# Numerics


def fits(mantissa):
    return -(2**127) <= mantissa < 2**127


def octets(n):
    return 0 if n == 0 else (n if n > 0 else ~n).bit_length() // 8 + 1


def parts(value):
    """mantissa and number of decimals"""
    scale = -value.as_tuple().exponent
    return int(value.scaleb(scale)), scale


def cut(value, scale, rounding):
    return value.quantize(Decimal(1).scaleb(-scale), rounding)


def total(a, b, sign):
    (ma, sa), (mb, sb) = parts(a), parts(b)
    low, slow, scale = (ma, sa, sb) if sa < sb else (mb, sb, sa)
    if not fits(low * 10 ** (scale - slow)):
        sure = len(str(2 ** (8 * octets(low) - 1))) - 1
        scale = min(max(slow - sure + 37, slow), scale - 1)
    result = cut(a, scale, ROUND_FLOOR) + sign * cut(b, scale, ROUND_FLOOR)
    if not fits(parts(result)[0]) and scale > 0:
        result = cut(result, scale - 1, ROUND_FLOOR)
    return result


def kept(magnitude, scale, least):
    """decimals of a product or quotient that has this magnitude"""
    drop = [0, 3, 6, 8, 11, 13, 15, 18, 20, 23, 25, 28, 30, 32, 35, 37, 40][octets(magnitude >> 128)]
    drop = drop or max(least, magnitude >> 127)
    return max(0, min(scale - drop, 38))


def product(a, b):
    if a * b == 0:
        return Decimal(0)
    (ma, sa), (mb, sb) = parts(a), parts(b)
    return cut(a * b, kept(abs(ma * mb), sa + sb, 0), ROUND_DOWN)


def quotient(a, b):
    if a == 0:
        return Decimal(0)
    (ma, sa), (mb, sb) = parts(a), parts(b)
    whole, rest = divmod(abs(ma) * 10**38, abs(mb))
    return cut(a / b, kept(whole, sa - sb + 38, 1), ROUND_FLOOR if rest else ROUND_DOWN)


def remainder(a, b):
    return cut(a, 0, ROUND_DOWN) % cut(b, 0, ROUND_DOWN)


def numeric():
    digits = random.choice([1, 2, 5, 9, 10, 18, 19, 20, 28, 37, 38, random.randint(1, 38)])
    mantissa = random.choice([
        random.randrange(10**digits),
        random.randrange(10**digits),
        random.randrange(10**digits),
        10 ** (digits - 1),
        10**digits - 1,
        5 * 10 ** (digits - 1),
        2 ** random.randrange(127) - random.randrange(2),
    ])
    scale = random.choice([0, 0, 2, 6, random.randint(0, 38), random.randint(0, digits)])
    return Decimal(random.choice([1, -1]) * mantissa).scaleb(-scale) + 0


def numeric_rows():
    # operation, result, whether digits were lost
    operations = [
        ("+", 450, lambda a, b: total(a, b, 1), lambda a, b, result: result != a + b),
        ("-", 350, lambda a, b: total(a, b, -1), lambda a, b, result: result != a - b),
        ("*", 650, product, lambda a, b, result: result != a * b),
        ("/", 650, quotient, lambda a, b, result: result * b != a),
        ("%", 200, remainder, lambda a, b, _: a != 0 and (a % 1 != 0 or b % 1 != 0)),
    ]
    for operation, count, function, lost in operations:
        while count:
            a, b = numeric(), numeric()
            if operation in "/%" and (b == 0 or abs(b) < 1 and operation == "%"):
                continue
            result = function(a, b)
            if fits(parts(result)[0]):
                count -= 1
                yield f"'{operation}'", text(a), text(b), text(result), str(int(lost(a, b, result)))
    for _ in range(250):
        a = numeric()
        b = random.choice([numeric(), a, a + Decimal(1).scaleb(-random.randint(0, 38))])
        if fits(parts(b)[0]) and parts(b)[1] <= 38:
            yield "'<'", text(a), text(b), f'"{(a > b) - (a < b)}"', "0"
    for _ in range(250):
        a = numeric()
        scale = parts(a)[1]
        places = random.randint(0, scale)
        result = cut(a + Decimal(5).scaleb(-places - 1), places, ROUND_FLOOR) if places < scale else a
        yield "'r'", text(a), text(places), text(result), str(int(result != a))


# Currency


def money():
    units = random.choice([random.randrange(10 ** random.randint(1, 23)), random.randrange(10**9), 10**6, 2**79 - 1])
    return Decimal(random.choice([1, -1]) * units).scaleb(-6)


def money_text(value):
    if abs(value) >= Decimal(2**79).scaleb(-6):
        return '""'
    return text(value.normalize() + 0)


def money_rows():
    for operation, function in [("+", lambda a, b: a + b), ("-", lambda a, b: a - b), ("*", lambda a, b: a * b),
                                ("/", lambda a, b: a / b)]:
        for _ in range(250):
            a, b = money(), money()
            if operation != "/" or b != 0:
                yield f"'{operation}'", money_text(a), money_text(b), money_text(cut(function(a, b), 6, ROUND_HALF_UP))
    for _ in range(250):
        real = random.choice([1, -1]) * random.choice([
            random.random() * 10 ** random.randint(-8, 18),
            random.randrange(10**9) / 10**6,
            random.randrange(2**20) / 2**7,
        ])
        yield "'r'", text(repr(real)), '""', money_text(cut(Decimal(real), 6, ROUND_HALF_UP))


# Dates. The first day of the present calendar is 15 October 1582; Python knows only that calendar, so older
# dates are computed from the Julian day number.

FIRST = datetime.date(1582, 10, 15)
DAY_ONE = datetime.date(1800, 1, 1).toordinal() - 1


def julian_from_number(number):
    c = number + DAY_ONE + 1721425 + 32082
    d = (4 * c + 3) // 1461
    e = c - 1461 * d // 4
    m = (5 * e + 2) // 153
    return d - 4800 + m // 10, m + 3 - 12 * (m // 10), e - (153 * m + 2) // 5 + 1


def date_from_number(number):
    if number + DAY_ONE >= FIRST.toordinal():
        date = datetime.date.fromordinal(number + DAY_ONE)
        return date.year, date.month, date.day
    return julian_from_number(number)


def digits(date):
    return '"%04d%02d%02d"' % date


def date_rows():
    last = datetime.date.max.toordinal() - DAY_ONE
    first = -657072
    for _ in range(800):
        number = random.choice([random.randint(first, last), random.randint(-80500, -78500), random.randint(1, 100000)])
        days = random.choice([random.randint(first - number, last - number), random.randint(-800, 800), 0, 1, -1])
        if first <= number + days <= last:
            yield "'d'", digits(date_from_number(number)), str(number), str(days), digits(date_from_number(number + days))
    for _ in range(400):
        date = datetime.date.fromordinal(random.randint(datetime.date(1600, 1, 1).toordinal(), last + DAY_ONE))
        months = random.choice([random.randint(-200, 200), random.randint(-100000, 100000), 1, -1, 12])
        year, month = divmod(date.year * 12 + date.month - 1 + months, 12)
        if 1583 <= year <= 9999:
            day = min(date.day, calendar.monthrange(year, month + 1)[1])
            number = date.toordinal() - DAY_ONE
            yield "'m'", digits((date.year, date.month, date.day)), str(number), str(months), digits((year, month + 1, day))


write("numbers/numerics.inc", numeric_rows())
write("numbers/currencies.inc", money_rows())
write("calendar/dates.inc", date_rows())
