/*
 * Turns the strips or tiles of a TIFF picture into pixels of the channels, on several cores at
 * once. ReadStrips cuts the picture into stretches and gives each a StretchReader; in a round,
 * ParallelFor calls ReadHelping once on each busy reader, which fetches bytes through the one
 * SharedReader, unpacks them and stores the rows. The readers share the stream, under a mutex, and
 * the channels, where their pixels don't overlap. A reader keeps its place in the strip between
 * rounds, so its helpings have to come in order.
 */
#include <algorithm>
#include <memory>
#include <mutex>

#include "core/failure.h"
#include "formats/tiff/stored_image.h"
#include "foundation/progress/progress.h"
#include "foundation/streams/byte_reader.h"
#include "pixels/coding/pieces.h"
#include "pixels/rows/file_rows.h"

namespace tif {
namespace {

// The stream, for all cores.
class SharedReader {
public:
  explicit SharedReader(TByteReader& reader) : reader_(reader), length_(reader.GetLength()) {}

  // Fewer at the end of the stream.
  std::span<const uint8_t> Read(int64_t position, int64_t count, std::vector<uint8_t>& memory) {
    if (position >= length_) RaiseFailure(kErrEndOfFile);
    memory.resize(std::min(count, length_ - position));
    // Seek and ReadBytes have to stay under one lock, or another core could move the stream
    // between them. The span that comes back looks into the caller's memory and holds until that
    // vector changes.
    const std::scoped_lock lock(mutex_);
    reader_.Seek(position);
    reader_.ReadBytes(memory);
    return memory;
  }

private:
  TByteReader& reader_;
  int64_t length_;
  std::mutex mutex_;
};

// As many whole rows as fit in kBytesInPiece, but at least one, so that a row longer than a piece
// still gets read.
int RowsInHelping(const StoredImage& image) {
  return static_cast<int>(std::clamp<int64_t>(kBytesInPiece / image.coding.RowBytes(), 1, image.size.v));
}

// Rows of one plane and one column of strips, which one core reads from the top down.
struct Stretch {
  int plane;
  LongRect area;
};

// Packed rows can only be read from the start of their strip.
std::vector<Stretch> StretchesOf(const StoredImage& image) {
  int rows = RowsInHelping(image);
  // With helpings of 10 rows, packed strips of 4 rows give stretches of 8; strips of 25 rows give
  // stretches of 25, read in helpings of 10, 10 and 5.
  if (image.coding.compression != Compression::kNone)
    rows = std::max(rows / image.stripRows, 1) * image.stripRows;
  std::vector<Stretch> stretches;
  for (int top = 0; top < image.size.v; top += rows) {
    for (int left = 0; left < image.size.h; left += image.coding.columns) {
      const LongRect area = LongRect::At({top, left}, {rows, image.coding.columns});
      for (int plane = 0; plane < image.CountPlanes(); ++plane)
        stretches.push_back({plane, area.Intersect(LongRect::OfSize(image.size))});
    }
  }
  return stretches;
}

class StretchReader {
public:
  StretchReader(const StoredImage& image, const Stretch& stretch)
      : image_(image), plane_(stretch.plane), rest_(stretch.area), decoder_(image.coding) {
    StartStripAt(rest_.top);
  }

  bool IsDone() const { return rest_.IsEmpty(); }
  LongRect NextHelping() const {
    return {rest_.top, rest_.left, std::min(rest_.top + RowsInHelping(image_), rest_.bottom), rest_.right};
  }

