#include "elements/TableVariables.h"

struct CTableVariables::IndexNoms {};
struct CTableVariables::BlocSupplementaire {};

CTableVariables::CTableVariables() = default;
CTableVariables::~CTableVariables() = default;
