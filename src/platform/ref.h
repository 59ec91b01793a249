#pragma once

#include <atomic>
#include <cstdint>
#include <type_traits>
#include <utility>

namespace platform {

/// Base of the layer's own objects: counted from any thread, freed with the last Ref.
class Counted {
 public:
  Counted() = default;
  Counted(const Counted&) = delete;
  Counted& operator=(const Counted&) = delete;
  void retain() const noexcept { m_count.fetch_add(1, std::memory_order_relaxed); }
  void release() const noexcept {
    if (m_count.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
  }

 protected:
  virtual ~Counted() = default;

 private:
  mutable std::atomic<int32_t> m_count{0};
};

/// Counted pointer to an object of the layer: one word, null for none, so it fits the handle fields of
/// records whose layout is shared with other modules.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  explicit Ref(T* object) noexcept : m_object(object) {
    if (m_object) m_object->retain();
  }
  Ref(const Ref& other) noexcept : Ref(other.m_object) {}
  Ref(Ref&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
  template <class U>
  requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
  noexcept : Ref(other.get()) {}
  Ref& operator=(Ref other) noexcept {
    std::swap(m_object, other.m_object);
    return *this;
  }
  ~Ref() {
    if (m_object) m_object->release();
  }

  T* get() const noexcept { return m_object; }
  T& operator*() const noexcept { return *m_object; }
  T* operator->() const noexcept { return m_object; }
  explicit operator bool() const noexcept { return m_object != nullptr; }
  bool operator==(const Ref&) const = default;

 private:
  T* m_object = nullptr;
};
static_assert(sizeof(Ref<Counted>) == sizeof(void*));

}  // namespace platform
