#pragma once

// The key texts under which stored files are scrambled, fixed for good: a file opens only with the text that
// it was written with. They keep content from being read by chance and protect no secret. There is no
// built-in credential: a project that names no group-ware key has an empty one.

inline constexpr char kszCleArchive[] = "oak-door/lantern";
inline constexpr char kszCleBlocCode[] = "Harvest 47";
inline constexpr char kszCleDescription[] = "Seven lanterns stood along the road to the mill";

static_assert(sizeof kszCleArchive == 16 + 1);
static_assert(sizeof kszCleBlocCode == 10 + 1);
static_assert(sizeof kszCleDescription == 47 + 1);
