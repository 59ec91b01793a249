// A component module that converts a text through the entries of the engine that it is given.

#include <dlfcn.h>

#include <cstdint>

#define EXPORTED extern "C" [[gnu::visibility("default")]]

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
  if (take(&text, 19, &buffer, 28, 1) || text) return 0;
  if (take(&buffer, 28, &text, 19, 0)) return 0;
  if (again(&text, 19, &result, 9)) return 0;
  release(&text, 19);
  release(&buffer, 28);
  return !text && !buffer ? static_cast<int32_t>(result) : 0;
}
