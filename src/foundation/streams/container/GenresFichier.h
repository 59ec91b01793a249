#pragma once

#include <cstdint>

class IXStream;

/// The type in the header of a file of the system: 0 for any other file, -1 for one that cannot be opened.
int32_t nGetTypeFichier(const char* pszChemin);
int32_t nLitTypeEntete(IXStream& stream);

/// The file extension of a kind of project elements, with its dot; empty when it has none.
const char* pszExtensionElement(uint32_t nGenre);

/// The product family of a platform mode; null when there is none.
const char* pszNomFamilleProduit(int32_t nMode);
