/*
 * Declares the function that puts a file named by a statement into the library.
 */
#pragma once

#include "resource_compiler/catalog.h"
#include "resource_compiler/library_writer.h"

namespace resource_compiler {

void CompilePlainFile(const Statement& statement, const Catalog& catalog, LibraryWriter& library);

}  // namespace resource_compiler
