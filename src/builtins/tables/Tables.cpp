#include "builtins/tables/Tables.h"

#include <iterator>

#include "host/modules/Protocole.h"
#include "kovalin/codes.h"

namespace {

const STSyntaxeFonction gtabSyntaxes[] = {
#define FONCTION(...)
#define SYNTAXE(Nom, nParametres, ...) {reinterpret_cast<void*>(Fn##Nom), 0, kSignature##Nom, nParametres},
#include "builtins/tables/Fonctions.def"
};

// Whether a property belongs to the values of a column: 12 to read and write it, 4 only to read.
constexpr uint8_t gtabMatrice[kNombreProprietes][kNombreColonnes] = {
    {0x0C, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0x0C, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0x0C, 0, 0x0C, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0x0C, 0x0C, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0x0C, 0x0C, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0x0C, 0x0C, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0x0C, 0x0C, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0, 0x0C, 0, 0, 0, 0x04, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0, 0x04, 0x04, 0, 0, 0x04, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0, 0, 0, 0x04, 0x04, 0, 0x04, 0x04, 0x04, 0x04, 0x04},
    {0, 0, 0, 0, 0, 0, 0, 0x04, 0, 0, 0x04, 0x04, 0x04, 0x04, 0x04},
    {0x04, 0x04, 0x04, 0x04, 0x04, 0x04, 0x04, 0x04, 0, 0x04, 0x04, 0, 0, 0, 0},
    {0, 0, 0, 0, 0, 0, 0, 0, 0x04, 0, 0, 0, 0, 0, 0},
    {0x04, 0x04, 0x04, 0x04, 0x04, 0x04, 0x04, 0x04, 0, 0x04, 0x04, 0, 0, 0, 0},
    {0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0x0C, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x04, 0x04, 0},
    {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x0C, 0x0C, 0},
};

constexpr const char* gtabTypes[] = {
    "+:000:5:VM:Procédure", "+:000:3:VM:API",        "+:000:1:VM:COMObjet",
    "+:000:2:VM:GUID",      "+:000:6:VM:Définition", "+:000:4:VM:APIParamètre",
    "+:000:7:VM:Variable",  "+:000:8:VM:Propriété",  nullptr};

uint32_t nAdresse(const void* p) {
  return reinterpret_cast<uint32_t>(p);
}

}  // namespace

const STFonctionComposant gtabFonctions[] = {
#define FONCTION(nRang, pszFrancais, pszAnglais, nDrapeaux, nFonction, nSyntaxe, nSyntaxes) \
  {pszFrancais, pszAnglais, nDrapeaux, nFonction, 0, nSyntaxes, gtabSyntaxes + nSyntaxe},
#define SYNTAXE(...)
#include "builtins/tables/Fonctions.def"
};

const STProprieteComposant gtabProprietes[] = {
    {"Année", "Year", 0, 8, 0},
    {"Mois", "Month", 0, 8, 1},
    {"Jour", "Day", 0, 8, 2},
    {"Heure", "Hour", 0, 8, 3},
    {"Minute", "Minute", 0, 8, 4},
    {"Seconde", "Second", 0, 8, 5},
    {"Milliseconde", "Millisecond", 0, 8, 6},
    {"PartieDate", "Date", 0, 0x18, 7},
    {"PartieHeure", "Time", 0, 0x19, 8},
    {"Nom", "Name", 0, 0x13, 9},
    {"Taille", "Size", 0, 8, 10},
    {"Couleur", "Color", 0, 8, 11},
    {"Gras", "Bold", 0, 1, 12},
    {"Italique", "Italic", 0, 1, 13},
    {"Souligné", "Underline", 0, 1, 14},
    {"Barré", "StrikeOut", 0, 1, 15},
    {"Angle", "Orientation", 0, 8, 16},
    {"Condensé", "Condensed", 0x200, 1, 17},
    {"Large", "Large", 0x200, 1, 18},
    {"Etendu", "Extended", 0x200, 1, 19},
    {"Type", "Type", 0, 8, 20},
    {"Classe", "Class", 0, 0x13, 21},
    {"Alphabet", "Charset", 0, 8, 22},
    {"Occurrence", "Occurrence", 0, 8, 23},
    {"Vide", "Empty", 0, 1, 24},
    {"Défaut", "Default", 0, 1, 25},
    {"NbReçus", "NbReceived", 0, 8, 26},
    {"ParAdresse", "ByAddress", 0, 1, 27},
    {"EnJours", "InDays", 0, 0x0C, 28},
    {"EnHeures", "InHours", 0, 0x0C, 29},
    {"EnMinutes", "InMinutes", 0, 0x0C, 30},
    {"EnSecondes", "InSeconds", 0, 0x0C, 31},
    {"EnMillisecondes", "InMilliseconds", 0, 9, 32},
    {"NbThreadAttente", "NbPendingThread", 0, 8, 33},
    {"AjoutTerminé", "AdditionCompleted", 0, 1, 34},
};

const STConstantesVariables gstConstantesVariables = {
    {
#define CONSTANTE(pszFrancais, pszAnglais, nDrapeaux, nType, nNombre) \
  {pszFrancais, pszAnglais, nDrapeaux, {.nValeur = static_cast<uint32_t>(nNombre)}, 0, nType},
#define TEXTE(pszFrancais, pszAnglais, nDrapeaux, pszValeur) \
  {pszFrancais, pszAnglais, nDrapeaux, {.pszTexte = pszValeur}, 0, zqTexteAnsi},
#include "builtins/tables/Constantes.def"
    },
    {{"ErreurDétectée", "ErrorOccurred", 0x10, 0, 0, zqBooléen}},
    0};

uint32_t InfoComposante(uint32_t nCode, uint32_t nIndice) {
  switch (nCode) {
    case kInfoInterface:
      return 9;
    case kInfoVersion:
      return 890;
    case kInfoVersionCompatible:
      return 1;
    case kInfoTexte:
      return nIndice < 2 ? nAdresse("") : 0;
    case kInfoMatrice:
      return nAdresse(gtabMatrice);
    case kInfoNombreColonnes:
      return kNombreColonnes;
    case kInfoConstantes:
      return nAdresse(gstConstantesVariables.tabConstantes);
    case kInfoNombreConstantes:
      return kNombreConstantes;
    case kInfoVariables:
      return nAdresse(gstConstantesVariables.tabVariables);
    case kInfoNombreVariables:
      return 1;
    case kInfoDescripteursTypes:
      return nAdresse(gtabTypes);
    case kInfoNombreDescripteursTypes:
      return std::size(gtabTypes) - 1;
    case kInfoFonctions:
      return nAdresse(gtabFonctions);
    case kInfoNombreFonctions:
      return kNombreFonctions;
    case kInfoProprietes:
      return nAdresse(gtabProprietes);
    case kInfoNombreProprietes:
      return kNombreProprietes;
    default:  // among them the object types, which are not built yet
      return 0;
  }
}
