#include "document/saving/file_events.h"

FileEvents& GetFileEvents() {
  static FileEvents events;
  return events;
}
