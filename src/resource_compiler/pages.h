#pragma once

#include "resource_compiler/catalog.h"
#include "resource_compiler/library_writer.h"

namespace resource_compiler {

// An action has no record: each page that has its button gets a copy.
void CheckAction(const Statement& statement, const Catalog& catalog);
void CompileActivity(const Statement& statement, const Catalog& catalog, LibraryWriter& library);
void CompilePage(const Statement& statement, const Catalog& catalog, LibraryWriter& library);

}  // namespace resource_compiler
