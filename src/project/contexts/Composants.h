#pragma once

class CContexteVM;
class CVM;
class CXError;

/// The context of a component that the context's project uses, loaded on first need. Null: error 3103, there is
/// no component of that name, or it could not be loaded.
CContexteVM* pclTrouveComposant(CVM& vm, const char* pszNom, CContexteVM& contexte, CXError* pclErreur);
