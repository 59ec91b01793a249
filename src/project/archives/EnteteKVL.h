#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "foundation/strings/Sz.h"
#include "foundation/strings/codecs/Guid.h"

class CXSerialBuffer;

constexpr uint32_t kVersionKVL = 601;         // of the archives written
constexpr uint32_t kVersionLecteurKVL = 600;  // the oldest reader that they need

/// What an archive asks of the engine. The other bits are only kept for those who ask.
enum DrapeauKVL : uint32_t {
  DK_COMPRESSE = 0x1,  // the parts of archives up to version 4
  DK_REND_FICHIER = 0x20,
  DK_REFUSE_CHARGEMENT = 0x40,  // by the language
  DK_ANALYSE_PROPRE = 0x100,
  DK_FUSIONNE = 0x400,  // as a component
  DK_PATCHS = 0x800,
  DK_CONTEXTES_NOMMES = 0x1000,
  DK_COMPAGNON = 0x200000,
  DK_INCLUSE = 0x800000,  // never a file of its own
  DK_COMPOSANT_PARTAGE = 0x1000000,
  DK_SANS_COLLECTE = 0x2000000,
  DK_ENREGISTREMENT = 0x4000000,
};

/// The texts of a header, by their number. What the others mean is up to those who set them.
enum TexteKVL {
  TK_SOCIETE = 2,
  TK_COPYRIGHT = 3,
  TK_VERSION = 4,
  TK_DESCRIPTION = 5,
  TK_VERSION_COMPATIBLE = 6,  // the oldest one that it replaces
  TK_EMAIL = 9,
  TK_INTERNET = 10,
  TK_DONNEES_CC = 11,
  TK_NAMESPACE = 12,
  TK_ASSEMBLAGE = 13,
  TK_NOMBRE = 15,
};

/// Where a block lies in the data of an archive.
struct SBlocKVL {
  uint64_t nPosition = 0;
  uint32_t nTaille = 0;  // 0: there is none
};

/// What an archive tells about itself.
struct SEnteteKVL {
  uint32_t nVersion = kVersionKVL;
  uint32_t nDrapeaux = 0;

  // The header block, in its order but for the texts.
  CXSz tabTextes[TK_NOMBRE + 1];  // from 1
  std::string tabBlocs[2];        // the second lists the component references
  uint32_t nVersionRequise = kVersionLecteurKVL;
  uint32_t nMot1 = 0;
  uint64_t nIdentifiant = 0;  // of this build
  CXSz szTampon;              // of the engine that wrote it, at most 10 characters
  uint32_t nDeploiement = 0;
  uint32_t nDeploiementMinimal = 0;
  uint32_t nNiveauPatch = 0;
  SGuid guid;
  uint32_t nMineure = 0;  // of the container header
  uint32_t nDrapeaux2 = 0;
  uint16_t tabDate[3] = {};  // day, month, year
  SBlocKVL blocA, blocB;
  uint32_t nMot6 = 0xFFFFFFFF;
  std::vector<uint32_t> tabValeurs;
  uint32_t nMot7 = 0;

  void LitBloc(CXSerialBuffer& buffer);    // as much as its version has
  void EcritBloc(CXSerialBuffer& buffer);  // as of today, by this engine
};
