/*
 * Runs the compiler from the command line: two folders bring the templates up to date, and --proof
 * with a source and a picture draws one proof. Fonts are set up before either, and stay so until
 * Run returns.
 */
#include <cstdlib>
#include <iostream>
#include <span>

#include "platform/folders.h"
#include "platform/font.h"
#include "template_compiler/compiler.h"
#include "template_compiler/typefaces.h"

namespace template_compiler {
namespace {

bool Run(std::span<char*> arguments) {
  // A proof takes three arguments, so with two the first is a folder, whatever its name.
  const bool isProof = arguments.size() == 3 && arguments[0] == std::string_view("--proof");
  if (!isProof && arguments.size() != 2) return false;
  const platform::FontsWithoutDisplay fonts;
  platform::SetFontFolder(platform::ProgramFolder() / kFontFolderName);
  if (isProof) {
    WriteText(arguments[2], DrawProof(arguments[1]));
  } else {
    // The build links this program anew far more often than it really changes.
    CompileFolder(arguments[0], arguments[1],
                  std::to_string(std::hash<std::string>()(ReadText("/proc/self/exe"))));
  }
  return true;
}

}  // namespace
}  // namespace template_compiler

int main(int argc, char** argv) {
  try {
    // Leaves out the program's own name. False stands for wrong arguments, which end in a failing
    // exit code just as errors do.
    if (template_compiler::Run({argv + 1, argv + argc})) return EXIT_SUCCESS;
    std::cerr << "usage: compile_templates <folder of the sources> <folder for the templates>\n"
                 "       compile_templates --proof <source.svg> <picture.jpg>\n";
  } catch (const template_compiler::SourceError& error) {
    std::cerr << error.what();
  } catch (const std::exception& error) {
    std::cerr << "compile_templates: " << error.what() << "\n";
  }
  return EXIT_FAILURE;
}
