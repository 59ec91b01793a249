// Reading of a module image. Its header names sections by their offset; every section begins with a mark of
// its own. Links chain the places of the image that hold the address of a text.

#include <cstring>

#include "composites/CatalogueTypes.h"
#include "foundation/errors/Error.h"
#include "foundation/records/Descripteurs.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "project/code/ModuleCode.h"
#include "values/access/Setteurs.h"
#include "values/storage/TypesSauves.h"

namespace {

enum Marque : uint16_t {
  kMarqueModule = 0x0CB1,
  kMarqueNom = 0x1BC0,
  kMarqueCode = 0xDEC0,
  kFinCode = 0xFAFA,
  kMarqueLocales = 0xAEAE,
  kMarqueGlobales = 0xADAD,
  kFinGlobales = 0xAFAF,
  kMarqueLiens = 0xDADA,
  kFinLiens = 0xADAD,
  kMarqueReservee = 0xBABA,
  kMarqueLignes = 0xB0DE,
  kMarqueReferencesExternes = 0xD1CA,
  kSansReferencesExternes = 0xAC1D,
  kMarqueReferencesElements = 0xD1FF,
  kSansReferencesElements = 0xFF1D,
};

struct FormatInvalide {};

void Exige(bool bCondition) {
  if (!bCondition) throw FormatInvalide{};
}

CXSz Jusqua(const char* pszTexte, const char* pszFin) {
  return pszFin ? CXSz(pszTexte, pszFin - pszTexte) : CXSz(pszTexte);
}

}  // namespace

/// Fills a module. Unless it gets to the end, the links of the image are put back.
class CModuleCode::Lecture {
 public:
  Lecture(CModuleCode& module, uint8_t* pImage, size_t nOctets, CCatalogueTypes* pclTypes)
      : m(module), m_pImage(pImage), m_nOctets(nOctets), m_pclTypes(pclTypes) {}
  ~Lecture() {
    for (; !m_tabLiens.empty(); m_tabLiens.pop_back()) {
      std::memcpy(m_pImage + m_tabLiens.back().nPosition, &m_tabLiens.back().nSuivant, nLargeur());
    }
  }

  void Lit() {
    Exige(Nombre<uint16_t>(0) == kMarqueModule);
    m.m_nVersion = Nombre<uint16_t>(2);
    Exige(m.m_nVersion >= kVersionMinimale && m.m_nVersion <= kVersionMaximale);
    Exige(Nombre<uint16_t>(Nombre<uint32_t>(24)) == kMarqueNom);
    nSection(8, kMarqueReservee);
    m.m_pFinImage = m_pImage + m_nOctets;
    if (const uint64_t nLiens = nSection(12, kMarqueLiens)) PoseLiens(nLiens);

    LitCode(nSection(4, kMarqueCode));
    if (const uint64_t nLignes = nSection(16, kMarqueLignes)) LitLignes(nLignes);
    m.m_pszNomModule = pszLien(28);
    m.m_szNomModuleCourt = Jusqua(m.m_pszNomModule, strrchr(m.m_pszNomModule, '.'));
    LitTable(m.m_stReferencesExternes, 20, kMarqueReferencesExternes, kSansReferencesExternes, 12);

    // Behind the name the fields of newer images lie further.
    const uint32_t nDecalage = m.bAnciensLiens() ? 0 : 4;
    m.m_nProprietaire = Nombre<uint64_t>(44 + nDecalage);
    if (m.m_nVersion >= 102) {
      LitTable(m.m_stReferencesElements, 52 + nDecalage, kMarqueReferencesElements, kSansReferencesElements,
               20);
    }
    if (m.m_nVersion >= 300) {
      for (uint32_t i = 0; i < 3; ++i) {
        m.m_tabTraitements[i] = Nombre<uint32_t>(56 + nDecalage + 4 * i);
        Exige(m.m_tabTraitements[i] < m.m_nTailleCode);
      }
    }
    // The counts behind the code have been read. In their place stands what an operand that reaches out of
    // the code comes upon.
    std::memset(m.m_pCode + m.m_nTailleCode, kFinCode & 0xFF, 12);
    std::memset(m.m_pCode + m.m_nTailleCode + 12, 0, 3);
    m_tabLiens.clear();
  }

 private:
  struct SLien {
    uint32_t nPosition;
    uint64_t nSuivant;
  };

  uint32_t nLargeur() const { return m.bAnciensLiens() ? 4 : 8; }

