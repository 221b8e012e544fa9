/*
 * Reads and prepares one JPEG file on another thread and hands the result to whoever opens that
 * file. The constructor starts the work, Take waits for it and checks that the file is unchanged,
 * and the destructor asks it to stop. They meet through theReadAhead, which is how the static Take
 * finds the object.
 */
#include "formats/jpeg/jpeg_read_ahead.h"

#include <utility>

#include "core/failure.h"
#include "core/huge_pages.h"
#include "foundation/files/disk_file.h"
#include "foundation/progress/background_work.h"

namespace {

JPEGReadAhead* theReadAhead = nullptr;  // it is there before the features

std::unique_ptr<uint8_t[]> ReadUncharged(const TDiskFile& file, size_t size) {
  // Not charged to the memory of photos, which may not have been set up yet.
  auto bytes = std::make_unique_for_overwrite<uint8_t[]>(size);
  ReadIntoMemory(file, {bytes.get(), size});
  return bytes;
}

std::unique_ptr<PreparedJPEG> Prepare(const std::filesystem::path& path, const std::stop_token& stop) {
  const TBackgroundSection background(stop);
  std::unique_ptr<PreparedJPEG> photo;
  const auto failure = Protect([&] {
    photo = std::make_unique<PreparedJPEG>(TDiskFile(path));
    photo->stream.Prepare();
  });
  // The failure is tested and not the pointer, since photo is already set when the stream fails to
  // prepare.
  return failure ? nullptr : std::move(photo);
}

}  // namespace

void ReadIntoMemory(const TDiskFile& file, std::span<uint8_t> memory) {
  PreferHugePages(memory.data(), memory.size());
  file.ReadData(0, memory);
}

PreparedJPEG::PreparedJPEG(const TDiskFile& file)
    : fileTime(last_write_time(file.Path())),
      size(file.GetDataSize()),
      bytes(ReadUncharged(file, size)),
      stream({bytes.get(), size}) {}

JPEGReadAhead::JPEGReadAhead(const std::filesystem::path& file)
    : file_(file),
      work_(std::async(std::launch::async, [=, stop = stop_.get_token()] { return Prepare(file, stop); })) {
  theReadAhead = this;
}

JPEGReadAhead::~JPEGReadAhead() {
  // This must come before the members go: the future of std::async waits in its destructor until
  // the thread is done.
  stop_.request_stop();
  theReadAhead = nullptr;
}

std::unique_ptr<PreparedJPEG> JPEGReadAhead::Take(const TDiskFile& file) {
  if (!theReadAhead || !theReadAhead->work_.valid() || theReadAhead->file_ != file.Path()) return nullptr;
  // Blocks until the work ends and leaves the future invalid, so a second Take returns null, even
  // if the first found the file changed.
  std::unique_ptr<PreparedJPEG> photo = theReadAhead->work_.get();
  std::error_code isGone;
  const bool isAsItWas = photo && photo->size == static_cast<size_t>(file.GetDataSize()) &&
                         photo->fileTime == last_write_time(file.Path(), isGone);
  return isAsItWas ? std::move(photo) : nullptr;
}
