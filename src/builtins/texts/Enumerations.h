#pragma once

#include <algorithm>
#include <vector>

/// Walks through texts that programs have begun with a first or last part and go on with the next one. They
/// are known by their source.
class CEnumerations {
 public:
  struct SParcours {
    const void* pSource;
    bool bArriere;
    size_t nPosition;
    bool bFin = false;
  };

  SParcours& Commence(const void* pSource, bool bArriere, size_t nPosition) {
    Termine(pSource);
    return m_tabParcours.emplace_back(SParcours{pSource, bArriere, nPosition});
  }
  /// Null: none is under way in that direction.
  SParcours* pstSuivant(const void* pSource, bool bArriere) {
    const auto p = std::ranges::find(m_tabParcours, pSource, &SParcours::pSource);
    return p == m_tabParcours.end() || p->bArriere != bArriere ? nullptr : &*p;
  }
  void Termine(const void* pSource) {
    std::erase_if(m_tabParcours, [=](const SParcours& st) { return st.pSource == pSource; });
  }

 private:
  std::vector<SParcours> m_tabParcours;
};
