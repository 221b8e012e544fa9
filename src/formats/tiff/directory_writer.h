#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "formats/tiff/tags.h"
#include "foundation/streams/byte_order.h"

namespace tif {

// A directory with its long values and further directories.
class DirectoryWriter {
public:
  explicit DirectoryWriter(ByteOrder order) : order_(order) {}

  ByteOrder Order() const { return order_; }
  bool Has(Tag tag) const { return entries_.contains(tag); }
  bool IsEmpty() const { return entries_.empty(); }

  // The bytes are in the order of the file.
  void SetBytes(Tag tag, Type type, std::vector<uint8_t> bytes);
  // Two of them make a rational.
  void Set(Tag tag, Type type, const std::vector<uint32_t>& values);
  void SetShort(Tag tag, auto value) { Set(tag, Type::kShort, {static_cast<uint32_t>(value)}); }
  // For a value that breaks when it is moved. In all directories of a file there is one at most.
  void SetBytesAt(int64_t position, Tag tag, Type type, std::vector<uint8_t> bytes);
  void SetSubdirectory(Tag tag, DirectoryWriter directory);

  // The start of a file whose first directory this is: the header, and everything that is in the directories.
  std::vector<uint8_t> ToBytes() const;

private:
  class Layout;

  struct Entry {
    Type type = Type::kLong;
    std::vector<uint8_t> bytes = {};
    std::optional<int64_t> position = {};
    std::unique_ptr<DirectoryWriter> subdirectory = {};
  };

  const Entry* FindFixedEntry() const;

  ByteOrder order_;
  std::map<Tag, Entry> entries_;
};

}  // namespace tif
