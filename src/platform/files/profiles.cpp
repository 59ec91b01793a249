#include "platform/profiles.h"

#include <algorithm>
#include <new>
#include <string>
#include <string_view>

#include "platform/files/disk.h"
#include "platform/files/names.h"
#include "platform/formats.h"
#include "platform/paths.h"

namespace platform {

namespace {

constexpr size_t kNowhere = std::string_view::npos;

std::string_view trimmed(std::string_view text) {
  const size_t start = std::min(text.find_first_not_of(" \t\r\n"), text.size());
  return text.substr(start, text.find_last_not_of(" \t\r\n") + 1 - start);
}

std::string_view unquoted(std::string_view text) {
  const bool quoted = text.size() >= 2 && text.front() == text.back() && (text[0] == '"' || text[0] == '\'');
  return quoted ? text.substr(1, text.size() - 2) : text;
}

/// Where a key stands in the text of a profile.
struct Place {
  size_t line = kNowhere, end = 0;  // of the key
  std::string_view value;
  size_t next = kNowhere;  // where a new key of the section would go
};

Place look_up(std::string_view text, std::string_view section, std::string_view key) {
  Place place;
  bool inside = false, again = false;  // a section may stand there more than once
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find('\n', at), text.size() - 1) + 1;
    const std::string_view line = trimmed(text.substr(at, end - at));
    if (line.starts_with('[')) {
      again = place.next != kNowhere;
      inside = same(line.substr(1, line.rfind(']') - 1), section);
    }
    if (inside && !again && !line.empty()) place.next = end;
    const size_t equals = line.find('=');
    if (inside && equals != kNowhere && line[0] != '[' && line[0] != ';' &&
        same(trimmed(line.substr(0, equals)), key)) {
      place.line = at;
      place.end = end;
      place.value = unquoted(trimmed(line.substr(equals + 1)));
      return place;
    }
    at = end;
  }
  return place;
}

bool profile_path(const char* file, std::string& path) {
  if (!file) file = "General.ini";
  if (std::string_view(file).find_first_of("\\/:") != kNowhere) return machine_path(file, path);
  char folder[kMaxPath + 1];
  return system_folder(folder, sizeof folder) &&
         machine_path((std::string(folder) + '\\' + file).c_str(), path);
}

/// The value of a key that is there.
bool find_value(const char* section, const char* key, const char* file, std::string& value) {
  // Read afresh each time: other programs rewrite profiles while this one runs.
  const KeptError kept;
  std::string path, text;
  if (!profile_path(file, path) || !read_file(path, text)) return false;
  const Place place = look_up(text, section, key);
  value = place.value;
  return place.line != kNowhere;
}

}  // namespace

int read_text(const char* section, const char* key, const char* fallback, char* out, int size,
              const char* file) try {
  if (size <= 0) return 0;
  std::string value;
  if (!find_value(section, key, file, value)) value = fallback ? fallback : "";
  value.resize(std::min<size_t>(value.size(), size - 1));
  give(value, out, size);
  return value.size();
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

uint32_t read_number(const char* section, const char* key, uint32_t fallback, const char* file) try {
  std::string value;
  if (!find_value(section, key, file, value)) return fallback;
  const char* digit = value.c_str();
  const bool negative = *digit == '-';
  if (negative || *digit == '+') ++digit;
  uint32_t number = 0;
  for (; is_digit(*digit); ++digit) number = number * 10 + (*digit - '0');
  return negative ? -number : number;
} catch (const std::bad_alloc&) {
  return fallback;
}

bool write_text(const char* section, const char* key, const char* text, const char* file) try {
  constexpr const char* kLineEnds = "\r\n";
  if (std::string_view(section).find_first_of(kLineEnds) != kNowhere ||
      std::string_view(key).find_first_of("=\r\n") != kNowhere ||
      (text && std::string_view(text).find_first_of(kLineEnds) != kNowhere))
    return fail(kBadArgument);

  std::string path, content;
  if (!profile_path(file, path)) return false;
  const Descriptor turn = take_turn(path);
  if (!turn) return false;

  if (!read_file(path, content)) return false;
  const std::string end = content.empty() || content.find("\r\n") != kNowhere ? "\r\n" : "\n";
  if (!content.empty() && content.back() != '\n') content += end;
  const Place place = look_up(content, section, key);
  const std::string line = text ? key + ("=" + (text + end)) : std::string();
  if (place.line != kNowhere)
    content.replace(place.line, place.end - place.line, line);
  else if (!text)
    return true;
  else if (place.next != kNowhere)
    content.insert(place.next, line);
  else
    content += '[' + (section + (']' + end)) + line;

  Replacement profile(path);
  uint32_t done = 0;
  return profile && write_all(profile.descriptor(), content.data(), content.size(), done) && profile.finish();
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

}  // namespace platform
