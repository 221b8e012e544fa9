/*
 * Reads and writes a disk file at given positions through a descriptor that TDiskFile owns and
 * closes. Each call names its position, so reads and writes share no file offset. Failed system
 * calls go through FailWithErrno, which translates errno to a failure code and adds the file name.
 * For a file marked as one to last, writing also pushes the data toward the disk as it goes, so
 * that little is left for Flush.
 */
#include "foundation/files/disk_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <string>
#include <utility>

#include "codes/foundation/files.h"
#include "core/failure.h"
#include "foundation/files/paths.h"

FailureCode TranslateSystemError(int error) {
  switch (error) {
    case ENOENT:
    case ENOTDIR:
    case ELOOP: return kErrFileNotFound;
    case EMFILE:
    case ENFILE: return kErrTooManyFiles;
    case EACCES:
    case EPERM: return kErrNoPermission;
    case EBUSY:
    case ETXTBSY: return kErrFileLocked;
    case EROFS: return kErrDiskWriteProtected;
    case ENOSPC:
    case EDQUOT:
    case EFBIG: return kErrDiskFull;
    case ENODEV:
    case ENXIO:
    case ENOMEDIUM:
    case ENOTCONN:
    case ESTALE: return kErrNoSuchVolume;
    case ENAMETOOLONG:
    case EISDIR:
    case EILSEQ: return kErrBadFileName;
    case ENOMEM: return kErrOutOfMemory;
    default: return kErrInputOutput;
  }
}

TDiskFile::TDiskFile(int descriptor, std::filesystem::path path)
    : descriptor_(descriptor), path_(std::move(path)) {}

// The delegated constructor has finished before the body runs, so a failure below still runs the
// destructor, which closes the descriptor. Folders, pipes and devices are refused, even if they
// open.
TDiskFile::TDiskFile(const std::filesystem::path& path) : TDiskFile(-1, path) {
  // Without O_NONBLOCK, opening a pipe would wait for a writer. Real files ignore it.
  descriptor_ = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK | O_NOCTTY);
  struct stat status;
  if (descriptor_ < 0 || fstat(descriptor_, &status) != 0) FailWithErrno();
  if (!S_ISREG(status.st_mode)) Fail(kErrBadFileName);
}

TDiskFile TDiskFile::NewScratchFile(const std::filesystem::path& folder) {
  TDiskFile file(open(folder.c_str(), O_TMPFILE | O_EXCL | O_RDWR | O_CLOEXEC, S_IRUSR | S_IWUSR), {});
  if (file.descriptor_ >= 0) return file;

  // Not every file system can make a file without a name.
  const std::string suffix = ".tmp";
  std::string name = (folder / "~KQTXXXXXX").string() + suffix;
  file.descriptor_ = mkostemps(name.data(), static_cast<int>(suffix.size()), O_CLOEXEC);
  if (file.descriptor_ < 0) file.FailWithErrno();
  // The open descriptor keeps the file alive without its name, so nothing is left behind when it
  // closes or the program dies.
  unlink(name.c_str());
  return file;
}

// The source is left with -1, so that its destructor doesn't close the descriptor that moved here.
TDiskFile::TDiskFile(TDiskFile&& other) noexcept
    : descriptor_(std::exchange(other.descriptor_, -1)),
      path_(std::move(other.path_)),
      isToLast_(other.isToLast_),
      handedOver_(other.handedOver_) {}

// After the swap, the other object holds the old descriptor and closes it in its destructor.
TDiskFile& TDiskFile::operator=(TDiskFile&& other) noexcept {
  std::swap(descriptor_, other.descriptor_);
  std::swap(path_, other.path_);
  std::swap(isToLast_, other.isToLast_);
  std::swap(handedOver_, other.handedOver_);
  return *this;
}

TDiskFile::~TDiskFile() {
  if (descriptor_ >= 0) close(descriptor_);
}

int64_t TDiskFile::GetDataSize() const {
  struct stat status;
  if (fstat(descriptor_, &status) != 0) FailWithErrno();
  return status.st_size;
}

void TDiskFile::ReadData(int64_t position, std::span<uint8_t> bytes) const {
  if (ReadUpTo(position, bytes) < bytes.size()) Fail(kErrEndOfFile);
}

