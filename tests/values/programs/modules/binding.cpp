// A component module that converts a text and calculates through the entries of the engine that it is given.

#include <dlfcn.h>

#include <cstdint>

#define EXPORTED extern "C" [[gnu::visibility("default")]]

// Takes 42 from an integer to a text (19), on to a buffer (28), back to a text and into a 64-bit
// integer (9), so the result is 42 only if each step kept the value. A missing entry, another
// version or a failed step gives 0.
EXPORTED int32_t bInitZQConvFromVM(void* engine, uint32_t version, uint32_t reserved) {
  using Convert = int32_t(const void* source, uint16_t source_type, void* target, uint16_t target_type);
  using ConvertEx = int32_t(void* source, uint16_t, void* target, uint16_t, uint32_t options);
  using Release = void(void* target, uint16_t);
  const auto convert = reinterpret_cast<Convert*>(dlsym(engine, "nConversion"));
  const auto again = reinterpret_cast<Convert*>(dlsym(engine, "nConversionDepassement"));
  const auto take = reinterpret_cast<ConvertEx*>(dlsym(engine, "nConversionDepassementEx"));
  const auto release = reinterpret_cast<Release*>(dlsym(engine, "FinConversion"));
  if (!convert || !again || !take || !release || version != 2 || reserved != 1) return 0;

  const int32_t number = 42;
  void* text = nullptr;
  void* buffer = nullptr;
  int64_t result = 0;
  if (convert(&number, 8, &text, 19)) return 0;
  // With option 1 the text is handed over, so its pointer must come back null. With option 0 in
  // the next call the buffer stays and is released below.
  if (take(&text, 19, &buffer, 28, 1) || text) return 0;
  if (take(&buffer, 28, &text, 19, 0)) return 0;
  if (again(&text, 19, &result, 9)) return 0;
  release(&text, 19);
  release(&buffer, 28);
  // Both releases must also have set their pointers to null, or the answer is 0.
  return !text && !buffer ? static_cast<int32_t>(result) : 0;
}

EXPORTED int32_t bInitZQCalcFromVM(void* engine, uint32_t version, uint32_t reserved) {
  using Calculate = int32_t(const void* left, uint16_t, const void* right, uint16_t, void* result,
                            uint16_t* type, uint32_t* marks);
  using Compare =
      int32_t(const void* left, uint16_t, const void* right, uint16_t, int32_t* result, uint32_t* marks);
  using Query = uint16_t(uint16_t left, uint16_t right);
  const auto add = reinterpret_cast<Calculate*>(dlsym(engine, "nAddition"));
  const auto compare = reinterpret_cast<Compare*>(dlsym(engine, "nComparaison"));
  const auto query = reinterpret_cast<Query*>(dlsym(engine, "wAjoute"));
  if (!add || !compare || !query || version != 2 || reserved != 1) return 0;

  const int32_t left = 20, right = 22;
  int32_t sum[3], order = 0;
  uint16_t type = 0;
  uint32_t marks = 0;
  if (add(&left, 8, &right, 8, sum, &type, &marks) || type != 8 || marks) return 0;
  // 20 is less than 22, so the order must be -1. This call passes null for the marks.
  if (compare(&left, 8, &right, 8, &order, nullptr) || order != -1) return 0;
  // The sum 42 is returned only when the entry answers 19 for two types 24.
  return query(24, 24) == 19 ? sum[0] : 0;
}
