/*
 * Compiles a piece of source in memory, through the same catalog and compiler as real sources, and
 * returns a library to read from.
 */
#include "resource_compiler/testing/test_resources.h"

#include "platform/font.h"
#include "resource_compiler/compiler.h"
#include "resource_compiler/source_files.h"

ResourceLibrary CompileTestSource(std::string_view source, const std::filesystem::path& name) {
  using namespace resource_compiler;
  // Static, so the headers and shipped sources are read once, at the first call. The order
  // matters: the shipped catalog is built with these constants.
  static const Constants constants(ReadCodeHeaders(RESOURCES_FOLDER));
  static const Catalog shipped(ReadSources(RESOURCES_FOLDER), constants);

  const platform::FontsWithoutDisplay fonts;
  const Catalog catalog({{name, std::string(source)}}, constants, &shipped);
  LibraryWriter library;
  Compile(catalog, library, library);
  return ResourceLibrary(library.Bytes());
}
