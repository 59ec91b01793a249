#pragma once

#include "values/Valeur.h"

/// A value that a function needs for itself; released at its end.
class CCelluleLocale : public SValeurVM {
 public:
  explicit CCelluleLocale(CVM* pclVM) : m_pclVM(pclVM) {}
  CCelluleLocale(const SValeurVM& source, CVM* pclVM) : m_pclVM(pclVM) { Copie(source, *this); }
  CCelluleLocale(const CCelluleLocale&) = delete;
  CCelluleLocale& operator=(const CCelluleLocale&) = delete;
  ~CCelluleLocale() { Libere(m_pclVM); }

 private:
  CVM* m_pclVM;
};
