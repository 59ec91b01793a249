#include "foundation/errors/texts/NomsTypes.h"

#include "foundation/errors/Messages.h"
#include "foundation/strings/Sz.h"
#include "values/Valeur.h"

SConnaissanceTypes gstConnaissanceTypes;

namespace {

constexpr uint32_t kInconnu = 28485, kTableau = 28464, kStructure = 28516, kObjet = 28533, kDynamique = 28532,
                   kTypeAvance = 25586;
constexpr uint16_t kInstanceQuelconque = 0x4025;  // a type that accepts every instance

// The messages that name the type codes; 0: unknown.
constexpr uint16_t gtabNoms[] = {
    28485, 28467, 28522, 28523, 28524, 28525, 28492, 28493, 28494, 28495, 28474, 28510, 28512, 28511, 25525,
    28491, 28991, 28469, 0,     28481, 28515, 28508, 28486, 28531, 28475, 28517, 28476, 28483, 28466, 28468,
    28501, 28463, 28465, 28504, 28464, 28470, 28516, 28503, 28484, 28528, 28514, 28526, 28499, 28527, 28500,
    28473, 28496, 28489, 28509, 28488, 28505, 0,     0,     28478, 28479, 28480, 28490, 28498, 28482, 28507,
    0,     25789, 28520, 28513, 28497, 28506, 28487, 28507, 28529, 28471, 28477, 0,     28997, 28463, 0,
    0,     0,     0,     0,     0,     0,     0,     0,     28464, 0,     0,     0,     0,     0,     0,
    0,     0,     0,     0,     0,     0,     0,     0,     28507, 0,     0,     0,     0,     28464, 25525,
    25551, 25552, 28503, 28503, 0,     28991, 25586, 28464, 25608, 0,     28513, 28484};
static_assert(std::size(gtabNoms) == 117);

constexpr uint16_t gtabNomsConteneurs[] = {0, 25610, 25611, 25612, kTableau, 28520};

std::string Message(uint32_t nMessage) {
  CXSz szMessage;
  bChargeMessage(nMessage, szMessage);
  return szMessage.psz();
}

std::string NomSimple(uint32_t nCode) {
  CXSz szNom;
  if (nCode == zqTexteAnsi) nCode = zqChaîne;
  __NomTypeMessageSimple(nCode, szNom);
  return szNom.psz();
}

std::string NomTableau(const void* pStockage) {
  const auto pfnTypeElements = gstConnaissanceTypes.pfnTypeElements;
  const STypeVM* pstElements = pStockage && pfnTypeElements ? pfnTypeElements(pStockage) : nullptr;
  CXSz szElements;
  if (pstElements) NomTypeMessage(szElements, *pstElements);
  return szElements.bEstVide() ? Message(kTableau) : Message(kTableau) + " (" + szElements.psz() + ")";
}

std::string NomType(const STypeVM& stType, const void* pStockage, uint32_t nContexte) {
  const SConnaissanceTypes& st = gstConnaissanceTypes;
  const uint16_t wCode = stType.wCodeNu();
  switch (wCode) {
    case zqStructure:
    case zqInstance:
    case kTypeDynamique | zqStructure:
    case kTypeDynamique | zqInstance: {
      const char* pszNom = st.pfnNom && stType.nDescription ? st.pfnNom(stType) : nullptr;
      if (wCode == zqStructure) return pszNom ? pszNom : "";
      if (!pszNom && (wCode & 0xFF) == zqInstance) return Message(kObjet);
      const std::string nom = pszNom ? pszNom : Message(kStructure);
      return wCode & kTypeDynamique ? nom + " " + Message(kDynamique) : nom;
    }
    case kInstanceQuelconque:
      return Message(kObjet);
    case kTypeDynamique | zqTableau:
      return NomTableau(pStockage);
    case zqTypeAvancé:
    case kTypeDynamique | zqTypeAvancé: {
      const char* pszNom = st.pfnNomObjet ? st.pfnNomObjet(stType, pStockage, nContexte) : nullptr;
      return pszNom ? pszNom : Message(kTypeAvance);
    }
    case zqConteneur: {
      const uint32_t nGenre = st.pfnGenreConteneur && stType.nDescription ? st.pfnGenreConteneur(stType) : 0;
      if (nGenre > 0 && nGenre < std::size(gtabNomsConteneurs)) return Message(gtabNomsConteneurs[nGenre]);
      return NomSimple(zqConteneur);
    }
    default:
      return NomSimple(wCode & 0xFF);
  }
}

}  // namespace

bool __NomTypeMessageSimple(uint32_t nCode, CXSz& szNom) {
  szNom.Libere();
  const uint32_t nMessage = nCode < std::size(gtabNoms) ? gtabNoms[nCode] : 0;
  return bChargeMessage(nMessage ? nMessage : kInconnu, szNom);
}

void NomTypeMessage(CXSz& szNom, const STypeVM& stType, const void* pStockage, uint32_t nContexte) {
  szNom.Affecte(NomType(stType, pStockage, nContexte).c_str());
}
