#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

/// Writes compiled code, byte by byte or by what its instructions do. Places, variables, texts and procedures
/// are named; what a name stands for is filled in when the image is made, so it may come later.
///
///   c.entier(0).ecris("i").ici("encore");
///   c.lis("i").op(216).variable("i").entier(10).op(191).vers("fin").saute("encore").ici("fin").fin();
class Code {
 public:
  explicit Code(int nVersion) : m_nVersion(nVersion) {}

  // Bytes, and operands that need more than their value.
  Code& op(uint8_t nOpcode) { return u8(nOpcode); }
  Code& u8(uint8_t n) { return brut(n); }
  Code& u16(uint16_t n) { return brut(n); }
  Code& u32(uint32_t n) { return brut(n); }
  Code& u64(uint64_t n) { return brut(n); }
  Code& reel(double r) { return brut(r); }
  Code& mot(uint32_t n) {
    return nLien() == 4 ? u32(n) : u64(n);
  }  // where the format has room for an address
  Code& octets(std::string_view octets);
  Code& variable(std::string nom) { return note(kVariable, std::move(nom), 2); }      // u16: its number
  Code& vers(std::string place) { return note(kSaut, std::move(place), 4); }          // i32: jump offset
  Code& position(std::string place) { return note(kPosition, std::move(place), 4); }  // u32: from the start
  Code& cle(std::string procedure) { return note(kCle, std::move(procedure), 12); }
  Code& texte(std::string texte) {
    return note(kTexte, std::move(texte), nLien());
  }                                                       // 8 bytes from format 400
  Code& bloc(const std::function<void(Code&)>& contenu);  // a u32 with the size of what follows, and that

  // What is to be found here.
  Code& ici(std::string place);
  Code& ligne(uint32_t nLigne);
  Code& finProcedure() { return traitement(0); }  // where an error leaves the procedure
  Code& casErreur() { return traitement(1); }
  Code& casException() { return traitement(2); }

  // Instructions that most tests need.
  Code& vide() { return op(11); }
  Code& entier(int32_t n) { return op(163).u32(n); }
  Code& chaine(std::string texte) { return op(nLien() == 4 ? 10 : 224).texte(std::move(texte)); }
  Code& lis(std::string nom) { return op(157).variable(std::move(nom)); }
  Code& ecris(std::string nom) { return op(158).variable(std::move(nom)); }
  Code& reference(std::string nom) { return op(25).variable(std::move(nom)); }
  Code& saute(std::string place) { return op(20).vers(std::move(place)); }
  Code& sauteSiFaux(std::string place) { return op(21).vers(std::move(place)); }
  /// After a `vide()` for the result and the arguments. Without a result nothing remains on the stack.
  Code& appelle(std::string procedure, int nArguments, bool bResultat = true);
  /// A function of a component, 0 for the engine's, with the arguments on the stack as for `appelle`.
  Code& fonction(int nComposant, int nFonction, int nSyntaxe, int nArguments, bool bResultat = true);
  Code& renvoie() { return op(5); }
  Code& fin() { return op(0); }

 private:
  friend class ImageModule;

  enum Genre { kSaut, kPosition, kVariable, kCle, kTexte };
  struct Trou {
    Genre genre;
    size_t position;
    std::string nom;
  };
  struct Repere {
    std::string nom;
    size_t position;
  };
  struct Ligne {
    uint32_t nLigne;
    size_t position;
  };

  template <class T>
  Code& brut(T valeur) {
    m_octets.append(reinterpret_cast<const char*>(&valeur), sizeof valeur);
    return *this;
  }
  Code& note(Genre genre, std::string nom, size_t nOctets);
  Code& traitement(int nRang);
  int nLien() const { return m_nVersion < 400 ? 4 : 8; }

  int m_nVersion;
  std::string m_octets;
  std::vector<Trou> m_trous;
  std::vector<Repere> m_reperes;
  std::vector<Ligne> m_lignes;
  uint32_t m_traitements[3] = {};
};
