/*
 * Reads and writes what stands before the pixels of a BMP. Header::Read checks the signature,
 * takes the fields that the size of the second header promises, has CheckKind refuse impossible
 * pairs of packing and depth, and then reads masks or a table. The order matters, as masks and
 * table are found by where the reader stands and the table's length depends on a checked depth.
 * Places are counted from where the reader began, so a BMP may stand inside a longer stream.
 */
#include "formats/bmp/bmp_header.h"

#include <algorithm>
#include <cstdlib>

#include "codes/formats/raster.h"
#include "core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace bmp {
namespace {

// Read as a little-endian number, in which the B is the low byte.
constexpr uint16_t kSignature = 'B' | 'M' << 8;
constexpr int kPlaceOfPixelOffset = 10;
constexpr int kFileHeaderSize = 14;

// The second header tells its kind by its size.
constexpr uint32_t kOldestSize = 12;
constexpr uint32_t kPlainSize = 40;
constexpr uint32_t kSizeWithAlpha = 56;
constexpr uint32_t kSizeWithOwnPackings = 64;
constexpr uint32_t kKnownSizes[] = {kOldestSize,          16,  kPlainSize, 52, kSizeWithAlpha,
                                    kSizeWithOwnPackings, 108, 124};

// After this the depth is one of the listed ones, so a picture with a table has 1 to 8 bits and
// its indices fit into 256 entries.
void CheckKind(const Header& header, uint32_t size) {
  const auto isOneOf = [&](std::initializer_list<int> depths) {
    return std::ranges::count(depths, header.bits) > 0;
  };
  const auto require = [](bool isSound) {
    if (!isSound) RaiseFailure(kErrDamagedData);
  };
  // In a header of this size the numbers from 3 on stand for other packings than in the rest, so
  // they must not be taken for bit fields.
  if (size == kSizeWithOwnPackings && header.packing > Packing::kRuns4) RaiseFailure(kErrBmpPacking);
  switch (header.packing) {
    case Packing::kPlain:
      if (!isOneOf({1, 2, 4, 8, 16, 24, 32})) RaiseFailure(kErrBmpPacking);
      return;
    case Packing::kRuns8: return require(header.bits == 8);
    case Packing::kRuns4: return require(header.bits == 4);
    case Packing::kBitFields:
    case Packing::kAlphaBitFields: return require(isOneOf({16, 24, 32}));
  }
  // The number comes straight from the file and can be one that the enumeration does not name.
  RaiseFailure(kErrBmpPacking);
}

// They follow the plain header, inside a longer one or not.
std::array<uint32_t, 4> ReadMasks(TByteReader& reader, const Header& header, uint32_t size) {
  if (header.packing == Packing::kPlain) {
    // Five bits for each colour with the top bit unused. An alpha mask of 0 tells ReadRows that
    // there is no transparency.
    if (header.bits == 16) return {0x7C00, 0x03E0, 0x001F};
    return {0xFF0000, 0x00FF00, 0x0000FF};
  }
  const bool hasAlpha = size >= kSizeWithAlpha || header.packing == Packing::kAlphaBitFields;
  std::array<uint32_t, 4> masks = {};
  for (int i = 0; i < (hasAlpha ? 4 : 3); ++i) masks[i] = reader.ReadUnsignedLong();
  return masks;
}

void ReadTable(TByteReader& reader, int64_t count, int entrySize, IndexedColorTable& table) {
  for (int i = 0; i < count; ++i) {
    for (auto* values : {&table.blue, &table.green, &table.red}) (*values)[i] = reader.ReadByte();
    reader.Skip(entrySize - 3);
  }
}

}  // namespace

bool ReadSignature(TByteReader& reader) {
  reader.SetByteOrder(ByteOrder::kLittleEndian);
  // The length is tested first, so that a short stream gives a plain no and not a failure while
  // reading.
  if (reader.Remaining() < kFileHeaderSize + kOldestSize || reader.ReadUnsignedShort() != kSignature)
    return false;
  reader.Skip(kFileHeaderSize - sizeof kSignature);
  // Two letters are weak evidence, so the size of the second header must be a known one too.
  return std::ranges::count(kKnownSizes, reader.ReadUnsignedLong()) > 0;
}

