/*
 * Loads libcups on first use and looks its functions up by name.
 */
#include "platform/printing/cups_library.h"

#include <dlfcn.h>

#include "core/failure.h"

namespace platform {
namespace {

void* CupsLibrary() {
  // Initialised once, even with several threads; a failed load is kept too.
  static void* const library = dlopen("libcups.so.2", RTLD_LAZY);
  return library;
}

}  // namespace

bool HasCupsLibrary() {
  return CupsLibrary() != nullptr;
}

void* FindCupsFunction(const char* name) {
  void* function = HasCupsLibrary() ? dlsym(CupsLibrary(), name) : nullptr;
  if (!function) FailProgramError();
  return function;
}

}  // namespace platform
