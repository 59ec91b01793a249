// Stands in for the reader of types, which is still to come: types that are a code and nothing else. Weak, so
// that it gives way.

#include "foundation/serialisation/SerialBuffer.h"
#include "values/storage/TypesSauves.h"

[[gnu::weak]] bool bLitValeurTypee(CXSerialBuffer& buffer, STypeVM& stType, uint32_t, void*,
                                   CDescriptionType*) {
  buffer.__FluxLitU16(stType.wCode);
  return stType.wCode != 0 && stType.wCode < 32;
}
