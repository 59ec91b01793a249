#pragma once

#include <string>

#include "project/archives/KVL.h"

// The archives that the process has loaded. Who asks for one that is there already gets it too; it closes
// with the last release. Null: it could not be opened, and the error, which may be null, tells why.

/// A loaded archive.
class CKVLChargee final : public CKVL {
 public:
  int32_t nReferences = 0;
  void* pProprietaire = nullptr;         // whom the host heard about
  CKVLChargee* pclPrecedente = nullptr;  // the one loaded before

  // What was asked for, beside the file.
  uint64_t nDebut = 0;
  void* hModule = nullptr;
  std::string typeRessource;
  uint16_t nRessource = 0;
  CXMemStream* pclFlux = nullptr;
};

constexpr uint32_t kEssaieExecutable = 4;  // beside OptionKVL: the library that a program file tells of

struct STDemandeChargementKVL {
  const char* pszChemin = nullptr;
  uint64_t nDebut = 0;  // of the archive in its file
  uint32_t nDrapeaux = 0;
  CXMemStream* pclFlux = nullptr;             // the memory that holds an included library without a path
  const STElementKVL* pclIncluant = nullptr;  // the element in which the library lies
};

CKVLChargee* pclChargeKVL(CXError* pclErreur, const STDemandeChargementKVL& stDemande, void* pProprietaire);
CKVLChargee* pclChargeKVLInclus(CXError* pclErreur, const STDemandeChargementKVL& stDemande);
CKVLChargee* pclChargeKVLRessources(CXError* pclErreur, void* hModule, const char* pszType, uint16_t nNumero);
CKVLChargee* pclChargeKVLStream(CXError* pclErreur, IXStream& flux);  // never shared
void AjouteReferenceKVL(CKVLChargee& kvl);
void LibereKVL(CKVLChargee* pclKVL);

/// Null when it is not loaded. Adds no reference.
CKVLChargee* pclChercheKVLRessources(void* hModule, const char* pszType, uint16_t nNumero);

void VideRegistreKVL();  // at library end

/// Hears of what the engine does, when the host installs one.
struct INotificationHote {
  virtual void Notifie(void* pProprietaire, uint32_t nEvenement, const char* pszTexte) = 0;  // 0

 protected:
  ~INotificationHote() = default;
};
constexpr uint32_t kEvenementKVLChargee = 9;
void SetNotificationHote(INotificationHote* piNotification);
