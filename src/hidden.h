// In front of every source of the optimised engine: calls between them are direct, where each would otherwise
// go through a table of the library. System headers come first, since what they declare lies elsewhere: the
// linker reports a hidden symbol when one is missing here.
#include <cctype>
#include <cerrno>
#include <cfloat>
#include <cinttypes>
#include <climits>
#include <clocale>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <cwchar>
#include <filesystem>
#include <thread>

#include "precompiled.h"

#pragma GCC visibility push(hidden)
