#include "diagnostics/LaunchParams.h"
#include "foundation/streams/container/GenresFichier.h"
#include "host/Application.h"
#include "project/loading/Chargement.h"

/// The code of an element that the editor has compiled for a test: -2 outside of tests and for kinds without
/// code, -1 when it can't be read.
int32_t CContexteVM::nChargeCodeTest(const char* pszElement, uint32_t nGenre, COrigine& origine,
                                     STLienExecution** ppstLien) {
  const STLaunchParams* const pst = m_pstLancement ? m_pstLancement : gpclApplication->m_pstLancement.get();
  if (!pst || !*pszExtensionCode(nGenre)) return -2;
  const std::string nom = std::string(pszElement) + pszExtensionElement(nGenre) + pszExtensionCode(nGenre);
  return nOuvreFichierCode(FichierCodeLancement(*pst, nom).c_str(), nGenre, *this, origine, ppstLien,
                           nullptr);
}
