/*
 * Builds the bytes of single records and of a whole library. RecordWriter appends to a growing
 * buffer, with the low byte of a number first. LibraryWriter keeps the records in a map sorted by
 * type and number, and Bytes puts them behind a signature and a checksum.
 */
#include "resource_compiler/library_writer.h"

#include "foundation/resources/records.h"
#include "foundation/resources/resource_library.h"

namespace resource_compiler {

void RecordWriter::WriteCountedText(std::string_view text) {
  if (text.size() < kLongTextMark) {
    WriteByte(static_cast<int>(text.size()));
  } else {
    WriteByte(kLongTextMark);
    Write16(std::ssize(text));
  }
  WriteText(text);
}

void RecordWriter::WriteTerminatedText(std::string_view text) {
  WriteText(text);
  WriteByte(0);
}

void RecordWriter::WriteColor(uint32_t color) {
  // 0xFF8001 is written as 0xFFFF, 0x8080 and 0x0101, so full strength stays full strength.
  for (const int shift : {16, 8, 0}) Write16((color >> shift & 0xFF) * 0x101);
}

void RecordWriter::WriteNumber(int64_t value, int size) {
  for (int byte = 0; byte < size; ++byte) bytes_.push_back(static_cast<uint8_t>(value >> 8 * byte));
}

void LibraryWriter::Add(FourCharCode type, int32_t id, const RecordWriter& content, std::string_view name) {
  RecordWriter& data = resources_[{type, id}];
  data.Write16(name.empty() ? 0 : ResourceLibrary::kHasName);
  if (!name.empty()) data.WriteTerminatedText(name);
  data.WriteBytes(content.Bytes());
}

std::vector<uint8_t> LibraryWriter::Bytes() const {
  RecordWriter body;
  body.Write32(std::ssize(resources_));
  for (const auto& [key, data] : resources_) {
    body.Write32(key.first);
    body.Write32(key.second);
    body.Write32(std::ssize(data.Bytes()));
    body.WriteBytes(data.Bytes());
  }

  RecordWriter file;
  file.Write32(ResourceLibrary::kSignature);
  // The checksum covers the count and all the records, so the body has to be complete first.
  file.Write32(ResourceLibrary::Checksum(body.Bytes()));
  file.WriteBytes(body.Bytes());
  return file.Bytes();
}

}  // namespace resource_compiler
