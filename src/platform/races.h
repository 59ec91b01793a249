#pragma once

// For tests/races only: valgrind knows the order that mutexes give, and is told here of that which comes from
// atomic words. What a thread did before `published` is done for those that are behind `received`.

#ifdef KOVALIN_RACES
#include <valgrind/drd.h>
#endif

namespace platform {

inline void published([[maybe_unused]] const void* object) {
#ifdef KOVALIN_RACES
  ANNOTATE_HAPPENS_BEFORE(object);
#endif
}

inline void received([[maybe_unused]] const void* object) {
#ifdef KOVALIN_RACES
  ANNOTATE_HAPPENS_AFTER(object);
#endif
}

}  // namespace platform
