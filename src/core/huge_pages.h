#pragma once

#include <cstddef>

// For megabytes that have just been allocated and will all be used: asks the system to supply them in large
// pieces. Page by page that takes longer than to fill them. Only a hint, and nothing for a small block.
void PreferHugePages(void* start, size_t size);
