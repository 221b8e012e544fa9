/*
 * Makes a scratch folder for one stitching run, deletes it afterwards, and sweeps up folders whose
 * programs have died. An flock on the folder marks it as in use: the constructor takes it and the
 * destructor gives it up, while the sweep deletes only what it can lock itself. The system drops
 * the lock of a killed program, which frees its folder for the next sweep.
 */
#include "product/sources/panorama/stitch_folder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>

#include "core/failure.h"
#include "core/scope_guard.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/files/volumes.h"

namespace {

namespace fs = std::filesystem;

constexpr std::string_view kNamePrefix = "brevanto-panorama-";

// Whoever works in the folder holds it for as long as the program lives. -1 if that is somebody else.
int Lock(const fs::path& folder) {
  // With O_CLOEXEC the tools that are started don't inherit the lock, which they could otherwise
  // hold beyond the program's end.
  const int lock = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
  if (lock < 0 || flock(lock, LOCK_EX | LOCK_NB) == 0) return lock;
  close(lock);
  return -1;
}

bool IsOurs(int folder) {
  struct stat status;
  return fstat(folder, &status) == 0 && status.st_uid == geteuid();
}

void RemoveUnlessInUse(const fs::path& folder) {
  const int lock = Lock(folder);
  if (lock < 0) return;
  const ScopeExit unlock([=] { close(lock); });
  std::error_code ignored;
  if (IsOurs(lock)) fs::remove_all(folder, ignored);
}

}  // namespace

StitchFolder::StitchFolder() {
  // Another program that starts may clear the folder away before it is locked.
  while (lock_ < 0) {
    std::string name = GetScratchFolder() / std::string(kNamePrefix).append("XXXXXX");
    if (!mkdtemp(name.data())) RaiseFailure(TranslateSystemError(errno));
    path_ = name;
    lock_ = Lock(path_);
    // A folder that was removed after it was opened can still be locked through its descriptor, so
    // the path is looked up once more.
    if (lock_ >= 0 && !FolderExists(path_)) close(std::exchange(lock_, -1));
  }
}

StitchFolder::~StitchFolder() {
  std::error_code ignored;
  fs::remove_all(path_, ignored);
  close(lock_);
}

void RemoveForgottenStitchFolders() {
  for (const fs::path& disk : ListScratchFolders()) {
    for (const fs::path& entry : ListFolder(disk)) {
      if (entry.filename().native().starts_with(kNamePrefix)) RemoveUnlessInUse(entry);
    }
  }
}
