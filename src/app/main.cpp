/*
 * Packs the current folder, the arguments after the program's name and the start notice into a
 * command line for ProgramMain.
 */
#include <algorithm>
#include <filesystem>
#include <system_error>

#include "app/process.h"

int main(int argc, char** argv) {
  // With this, a deleted folder gives an empty path and no exception.
  std::error_code folderIsGone;
  const platform::CommandLine commandLine{std::filesystem::current_path(folderIsGone),
                                          {argv + std::min(argc, 1), argv + argc},
                                          platform::StartNotice()};
  return static_cast<int>(ProgramMain(commandLine));
}
