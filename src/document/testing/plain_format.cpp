/*
 * Stores a flat 8-bit photo as a short header followed by the bare rows of one channel after
 * another. The header holds the signature, the option, the resolution, the size, the mode and the
 * channel count. Nothing in the file marks where a field begins, so Read and Write must keep to
 * the same order and widths. The two functions at the end put such a file on disk and open one as
 * a document.
 */
#include "document/testing/plain_format.h"

#include "document/testing/test_documents.h"
#include "foundation/files/disk_file.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/flat_buffer.h"

namespace {

constexpr FourCharCode kSignature = "PLAN"_code;

}  // namespace

bool TPlainFormat::ConfirmByContent(const TDiskFile& file) const {
  std::array<uint8_t, 4> start;
  file.ReadData(0, start);
  return TByteReader(start).ReadCode() == kSignature;
}

bool TPlainFormat::CanWriteDocument(const TImageDocument& document, SaveKind /*kind*/) const {
  return document.Depth() == 8 && (document.IsFlat() || holdsLayers);
}

ImageResourceBlocks TPlainFormat::Read(TImageDocument& document, TDiskFile& file) {
  TByteReader reader(file);
  if (reader.ReadCode() != kSignature) RaiseFailure(kErrUnknownFormat);
  option = reader.ReadByte();
  document.SetResolution(reader.ReadLong());
  const LongPoint size = reader.ReadLongPoint();
  // Initialisers in braces are evaluated from left to right, so the mode is read before the count,
  // as Write puts them.
  const ChannelLayout layout = {.mode = static_cast<ImageMode>(reader.ReadByte()),
                                .channelCount = reader.ReadByte()};
  document.SetFormat(size, layout, kErrDamagedData);
  document.AllocateChannels();

  for (int slot = 0; slot < layout.channelCount; ++slot) {
    // Widened first, so that the product of a large height and width is not worked out in 32 bits.
    const std::vector<uint8_t> pixels = reader.ReadBytes(int64_t{size.v} * size.h);
    StorePlaneInPixelBuffer(*document.GetChannelRef(slot), document.GetBounds(),
                            ConstPlane{pixels.data(), size.h});
  }
  return {};
}

void TPlainFormat::Write(TImageDocument& document, ImageResourceBlocks /*blocks*/, TDiskFile& file) {
  const LongPoint size = document.GetBounds().Size();
  TByteWriter writer(file);
  writer.WriteCode(kSignature);
  writer.WriteByte(option);
  writer.WriteLong(document.Resolution());
  writer.WriteLongPoint(size);
  writer.WriteByte(static_cast<uint8_t>(document.Mode()));
  writer.WriteByte(static_cast<uint8_t>(document.CountChannels()));

  std::vector<uint8_t> pixels(int64_t{size.v} * size.h);
  for (int slot = 0; slot < document.CountChannels(); ++slot) {
    LoadPlaneFromPixelBuffer(*document.GetChannelRef(slot), document.GetBounds(),
                             Plane{pixels.data(), size.h});
    writer.WriteBytes(pixels);
    // Flushed for each channel, so that `whileWriting` finds the first one really in the file and
    // not still in the writer.
    writer.Flush();
    if (slot == 0) whileWriting();
  }
}

void PutPlainPhoto(const std::filesystem::path& path, LongPoint size, uint32_t seed) {
  NewNoiseDocument(size, seed)
      ->GetFileHandler()
      .SaveTo(path, std::make_unique<TPlainFormat>(), SaveKind::kCopy);
}

std::unique_ptr<TImageDocument> ReadPlainPhoto(const std::filesystem::path& path, const TFileFormat& format) {
  // The document gets its own clone, so an option read from the file ends up there and not in the
  // caller's `format`.
  auto document = std::make_unique<TImageDocument>(format.CloneFormat());
  document->ReadDocument(path);
  return document;
}
