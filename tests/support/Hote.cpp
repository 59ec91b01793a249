/*
 * Creates the engine parameters, then the application, on the first InitHote call, and tears them
 * down in reverse at process exit.
 */
#include "support/Hote.h"

#include "host/Application.h"

namespace {

struct Hote {
  Hote() {
    gpclParametresMoteur = new CParametresMoteur;
    gpclApplication = new CApplication(nullptr);
  }
  ~Hote() {
    if (gpclApplication) gpclApplication->m_clContexte.Detruit(1);
    delete std::exchange(gpclParametresMoteur, nullptr);
  }
};

}  // namespace

CApplication& InitHote() {
  static const Hote hote;
  return *gpclApplication;
}
