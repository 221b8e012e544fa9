/*
 * Reads and writes the start of a file: its identity, the format of the image, the colour table
 * and the resource blocks. Reading and writing go through the same fields in the same order, so a
 * change to one needs the same change to the other. The helpers at the end bound each section by
 * the one around it before its contents are read, and raise a failure if the data does not fit.
 */
#include "formats/native/file_header.h"

#include "codes/formats/native.h"
#include "core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace native {
namespace {

void ReadIdentity(TByteReader& reader, FileHeader& header) {
  if (reader.Remaining() == 0) RaiseFailure(kErrNothingInFile);
  header.signature = reader.ReadCode();
  // Tested before the general case, so that a later part of a split photo gets a failure of its
  // own.
  if (header.signature == kLaterSegmentSignature) RaiseFailure(kErrLaterSegment);
  if (header.signature != kSignature && header.signature != kFirstSegmentSignature)
    RaiseFailure(kErrNotThisFormat);
  header.version = reader.ReadShort();
  // The sheets version is accepted with the plain signature alone, not in the first file of a
  // split photo.
  Demand(header.version == kLayersVersion ||
         (header.version == kSheetsVersion && header.signature == kSignature));
  // Braces evaluate from left to right, so the set is read before the number, as in the file.
  header.segment = {reader.ReadUnsignedLong(), reader.ReadUnsignedShort()};
}

void ReadImageFormat(TByteReader& reader, FileHeader& header) {
  ChannelLayout& layout = header.layout;
  layout.channelCount = reader.ReadShort();
  header.size = reader.ReadLongPoint();
  layout.depth = reader.ReadShort();
  layout.mode = static_cast<ImageMode>(reader.ReadShort());
  Demand(layout.channelCount >= 1 && layout.mode >= ImageMode::kBitmap && layout.mode <= ImageMode::kLab);
  // IsStorable lets an empty rectangle pass, hence the second test.
  Demand(IsStorable(LongRect::OfSize(header.size)) && header.size.IsBeyond({0, 0}));
  Demand(layout.depth == 1 || layout.depth == 8 || layout.depth == 16);
}

}  // namespace

FileHeader FileHeader::Read(TByteReader& reader) {
  FileHeader header;
  ReadIdentity(reader, header);
  ReadImageFormat(reader, header);

  const int64_t modeDataEnd = EnterSection(reader, reader.GetLength());
  if (header.layout.mode == ImageMode::kIndexed) {
    // Exactly 768 bytes, 256 for each of red, green and blue. In other modes, whatever is here is
    // passed over.
    Demand(modeDataEnd - reader.GetPosition() == kColorTableSize);
    for (auto* color : {&header.colorTable.red, &header.colorTable.green, &header.colorTable.blue}) {
      reader.ReadBytes(*color);
    }
  }
  LeaveSection(reader, modeDataEnd);

  const int64_t blocksEnd = EnterSection(reader, reader.GetLength());
  // Reads right up to the end of the section, so there is no rest to leave.
  header.blocks = ReadImageResources(reader.ReadBytes(blocksEnd - reader.GetPosition()));
  return header;
}

void FileHeader::Write(TByteWriter& writer) const {
  writer.WriteCode(signature);
  writer.WriteShort(version);
  writer.WriteLong(segment.set);
  writer.WriteShort(segment.number);
  writer.WriteShort(layout.channelCount);
  writer.WriteLongPoint(size);
  writer.WriteShort(layout.depth);
  writer.WriteShort(static_cast<uint16_t>(layout.mode));

  const bool hasTable = layout.mode == ImageMode::kIndexed;
  writer.WriteLong(hasTable ? kColorTableSize : 0);
  if (hasTable) {
    for (auto* color : {&colorTable.red, &colorTable.green, &colorTable.blue}) writer.WriteBytes(*color);
  }

  const std::vector<uint8_t> section = JoinImageResources(blocks);
  writer.WriteLong(static_cast<uint32_t>(section.size()));
  writer.WriteBytes(section);
}

void Demand(bool isSound) {
  if (!isSound) RaiseFailure(kErrDamagedData);
}

int64_t EnterSection(TByteReader& reader, int64_t outerEnd) {
  const int64_t length = reader.ReadUnsignedLong();
  // The length is unsigned and held in 64 bits, so it cannot be negative. With the reader at 40
  // and an outer end of 100, a length of 60 passes and 61 fails.
  Demand(length <= outerEnd - reader.GetPosition());
  return reader.GetPosition() + length;
}

void LeaveSection(TByteReader& reader, int64_t end) {
  // Seeking alone would hide an overrun by quietly going back.
  Demand(reader.GetPosition() <= end);
  reader.Seek(end);
}

}  // namespace native