  uint8_t* pOctets(uint64_t nPosition, uint64_t nOctets) const {
    Exige(nPosition + nOctets <= m_nOctets);
    return m_pImage + nPosition;
  }
  template <class T>
  T Nombre(uint64_t nPosition) const {
    T valeur;
    std::memcpy(&valeur, pOctets(nPosition, sizeof valeur), sizeof valeur);
    return valeur;
  }
  template <class T>
  T Suivant(uint64_t& nPosition) const {
    nPosition += sizeof(T);
    return Nombre<T>(nPosition - sizeof(T));
  }
  uint64_t nLien(uint64_t nPosition) const {
    return m.bAnciensLiens() ? Nombre<uint32_t>(nPosition) : Nombre<uint64_t>(nPosition);
  }
  const char* pszLien(uint64_t nPosition) const { return m.pszTexte(nLien(nPosition)); }

  /// Where the section begins that a field of the header names, behind its mark; 0: absent.
  uint64_t nSection(uint32_t nChamp, uint16_t wMarque) const {
    const uint64_t nPosition = Nombre<uint32_t>(nChamp);
    if (!nPosition) return 0;
    Exige(Nombre<uint16_t>(nPosition) == wMarque);
    return nPosition + 2;
  }

  void PoseLiens(uint64_t nPosition) {
    m.m_pTextes = m_pImage + nPosition;
    size_t nPlaces = m_nOctets / nLargeur();  // more there can't be, unless a chain leads back into itself
    for (uint16_t wOctets; (wOctets = Suivant<uint16_t>(nPosition)) != kFinLiens;) {
      uint64_t nPlace = Suivant<uint32_t>(nPosition);
      const int64_t nAdresse = reinterpret_cast<intptr_t>(pOctets(nPosition, wOctets));
      nPosition += wOctets;
      while (nPlace) {
        Exige(nPlaces-- > 0);
        const uint64_t nSuivant = nLien(nPlace);
        m_tabLiens.push_back({static_cast<uint32_t>(nPlace), nSuivant});
        std::memcpy(m_pImage + nPlace, &nAdresse, nLargeur());
        nPlace = static_cast<uint32_t>(nSuivant);
      }
    }
    const uint8_t* pFin = m_pImage + nPosition;
    while (pFin > m.m_pTextes && pFin[-1]) --pFin;
    m.m_nTextes = pFin - m.m_pTextes;
  }

  void LitCode(uint64_t nPosition) {
    Exige(nPosition != 0);
    const uint32_t nTaille = Nombre<uint32_t>(nPosition);  // with the mark and itself
    Exige(nTaille > 6);
    m.m_nTailleCode = nTaille - 6;
    m.m_pCode = pOctets(nPosition + 4, m.m_nTailleCode);
    nPosition += 4 + m.m_nTailleCode;
    Exige(Suivant<uint16_t>(nPosition) == kFinCode);

    const auto wLocales = Suivant<uint16_t>(nPosition);
    nPosition += 4;
    const auto wGlobales = Suivant<uint16_t>(nPosition);
    nPosition += 4;
    m.m_nParametresMinimum = Suivant<uint8_t>(nPosition);
    m.m_nParametresMaximum = Suivant<uint8_t>(nPosition);
    m.m_nGenre = Suivant<uint8_t>(nPosition);
    Exige(m.m_nParametresMinimum <= m.m_nParametresMaximum);

    Exige(Suivant<uint16_t>(nPosition) == kMarqueLocales);
    LitDescripteurs(m.m_stLocales, wLocales, false, nPosition);
    Exige(m.m_stLocales.nNombre == wLocales);
    Exige(Suivant<uint16_t>(nPosition) == kMarqueGlobales);
    if (m.m_nGenre & 1) LitDescripteurs(m.m_stGlobales, wGlobales, true, nPosition);

    m.m_tabParametres.assign(m.m_nParametresMaximum, 0xFFFF);
    for (const STDescripteurVariable& st : m.m_stLocales) {
      if (st.wParametre == 0xFFFF) continue;
      Exige(st.wParametre < m.m_nParametresMaximum && m.m_tabParametres[st.wParametre] == 0xFFFF);
      m.m_tabParametres[st.wParametre] = st.nIndice;
    }
  }

  void LitDescripteurs(STListeDescripteurs& stListe, uint32_t nMaximum, bool bGlobales, uint64_t& nPosition) {
    // No more than there are bytes for.
    const uint32_t nOctetsMinimum = nLargeur() + (bGlobales ? 8 : 10);
    nMaximum = std::min<uint32_t>(nMaximum, (m_nOctets - nPosition) / nOctetsMinimum);
    if (!nMaximum) return;
    stListe.ptab = std::make_unique<STDescripteurVariable[]>(nMaximum);
    uint64_t nPlacees = 0, nToutes = 0;
    while (stListe.nNombre < nMaximum) {
      STDescripteurVariable& st = stListe.ptab[stListe.nNombre];
      st.nIndice = bGlobales ? Suivant<uint16_t>(nPosition) : stListe.nNombre;
      if (bGlobales && st.nIndice == kFinGlobales) break;
      st.pszNom = pszLien(nPosition);
      nPosition += nLargeur() + (bGlobales ? 0 : 4);
      st.wParametre = Suivant<uint16_t>(nPosition);
      const auto nOctets = Suivant<uint32_t>(nPosition);
      LitType(st, pOctets(nPosition, nOctets), nOctets);
      nPosition += nOctets;
      ++stListe.nNombre;

      const uint64_t nTaille = (uint64_t{st.nTaille} + 3) & ~3ull;
      nToutes += nTaille;
      if (st.nDrapeaux & (DD_SANS_PLACE | DD_PAR_REFERENCE)) continue;
      st.nPlace = nPlacees;
      nPlacees += nTaille;
    }
    Exige(nToutes <= INT32_MAX);
    stListe.nTaillePlacees = nPlacees;
    stListe.nTaille = nToutes;
  }

