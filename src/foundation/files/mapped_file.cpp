/*
 * Maps a whole file read-only into memory on construction and unmaps it on destruction, so a span
 * taken from Bytes() is valid only while the object lives.
 */
#include "foundation/files/mapped_file.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>

#include "core/failure.h"
#include "foundation/files/disk_file.h"

MappedFile::MappedFile(const std::filesystem::path& path) {
  // That refuses what is no plain file.
  const auto size = static_cast<size_t>(TDiskFile(path).GetDataSize());
  // mmap refuses a length of 0, so an empty file keeps the empty span, which the destructor skips.
  if (size == 0) return;
  const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (descriptor < 0) RaiseFailure(TranslateSystemError(errno));
  void* start = mmap(nullptr, size, PROT_READ, MAP_PRIVATE | MAP_POPULATE, descriptor, 0);
  close(descriptor);
  if (start == MAP_FAILED) RaiseFailure(kErrOutOfMemory);
  bytes_ = {static_cast<uint8_t*>(start), size};
}

MappedFile::~MappedFile() {
  if (!bytes_.empty()) munmap(bytes_.data(), bytes_.size());
}
