#pragma once

#include <cstdint>
#include <string>
#include <vector>

class CValeurDynamique;
class CXSz;

/// The numbered texts of a launch zone.
enum TexteZone : uint32_t {
  TZ_OPTIONS = 1,  // the launch options of an automated run
  TZ_ETAT = 2,     // print destination and parameters of a report
  TZ_CODE = 7,     // name of the code element to run
};

/// What the editor hands to a program that it starts for a test: two lists of parameter values and a list of
/// numbered texts, in shared memory that has a name. The object keeps a copy of what it read.
class CXZoneMemoirePartagee {
 public:
  struct Bloc {
    uint32_t nIdentifiant;  // of a value: the code word of its type, in the low half
    std::string octets;
  };
  using Liste = std::vector<Bloc>;

  /// Without a name: the first one that no zone has.
  explicit CXZoneMemoirePartagee(const char* pszNom = nullptr);

  /// False: there is no such zone, another account made it, or its content is damaged. The lists are then
  /// empty.
  [[nodiscard]] bool bOuvre();
  void Vide();

  const std::string& Nom() const { return m_nom; }
  const Liste& Valeurs(int32_t nListe) const { return m_tabValeurs[nListe]; }  // 0 or 1
  void ChargeValeurZone(int32_t nListe, uint32_t nIndice, CValeurDynamique& valeur) const;
  /// False, and the text stays as it is, when there is none of that number.
  bool bLitTexteZone(uint32_t nIdentifiant, CXSz& szTexte) const;

 private:
  std::string m_nom;
  Liste m_tabValeurs[2];
  Liste m_tabTextes;
};
