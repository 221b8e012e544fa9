#pragma once

#include "resource_compiler/catalog.h"
#include "resource_compiler/library_writer.h"

namespace resource_compiler {

// Strings, error tables and menus go into `first`, all else into `second`; the two may be one.
// Throws a SourceError with every statement that it refuses. Fonts and SVG must be ready for use.
void Compile(const Catalog& catalog, LibraryWriter& first, LibraryWriter& second);

}  // namespace resource_compiler
