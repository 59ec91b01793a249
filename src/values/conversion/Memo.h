#pragma once

#include <cstdint>

class CXChaine;
class CXFicheTextes;

/// What a binary memo holds, into an empty string or buffer. Its text is no content for a buffer. Without
/// content a string stays empty, a buffer is refused.
[[nodiscard]] int32_t nContenuMemo(CXFicheTextes* pclMemo, bool bBuffer, CXChaine& contenu);
