#pragma once

#include "values/Valeur.h"
#include "values/conversion/Donnees.h"

/// Changes the string behind a handle in a storage, which may lie at any address. Answers what the operation
/// answers.
template <class Operation>
auto ChangeChaine(void* pStockage, Operation operation) {
  SValeurVM cellule;
  cellule.SetContenu(LitDonnee<char*>(pStockage));
  const auto reponse = operation(cellule.Chaine());
  EcritDonnee(pStockage, cellule.pContenu());
  return reponse;
}
