/*
 * Turns failed conversions and refused operations into numbered errors on a CXError, with type,
 * property or operator names as their arguments. A conversion failure is held in a short-lived
 * record that copies both types, and its reports then name one type or both. Operator results go
 * first through the codes that all operators share, then to an error that names the operands. The
 * boolean that comes back tells whether the program may go on, and does not depend on there being
 * an error object.
 */
#include "values/conversion/ErreurConversion.h"

#include "foundation/errors/Error.h"
#include "foundation/errors/Messages.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "foundation/strings/Sz.h"

namespace {

// The place of an entry in Proprietes.def is its index here, so the nPropriete that callers pass
// must follow the order of that list.
constexpr uint16_t gtabMessagePropriete[] = {
#define PROPRIETE(pszFrancais, pszAnglais, wType, nMessage) nMessage,
#include "values/conversion/Proprietes.def"
#undef PROPRIETE
};

// Indexed by operator number: NO_ET, 0, takes 25216 and NO_MODULO, 3, takes 25217. The message
// numbers do not rise with the index, so sorting them would give operators each other's names.
constexpr uint16_t gtabMessagesOperateurs[] = {25216, 25218, 25219, 25217, 25221, 25208, 25206, 25220, 25223,
                                               25209, 25222, 25215, 25207, 25210, 25214, 25211, 25212, 25213};

template <size_t n>
std::string Message(const uint16_t (&tabMessages)[n], uint32_t nIndice) {
  CXSz szMessage;
  // The bound n comes from the array itself, so an index past the end never reads outside the
  // table.
  if (nIndice < n) bChargeMessage(tabMessages[nIndice], szMessage);
  return szMessage.psz();
}

// Returns a copy, because szNom ends with this function. Callers use c_str() on the temporary
// inside the SetErreur call, and it lives until that call is over.
std::string Nom(const STypeVM& stType, const void* pDonnees = nullptr) {
  CXSz szNom;
  NomTypeMessage(szNom, stType, pDonnees);
  return szNom.psz();
}

// Needs an error object. Each format uses its one argument twice, in decimal and hexadecimal: type
// code 19 is shown as 19 (0x13).
void AjouteTypes(CXError* pclErreur, const SOperande& a, const SOperande& b) {
  pclErreur->AjouteInfoDev("Type opérande 1 = %1!d! (0x%1!x!)", a.stType.wCodeNu());
  pclErreur->AjouteInfoDev("Type opérande 2 = %1!d! (0x%1!x!)", b.stType.wCodeNu());
}

/// The results that mean the same for every operator. False: another one.
bool bSignaleResultatCommun(int32_t nResultat, CXError* pclErreur) {
  uint32_t nErreur;
  switch (nResultat) {
    case CR_DEPASSEMENT:
      nErreur = 1026;
      break;
    case CR_TEXTE_COUPE:
      nErreur = 1172;
      break;
    case CR_MEMOIRE:
      nErreur = 1063;
      break;
    case CR_DATE_INVALIDE:
      nErreur = 1104;
      break;
    case CR_CENTIEMES_NEGATIFS:
      nErreur = 1103;
      break;
    default:
      return false;
  }
  // Without an error object the answer is still true: it says that the result is a shared one, not
  // that an error was raised.
  if (pclErreur) pclErreur->SetErreur(nErreur);
  return true;
}

}  // namespace

// The types are copied because the factories that take codes pass temporaries, which are gone once
// they return. pSource is kept as an address only, so the value's data must last until the report.
SErreurConversion::SErreurConversion(const STypeVM& stSource, const void* pSource, const STypeVM& stCible,
                                     int nTypes)
    : pSource(pSource), m_nTypes(nTypes) {
  STypeVM::Copie(stSource, m_stSource);
  STypeVM::Copie(stCible, m_stCible);
}

SErreurConversion::~SErreurConversion() {
  m_stSource.Vide();
  m_stCible.Vide();
}

void SErreurConversion::Signale(CXError* pclErreur) const {
  const bool bMemo = m_stSource.wCodeNu() == zqMémoBinaire && m_stCible.wCode == zqBuffer;
  // An overflow wins over the memo case, and any other pair of types gets 1021.
  SignaleCode(pclErreur, bDepassement ? 1143 : bMemo ? 1127 : 1021);
}

// nErreur must be a message that takes as many type names as m_nTypes says. With one type,
// m_stCible only repeats the source and is left out.
void SErreurConversion::SignaleCode(CXError* pclErreur, uint32_t nErreur) const {
  if (!pclErreur) return;
  const std::string source = Nom(m_stSource, pSource);
  if (m_nTypes == 1) {
    pclErreur->SetErreur(nErreur, source.c_str());
  } else {
    pclErreur->SetErreur(nErreur, source.c_str(), Nom(m_stCible).c_str());
  }
}

