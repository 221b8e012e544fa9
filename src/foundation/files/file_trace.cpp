#include "foundation/files/file_trace.h"

#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <map>

#include "core/run_detached.h"

namespace {

namespace fs = std::filesystem;

struct Sight {
  int error = 0;  // of the file
  FileTrace::Signs signs;
  dev_t disk = 0;  // of the folder, or else of the innermost one that is still there
};

int64_t InNanoseconds(const timespec& time) {
  return int64_t{time.tv_sec} * 1'000'000'000 + time.tv_nsec;
}

// The others number their files anew when memory runs low, and forget the time of change.
bool KeepsNumbers(const fs::path& file) {
  constexpr decltype(statfs::f_type) kForgetful[] = {MSDOS_SUPER_MAGIC, 0x2011BAB0 /* exFAT */,
                                                     FUSE_SUPER_MAGIC};
  struct statfs system;
  return statfs(file.c_str(), &system) == 0 && std::ranges::count(kForgetful, system.f_type) == 0;
}

Sight LookAt(const fs::path& file) {
  Sight sight;
  struct stat found;
  if (stat(file.c_str(), &found) == 0) {
    sight.signs = {.size = found.st_size, .written = InNanoseconds(found.st_mtim)};
    if (KeepsNumbers(file)) {
      sight.signs.number = static_cast<int64_t>(found.st_ino);
      sight.signs.changed = InNanoseconds(found.st_ctim);
    }
  } else {
    sight.error = errno;
  }
  fs::path folder = file.parent_path();
  while (stat(folder.c_str(), &found) != 0 && folder.has_relative_path()) folder = folder.parent_path();
  sight.disk = found.st_dev;
  return sight;
}

// A disk that is asleep, far away or half pulled out can keep whoever looks at it waiting for minutes, so
// another thread looks. It is left to itself when it takes long, and until it is back nobody looks again.
std::optional<Sight> LookPatiently(const fs::path& file, dev_t disk) {
  constexpr std::chrono::seconds kPatience{1};
  static std::map<dev_t, std::future<Sight>> unanswered;
  if (const auto earlier = unanswered.find(disk); earlier != unanswered.end()) {
    if (earlier->second.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return std::nullopt;
    unanswered.erase(earlier);
  }
  std::future<Sight> answer = RunDetached([file] { return LookAt(file); });
  if (answer.wait_for(kPatience) == std::future_status::ready) return answer.get();
  unanswered.emplace(disk, std::move(answer));
  return std::nullopt;
}

bool IsMissing(int error) {
  return error == ENOENT || error == ENOTDIR || error == EACCES;
}

}  // namespace

FileTrace::FileTrace(const fs::path& file) : path_(fs::absolute(file)) {
  std::error_code error;
  realPath_ = fs::weakly_canonical(path_, error);
  if (error) realPath_ = path_;
  const Sight sight = LookAt(realPath_);
  signs_ = sight.signs;
  disk_ = sight.disk;
}

bool FileTrace::IsOf(const fs::path& other) const {
  std::error_code error;
  if (fs::absolute(other, error) == path_ || fs::weakly_canonical(other, error) == realPath_) return true;
  struct stat found;
  return signs_.number != 0 && stat(other.c_str(), &found) == 0 && found.st_dev == disk_ &&
         static_cast<int64_t>(found.st_ino) == signs_.number;
}

std::optional<int64_t> FileTrace::SizeNow() const {
  const std::optional<Sight> sight = LookPatiently(realPath_, disk_);
  return sight && sight->error == 0 ? std::optional(sight->signs.size) : std::nullopt;
}

FileFate FileTrace::Look() const {
  const std::optional<Sight> sight = LookPatiently(realPath_, disk_);
  if (!sight) return FileFate::kDiskIsGone;
  if (sight->error == 0) return sight->signs == signs_ ? FileFate::kAsLeft : FileFate::kChanged;
  const bool isDeleted = IsMissing(sight->error) && sight->disk == disk_;
  return isDeleted ? FileFate::kDeleted : FileFate::kDiskIsGone;
}
