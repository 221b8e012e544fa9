#pragma once

#include <cstdint>

#include "document/print_records/halftone_screen.h"

// The built-in spot functions in integers, in which 32767 stands for 1. Only the order of the values counts.
int32_t SpotValue(DotShape shape, int u, int v);
