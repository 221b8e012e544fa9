/*
 * Sorts an address before the desktop gets it: web addresses pass unchanged, while a local path
 * must be a page in the program's folder and must exist, with a different failure code for each
 * test.
 */
#include "framework/application/browser.h"

#include <filesystem>

#include "codes/foundation/files.h"
#include "codes/framework/application.h"
#include "core/failure.h"
#include "foundation/files/paths.h"
#include "framework/windows/alert.h"
#include "platform/desktop.h"
#include "platform/folders.h"

namespace {

bool IsPageOfProgram(const std::filesystem::path& path) {
  // Normalizing comes first, so folder/../a.html turns into ../a.html here and its first part
  // gives it away.
  const std::filesystem::path way = path.lexically_normal().lexically_relative(platform::ProgramFolder());
  return path.is_absolute() && !way.empty() && *way.begin() != ".." &&
         (path.extension() == ".htm" || path.extension() == ".html");
}

}  // namespace

void OpenInBrowser(const std::string& address) {
  if (!address.starts_with("https://") && !address.starts_with("http://")) {
    if (!IsPageOfProgram(address)) FailProgramError();
    if (!FileExistsAsFile(address)) RaiseFailure(kErrFileNotFound, {}, ReduceToFileName(address));
  }
  platform::OpenWebAddress(address, [address] { AlertNotice(kAlertNoBrowser, {address}); });
}
