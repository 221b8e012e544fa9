/*
 * Hands its callers the same FileEvents, shared through the features.
 */
#include "document/saving/file_events.h"

#include "framework/features/features.h"

FileEvents& GetFileEvents() {
  return GetFeatures().Shared<FileEvents>();
}