  void ReadHelping(SharedReader& reader, const ChannelSet& channels) {
    const LongRect area = NextHelping();
    const int64_t rowBytes = image_.coding.RowBytes();
    const TTempBuffer memory(area.Height() * rowBytes);
    std::vector<uint8_t> packed;
    for (int top = area.top, rows = 0; top < area.bottom; top += rows) {
      if (top % image_.stripRows == 0) StartStripAt(top);
      // Stops at the end of the strip or of the helping, whichever comes first: with strips of 7
      // rows, a helping of rows 10 to 19 takes 10 to 13, then 14 to 19.
      rows = std::min(image_.stripRows - top % image_.stripRows, area.bottom - top);
      const std::span<uint8_t> to = memory.Bytes().subspan((top - area.top) * rowBytes, rows * rowBytes);
      // Asks for what the rows could need at worst, so position_ moves on by what the decoder
      // used, not by what was fetched. A strip that has run out gives the decoder an empty span.
      const int64_t count = std::min(decoder_.MostPackedBytes(std::ssize(to)), end_ - position_);
      position_ += decoder_.DecodeTIFFStrip(
          count > 0 ? reader.Read(position_, count, packed) : std::span<const uint8_t>(), to);
    }
    for (int sample = 0; sample < image_.coding.samples && plane_ + sample < image_.layout.channelCount;
         ++sample)
      Store({memory.Bytes().data(), rowBytes}, sample, area, *channels[plane_ + sample]);
    rest_.top = area.bottom;
  }

private:
  void StartStripAt(int row) {
    const LongPoint counts = image_.CountStrips();
    // Strips are numbered from left to right, then down, then plane by plane. With 3 rows of 2
    // tiles, plane 1, tile row 1 and tile column 1 give (1 * 3 + 1) * 2 + 1 = 9.
    const int64_t index =
        (int64_t{plane_} * counts.v + row / image_.stripRows) * counts.h + rest_.left / image_.coding.columns;
    position_ = image_.base + image_.offsets[index];
    // Plain rows are as long as they are, whatever their count says.
    const bool isCounted = !image_.byteCounts.empty() && image_.coding.compression != Compression::kNone;
    end_ = isCounted ? position_ + image_.byteCounts[index] : INT64_MAX;
    // This skips rows in plain strips only; packed stretches begin at the top of a strip, where
    // the product is 0.
    position_ += row % image_.stripRows * image_.coding.RowBytes();
    decoder_.StartStrip();
  }

  void Store(ConstPlane rows, int sample, const LongRect& area, TPixelBuffer& channel) const {
    const StripCoding& coding = image_.coding;
    if (channel.Depth() == 1)
      return StorePlaneInPixelBuffer(channel, area, ConstBitPlane{rows.data, rows.rowStep});
    if (coding.bits >= 8) {
      // Three samples of 16 bits make a step of 6 bytes, and sample 2 starts at byte 4.
      rows.columnStep = coding.samples * coding.bits / 8;
      return StorePlaneInPixelBuffer(channel, area, rows.Shifted(sample * coding.bits / 8), coding.order);
    }
    // An index must keep its value to find its color, while other small samples are stretched to
    // the full range of a byte.
    const bool isIndex = image_.layout.mode == ImageMode::kIndexed && plane_ + sample < image_.colorSamples;
    const TFlatPixelBuffer bytes(area);
    rows::ExpandSmallSamples(rows, {coding.bits, sample, coding.samples},
                             isIndex ? rows::SampleRange::kAsStored : rows::SampleRange::kStretchedTo255,
                             bytes.Pixels(), area.Size());
    bytes.StoreInto(channel);
  }

  const StoredImage& image_;
  int plane_;
  LongRect rest_;
  StripDecoder decoder_;
  int64_t position_ = 0;
  int64_t end_ = 0;
};

}  // namespace

// In rounds of one helping from each stretch, so that a strip of any size heeds Escape and needs little
// memory.
void ReadStrips(const StoredImage& image, TByteReader& reader, const ChannelSet& channels) {
  constexpr size_t kStretchesAtOnce = 24;
  // Tiles 12 pixels wide meet in the middle of a byte of a bitmap row, and two cores writing that
  // byte could lose each other's bits. Such stretches go one at a time.
  const bool tilesShareBytes =
      image.layout.depth == 1 && image.CountStrips().h > 1 && image.coding.columns % 8 != 0;
  const size_t atOnce = tilesShareBytes ? 1 : kStretchesAtOnce;

  SharedReader shared(reader);
  const std::vector<Stretch> stretches = StretchesOf(image);
  const int64_t allPixels = int64_t{image.size.v} * image.size.h * image.CountPlanes();
  // Held by pointer, since the reference member of StretchReader rules out the assignment that
  // erase_if needs.
  std::vector<std::unique_ptr<StretchReader>> busy;
  int64_t done = 0;
  for (auto next = stretches.begin(); next != stretches.end() || !busy.empty();) {
    while (next != stretches.end() && busy.size() < atOnce)
      busy.push_back(std::make_unique<StretchReader>(image, *next++));
    // Counted before the round, because ReadHelping moves each reader on to its next helping.
    int64_t pixels = 0;
    for (const auto& stretch : busy)
      pixels += int64_t{stretch->NextHelping().Height()} * stretch->NextHelping().Width();
    const auto step = BeginProgressChunk(pixels, done, allPixels);
    ParallelFor(static_cast<int>(busy.size()), Progress::kShown,
                [&](int index) { busy[index]->ReadHelping(shared, channels); });
    std::erase_if(busy, [](const auto& stretch) { return stretch->IsDone(); });
  }
}

}  // namespace tif
