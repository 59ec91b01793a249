#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "support/Code.h"
#include "support/Valeur.h"

class ContexteEssai;
class Machine;
struct STBlocCode;

/// A type as the compiler writes it: the code, and for some codes a number or a name behind it.
struct Type {
  Type(int nCode) : nCode(nCode) {}
  Type(int nCode, uint32_t nTaille);        // precision, scale or capacity
  Type(int nCode, const std::string& nom);  // a class or object type
  int nCode;
  std::string suite;
};

/// A procedure in the making. Variables are numbered in the order of their declaration.
class Procedure {
 public:
  enum Drapeau { kSansPlace = 1, kParReference = 2 };

  Procedure& parametre(std::string nom, Type type, int nDrapeaux = 0);
  Procedure& optionnel(std::string nom, Type type,
                       int nDrapeaux = 0);  // its default: the code after opcode 4
  Procedure& locale(std::string nom, Type type, int nDrapeaux = 0);
  Procedure& code(const std::function<void(Code&)>& ecrit);

  // What most tests leave as it is.
  Procedure& genre(int nGenre);  // the kind byte; bit 0 adds the list of secondary variables
  Procedure& secondaire(std::string nom, Type type, int nMot = 0xFFFF, int nDrapeaux = 0);
  Procedure& cle(uint64_t nObjet, uint32_t nCode);
  Procedure& conteneur(std::string nom);  // the window, page or class that it belongs to
  Procedure& automatisme(uint32_t nBits, uint32_t nPeriode = 100, uint32_t nOptionsThread = 0);

  using Operande = std::variant<int, std::string>;
  Procedure& referenceExterne(uint32_t nGenre, Operande premier, Operande nom = 0);
  Procedure& referenceElement(const std::function<void(Code&)>& ecrit);

 private:
  friend class ImageModule;
  friend class Programme;

  struct Variable {
    std::string nom;
    Type type;
    int nMot;  // parameter slot
    int nDrapeaux;
  };

  Procedure(std::string nom, uint64_t nObjet, uint32_t nCode, int nVersion)
      : m_nom(std::move(nom)),
        m_nObjet(nObjet),
        m_nCode(nCode),
        m_code(nVersion),
        m_externes(nVersion),
        m_elements(nVersion) {}

  std::string m_nom, m_conteneur;
  uint64_t m_nObjet;
  uint32_t m_nCode;
  int m_nGenre = 0, m_nMinimum = 0, m_nMaximum = 0;
  std::vector<Variable> m_locales, m_secondaires;
  uint32_t m_automatisme[5] = {0, 100, 100, 1, 0};
  Code m_code, m_externes, m_elements;
  uint16_t m_nExternes = 0, m_nElements = 0;
};

/// A program written instruction by instruction. It becomes the bytes that the compiler would store, passes
/// through the engine's own loader and runs:
///
///   Programme p(500);
///   p.procedure("twice").parametre("n", 8).code([](Code& c) { c.lis("n").lis("n").op(134).renvoie(); });
///   EXPECT_EQ(p.appelle("twice", {21}), 42);
///
/// A name that nothing defines throws std::logic_error.
class Programme {
 public:
  explicit Programme(int nVersion = 500, std::string module = "Test");
  Programme(const Programme&) = delete;
  Programme& operator=(const Programme&) = delete;

  Procedure& procedure(std::string nom);

  std::string image(std::string_view procedure) const {
    return image(trouve(procedure));
  }                                                     // a compiled module
  std::string fichier(int nVersionFichier = 15) const;  // a code file with all of them

  /// Runs a procedure on a machine that the program keeps for this (support/Machine.h). The result, none when
  /// the procedure has none, or Erreur(number).
  Valeur appelle(const std::string& procedure, const std::vector<Valeur>& arguments = {});
  Machine& machine();

  /// The loaded code, read on first use: procedures must be complete then.
  ContexteEssai& contexte();
  void charge(std::string_view fichier);  // runs this code file in place of fichier()
  STBlocCode& bloc(const std::string& procedure);

 private:
  friend class ImageModule;

  const Procedure& trouve(std::string_view nom) const;
  std::string image(const Procedure& procedure) const;

  int m_nVersion;
  std::string m_module;
  std::list<Procedure> m_procedures;
  std::shared_ptr<ContexteEssai> m_pContexte;
  std::shared_ptr<Machine> m_pMachine;
};
