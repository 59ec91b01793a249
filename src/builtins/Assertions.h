#pragma once

/// Whether assertions of programs are checked: in test runs, and when the program wants it.
inline bool gbAssertions = false;
