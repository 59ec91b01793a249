#pragma once

#include "foundation/Interface.h"

class IApplication;
class IGestionnaireModules;

/// What the database module answers for service 76: its manager, version 11.
class IGestionnaireDonnees : public IInterfaceModule {
 public:
  virtual int32_t Release() = 0;  // 6
  virtual void SetApplication(IApplication* piApplication) = 0;
  virtual void SetFichierSecondModule(const char* pszFichier) = 0;  // 8: of the other database module
  virtual void Reserve9() = 0;
  virtual void SetGestionnaireModules(IGestionnaireModules* piGestionnaire) = 0;  // 10

 protected:
  ~IGestionnaireDonnees() = default;
};
