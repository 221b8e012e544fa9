/*
 * Declares the functions that compile drawings, patterns and colors. Each Compile function is
 * handed a parsed statement, the catalog and the library that takes the result. DrawingSize is
 * handed no library, so a size can be asked for without adding a record.
 */
#pragma once

#include "core/geometry.h"
#include "resource_compiler/catalog.h"
#include "resource_compiler/library_writer.h"
#include "resource_compiler/syntax.h"

namespace resource_compiler {

void CompilePicture(const Statement& statement, const Catalog& catalog, LibraryWriter& library);
void CompileIcon(const Statement& statement, const Catalog& catalog, LibraryWriter& library);
void CompileCursor(const Statement& statement, const Catalog& catalog, LibraryWriter& library);
void CompileTile(const Statement& statement, const Catalog& catalog, LibraryWriter& library);
void CompilePatterns(const Statement& statement, const Catalog& catalog, LibraryWriter& library);
void CompileColors(const Statement& statement, const Catalog& catalog, LibraryWriter& library);

// Of a picture, an icon or a tile, in logical pixels.
LongPoint DrawingSize(const Statement& statement, const Catalog& catalog);

}  // namespace resource_compiler
