/*
 * Loads an image whose rows go on from file to file. The first file holds the row table for all
 * channels, and MissingRows keeps account of which rows are still to come. LoadImage sets up the
 * document and reads the rows of the first file; after that, files with rising numbers are found
 * and read into the same document until no row is missing. LoadImage must therefore come before
 * the first LoadSegment.
 */
#include "formats/native/segments.h"

#include <algorithm>
#include <filesystem>
#include <string>

#include "codes/formats/native.h"
#include "document/image/image_document.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_reader.h"
#include "framework/application/application_base.h"
#include "framework/files/file_dialog.h"
#include "framework/windows/alert.h"

namespace native {
namespace {

namespace fs = std::filesystem;

// Leaves the reader at the first row.
bool StartsSegment(TByteReader& reader, SegmentMark mark) {
  // The values are read in the order they are stored, and reading stops at the first that does not
  // fit. So the reader stands at the rows only if the answer is true.
  return reader.ReadCode() == kLaterSegmentSignature && reader.ReadShort() == kLayersVersion &&
         SegmentMark{reader.ReadUnsignedLong(), reader.ReadUnsignedShort()} == mark;
}

bool IsSegment(const fs::path& path, SegmentMark mark) {
  bool fits = false;
  const auto look = [&] {
    TDiskFile file(path);
    TByteReader reader(file);
    fits = StartsSegment(reader, mark);
  };
  // A file that can't be opened or is too short raises a failure, which here simply means that it
  // is not the one.
  return !Protect(look) && fits;
}

fs::path FindSegment(const fs::path& first, SegmentMark mark) {
  const auto fits = [&](const fs::path& path) { return IsSegment(path, mark); };
  // Without a path there is no folder in which to look for the rest.
  if (first.empty()) RaiseFailure(kErrEndOfFile);
  if (!TEventLoop::Instance()) {
    // Made absolute first, since a bare file name has no parent folder to list.
    const std::vector<fs::path> neighbours = ListFolder(fs::absolute(first).parent_path());
    const auto found = std::ranges::find_if(neighbours, fits);
    if (found == neighbours.end()) RaiseFailure(kErrEndOfFile);
    return *found;
  }
  EndTimedOperation();
  const ParamText names = {std::to_string(mark.number), ReduceToFileName(first)};
  return RunFileDialog({.title = ExpandParamText(GetString(kStringSegmentTitle), names),
                        .types = {{GetString(kStringSegmentType), {}}},
                        .path = first.parent_path() / "",
                        .offers = fits})
      .paths.front();
}

// The rows of all channels, handed out file by file.
class MissingRows {
public:
  explicit MissingRows(std::vector<StoredRows> table) : table_(std::move(table)) {}

  // The slot moves on when a channel has no rows left, so standing behind the last one means that
  // nothing is missing.
  bool IsEmpty() const { return slot_ == std::ssize(table_); }

  // Those that the rest of this file holds. It must end with a whole row.
  std::vector<StoredChannel> TakeFrom(TByteReader& reader) {
    std::vector<StoredChannel> taken;
    while (!IsEmpty() && reader.Remaining() > 0) {
      StoredRows rows = TakeRows(reader.Remaining());
      // Bytes are left but no whole row fits into them, so the file ends within a row. Stopping
      // here also keeps the loop from running on without progress.
      if (rows.rect.IsEmpty()) RaiseFailure(kErrNotThisFormat);
      PlaceRows(rows, reader, reader.GetLength());
      // A channel cut by the end of a file turns up again under the same slot in the next one.
      taken.push_back({slot_, std::move(rows)});
      if (table_[slot_].rect.IsEmpty()) ++slot_;
    }
    return taken;
  }

private:
  // Splits off as many whole rows as fit and leaves the rest in the table. With 10 raw rows of 100
  // bytes and room for 350, it returns 3 rows, and the rest begins 3 rows lower with 7 to go.
  StoredRows TakeRows(int64_t room) {
    StoredRows& rest = table_[slot_];
    std::vector<uint16_t>& sizes = rest.packedSizes;
    const auto sizeOfRow = [&](int row) {
      return sizes.empty() ? RowBytes(rest.rect.Width(), rest.depth) : sizes[row];
    };
    int count = 0;
    for (; count < rest.rect.Height() && sizeOfRow(count) <= room; ++count) room -= sizeOfRow(count);

    const auto end = sizes.begin() + (sizes.empty() ? 0 : count);
    StoredRows rows{
        LongRect::At(rest.rect.TopLeft(), {count, rest.rect.Width()}), rest.depth, {sizes.begin(), end}};
    // Packed sizes are dropped along with their rows, so the first entry remains that of the first
    // missing row. The list runs empty only when the height does too, and so packed rows are not
    // mistaken for raw ones.
    sizes.erase(sizes.begin(), end);
    // Must follow the making of `rows`, which takes its top from the old rect.
    rest.rect.top += count;
    return rows;
  }

  std::vector<StoredRows> table_;
  int slot_ = 0;
};

bool LoadSegment(const fs::path& path, SegmentMark mark, MissingRows& missing, TImageDocument& document) {
  const TProgressTask task(GetIndexedString(kTextBeforeSegment) + std::to_string(mark.number) +
                           GetIndexedString(kTextAfterSegment));
  TDiskFile file(path);
  TByteReader reader(file);
  // Checked again, as the file has been opened anew since it was found.
  if (!StartsSegment(reader, mark)) RaiseFailure(kErrNotThisFormat);
  std::vector<StoredChannel> channels = missing.TakeFrom(reader);
  std::vector<RowTransfer> transfers;
  for (auto& [slot, rows] : channels) {
    // Channels beyond those the document can hold were still taken from the table, to keep the
    // count of rows right, but are not read.
    if (slot < document.CountChannels()) transfers.push_back({&rows, document.GetChannelRef(slot)});
  }
  return ReadRows(file, transfers);
}

}  // namespace

bool LoadSegmentedImage(const TDiskFile& file, TByteReader& reader, StoredImage& image,
                        TImageDocument& document) {
  const int channelCount = image.header.layout.channelCount;
  // Also sets the layout whose depth is used below, so it has to come first.
  image.SetChannelCount(channelCount);
  LeaveSection(reader, EnterSection(reader, reader.GetLength()));
  // Uses the full channel count of the header, even if the document gets fewer: the table in the
  // file has entries for them all.
  MissingRows missing(ReadRowTable(reader, std::vector(channelCount, image.Bounds()), image.layout.depth));
  for (auto& [slot, rows] : missing.TakeFrom(reader)) image.AddChannel(slot, std::move(rows));

  bool isSound = LoadImage(file, image, document);
  for (SegmentMark mark = image.header.segment; !missing.IsEmpty();) {
    // If the first file bears the number 1, the next must bear 2. The rest of the mark stays the
    // same and ties the files together.
    ++mark.number;
    const fs::path path = FindSegment(file.Path(), mark);
    // Damaged rows are remembered but do not end the loop, so the remaining files are still read.
    isSound &= WithFailureMessage({}, ReduceToFileName(path),
                                  [&] { return LoadSegment(path, mark, missing, document); });
  }
  return isSound;
}

}  // namespace native
