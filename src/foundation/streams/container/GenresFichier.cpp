/*
 * Tells what a file is from its header, and maps numbers of kinds and platform modes to texts.
 * nGetTypeFichier opens the file by its path and leaves the decision to nLitTypeEntete, which also
 * serves a stream already open.
 */
#include "foundation/streams/container/GenresFichier.h"

#include "foundation/ModePlateforme.h"
#include "foundation/streams/FileStream.h"
#include "foundation/streams/container/KVFile.h"

int32_t nGetTypeFichier(const char* pszChemin) {
  CXFileStream fichier;
  const uint32_t nPartage = platform::kShareRead | platform::kShareWrite;
  if (!fichier.bOuvre(pszChemin, platform::kRead, nPartage, platform::kOpenExisting, 0, nullptr)) return -1;
  return nLitTypeEntete(fichier);
}

int32_t nLitTypeEntete(IXStream& stream) {
  SEnteteKV stEntete;
  // The null count demands the whole header, so a file shorter than 20 bytes gives 0 as well; bLu
  // is tested first because stEntete is otherwise unset.
  const bool bLu = stream.bLitA(0, &stEntete, sizeof stEntete, nullptr);
  return bLu && stEntete.nSignature == kSignatureKV ? stEntete.nType : 0;
}

const char* pszExtensionElement(uint32_t nGenre) {
  struct SExtension {
    uint32_t nGenre;
    const char* pszExtension;
  };
  // Kinds may share an extension, as 2 and 8 do, so an extension does not lead back to one kind.
  static constexpr SExtension kExtensions[] = {
      {1, ".kvp"},       {2, ".kvw"},      {3, ".kve"},       {4, ".kvc"},       {5, ".kvr"},
      {7, ".kvg"},       {8, ".kvw"},      {17, ".kxt"},      {18, ".kvt"},      {21, ".kte"},
      {22, ".kvsdl"},    {23, ".kpa"},     {0x101, ".kpp"},   {0x102, ".kpw"},   {0x103, ".kpw"},
      {0x104, ".kpt"},   {0x1001, ".kvp"}, {0x10001, ".kwp"}, {0x10002, ".kwh"}, {0x10005, ".kwt"},
      {0x10006, ".kwh"},
  };
  for (const SExtension& st : kExtensions) {
    if (st.nGenre == nGenre) return st.pszExtension;
  }
  return "";
}

const char* pszNomFamilleProduit(int32_t nMode) {
  switch (nMode) {
    case 0:
      return "Kovalin";
    case 6:
      return "Kovalin Mobile";
    case 20:
      return "KVEtat Utilisateur";
    case kModeWeb:
      return "Pelmora";
    default:
      return nullptr;
  }
}
