#pragma once

#include <cstdint>
#include <vector>

class CContexteVM;

/// The names of a project's elements of one kind, then those that the projects and components below it add.
/// `nDynamique` chooses pages; -1: all.
void ChercheElementsComposants(CContexteVM& contexte, std::vector<const char*>& tabNoms, uint32_t nGenre,
                               int32_t nDynamique);
