/*
 * Joins a TIFF preview and PostScript into one file behind a binary header, and finds the two
 * again. WriteWithPreview leaves room for the header, writes the preview, lets the caller write
 * the PostScript, and fills in the header last, when the lengths are known. The preview comes from
 * NewCoarseCopy, which shrinks by a whole factor first and then resamples to the exact size.
 */
#include "formats/eps/eps_sections.h"

#include <algorithm>
#include <array>

#include "codes/formats/eps.h"
#include "commands/convert/mode_change.h"
#include "document/file_contents/photo_format.h"
#include "document/image/image_document.h"
#include "document/image/reduced_copy.h"
#include "formats/tiff/tiff_codec.h"
#include "foundation/files/disk_file.h"
#include "foundation/progress/progress.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/transform/resample.h"

namespace {

constexpr std::array<uint8_t, 4> kBinaryMark = {0xC5, 0xD0, 0xD3, 0xC6};
constexpr int kMetafileEntrySize = 8;
constexpr uint16_t kNoChecksum = 0xFFFF;
// The mark takes 4 bytes, the three sections 8 each and the checksum 2. WriteBinaryHeader must
// write exactly as many, or the preview would not begin where the header says.
constexpr int kBinaryHeaderSize = 30;

ImageMode ModeOfPreview(EPSPreviewKind kind, ImageMode mode) {
  if (kind == EPSPreviewKind::kOneBit) return ImageMode::kBitmap;
  return mode == ImageMode::kGreyscale ? mode : ImageMode::kIndexed;
}

void WriteTiffPreview(TByteWriter& writer, const TImageDocument& document, EPSPreviewKind kind) {
  const auto part = BeginProgressPart(0.33);
  const LongPoint size = ComputePreviewSize(document).pixels;
  const auto preview = NewCoarseCopy(document, size, ModeOfPreview(kind, document.Mode()));
  // Keeps the printed width: if 1200 pixels at a resolution of 300 shrink to 300 pixels, the
  // preview gets 75.
  preview->SetResolution(MultiplyDivideLongs(document.Resolution(), size.h, document.GetBounds().Width()));
  WriteTIFFImage({}, *preview, writer);
}

void WriteBinaryHeader(TByteWriter& writer, const EPSSections& sections) {
  const auto writeSection = [&](EPSSection section) {
    // The header has 32 bits for a length, so a longer section fails here instead of being cut
    // off.
    if (section.length > UINT32_MAX) RaiseFailure(kErrTooLargeForEpsPreview);
    writer.WriteLong(static_cast<uint32_t>(section.start));
    writer.WriteLong(static_cast<uint32_t>(section.length));
  };
  writer.Seek(0);
  writer.SetByteOrder(ByteOrder::kLittleEndian);
  writer.WriteBytes(kBinaryMark);
  writeSection(sections.postScript);
  writer.WriteZeros(kMetafileEntrySize);
  writeSection(sections.preview);
  writer.WriteShort(kNoChecksum);
}

}  // namespace

bool HasBinaryEPSHeader(const TDiskFile& file) {
  std::array<uint8_t, kBinaryMark.size()> start{};
  file.ReadUpTo(0, start);
  return start == kBinaryMark;
}

EPSSections FindEPSSections(TDiskFile& file) {
  // Without the mark the whole file counts as PostScript, and the empty preview section makes
  // HasPreview false.
  if (!HasBinaryEPSHeader(file)) return {.postScript = {0, file.GetDataSize()}, .preview = {}};
  TByteReader reader(file);
  reader.SetByteOrder(ByteOrder::kLittleEndian);
  // Braces are evaluated from left to right, so the start is read before the length. As arguments
  // of an ordinary call, the two reads could change places.
  const auto readSection = [&] { return EPSSection{reader.ReadUnsignedLong(), reader.ReadUnsignedLong()}; };
  reader.Skip(kBinaryMark.size());
  const EPSSection postScript = readSection();
  reader.Skip(kMetafileEntrySize);
  return {postScript, readSection()};
}

ImageResourceBlocks ReadTiffPreview(TImageDocument& document, TDiskFile& file) {
  if (!FindEPSSections(file).HasPreview()) RaiseFailure(kErrNoEpsPreview);
  TByteReader reader(file);
  return ReadTIFFImage(document, reader).blocks;
}

void WriteWithPreview(TByteWriter& writer, const TImageDocument& document, EPSPreviewKind kind,
                      const std::function<void()>& writePostScript) {
  if (kind == EPSPreviewKind::kNone) return writePostScript();
  // The writer must stand at the start of the file, since the preview is recorded as beginning at
  // 30. A preview of 5000 bytes then puts the PostScript at 5030.
  writer.WriteZeros(kBinaryHeaderSize);
  WriteTiffPreview(writer, document, kind);
  const int64_t start = writer.GetPosition();
  writePostScript();
  WriteBinaryHeader(writer, {.postScript = {start, writer.GetPosition() - start},
                             .preview = {kBinaryHeaderSize, start - kBinaryHeaderSize}});
}

std::unique_ptr<TImageDocument> NewCoarseCopy(const TImageDocument& document, LongPoint size,
                                              ImageMode mode) {
  const LongRect& bounds = document.GetBounds();
  const bool hasIndexes = document.Mode() == ImageMode::kIndexed;
  // From 1000 by 800 to 300 by 200 the factor is min(4, 3) = 3, so neither side falls below its
  // target before resampling. An enlargement divides to 0, which is raised to 1. Neither side of
  // the size may be 0. Indexes can't be averaged: the mean of entries 2 and 8 would be the
  // unrelated entry 5.
  const Reduction reduction{
      .factor = std::max(std::min(bounds.Height() / size.v, bounds.Width() / size.h), 1),
      .method = hasIndexes ? Reduction::kFirstOfBlock : Reduction::kMean};
  // The mean of black and white pixels is a grey, which a bitmap can't hold. The conversion at the
  // end makes a bitmap of it again if one is wanted.
  const ImageMode ownMode = document.Mode() == ImageMode::kBitmap ? ImageMode::kGreyscale : document.Mode();

  auto copy = std::make_unique<TImageDocument>();
  copy->SetFormat(size, {.mode = ownMode, .channelCount = document.CountColorChannels()}, kErrProgramError);
  copy->AllocateChannels();
  copy->Properties().colorTable = document.Properties().colorTable;
  copy->Properties().dotRange = document.Properties().dotRange;

  const TNoProgressSection quick;
  const ChannelSet flattened = document.GetFlattenedChannels();
  for (int slot = 0; slot < document.CountColorChannels(); ++slot) {
    const PixelBufferRef reduced = ReduceChannel(flattened[slot], bounds, reduction);
    ResampleChannel(*reduced, *copy->GetChannelRef(slot), reduced->Bounds(), copy->GetBounds(),
                    hasIndexes ? Interpolation::kNearest : Interpolation::kLinear);
  }
  if (mode != ownMode) ConvertDocumentMode(*copy, {mode});
  return copy;
}
