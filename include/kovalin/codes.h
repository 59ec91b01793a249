#pragma once

// Numbers that cross module borders: the language's type codes and the answers of value routines.

#include <cstdint>

/// Type codes of the language. Bit 0x0100 marks a null value; tests mask it with kMasqueType.
enum CodeType : uint16_t {
  zqInconnu = 0,
  zqBooléen = 1,
  zqEntierSansSigne_1 = 2,
  zqEntierSansSigne_2 = 3,
  zqEntierSansSigne_4 = 4,
  zqEntierSansSigne_8 = 5,
  zqEntier_1 = 6,
  zqEntier_2 = 7,
  zqEntier_4 = 8,
  zqEntier_8 = 9,
  zqMonétaire = 10,
  zqRéel_4 = 11,
  zqRéel_8 = 12,
  zqNumérique = 13,
  zqEntierSystème = 14,
  zqHandle = 15,
  zqChaîneUnicode = 16,
  zqCaractère = 17,
  zqTexteAnsi = 18,  // C text, not owned
  zqChaîne = 19,
  zqSourceDeDonnées = 20,
  zqChaînePascal = 21,
  zqChaîneFixe = 22,
  zqChaîneASCIIZ = 23,
  zqDate = 24,
  zqHeure = 25,
  zqDateHeure = 26,
  zqDurée = 27,
  zqBuffer = 28,
  zqBloc = 29,  // address and size, not owned
  zqMémoBinaire = 30,
  zqVariant = 31,
  zqAutomation = 32,
  zqChampOLE = 33,
  zqTableau = 34,
  zqVariableComposée = 35,
  zqStructure = 36,
  zqInstance = 37,
  zqDescriptionFichier = 53,
  zqDescriptionRubrique = 54,
  zqDescriptionLiaison = 55,
  zqReferenceProcedure = 61,
  zqTableauAssociatif = 62,
  zqPolice = 65,
  zqConnexion = 70,
  zqVariantAlloue = 71,
  zqObjetDotNet = 72,
  zqAdresseCellule = 74,
  zqBlocPorteurs = 83,
  zqTexteUnicode = 110,  // 16-bit C text, not owned
  zqTypeAvancé = 111,
  zqConteneur = 113,
  zqListe = 513,
  zqPile = 514,
  zqFile = 515,
  zqReferenceElement = 0xFE00,
};
constexpr uint16_t kMasqueType = 0xFEFF;
constexpr uint16_t kTypeNull = 0x0100;
constexpr uint16_t kTypeDynamique = 0x1000;  // dynamic array and instance forms

/// Answers of value routines: below 100 a success (above 0 with a warning), from 100 on an error.
enum CodeResultat : int {
  CR_OK = 0,
  CR_DEPASSEMENT = 1,  // the target holds the value cut to its width
  CR_TEXTE_COUPE = 2,  // cut to the caller's capacity
  CR_PAS_UNE_DATE = 3,
  CR_PAS_UNE_HEURE = 4,
  CR_MEMOIRE = 100,
  CR_DIVISION_PAR_ZERO = 101,  // also an infinite or indefinite real quotient
  CR_PORTEUR_VIDE = 102,
  CR_VALEUR_MARQUEE = 103,
  CR_TYPES_REFUSES = 104,
  CR_OPERATION_REFUSEE = 105,  // also a source buffer shorter than the target's data
  CR_INCOMPARABLES = 106,
  CR_TAILLE = 108,  // 0x7FFFFF00 bytes or more
  CR_DATE_INVALIDE = 110,
  CR_CENTIEMES_NEGATIFS = 111,
  CR_DUREE_TROP_COURTE = 112,
  CR_MEMO_ILLISIBLE = 114,
};
constexpr uint32_t kTailleRefusee = 0x7FFFFF00;
