/*
 * Turns the header in front of a pixel opcode's rows into a checked PixelMap, and a PixelMap back
 * into those bytes. Read takes the fields in file order, and each helper leaves the reader where
 * the next one starts. What does not fit raises a failure through Require, so later code can lean
 * on the sizes. UnpackedRowBytes and SamplesOf then tell how long an unpacked row is and where
 * each channel lies in it.
 */
#include "formats/pict/pixel_map.h"

#include <bit>

#include "codes/formats/pict.h"
#include "core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace pict {
namespace {

constexpr uint16_t kIsPixelMap = 0x8000;
constexpr uint16_t kDirectPixels = 16;
constexpr uint32_t kBaseAddress = 255;
constexpr int kUnusedTail = 12;

// Some programs write it as a whole number.
Fixed ReadResolution(TByteReader& reader) {
  const Fixed value = reader.ReadLong();
  // Taken as Fixed, a raw 72 would be about a thousandth of a dot per inch, so it becomes 72.0.
  return value >= 0 && value <= 9999 ? IntToFixed(value) : value;
}

int ComponentSizeOf(int pixelSize) {
  return pixelSize == 32 ? 8 : pixelSize == 16 ? 5 : pixelSize;
}

void ReadPixelKind(TByteReader& reader, bool isDirect, PixelMap& map) {
  Require(reader.ReadShort() == 0);  // the version
  map.packType = PackType{reader.ReadUnsignedShort()};
  reader.Skip(4);
  map.horizontalResolution = ReadResolution(reader);
  map.verticalResolution = ReadResolution(reader);
  Require(reader.ReadShort() == (isDirect ? kDirectPixels : 0));
  map.pixelSize = reader.ReadUnsignedShort();
  map.components = reader.ReadUnsignedShort();
  // A zero has no bit set and fails here too, as does 24.
  Require(std::has_single_bit(unsigned(map.pixelSize)) && map.pixelSize <= 32);
  Require(reader.ReadShort() == ComponentSizeOf(map.pixelSize));
  // An indexed opcode with 32 bits and four components gets past this line; Read refuses it when
  // it compares IsDirect with the opcode.
  Require(map.components == (isDirect ? 3 : 1) || (map.pixelSize == 32 && map.components == 4));
  reader.Skip(kUnusedTail);
}

void ReadTable(TByteReader& reader, PixelMap& map) {
  map.seed = reader.ReadUnsignedLong();
  reader.Skip(2);
  // The file holds the last index, not the count: 255 means 256 colours.
  map.colorCount = reader.ReadUnsignedShort() + 1;
  IndexedColorTable& table = map.table;
  for (int i = 0; i < map.colorCount; ++i) {
    // The entry's own number is passed over; colours are taken in the order they stand.
    reader.Skip(2);
    for (auto* values : {&table.red, &table.green, &table.blue}) {
      const auto value = static_cast<uint8_t>(reader.ReadUnsignedShort() >> 8);
      // Entries beyond the table are still read, so that the reader ends up behind them.
      if (i < std::ssize(*values)) (*values)[i] = value;
    }
  }
  // Write stores one-bit rows without a table, so only white for 0 and black for 1 can be
  // accepted.
  if (map.pixelSize > 1) return;
  for (const auto* values : {&table.red, &table.green, &table.blue})
    Require((*values)[0] == 255 && (*values)[1] == 0);
}

bool SuitsPixels(const PixelMap& map) {
  switch (map.packType) {
    case PackType::kBytes: return !map.IsDirect();
    case PackType::kNone: return map.IsDirect();
    case PackType::kWithoutPadding: return map.pixelSize == 32 && map.components == 3;
    case PackType::kWords: return map.pixelSize == 16;
    case PackType::kPlanes: return map.pixelSize == 32;
  }
  // The pack type is cast from the file unchecked, so it may be none of the cases above.
  return false;
}

}  // namespace

void Require(bool isReadable) {
  if (!isReadable) RaiseFailure(kErrPictContent);
}

PixelMap PixelMap::Read(TByteReader& reader, Opcode opcode) {
  const bool isDirect = opcode >= Opcode::kDirectRect;
  if (isDirect) reader.Skip(sizeof kBaseAddress);
  PixelMap map;
  const uint16_t word = reader.ReadUnsignedShort();
  map.rowBytes = word & ~kIsPixelMap;
  map.bounds = ToLongRect(reader.ReadShortRect());
  if (word & kIsPixelMap) ReadPixelKind(reader, isDirect, map);
  // A plain bitmap keeps one bit per pixel and therefore fails under a direct opcode.
  Require(map.IsDirect() == isDirect);
  if ((word & kIsPixelMap) && !isDirect) ReadTable(reader, map);

  const bool isShort = isDirect && map.rowBytes < kShortestPackedRow;
  Require(isShort || SuitsPixels(map));
  if (isShort || opcode < Opcode::kPackedRect) map.packType = PackType::kNone;
  // Ten pixels of 16 bits need 160 bits, so at least 20 row bytes.
  Require(!map.bounds.IsEmpty() && map.bounds.Width() * map.pixelSize <= 8 * map.rowBytes);
  return map;
}

void PixelMap::Write(TByteWriter& writer) const {
  if (IsDirect()) writer.WriteLong(kBaseAddress);
  writer.WriteShort(static_cast<uint16_t>(rowBytes | (pixelSize > 1 ? kIsPixelMap : 0)));
  writer.WriteShortRect(ToShortRect(bounds));
  if (pixelSize == 1) return;

  writer.WriteShort(0);  // the version
  writer.WriteShort(static_cast<uint16_t>(IsDirect() ? packType : PackType::kBytes));
  writer.WriteLongArray(std::array{0, horizontalResolution, verticalResolution});
  for (const int value : {IsDirect() ? kDirectPixels : 0, pixelSize, components, ComponentSizeOf(pixelSize)})
    writer.WriteShort(static_cast<uint16_t>(value));
  writer.WriteZeros(kUnusedTail);
  // Only a map with a seed has a table; a direct one ends here.
  if (!seed) return;

  writer.WriteLong(*seed);
  writer.WriteShort(0);
  writer.WriteShort(static_cast<uint16_t>(colorCount - 1));
  for (int i = 0; i < colorCount; ++i) {
    // Times 257 spreads a byte over 16 bits, 255 to 65535, and ReadTable gets it back from the
    // upper half.
    for (const int value : {i, table.red[i] * 257, table.green[i] * 257, table.blue[i] * 257})
      writer.WriteShort(static_cast<uint16_t>(value));
  }
}

int PixelMap::UnpackedRowBytes() const {
  if (packType == PackType::kPlanes) return components * bounds.Width();
  // Without padding three of every four bytes remain: 400 become 300.
  return packType == PackType::kWithoutPadding ? rowBytes / 4 * 3 : rowBytes;
}

Plane PixelMap::SamplesOf(int slot, Plane rows) const {
  // The fourth channel, or the padding in its place, comes first.
  const int stored = packType == PackType::kNone ? 4 : components;
  // Of four stored channels, slots 0 to 2 move to 1 to 3 and slot 3 to 0. Planes lie one width
  // apart, other samples side by side.
  const int place = stored == 4 ? (slot + 1) % 4 : slot;
  if (packType == PackType::kPlanes) return rows.Shifted(place * bounds.Width());
  return {rows.data + place, rows.rowStep, stored};
}

}  // namespace pict