size_t TDiskFile::ReadUpTo(int64_t position, std::span<uint8_t> bytes) const {
  if (position < 0) Fail(kErrBadPosition);
  size_t done = 0;
  // One pread may give fewer bytes than asked for, so it goes on until the span is full or a count
  // of 0 marks the end of the file.
  while (done < bytes.size()) {
    const ssize_t count =
        TEMP_FAILURE_RETRY(pread(descriptor_, &bytes[done], bytes.size() - done, position + done));
    if (count < 0) FailWithErrno();
    if (count == 0) break;
    done += count;
  }
  return done;
}

void TDiskFile::WriteData(int64_t position, std::span<const uint8_t> bytes) {
  if (position < 0) Fail(kErrBadPosition);
  for (size_t done = 0; done < bytes.size();) {
    const ssize_t count =
        TEMP_FAILURE_RETRY(pwrite(descriptor_, &bytes[done], bytes.size() - done, position + done));
    if (count < 0) FailWithErrno();
    // Without this, a write that makes no progress would repeat forever.
    if (count == 0) Fail(kErrDiskFull);
    done += count;
  }
  if (isToLast_) KeepDiskBusy(position + std::ssize(bytes));
}

// A slow stick would otherwise get all at once, in the last Flush: the user would see a full bar that heeds
// no Escape.
void TDiskFile::KeepDiskBusy(int64_t written) {
  constexpr int64_t kStretch = 2 << 20;
  if (written < handedOver_ + kStretch) return;
  // Whatever else these say, such as that the file system can't do this, a Flush will say again.
  const auto fails = [](int result) {
    return result != 0 && (errno == EIO || errno == ENOSPC || errno == EDQUOT);
  };
  // Waits for the stretches begun earlier, then starts the new one without waiting for it. With 2
  // MiB handed over and 5 MiB written, it waits for the first 2 and starts the next 3. The second
  // call is skipped if the first fails, so errno belongs to the one that failed.
  if (fails(sync_file_range(descriptor_, 0, handedOver_, SYNC_FILE_RANGE_WAIT_BEFORE)) ||
      fails(sync_file_range(descriptor_, handedOver_, written - handedOver_, SYNC_FILE_RANGE_WRITE))) {
    FailWithErrno();
  }
  handedOver_ = written;
}

void TDiskFile::SetDataLength(int64_t length) {
  if (length < 0) Fail(kErrDiskFull);
  const int64_t oldLength = GetDataSize();
  int error = 0;
  // Reserves the new space at once, so that a full disk shows here and not in a later write.
  // posix_fallocate returns its error instead of setting errno.
  if (length > oldLength) {
    do {
      error = posix_fallocate(descriptor_, oldLength, length - oldLength);
    } while (error == EINTR);
  }
  // An allocation that failed may have got part of the way.
  if (ftruncate(descriptor_, error ? oldLength : length) != 0 && !error) error = errno;
  if (error) Fail(TranslateSystemError(error));
}

// The file keeps its length, and the hole reads as zeros. The result is ignored: where holes
// aren't supported, the space just stays in use.
void TDiskFile::Vacate(int64_t position, int64_t length) noexcept {
  fallocate(descriptor_, FALLOC_FL_PUNCH_HOLE | FALLOC_FL_KEEP_SIZE, position, length);
}

void TDiskFile::Flush() {
  // EINVAL: this file system has nothing to flush.
  if (TEMP_FAILURE_RETRY(fsync(descriptor_)) != 0 && errno != EINVAL) FailWithErrno();
}

void TDiskFile::Fail(FailureCode code) const {
  RaiseFailure(code, {}, ReduceToFileName(path_));
}

// Call it right after the failed system call, before another one can change errno.
void TDiskFile::FailWithErrno() const {
  Fail(TranslateSystemError(errno));
}

std::vector<uint8_t> ReadFileContents(const std::filesystem::path& path) {
  const TDiskFile file(path);
  // The size is taken once: a file that shrinks before the read fails with kErrEndOfFile, and
  // bytes added later are left out.
  std::vector<uint8_t> bytes(file.GetDataSize());
  file.ReadData(0, bytes);
  return bytes;
}
