#pragma once

class CApplication;

/// The host, as the library makes it when it is loaded; once for the process.
CApplication& InitHote();
