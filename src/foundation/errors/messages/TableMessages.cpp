#include "foundation/errors/messages/TableMessages.h"

#include "foundation/errors/Messages.h"

namespace {
constexpr SMessage gtabMessages[] = {
#include "foundation/errors/messages/00600.def"
#include "foundation/errors/messages/02000.def"
#include "foundation/errors/messages/05000.def"
#include "foundation/errors/messages/25000.def"
#include "foundation/errors/messages/28000.def"
};
}  // namespace

std::span<const SMessage> TableMessages() {
  return gtabMessages;
}

const char* pszModeleIntegre(uint32_t nMessage) {
  const auto nNumero = static_cast<uint16_t>(nMessage);
  const auto* pst = std::ranges::lower_bound(gtabMessages, nNumero, {}, &SMessage::nNumero);
  if (pst == std::end(gtabMessages) || pst->nNumero != nNumero) return nullptr;
  return gnLangue == kLangueFrancais ? pst->pszFrancais : pst->pszAnglais;
}
