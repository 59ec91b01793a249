/*
 * Keeps each new link in the host's list until a machine takes it over or it is destroyed. Both
 * ways out look the link up by its address and lift it from the list under one mutex; they differ
 * only in what becomes of the pointer. Registering fills the link first and takes the lock just
 * for the insertion.
 */
#include "host/LienExecution.h"

#include <algorithm>
#include <mutex>

#include "foundation/Partage.h"
#include "host/Application.h"

namespace {

constinit std::mutex gVerrou;  // of the host's list: any thread loads code

std::unique_ptr<STLienExecution> pstRetire(STLienExecution* pstLien) {
  const VerrouPartage verrou(gVerrou);
  auto& tabLiens = gpclApplication->m_tabLiens;
  const auto trouve = std::ranges::find(tabLiens, pstLien, &std::unique_ptr<STLienExecution>::get);
  if (trouve == tabLiens.end()) return nullptr;
  auto pstRetire = std::move(*trouve);
  tabLiens.erase(trouve);
  return pstRetire;
}

}  // namespace

STLienExecution* pstEnregistreLienExecution(COrigine& origine, int32_t nMot) {
  auto pstLien = std::make_unique<STLienExecution>();
  pstLien->pclOrigine = &origine;
  pstLien->piLien = origine.pGetInterfaceLien();
  if (origine.m_pclContexte) pstLien->pclCollections = &origine.m_pclContexte->m_tabObjetsCollections;
  pstLien->pclTrace = static_cast<IApplicationTrace*>(&gpclApplication->m_clTrace);
  pstLien->nMotAppelant = nMot;
  const VerrouPartage verrou(gVerrou);
  // The list may move its smart pointers as it grows, but the link itself stays where it is, so
  // this address remains valid.
  return gpclApplication->m_tabLiens.emplace_back(std::move(pstLien)).get();
}

void RetireLienExecution(STLienExecution* pstLien) {
  // Giving up the smart pointer leaves the link alive for the caller; for a link that is not in
  // the list it holds null and nothing happens.
  pstRetire(pstLien).release();
}

void SupprimeLienExecution(STLienExecution* pstLien) {
  // The unused result destroys the link here, after pstRetire has let go of the lock.
  pstRetire(pstLien);
}
