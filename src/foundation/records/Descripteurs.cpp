#include "foundation/records/Descripteurs.h"

#include <algorithm>

#include "foundation/serialisation/SerialBuffer.h"

namespace {

constexpr uint32_t kVersionListe = 1;

}  // namespace

void LitValeurDurable(CXSerialBuffer& buffer, CValeurDynamique& valeur) {
  valeur.Deserialise(buffer);
  const void* pOctets;
  uint32_t nOctets;
  if (valeur.nType() == zqBloc && valeur->nGetTailleC(nOctets) == CR_OK &&
      valeur->nGetAdresseC(pOctets) == CR_OK) {
    valeur.SetBufferTaille(pOctets, nOctets);
  }
}

int32_t CXDescripteur::nGetEntier() const {
  int32_t nEntier;
  if (m_valeur.nLitEntier(nEntier) == CR_OK || m_eGenre == GD_TEXTE) return nEntier;
  CValeurDynamique copie(m_valeur);
  return copie.nConvertit(zqEntier_4) < CR_MEMOIRE && copie.nLitEntier(nEntier) == CR_OK ? nEntier : 0;
}

const char* CXDescripteur::pszGetTexte() const {
  const char* pszTexte;
  return m_valeur->nGetTexteA(pszTexte) == CR_OK ? pszTexte : "";
}

void CXDescripteur::Ecrit(CXSerialBuffer& buffer) const {
  const uint32_t nCommun = buffer.DebutBloc();
  buffer.__FluxEcritU32(m_nIdentifiant).EcritCXSz(m_szNom);
  buffer.EcritTailleBloc(nCommun);
  switch (m_eGenre) {
    case GD_DRAPEAU:
      break;
    case GD_ENTIER:
      buffer.__FluxEcritU32(nGetEntier());
      break;
    case GD_TEXTE:
      buffer.EcritSz(pszGetTexte());
      break;
    case GD_VALEUR:
      m_valeur.Serialise(buffer);
  }
}

bool CXDescripteur::bLit(CXSerialBuffer& buffer) {
  const uint32_t nFinCommun = buffer.nLitTailleBloc();
  buffer.__FluxLitU32(m_nIdentifiant).LitCXSz(m_szNom);
  if (buffer.nPosition() > nFinCommun) return false;
  buffer.SetPosition(nFinCommun);
  switch (m_eGenre) {
    case GD_DRAPEAU:
      m_valeur.SetBooleen(true);
      return true;
    case GD_ENTIER: {
      int32_t nEntier;
      if (!buffer.bLitExact(&nEntier, sizeof nEntier)) return false;
      DynSetEntier(m_valeur, nEntier);
      return true;
    }
    case GD_TEXTE: {
      const char* const pszTexte = buffer.pszLitSz();
      if (pszTexte) DynSetChaine(m_valeur, pszTexte);
      return pszTexte != nullptr;
    }
    case GD_VALEUR:
      LitValeurDurable(buffer, m_valeur);
      return true;
  }
  return false;
}

CXPorteurDescripteurs::CXPorteurDescripteurs(const CXPorteurDescripteurs& source)
    : m_ptabDescripteurs(source.m_ptabDescripteurs
                             ? std::make_unique<std::vector<CXDescripteur>>(*source.m_ptabDescripteurs)
                             : nullptr) {}

const CXDescripteur* CXPorteurDescripteurs::pChercheElement(uint32_t nIdentifiant) const {
  if (!m_ptabDescripteurs) return nullptr;
  const auto trouve =
      std::find_if(m_ptabDescripteurs->begin(), m_ptabDescripteurs->end(),
                   [&](const CXDescripteur& autre) { return autre.m_nIdentifiant == nIdentifiant; });
  return trouve == m_ptabDescripteurs->end() ? nullptr : &*trouve;
}

void CXPorteurDescripteurs::EcritListeDescripteurs(CXSerialBuffer& buffer) const {
  const uint32_t nListe = buffer.DebutBloc();
  buffer.__FluxEcritU32(kVersionListe);
  buffer.EcritTailleBloc(buffer.DebutBloc());  // for a later version
  buffer.__FluxEcritU32(m_ptabDescripteurs ? m_ptabDescripteurs->size() : 0);
  if (m_ptabDescripteurs) {
    for (const CXDescripteur& descripteur : *m_ptabDescripteurs) {
      const uint32_t nElement = buffer.DebutBloc();
      buffer.__FluxEcritU32(descripteur.m_eGenre);
      descripteur.Ecrit(buffer);
      buffer.EcritTailleBloc(nElement);
    }
  }
  buffer.EcritTailleBloc(nListe);
}

bool CXPorteurDescripteurs::bLit(CXSerialBuffer& buffer) {
  m_ptabDescripteurs.reset();
  const uint32_t nFinListe = buffer.nLitTailleBloc();
  uint32_t nVersion, nDescripteurs;
  buffer.__FluxLitU32(nVersion);
  buffer.SetPosition(buffer.nLitTailleBloc());
  buffer.__FluxLitU32(nDescripteurs);
  if (nDescripteurs) m_ptabDescripteurs = std::make_unique<std::vector<CXDescripteur>>();
  bool bLus = true;
  for (; nDescripteurs && bLus; --nDescripteurs) {
    const uint32_t nFin = buffer.nLitTailleBloc();
    uint32_t nGenre;
    buffer.__FluxLitU32(nGenre);
    CXDescripteur descripteur;
    descripteur.m_eGenre = static_cast<CXDescripteur::Genre>(nGenre);
    bLus = nFin <= nFinListe && descripteur.bLit(buffer) && buffer.nPosition() <= nFin;
    if (bLus) m_ptabDescripteurs->push_back(std::move(descripteur));
    buffer.SetPosition(nFin);
  }
  buffer.SetPosition(nFinListe);
  return bLus;
}
