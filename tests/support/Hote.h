#pragma once

/// The host, as the library makes it when it is loaded; once for the process.
void InitHote();
