/*
 * Advises the kernel about the whole 2 MiB pages inside a block.
 */
#include "core/huge_pages.h"

#include <sys/mman.h>

#include <memory>

void PreferHugePages(void* start, size_t size) {
  constexpr size_t kHugePage = 2 << 20;
  // std::align moves start up and shrinks size, or returns null when no whole page fits.
  if (std::align(kHugePage, kHugePage, start, size)) madvise(start, size - size % kHugePage, MADV_HUGEPAGE);
}
