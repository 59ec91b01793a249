#pragma once

#include <cstdint>

/// The body of every `Detruit` operation: the position that callers use as the deleting destructor. Destroys
/// exactly the type T and frees its memory when bit 0 is set.
///
/// Tables shared with other modules are classes without a virtual destructor, which would take two positions.
template <class T>
void DetruitObjet(T* pclObjet, uint32_t nDrapeaux) {
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdelete-non-virtual-dtor"
  if (nDrapeaux & 1) {
    delete pclObjet;
  } else {
    pclObjet->~T();
  }
#pragma GCC diagnostic pop
}
