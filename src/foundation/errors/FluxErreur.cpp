// The stored form of an error: what peers exchange and recorders keep.

#include "foundation/errors/Error.h"
#include "foundation/errors/GenresInfo.h"
#include "foundation/serialisation/SerialBuffer.h"

namespace {

constexpr uint32_t kVersion = 1;
constexpr int kProfondeurMaximale = 64;

// Objects, pointers and 16-bit texts stay in their process.
bool bVoyage(FormeInfo forme) {
  return forme == FI_TEXTE || forme == FI_MOT || forme == FI_MOT64;
}

/// Reads fields that must lie before the end of their block.
class CLecteur {
 public:
  CLecteur(CXSerialBuffer& buffer, uint32_t nFin) : m_buffer(buffer), m_nFin(nFin) {}

  template <class T>
  bool bNombre(T& nValeur) {
    return m_buffer.bLitExact(&nValeur, sizeof nValeur) && bDedans();
  }
  const char* pszTexte() {
    const char* pszTexte = m_buffer.pszLitSz();
    return bDedans() ? pszTexte : nullptr;
  }
  /// The end of the block that begins here, which must hold its own size and lie inside this one.
  bool bBloc(uint32_t& nFin) {
    const uint64_t nDebut = m_buffer.nPosition();
    uint32_t nTaille = 0;
    nFin = m_buffer.nLitTailleBloc(&nTaille);
    return bDedans() && nTaille >= 4 && nDebut + nTaille == nFin && nFin <= m_nFin;
  }
  /// Moves behind a block, of which nothing may have been read beyond its end.
  bool bFinBloc(uint32_t nFin) {
    if (m_buffer.nPosition() > nFin) return false;
    m_buffer.SetPosition(nFin);
    return true;
  }

 private:
  bool bDedans() const { return m_buffer.nPosition() <= m_nFin; }

  CXSerialBuffer& m_buffer;
  uint32_t m_nFin;
};

/// One information field: a block that holds nothing beyond its size, or a kind and its value.
bool bLitInfo(CXError& erreur, CXSerialBuffer& buffer, uint32_t nFin) {
  if (buffer.nPosition() == nFin) return true;
  CLecteur lecteur(buffer, nFin);
  uint32_t nGenre;
  if (!lecteur.bNombre(nGenre)) return false;
  switch (GenreInfo(nGenre).forme) {
    case FI_TEXTE: {
      const char* pszTexte = lecteur.pszTexte();
      erreur.SetInfo(nGenre, pszTexte);
      return pszTexte != nullptr;
    }
    case FI_MOT: {
      uint32_t nValeur;
      if (!lecteur.bNombre(nValeur)) return false;
      erreur.SetInfo(nGenre, &nValeur);
      return true;
    }
    case FI_MOT64: {
      uint64_t nValeur;
      if (!lecteur.bNombre(nValeur)) return false;
      erreur.SetInfo(nGenre, &nValeur);
      return true;
    }
    default:
      return true;
  }
}

}  // namespace

void CXError::EcritDansStream(CXSerialBuffer& buffer) const {
  buffer.__FluxEcritU32(12).__FluxEcritU32(kVersion).__FluxEcritU32(kVersion);
  buffer.__FluxEcritU32(m_nNiveau).__FluxEcritU32(m_nErreur);
  for (const char* pszTexte : {m_pszMessage, m_pszInfoDev, m_pszFonction, m_pszModule, m_pszVersionModule}) {
    buffer.EcritSz(pszTexte);
  }
  buffer.Ecrit(&m_nSyntaxe, 1);
  buffer.__FluxEcritU32(m_nCodePublic);

  buffer.__FluxEcritU32(m_tabMessages.nNombre());
  for (int32_t i = 0; i < m_tabMessages.nNombre(); ++i) {
    buffer.__FluxEcritU32(8).__FluxEcritU32(m_tabMessages.Element<uint32_t>(i));
  }

  buffer.__FluxEcritU32(m_tabInfos.nNombre());
  for (int32_t i = 0; i < m_tabInfos.nNombre(); ++i) {
    const auto& stInfo = m_tabInfos.Element<SInfoErreur>(i);
    const FormeInfo forme = GenreInfo(stInfo.nGenre).forme;
    const uint32_t nBloc = buffer.DebutBloc();
    if (bVoyage(forme)) {
      buffer.__FluxEcritU32(stInfo.nGenre);
      if (forme == FI_TEXTE) {
        buffer.EcritSz(stInfo.pszTexte);
      } else {
        buffer.__FluxEcritU32(stInfo.nValeur);
        if (forme == FI_MOT64) buffer.__FluxEcritU32(stInfo.nValeurHaute);
      }
    }
    buffer.EcritTailleBloc(nBloc);
  }

  buffer.__FluxEcritU32(m_nErreurSysteme);
  buffer.EcritSz(m_pszErreurSysteme);
  buffer.EcritSz(m_pszPosition);
  buffer.__FluxEcritU16(m_wLigne).__FluxEcritU16(m_wColonne);

  const int32_t nImbriquees = m_ptabImbriquees ? m_ptabImbriquees->nNombre() : 0;
  buffer.__FluxEcritU32(nImbriquees);
  for (int32_t i = 0; i < nImbriquees; ++i) {
    const uint32_t nBloc = buffer.DebutBloc();
    m_ptabImbriquees->Element<const CXError*>(i)->EcritDansStream(buffer);
    buffer.EcritTailleBloc(nBloc);
  }
  buffer.EcritSz(m_pszQualificatif);
  buffer.EcritSz(m_pszModuleCreateur);
  buffer.__FluxEcritU32(m_nCodeSupplementaire);
}

