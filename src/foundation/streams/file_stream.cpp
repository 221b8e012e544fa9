/*
 * Puts one window of bytes between small transfers and the disk. Reads fill it from their position
 * on, and writes gather in it until Flush or a transfer that doesn't fit it hands them to the
 * file. It holds a single stretch, so unwritten bytes must go out before it moves. The read-only
 * stream has no window.
 */
#include "foundation/streams/file_stream.h"

#include <algorithm>
#include <utility>

#include "core/failure.h"
#include "foundation/files/disk_file.h"

namespace {

// Transfers of this size or more go past the window.
constexpr int64_t kWindowSize = 64 * 1024;

}  // namespace

TBufferedFileStream::TBufferedFileStream(TDiskFile& file) : file_(file), length_(file.GetDataSize()) {}

void TBufferedFileStream::Flush() {
  if (!windowIsUnwritten_) return;
  file_.WriteData(windowStart_, window_);
  windowIsUnwritten_ = false;
}

void TBufferedFileStream::ReadAt(int64_t position, std::span<uint8_t> bytes) {
  if (position < windowStart_ || position + std::ssize(bytes) > windowStart_ + std::ssize(window_)) {
    // The range to be read may overlap unwritten bytes, so the file must get these first.
    Flush();
    if (std::ssize(bytes) >= kWindowSize) return file_.ReadData(position, bytes);

    // Read apart from the window, so that an exception leaves the old one whole.
    std::vector<uint8_t> ahead(std::min(kWindowSize, length_ - position));
    file_.ReadData(position, ahead);
    window_ = std::move(ahead);
    windowStart_ = position;
  }
  std::copy_n(window_.begin() + (position - windowStart_), bytes.size(), bytes.begin());
}

void TBufferedFileStream::WriteAt(int64_t position, std::span<const uint8_t> bytes) {
  const int64_t end = position + std::ssize(bytes);
  // A write of kWindowSize or more never joins, so the window is empty when such a write goes
  // straight to the file.
  const bool joinsWindow = position >= windowStart_ && position <= windowStart_ + std::ssize(window_) &&
                           end - windowStart_ < kWindowSize;
  if (!joinsWindow) {
    Flush();
    window_.clear();
    windowStart_ = position;
  }
  if (std::ssize(bytes) >= kWindowSize) {
    file_.WriteData(position, bytes);
  } else {
    // An overwrite inside the window must not cut off what lies behind it.
    window_.resize(std::max<int64_t>(std::ssize(window_), end - windowStart_));
    std::ranges::copy(bytes, window_.begin() + (position - windowStart_));
    windowIsUnwritten_ = true;
  }
  length_ = std::max(length_, end);
}

TReadOnlyFileStream::TReadOnlyFileStream(const TDiskFile& file) : file_(file), length_(file.GetDataSize()) {}

void TReadOnlyFileStream::ReadAt(int64_t position, std::span<uint8_t> bytes) {
  file_.ReadData(position, bytes);
}

void TReadOnlyFileStream::WriteAt(int64_t /*position*/, std::span<const uint8_t> /*bytes*/) {
  FailProgramError();
}
