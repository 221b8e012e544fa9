/*
 * Declares the function to which Compile hands each alert statement, to be compiled into a
 * library.
 */
#pragma once

#include "resource_compiler/catalog.h"
#include "resource_compiler/library_writer.h"
#include "resource_compiler/syntax.h"

namespace resource_compiler {

void CompileAlert(const Statement& statement, const Catalog& catalog, LibraryWriter& library);

}  // namespace resource_compiler
