/*
 * Turns a section of image resources into a list of blocks and back, and takes blocks out of that
 * list. ReadBlock and JoinImageResources must agree on the layout: type, id, name, length of the
 * data, data, with padding after the name and after the data.
 */
#include "document/formats/resource_blocks.h"

#include <algorithm>

#include "codes/foundation.h"
#include "core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace {

// Names and data are both padded to an even length.
void SkipPadding(TByteReader& reader) {
  // Goes by the position in the section: at 7 one byte is skipped, at 8 none.
  reader.Skip(reader.GetPosition() % 2);
}

ImageResourceBlock ReadBlock(TByteReader& reader) {
  ImageResourceBlock block;
  block.type = reader.ReadCode();
  block.id = reader.ReadUnsignedShort();
  block.name = reader.ReadCountedString();
  SkipPadding(reader);
  block.data = reader.ReadBytes(reader.ReadUnsignedLong());
  SkipPadding(reader);
  return block;
}

}  // namespace

ImageResourceBlocks ReadImageResources(std::span<const uint8_t> section) {
  TByteReader reader(section);
  ImageResourceBlocks blocks;
  const auto failure = Protect([&] {
    while (reader.Remaining() > 0) blocks.push_back(ReadBlock(reader));
  });
  // The whole section is in memory, so running out of bytes means that it was cut short or holds a
  // wrong length. Other failures keep their code.
  if (failure) RaiseFailure(failure->code == kErrEndOfFile ? kErrDamagedData : failure->code);
  return blocks;
}

std::vector<uint8_t> JoinImageResources(const ImageResourceBlocks& blocks) {
  std::vector<uint8_t> section;
  TByteWriter writer(section);
  for (const ImageResourceBlock& block : blocks) {
    writer.WriteCode(block.type);
    writer.WriteShort(block.id);
    writer.WriteCountedString(block.name);
    writer.PadToMultipleOf(2);
    // The length leaves out the padding: 5 bytes of data are noted as 5 and take up 6.
    writer.WriteLong(static_cast<uint32_t>(block.data.size()));
    writer.WriteBytes(block.data);
    writer.PadToMultipleOf(2);
  }
  return section;
}

// A missing block gives nullopt, one without data an empty vector. The data can be moved out
// before the erasing, because isWanted compares only type and id.
std::optional<std::vector<uint8_t>> TakeImageResource(ImageResourceBlocks& blocks, uint16_t id,
                                                      FourCharCode type) {
  const auto isWanted = [&](const ImageResourceBlock& block) { return block.type == type && block.id == id; };
  const auto first = std::ranges::find_if(blocks, isWanted);
  if (first == blocks.end()) return std::nullopt;
  std::vector<uint8_t> data = std::move(first->data);
  std::erase_if(blocks, isWanted);
  return data;
}
