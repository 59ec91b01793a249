#pragma once

#include <cstdint>
#include <string>

/// What the editor wants of a program that it starts: the options of its launch text.
struct STLaunchParams {
  // What runs. Folders end with a backslash.
  std::string projet;
  std::string composant, projetTeste;
  std::string premierElement, element;
  int32_t nGenrePremierElement = 0;
  bool bScenario = false;  // the first element is an automated test
  std::string test, bibliothequeTestee;
  std::string zone;  // names the shared memory with the arguments of the first element
  std::string ligneCommande;
  std::string dossier, dossierWeb, dossierDonnees, infoGo, web, ccc;
  int32_t nPlateforme = 0;
  bool bAndroid = false, bWindowsPhone = false, bVista = false, bPHP = false, bRequete = false;
  bool bService = false;
  int32_t nLangue = -1, nLI = -1;  // -1: none
  int32_t nVersion = 16;
  std::string produit, versionProduit;
  std::string utilisateurTXM, motDePasseTXM;

  // How it is watched.
  std::string debogueur;  // its connection text
  bool bReset = false;
  std::string trace;  // "O": stops at once
  std::string dump;   // to look at in place of a run
  uint64_t nPositionDump = 0;
  bool bAudit = false;
  std::string profileur;

  // Where the editor has put what it compiled for the user and the configuration.
  std::string utilisateur, baseConfiguration;
  int32_t nConfiguration = -1;  // -1: none
  std::string dossierConfiguration, cheminConfiguration;
  std::string dossierNumero;  // below it; empty: none
};

void ParseLaunchOptions(STLaunchParams& st, const char* pszOptions);
/// When a component is debugged, the project that tests it runs.
void ApplyProjectUnderTest(STLaunchParams& st);
void ComputeCPLFolder(STLaunchParams& st, bool bBase, const char* pszSuite);
/// The number counts when the launch names none.
void SelectConfigIdFolder(STLaunchParams& st, int32_t nConfiguration);
/// The code file that the editor has compiled for this launch.
std::string FichierCodeLancement(const STLaunchParams& st, const std::string& nom);