Header Header::Read(TByteReader& reader) {
  const int64_t start = reader.GetPosition();
  if (!ReadSignature(reader)) RaiseFailure(kErrUnknownFormat);
  reader.Seek(start + kPlaceOfPixelOffset);
  const int64_t pixelOffset = reader.ReadUnsignedLong();
  const uint32_t size = reader.ReadUnsignedLong();

  Header header;
  // The oldest header has sides of 16 bits without a sign, so its rows always begin at the bottom.
  // The later ones have 32 bits with a sign.
  header.columns = size == kOldestSize ? reader.ReadUnsignedShort() : reader.ReadLong();
  const int64_t height = size == kOldestSize ? reader.ReadUnsignedShort() : reader.ReadLong();
  // The height is held in 64 bits, where even the smallest 32-bit number can change its sign.
  header.rows = std::abs(height);
  header.isTopDown = height < 0;
  reader.Skip(2);  // one plane
  header.bits = reader.ReadUnsignedShort();
  int64_t colorCount = 0;
  if (size >= kPlainSize) {
    header.packing = Packing{reader.ReadUnsignedLong()};
    reader.Skip(4);  // the size of the pixels
    header.pixelsPerMeter = reader.ReadUnsignedLong();
    reader.Skip(4);  // the same, downward
    colorCount = reader.ReadUnsignedLong();
    reader.Skip(4);  // how many colours matter
  }
  CheckKind(header, size);
  if (!header.HasTable()) header.masks = ReadMasks(reader, header, size);
  // Skips what a longer header holds besides. Behind a header of 40 bytes three masks reach to
  // byte 66 while the header ends at 54, and the larger of the two keeps them from being read
  // again as something else.
  reader.Seek(std::max(reader.GetPosition(), start + kFileHeaderSize + size));

  // Some programs leave the offset out. Where it is there, it ends a table that is shorter than it says.
  const int64_t room = start + pixelOffset - reader.GetPosition();
  if (header.HasTable()) {
    const int entrySize = size == kOldestSize ? 3 : 4;
    // A count of 0 means a full table. A larger one is cut to what the depth can address, which
    // also keeps ReadTable within its arrays.
    if (colorCount == 0 || colorCount > 1 << header.bits) colorCount = 1 << header.bits;
    // With 8 bits, a count of 256 and 64 bytes before the pixels, 16 entries of 4 bytes are read.
    ReadTable(reader, room > 0 ? std::min(colorCount, room / entrySize) : colorCount, entrySize,
              header.table);
  }
  // Without a usable offset the pixels are taken to begin right behind the masks or the table.
  if (room > 0) reader.Seek(start + pixelOffset);
  return header;
}

// Puts down neither masks nor the direction of the rows, so it is meant for a plain header that
// begins at the bottom, as HeaderFor makes it.
void Header::Write(TByteWriter& writer) const {
  const int colorCount = HasTable() ? 1 << bits : 0;
  // This is 54 for 24 bits and 54 + 1024 = 1078 for 8, as a table is written in full.
  const uint32_t pixelOffset = kFileHeaderSize + kPlainSize + 4 * colorCount;
  const auto pixelBytes = static_cast<uint32_t>(rows * RowBytes());
  writer.SetByteOrder(ByteOrder::kLittleEndian);
  writer.WriteShort(kSignature);
  for (const uint32_t value :
       {pixelOffset + pixelBytes, 0u, pixelOffset, kPlainSize, uint32_t(columns), uint32_t(rows)})
    writer.WriteLong(value);
  writer.WriteShort(1);  // plane
  writer.WriteShort(static_cast<uint16_t>(bits));
  for (const uint32_t value :
       {uint32_t(packing), pixelBytes, pixelsPerMeter, pixelsPerMeter, uint32_t(colorCount), 0u})
    writer.WriteLong(value);
  for (int i = 0; i < colorCount; ++i)
    writer.WriteBytes(std::array<uint8_t, 4>{table.blue[i], table.green[i], table.red[i], 0});
}

}  // namespace bmp
