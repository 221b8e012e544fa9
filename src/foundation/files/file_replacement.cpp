#include "foundation/files/file_replacement.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstring>
#include <random>
#include <string>
#include <string_view>
#include <system_error>
#include <tuple>
#include <vector>

#include "codes/foundation/files.h"

namespace {

namespace fs = std::filesystem;

constexpr std::string_view kInterimPrefix = "~KQT";
constexpr std::string_view kInterimExtension = ".tmp";
constexpr mode_t kOwnerOnly = S_IRUSR | S_IWUSR;
constexpr mode_t kAsTheUmaskAllows = DEFFILEMODE;

// Also a link that leads to a file yet to be made.
fs::path FollowLinks(const fs::path& target) {
  constexpr int kMostLinks = 40;
  std::error_code error;
  fs::path path = fs::absolute(target, error);
  for (int links = 0; links < kMostLinks; ++links) {
    const fs::path next = fs::read_symlink(path, error);
    if (error) break;
    path = path.parent_path() / next;
  }
  return path;
}

std::string PathOfDescriptor(int descriptor) {
  return "/proc/self/fd/" + std::to_string(descriptor);
}

// Offers random names in the folder until `create`, which must refuse one that exists, takes one. Answers
// an empty path, with errno set, if it fails.
template <typename Create>
fs::path CreateUnderNewName(const fs::path& folder, Create create) {
  std::random_device random;
  for (;;) {
    fs::path path =
        folder / std::string(kInterimPrefix).append(std::to_string(random())).append(kInterimExtension);
    if (create(path.c_str())) return path;
    if (errno != EEXIST) return {};
  }
}

// Access control lists are among them, and the tags and ratings of file managers.
void CopyExtendedAttributes(const fs::path& from, int to) {
  constexpr size_t kLargestSize = 64 * 1024;
  std::vector<char> names(kLargestSize);
  std::vector<char> value(kLargestSize);
  const ssize_t length = listxattr(from.c_str(), names.data(), names.size());
  for (ssize_t at = 0; at < length; at += std::strlen(&names[at]) + 1) {
    const ssize_t size = getxattr(from.c_str(), &names[at], value.data(), value.size());
    if (size >= 0) fsetxattr(to, &names[at], value.data(), size, 0);
  }
}

// As far as we may and the file system can: a memory card knows none of this.
void CopyOwnerAndPermissions(const fs::path& from, int to) {
  struct stat old;
  if (stat(from.c_str(), &old) != 0) return;
  CopyExtendedAttributes(from, to);
  if (fchown(to, old.st_uid, old.st_gid) != 0) std::ignore = fchown(to, static_cast<uid_t>(-1), old.st_gid);
  fchmod(to, old.st_mode & ACCESSPERMS);
}

// Makes a rename last. If this fails, a power cut at worst brings the old file back.
void FlushFolder(const fs::path& folder) {
  const int descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (descriptor < 0) return;
  fsync(descriptor);
  close(descriptor);
}

// Whoever is killed or loses power while a file has its interim name leaves it behind. Nobody takes a day to
// save, so that by then it is litter. Finding none must not harm the save that looks for it.
void RemoveForgottenInterimFiles(const fs::path& folder) {
  const auto limit = fs::file_time_type::clock::now() - std::chrono::days(1);
  std::error_code error;
  for (fs::directory_iterator entry(folder, error); !error && entry != fs::directory_iterator();
       entry.increment(error)) {
    const std::string name = entry->path().filename();
    if (!name.starts_with(kInterimPrefix) || !name.ends_with(kInterimExtension)) continue;
    std::error_code ignored;
    const fs::file_time_type lastWrite = fs::last_write_time(entry->path(), ignored);
    if (!ignored && lastWrite < limit) unlink(entry->path().c_str());
  }
}

}  // namespace

TFileReplacement::TFileReplacement(const fs::path& target) : file_(-1, target) {
  if (target.empty()) file_.Fail(kErrFileNotFound);
  // The system goes first: it refuses links that somebody else has laid in a shared folder.
  struct stat old;
  const bool exists = stat(target.c_str(), &old) == 0;
  if (!exists && errno != ENOENT) file_.FailWithErrno();
  realTarget_ = FollowLinks(target);
  if (!exists) {
    OpenNewFile(kAsTheUmaskAllows);
    return;
  }
  if (!S_ISREG(old.st_mode)) file_.Fail(kErrBadFileName);
  // A rename would not ask whether the file may be written, and nothing at all stops the superuser.
  if ((old.st_mode & (S_IWUSR | S_IWGRP | S_IWOTH)) == 0) file_.Fail(kErrFileLocked);
  if (faccessat(AT_FDCWD, realTarget_.c_str(), W_OK, AT_EACCESS) != 0) file_.FailWithErrno();
  OpenNewFile(kOwnerOnly);
}

TFileReplacement::~TFileReplacement() {
  if (!interimPath_.empty()) unlink(interimPath_.c_str());
}

void TFileReplacement::Commit() {
  CopyOwnerAndPermissions(realTarget_, file_.descriptor_);
  file_.Flush();
  if (interimPath_.empty()) GiveNewFileAName();
  if (rename(interimPath_.c_str(), realTarget_.c_str()) != 0) file_.FailWithErrno();
  interimPath_.clear();
  FlushFolder(realTarget_.parent_path());
  RemoveForgottenInterimFiles(realTarget_.parent_path());
}

void TFileReplacement::OpenNewFile(unsigned permissions) {
  file_.isToLast_ = true;
  const fs::path folder = realTarget_.parent_path();
  // A file without a name can only get one through /proc.
  if (access("/proc/self/fd", X_OK) == 0) {
    file_.descriptor_ = open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, permissions);
    if (file_.descriptor_ >= 0) return;
  }
  interimPath_ = CreateUnderNewName(folder, [&](const char* path) {
    file_.descriptor_ = open(path, O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, permissions);
    return file_.descriptor_ >= 0;
  });
  if (interimPath_.empty()) file_.FailWithErrno();
}

void TFileReplacement::GiveNewFileAName() {
  const std::string nameless = PathOfDescriptor(file_.descriptor_);
  interimPath_ = CreateUnderNewName(realTarget_.parent_path(), [&](const char* path) {
    return linkat(AT_FDCWD, nameless.c_str(), AT_FDCWD, path, AT_SYMLINK_FOLLOW) == 0;
  });
  if (interimPath_.empty()) file_.FailWithErrno();
}

void ReplaceFileContents(const fs::path& target, std::span<const uint8_t> bytes) {
  TFileReplacement replacement(target);
  replacement.File().WriteData(0, bytes);
  replacement.Commit();
}
