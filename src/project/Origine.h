#pragma once

class CContexteVM;

/// How a context came to exist, and the way from a machine to it.
class COrigine {
 public:
  CContexteVM* m_pclContexte = nullptr;
};
