/*
 * Supplies photo documents to be saved and reads the pages that other programs draw from such
 * files, with jpeg::Picture as the common form of pixels.
 */
#include "formats/testing/rendered_pages.h"

#include <regex>
#include <stdexcept>

#include "foundation/files/disk_file.h"
#include "pixels/flat_buffer.h"

std::unique_ptr<TImageDocument> NewPhotoInMode(ImageMode mode, LongPoint size) {
  const int channels = ColorChannelCountForMode(mode);
  jpeg::Picture photo = jpeg::MakePhoto(size.h, size.v, channels);
  auto document = std::make_unique<TImageDocument>();
  document->SetFormat(size, {mode, mode == ImageMode::kBitmap ? 1 : 8, channels}, kErrProgramError);
  document->AllocateChannels();
  for (int slot = 0; slot < channels; ++slot) {
    StorePlaneInPixelBuffer(*document->GetChannelRef(slot), document->GetBounds(),
                            ConstPlane{&photo.At(slot, 0, 0), size.h});
  }
  if (mode != ImageMode::kIndexed) return document;
  IndexedColorTable& table = document->Properties().colorTable;
  for (int index = 0; index < 256; ++index) {
    table.red[index] = uint8_t(index);
    table.green[index] = uint8_t(255 - index);
    // Wraps around at 256, so that the three columns differ: index 100 becomes red 100, green 155
    // and blue 44.
    table.blue[index] = uint8_t(index * 3);
  }
  return document;
}

jpeg::Picture ReadRenderedPage(const std::filesystem::path& path) {
  const std::vector<uint8_t> bytes = ReadFileContents(path);
  const std::string start(bytes.begin(), bytes.begin() + std::min<ptrdiff_t>(std::ssize(bytes), 200));
  std::smatch found;
  // Matches "P6", "24 37" as well as "P7", "WIDTH 24", "HEIGHT 37" on lines of their own, with at
  // most one comment line after the first.
  if (!std::regex_search(start, found,
                         std::regex(R"(^P([67])\n(?:#.*\n)?(?:WIDTH )?(\d+)\s(?:HEIGHT )?(\d+))"))) {
    throw std::runtime_error(path.string() + " is no rendered page");
  }
  const int components = found[1] == "6" ? 3 : 4;
  const int columns = std::stoi(found[2]);
  const int rows = std::stoi(found[3]);
  // Counting from the end passes over the rest of the header. A page of 24 by 37 in three
  // components takes the last 2664 bytes, at one byte per sample.
  return jpeg::Picture::FromInterleaved(columns, rows, components,
                                        std::span(bytes).last(columns * rows * components));
}
