#pragma once

#include <cstdint>

class CValeurDynamique;
class CVM;
class CXChaine;
class CXError;
struct SValeurVM;
struct STypeVM;

// Reading values as native data. False: the conversion error is in the error object, which may be null.

/// What an omitted integer argument reads as.
constexpr int32_t kEntierAbsent = static_cast<int32_t>(0x87654321);

/// With bFacultatif a value without type reads as kEntierAbsent.
[[nodiscard]] bool bValeurVersEntier(const SValeurVM& valeur, bool bFacultatif, int32_t& nEntier,
                                     CXError* pclErreur);
/// The same for what an object or element reference stands for, which takes its place in the cell.
[[nodiscard]] bool bValeurVersEntierDeref(SValeurVM& valeur, bool bFacultatif, int32_t& nEntier, CVM* pclVM,
                                          CXError* pclErreur);
[[nodiscard]] bool bValeurVersBooleen(const SValeurVM& valeur, bool& bBooleen, CXError* pclErreur);
[[nodiscard]] bool bValeurVersChaine(const SValeurVM& valeur, CXChaine& chaine, CXError* pclErreur);

/// A copy of the value. Element references are read first, into the cell.
[[nodiscard]] bool bValeurVersDynamique(SValeurVM& valeur, CValeurDynamique& porteur, CVM* pclVM,
                                        CXError* pclErreur);
/// For a value that is no element reference.
[[nodiscard]] bool __bValeurVersDynamique(const SValeurVM& valeur, CValeurDynamique& porteur,
                                          CXError* pclErreur);
/// Of what an object or element reference stands for.
[[nodiscard]] bool bValeurVersDynamiqueDeref(SValeurVM& valeur, CValeurDynamique& porteur, CVM* pclVM,
                                             CXError* pclErreur);
/// Converted to the type that a parameter or property declares.
[[nodiscard]] bool bValeurVersDynamiqueTypee(SValeurVM& valeur, const STypeVM& stAttendu,
                                             CValeurDynamique& porteur, CVM* pclVM, CXError* pclErreur);
/// As other modules take it: objects, instances, structures and containers as interfaces.
[[nodiscard]] bool bValeurVersDynamiqueExterne(SValeurVM& valeur, CValeurDynamique& porteur, CVM* pclVM,
                                               CXError* pclErreur);
