#pragma once

#include <cstdint>

class CAccesseur;
class CCallbackConteneur;
class CConteneur;
class CTableau;
class CTableauAssociatif;
class CValeurDynamique;
class CVarInterfaceExterne;
class CVM;
class CXChaine;
class CXError;
class CXSz;
class IServicesValeur;
struct SDefinition;
struct STDesignationCellule;
struct STDesignationPropriete;
struct STReferenceObjet;
struct STTexteAffichage;
struct STypeVM;
struct SValeurVM;
struct stIndicesTableau;

/// What eGetGenreElement answers.
enum GenreElement : int32_t {
  GE_VARIABLE = 1,
  GE_PROPRIETE_CHAMP,
  GE_PROPRIETE_OBJET,
  GE_RUBRIQUE,
  GE_PROPRIETE_QD,
  GE_SOUS_CHAINE,
  GE_PROPRIETE_PAGE,
  GE_MEMBRE_NOMME,
  GE_SERIE_GRAPHE,
  GE_AUTOMATION,
  GE_PARTIE,
  GE_PARAMETRE,
  GE_VALEUR,
  GE_ELEMENT_ASSOCIATIF,
  GE_CONTENEUR,
  GE_MEMBRE_INDEXE,
  GE_MEMBRE_INDEXE_17,
  GE_OBJET_NATIF,
  GE_PROPRIETE_DYNAMIQUE,
  GE_TABLEAU,
  GE_BITS,
  GE_ACCESSEUR,
  GE_REFERENCE_INSTANCE,
  GE_INSTANCE_STRUCTURE,
  GE_PROCEDURE,
  GE_MEMBRE_EXTERNE,
  GE_REFERENCE_EXTERNE,
  GE_DOTNET,
  GE_MEMBRE_INDEXE_29,
};

CVM* pclVMDesServices(IServicesValeur* piServices);     // the machine whose interface it is; null for null
void DetacheElement(CVarInterfaceExterne* piVariable);  // when its element goes; modules may keep it

/// Anything that compiled code can read, write, convert, step, index or enumerate. The machine and the
/// instructions know nothing else of it. Whoever holds a reference owns a part of it; made with one.
class CElement {
 public:
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-parameter"
#define ABSTRAITE(nPosition, Resultat, Nom, Arguments) virtual Resultat Nom Arguments = 0;
#define CONSTANTE(nPosition, Resultat, Nom, Arguments, Reponse) \
  virtual Resultat Nom Arguments {                              \
    return Reponse;                                             \
  }
#define DEFAUT(nPosition, Resultat, Nom, Arguments) virtual Resultat Nom Arguments;
#define COMPTE(nPosition, Resultat, Nom, Arguments) virtual Resultat Nom Arguments;
#include "elements/ElementOperations.def"
#pragma GCC diagnostic pop

  CElement(const CElement&) = delete;
  CElement& operator=(const CElement&) = delete;

 protected:
  CElement() = default;
  ~CElement() {
    if (m_piVariable) DetacheElement(m_piVariable);
  }

  int32_t m_nReferences = 1;
  CVarInterfaceExterne* m_piVariable = nullptr;  // as component modules see the element; made on first use
};
static_assert(sizeof(CElement) == 12);

/// A copy of a container or an object into a holder, independent of the element.
[[nodiscard]] bool bDupliqueVersDynamique(CElement& element, CValeurDynamique& porteur, CVM* pclVM,
                                          CXError* pclErreur);

/// Positions of the operations, which their order in the list must give.
namespace PositionElement {
enum : uint32_t {
#define OPERATION(nPosition, Nom) Nom,
#include "elements/ElementOperations.def"
  kNombre
};
#define OPERATION(nPosition, Nom) static_assert(Nom == nPosition);
#include "elements/ElementOperations.def"
static_assert(kNombre == 87);
}  // namespace PositionElement
