#pragma once

#include <functional>

#include "support/Machine.h"
#include "support/Programme.h"

/// A null integer.
inline const Valeur kNul{0x108, int64_t{0}};

/// Writes the instruction that pushes a constant.
inline Code& pousse(Code& c, const Valeur& valeur) {
  switch (valeur.type) {
    case 8:
      return c.entier(std::get<int64_t>(valeur.contenu));
    case 19:
      return c.chaine(std::get<std::string>(valeur.contenu));
    case 12:
      return c.op(9).u16(12).reel(std::get<double>(valeur.contenu));
    case 9:
      return c.op(9).u16(9).u64(std::get<int64_t>(valeur.contenu));
    default:
      return c.op(9).u16(valeur.type).u32(std::get<int64_t>(valeur.contenu));
  }
}

/// What the code returns in a procedure with locals of the plain types: i, j (integers), r (real), s
/// (string), m (currency), b (boolean). Both instruction sets must agree, unless the code is for the newer
/// one alone.
inline Valeur execute(const std::function<void(Code&)>& code, bool bNouveau = false) {
  Valeur resultats[2];
  for (const int version : {500, 102}) {
    if (version == 102 && bNouveau) break;
    Programme p(version);
    p.procedure("f")
        .locale("i", 8)
        .locale("j", 8)
        .locale("r", 12)
        .locale("s", 19)
        .locale("m", 10)
        .locale("b", 1)
        .code(code);
    resultats[version == 102] = p.appelle("f");
    const CVM& vm = p.machine().vm();
    EXPECT_EQ(vm.pSommet(), vm.m_pBase) << "cells remain on the stack";
  }
  EXPECT_EQ(resultats[0], bNouveau ? resultats[0] : resultats[1]) << "newer and older instruction set";
  return resultats[0];
}
