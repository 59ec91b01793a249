/*
 * Brings strings of mixed kinds to one kind before they are used together. A first pass over
 * operands and arrays finds the common type, and a second converts what differs, only if the types
 * were mixed. Operands stay untouched and their converted copies live in the result, which must
 * therefore outlive its pointers; array strings are replaced in place.
 */
#include "foundation/strings/ChainesTypees.h"

#include "foundation/strings/Conversions.h"
#include "foundation/strings/TableauChaines.h"

namespace {

uint16_t wTypeBloc(const CXChaine& chaine) {
  if (chaine.nGenre() & GC_UNICODE) return zqChaîneUnicode;
  // A string without a block has kind 0 and so counts as ANSI.
  return chaine.nGenre() & GC_BUFFER ? zqBuffer : zqChaîne;
}

/// The more it takes in, the higher.
int nRang(uint16_t wType) {
  return wType == zqBuffer ? 3 : wType == zqChaîneUnicode ? 2 : wType == zqChaîne ? 1 : 0;
}

}  // namespace

bool nAccumuleTypeChaine(uint16_t& wCommun, uint16_t wType) {
  if (!nRang(wType) || wType == wCommun) return false;
  // The first type only sets the common one. ANSI then Unicode gives false, then true, with
  // Unicode as the common type; a later ANSI gives true again.
  const bool bConversion = wCommun != 0;
  if (nRang(wType) > nRang(wCommun)) wCommun = wType;
  return bConversion;
}

int nConvertitChaineVersType(const CXChaine& source, uint16_t wCible, CXChaine& destination, uint16_t wSource,
                             uint32_t nPage) {
  if (wSource == 0) wSource = wTypeBloc(source);
  if (wSource != wCible && wCible == zqChaîneUnicode)
    return CXChaine::nVersUnicode(destination, source, nPage);
  if (wSource != wCible && wCible == zqBuffer) {
    // The bytes are taken over unchanged, without the code page. A fresh string is needed because
    // a private destination would keep its old kind.
    CXChaine buffer;
    const int nErreur = buffer.nSetOctets(source.pszTexte(), source.nLongueur());
    destination = std::move(buffer);
    return nErreur;
  }
  destination = source;
  return CR_OK;
}

int nConcateneChainesConverties(std::span<const SChaineTypee> operandes, SChainesAccordees& resultat,
                                std::span<CXTableauChaines* const> tableaux) {
  bool bConversion = false;
  resultat.wType = 0;
  for (const SChaineTypee& operande : operandes)
    bConversion |= nAccumuleTypeChaine(resultat.wType, operande.wType);
  for (CXTableauChaines* pclTableau : tableaux) {
    for (int32_t i = 0; i < pclTableau->nNombre(); ++i) {
      bConversion |= nAccumuleTypeChaine(resultat.wType, wTypeBloc(*pclTableau->ppGetElement(i)));
    }
  }
  // There are three places, so at most three operands may come in. These pointers stand when no
  // conversion is due.
  for (size_t i = 0; i < operandes.size(); ++i) resultat.pclTextes[i] = operandes[i].pclChaine;
  if (!bConversion) return CR_OK;

  const uint32_t nPage = nPageCodeCourante();
  for (size_t i = 0; i < operandes.size(); ++i) {
    if (operandes[i].wType == resultat.wType) continue;
    resultat.pclTextes[i] = &resultat.converties[i];
    const int nErreur = nConvertitChaineVersType(*operandes[i].pclChaine, resultat.wType,
                                                 resultat.converties[i], operandes[i].wType, nPage);
    if (nErreur) return nErreur;
  }
  for (CXTableauChaines* pclTableau : tableaux) {
    for (int32_t i = 0; i < pclTableau->nNombre(); ++i) {
      CXChaine& chaine = *pclTableau->ppGetElement(i);
      // Type 0 makes the block tell its own kind. After a failure, the strings before this one
      // stay converted.
      if (const int nErreur = nConvertitChaineVersType(chaine, resultat.wType, chaine, 0, nPage))
        return nErreur;
    }
  }
  return CR_OK;
}

int nAccordeChaines(const SChaineTypee& premiere, const SChaineTypee* pSeconde, SChainesAccordees& resultat) {
  // The filler is not read, because the span then counts one operand.
  const SChaineTypee operandes[] = {premiere, pSeconde ? *pSeconde : SChaineTypee{}};
  return nConcateneChainesConverties({operandes, pSeconde ? 2u : 1u}, resultat);
}