bool CXError::bLitDepuisStream(CXSerialBuffer& buffer) {
  const bool bLu = buffer.Decode() && bLitBloc(buffer, buffer.nTaille(), kProfondeurMaximale);
  if (!m_pszModuleCreateur) DupliqueTexte(&m_pszModuleCreateur, kszNomModule);
  return bLu;
}

bool CXError::bLitBloc(CXSerialBuffer& buffer, uint32_t nFin, int nProfondeur) {
  Vide();
  LibereTexte(&m_pszModuleCreateur);
  if (nProfondeur == 0 || buffer.nLitEnteteVersion(kVersion, kVersion) != 0) return false;

  CLecteur lecteur(buffer, nFin);
  const auto bTexte = [&](char** ppszChamp) {
    const char* pszTexte = lecteur.pszTexte();
    return pszTexte && DupliqueTexte(ppszChamp, pszTexte);
  };
  uint32_t nNombre = 0, nFinBloc = 0;
  if (!lecteur.bNombre(m_nNiveau) || !lecteur.bNombre(m_nErreur) || !bTexte(&m_pszMessage) ||
      !bTexte(&m_pszInfoDev) || !bTexte(&m_pszFonction) || !bTexte(&m_pszModule) ||
      !bTexte(&m_pszVersionModule) || !lecteur.bNombre(m_nSyntaxe) || !lecteur.bNombre(m_nCodePublic) ||
      !lecteur.bNombre(nNombre)) {
    return false;
  }
  for (; nNombre; --nNombre) {
    uint32_t nMessage;
    if (!lecteur.bBloc(nFinBloc) || !lecteur.bNombre(nMessage) || !lecteur.bFinBloc(nFinBloc)) return false;
    m_tabMessages.Ajoute(&nMessage);
  }

  if (!lecteur.bNombre(nNombre)) return false;
  for (; nNombre; --nNombre) {
    if (!lecteur.bBloc(nFinBloc) || !bLitInfo(*this, buffer, nFinBloc) || !lecteur.bFinBloc(nFinBloc))
      return false;
  }

  if (!lecteur.bNombre(m_nErreurSysteme) || !bTexte(&m_pszErreurSysteme) || !bTexte(&m_pszPosition) ||
      !lecteur.bNombre(m_wLigne) || !lecteur.bNombre(m_wColonne) || !lecteur.bNombre(nNombre)) {
    return false;
  }
  for (; nNombre; --nNombre) {
    if (!lecteur.bBloc(nFinBloc)) return false;
    std::unique_ptr<CXError> pclErreur(new (std::nothrow) CXError);
    if (!pclErreur || !pclErreur->bLitBloc(buffer, nFinBloc, nProfondeur - 1) ||
        !lecteur.bFinBloc(nFinBloc) || !bPlaceImbriquee(pclErreur.release())) {
      return false;
    }
  }
  return bTexte(&m_pszQualificatif) && bTexte(&m_pszModuleCreateur) && lecteur.bNombre(m_nCodeSupplementaire);
}
