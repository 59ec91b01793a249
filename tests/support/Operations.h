#pragma once

namespace support {

/// Calls an operation as a component module does, which knows only its position.
template <class Answer, class... Arguments>
Answer call(void* object, int position, Arguments... arguments) {
  void** const operations = *static_cast<void***>(object);
  return reinterpret_cast<Answer (*)(void*, Arguments...)>(operations[position])(object, arguments...);
}

}  // namespace support
