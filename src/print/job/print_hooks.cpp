/*
 * Answers the one set of hooks that the features share.
 */
#include "print/job/print_hooks.h"

#include "framework/features/features.h"

PrintHooks& GetPrintHooks() {
  return GetFeatures().Shared<PrintHooks>();
}
