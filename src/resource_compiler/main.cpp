/*
 * A command line tool that compiles a folder of sources into two libraries. The constants from the
 * code headers come first, because the catalog is built with them; a single call to Compile then
 * fills both libraries. Errors travel up as exceptions to main, which prints them and returns a
 * failing status.
 */
#include <cstdlib>
#include <filesystem>
#include <iostream>

#include "core/failure.h"
#include "foundation/files/file_replacement.h"
#include "foundation/resources/resources.h"
#include "platform/font.h"
#include "resource_compiler/compiler.h"
#include "resource_compiler/source_files.h"

namespace resource_compiler {
namespace {

void CompileFolder(const std::filesystem::path& sources, const std::filesystem::path& output) {
  const platform::FontsWithoutDisplay fonts;
  const Constants constants(ReadCodeHeaders(sources));
  const Catalog catalog(ReadSources(sources), constants);
  LibraryWriter first;
  LibraryWriter second;
  Compile(catalog, first, second);
  // Both libraries are compiled before the first is written, so a mistake in the sources leaves
  // the old files in place.
  ReplaceFileContents(output / kFirstLibraryName, first.Bytes());
  ReplaceFileContents(output / kSecondLibraryName, second.Bytes());
}

}  // namespace
}  // namespace resource_compiler

int main(int argc, char** argv) {
  if (argc != 3) {
    std::cerr << "usage: compile_resources <folder of the sources> <folder for the libraries>\n";
    return EXIT_FAILURE;
  }
  try {
    resource_compiler::CompileFolder(argv[1], argv[2]);
    return EXIT_SUCCESS;
  } catch (const resource_compiler::SourceError& error) {
    std::cerr << error.what();
  } catch (const Failure& failure) {
    std::cerr << "compile_resources: " << failure.what() << " " << failure.detail << "\n";
  } catch (const std::exception& error) {
    std::cerr << "compile_resources: " << error.what() << "\n";
  }
  return EXIT_FAILURE;
}
