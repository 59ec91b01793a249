#include "project/ModuleCode.h"

#include <cstring>

#include "foundation/Partage.h"
#include "foundation/errors/Error.h"

namespace {

enum Marque : uint16_t {
  kMarqueModule = 0x0CB1,
  kMarqueNom = 0x1BC0,
  kMarqueCode = 0xDEC0,
  kMarqueFinCode = 0xFAFA,
};

/// Reads from an image and never beyond its end; what lies there reads as 0.
class Image {
 public:
  Image(const uint8_t* pImage, size_t nOctets) : m_pImage(pImage), m_nOctets(nOctets) {}

  template <class T>
  T Lit(uint64_t nPosition) const {
    T valeur{};
    if (nPosition + sizeof valeur <= m_nOctets) std::memcpy(&valeur, m_pImage + nPosition, sizeof valeur);
    return valeur;
  }

 private:
  const uint8_t* m_pImage;
  size_t m_nOctets;
};

}  // namespace

CModuleCode::~CModuleCode() = default;

void CModuleCode::AddRef() {
  AjouteReference(m_nReferences);
}
void CModuleCode::Release() {
  if (nRetireReference(m_nReferences) == 0) delete this;
}

bool CModuleCode::bAnalyseEntete(uint8_t* pImage, size_t nOctets, void*, CXError* pclErreur) {
  const Image image(pImage, nOctets);
  m_nVersion = image.Lit<uint16_t>(2);
  const auto nCode = image.Lit<uint32_t>(4);
  const auto nTaille = image.Lit<uint32_t>(uint64_t{nCode} + 2);
  if (image.Lit<uint16_t>(0) != kMarqueModule || m_nVersion < kVersionMinimale ||
      m_nVersion > kVersionMaximale || image.Lit<uint16_t>(image.Lit<uint32_t>(24)) != kMarqueNom ||
      image.Lit<uint16_t>(nCode) != kMarqueCode || nTaille < 6 ||
      image.Lit<uint16_t>(uint64_t{nCode} + nTaille) != kMarqueFinCode) {
    if (pclErreur) {
      pclErreur->SetErreur(1004);
      pclErreur->AjouteInfoDevTexte("Le module n'a pas le bon format");
    }
    return false;
  }
  // Locals, parameters, links and references can't be read yet.
  if (nOctets != uint64_t{nCode} + nTaille + 2 || image.Lit<uint32_t>(12)) {
    if (pclErreur) {
      pclErreur->SetErreur(1001);
      pclErreur->AjouteInfoDevTexte("CModuleCode::bAnalyseEntete");
    }
    return false;
  }
  m_pImage = pImage;
  m_nOctets = nOctets;
  m_pCode = pImage + nCode + 6;
  m_nTailleCode = nTaille - 6;
  return true;
}