  void LitType(STDescripteurVariable& st, const uint8_t* pOctets, uint32_t nOctets) {
    CXSerialBuffer tampon(pOctets, nOctets);
    uint32_t nReserve;
    uint8_t nDrapeaux;
    Exige(tampon.__FluxLitU32(nReserve).bLitExact(&nDrapeaux, 1));
    if (m_pclTypes) m_pclTypes->m_clErreur.Vide();
    if (!bLitValeurTypee(tampon, st.stType, m.m_nVersion < 200 ? 10 : 8, m_pclTypes)) {
      if (m_pclTypes && m_pclTypes->m_clErreur.bErreur()) throw CXError(m_pclTypes->m_clErreur);
      throw FormatInvalide{};
    }
    if (m.m_nVersion >= 402) {
      st.pclAttributs = std::make_unique<CXPorteurDescripteurs>();
      Exige(st.pclAttributs->bLit(tampon));
    }
    st.wType = st.stType.wCodeNu();
    st.nTaille = st.stType.nGetTaille();
    if (!st.nTaille && ProprietesType(st.wType).nStockage) st.nTaille = sizeof(void*);  // of the object
    // Constants and what the engine computes on demand are values, but no variable holds them.
    Exige((st.nTaille && st.wType != zqVariantAlloue) || !st.wType || !gpfnSetNatif[st.wType & 0xFF]);
    const SProprietesType& stProprietes = ProprietesType(st.wType);
    st.nDrapeaux = nDrapeaux;
    if (stProprietes.bLiberation) st.nDrapeaux |= DD_CONTENU;
    if (stProprietes.nStockage & BS_INITIALISATION || st.wType == kObjetVariant) {
      st.nDrapeaux |= DD_A_INITIALISER;
    }
  }

  void LitLignes(uint64_t nPosition) {
    constexpr uint32_t kFin = ~0u;
    m.m_pLignes = m_pImage + nPosition;
    for (; Nombre<uint32_t>(nPosition) != kFin; nPosition += 8) ++m.m_nLignes;
    nPosition += 4;
    m.m_stCle.nObjet = Suivant<uint64_t>(nPosition);
    m.m_stCle.nCode = Suivant<uint32_t>(nPosition);
    m.m_nAttribut = Suivant<uint32_t>(nPosition);
    m.m_pszNomElement = pszLien(nPosition);
    m.m_pszNomComplet = pszLien(nPosition + nLargeur());

    // A.PROCEDURE.B is shown as A.B.
    const char* const pszGenre = strstr(m.m_pszNomComplet, ".PROCEDURE.");
    m.m_szNomAffiche = Jusqua(m.m_pszNomComplet, pszGenre);
    if (pszGenre) m.m_szNomAffiche += pszGenre + sizeof ".PROCEDURE" - 1;
  }

  void LitTable(STable& stTable, uint32_t nChamp, uint16_t wMarque, uint16_t wAucune,
                uint32_t nTailleMinimale) {
    uint64_t nPosition = nSection(nChamp, wMarque);
    if (!nPosition) return;
    const auto wNombre = Suivant<uint16_t>(nPosition);
    if (wNombre == wAucune) return;
    stTable = {pOctets(nPosition, uint64_t{wNombre} * nTailleMinimale), wNombre};
  }

  CModuleCode& m;
  uint8_t* m_pImage;
  size_t m_nOctets;
  CCatalogueTypes* m_pclTypes;
  std::vector<SLien> m_tabLiens;
};

bool CModuleCode::bAnalyseEntete(uint8_t* pImage, size_t nOctets, CCatalogueTypes* pclTypes,
                                 CXError* pclErreur, std::shared_ptr<uint8_t[]> pDonnees) {
  try {
    Lecture(*this, pImage, nOctets, pclTypes).Lit();
    m_pDonnees = std::move(pDonnees);
    return true;
  } catch (const CXError& erreur) {  // of a type
    if (pclErreur) pclErreur->Copie(erreur);
    return false;
  } catch (const FormatInvalide&) {
    if (pclErreur) {
      pclErreur->SetErreur(1004);
      pclErreur->AjouteInfoDevTexte("Le module n'a pas le bon format");
    }
    return false;
  }
}
