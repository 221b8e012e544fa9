#pragma once

// libcups brings twenty other libraries with it, which would take a sixth of every start. So it is not
// linked, but loaded when it is first called.

#include <cups/cups.h>

namespace platform {

bool HasCupsLibrary();
// There must be a library.
void* FindCupsFunction(const char* name);

}  // namespace platform

// CUPS_CALL(cupsServer)() is cupsServer().
#define CUPS_CALL(function) reinterpret_cast<decltype(&::function)>(platform::FindCupsFunction(#function))