// pszNom comes first, so the type names stand one place later than in SignaleCode.
void SErreurConversion::SignaleOperande(CXError* pclErreur, uint32_t nErreur, const char* pszNom) const {
  if (!pclErreur) return;
  const std::string source = Nom(m_stSource, pSource);
  if (m_nTypes == 1) {
    pclErreur->SetErreur(nErreur, pszNom, source.c_str());
  } else {
    pclErreur->SetErreur(nErreur, pszNom, source.c_str(), Nom(m_stCible).c_str());
  }
}

void ErreurTypeInvalideCode(CXError* pclErreur, uint32_t nPropriete, uint16_t wDonne) {
  if (!pclErreur) return;
  CXSz szDonne;
  __NomTypeMessageSimple(wDonne, szDonne);
  pclErreur->SetErreur(1102, Message(gtabMessagePropriete, nPropriete).c_str(), szDonne.psz());
}

void ErreurTypeInvalide(CXError* pclErreur, uint32_t nPropriete, const STypeVM& stDonne) {
  if (!pclErreur) return;
  pclErreur->SetErreur(1102, Message(gtabMessagePropriete, nPropriete).c_str(), Nom(stDonne).c_str());
}

void ErreurHorsBornes(CXError* pclErreur, uint32_t nPropriete, int32_t nValeur, int32_t nMinimum,
                      int32_t nMaximum) {
  if (!pclErreur) return;
  pclErreur->SetErreur(1095, Message(gtabMessagePropriete, nPropriete).c_str(), nValeur, nMinimum, nMaximum);
}

void ErreurValeurInvalide(CXError* pclErreur, const char* pszNom, const STypeVM* pstType) {
  if (!pclErreur) return;
  // 1094 needs both a name and a type. When one is missing, or the name is empty, 1151 is raised,
  // which takes no arguments.
  if (pszNom && *pszNom && pstType) {
    pclErreur->SetErreur(1094, pszNom, Nom(*pstType).c_str());
  } else {
    pclErreur->SetErreur(1151);
  }
}

void ErreurTexte(CXError* pclErreur, uint32_t nErreur, const char* pszTexte) {
  if (pclErreur) pclErreur->SetErreur(nErreur, pszTexte);
}

void ErreurOperandes(CXError* pclErreur, const char* pszOperation, const SOperande& a, const SOperande& b) {
  if (!pclErreur) return;
  pclErreur->SetErreur(1036, pszOperation, Nom(a.stType, a.pDonnees).c_str(),
                       Nom(b.stType, b.pDonnees).c_str());
}

void ErreurOperande(CXError* pclErreur, const char* pszOperation, const SOperande& operande) {
  if (!pclErreur) return;
  pclErreur->SetErreur(1163, pszOperation, Nom(operande.stType, operande.pDonnees).c_str());
}

// To be called with a failure: a code that is not singled out here, CR_OK included, ends in the
// error that names both operands. The type codes are added after those errors and after a division
// by zero, but not after a shared result.
bool __bSignaleResultatBinaire(const char* pszOperateur, int32_t nResultat, CXError* pclErreur,
                               const SOperande& a, const SOperande& b) {
  if (!bSignaleResultatCommun(nResultat, pclErreur) && pclErreur) {
    if (nResultat == CR_DIVISION_PAR_ZERO) {
      pclErreur->SetErreur(1085);
    } else {
      ErreurOperandes(pclErreur, pszOperateur, a, b);
    }
    AjouteTypes(pclErreur, a, b);
  }
  return nResultat == CR_DEPASSEMENT || nResultat == CR_TEXTE_COUPE;
}

bool __bSignaleResultatUnaire(const char* pszOperateur, int32_t nResultat, CXError* pclErreur,
                              const SOperande& operande) {
  // Only these three refusals name the operand. Another result that is not shared raises nothing,
  // where the binary form falls back on 1036.
  const bool bRefuse =
      nResultat == CR_TYPES_REFUSES || nResultat == CR_OPERATION_REFUSEE || nResultat == CR_INCOMPARABLES;
  if (!bSignaleResultatCommun(nResultat, pclErreur) && bRefuse && pclErreur) {
    ErreurOperande(pclErreur, pszOperateur, operande);
    pclErreur->AjouteInfoDev("Type opérande = %1!d! (0x%1!x!)", operande.stType.wCodeNu());
  }
  return nResultat == CR_DEPASSEMENT || nResultat == CR_TEXTE_COUPE;
}

bool bSignaleResultatBinaire(uint32_t nOperateur, int32_t nResultat, CXError* pclErreur, const SOperande& a,
                             const SOperande& b) {
  return __bSignaleResultatBinaire(Message(gtabMessagesOperateurs, nOperateur).c_str(), nResultat, pclErreur,
                                   a, b);
}

bool bSignaleResultatUnaire(uint32_t nOperateur, int32_t nResultat, CXError* pclErreur,
                            const SOperande& operande) {
  return __bSignaleResultatUnaire(Message(gtabMessagesOperateurs, nOperateur).c_str(), nResultat, pclErreur,
                                  operande);
}
