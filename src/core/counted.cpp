/*
 * Drops one reference and deletes the object with the last.
 */
#include "core/counted.h"

void TCountedObject::DropCount() const {
  if (--count_ <= 0) delete this;
}
