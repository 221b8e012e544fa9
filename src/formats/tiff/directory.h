#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "formats/tiff/tags.h"
#include "foundation/streams/byte_order.h"

class TByteReader;

namespace tif {

struct Range {
  int64_t least = 0;
  int64_t most = UINT16_MAX;
};

// A directory of a file. Values are read when they are asked for; one of the wrong type or outside
// its range fails with kErrTiffBadValue.
class Directory {
public:
  struct Entry {
    Type type;
    int64_t count;
    int64_t position;  // in the stream
  };

  // The first one. Reads the header at the reader's position. The reader must outlive it.
  explicit Directory(TByteReader& reader);
  std::optional<Directory> Next() const;
  // Those that the tag points at.
  std::vector<Directory> Subdirectories(Tag tag) const;

  ByteOrder Order() const { return order_; }
  // Where in the stream the offsets count from.
  int64_t Base() const { return base_; }

  const std::map<Tag, Entry>& Entries() const { return entries_; }
  bool Has(Tag tag) const { return entries_.contains(tag); }
  // These answer 0 or nothing for a tag that is not there.
  int64_t Count(Tag tag) const;
  std::vector<uint32_t> Integers(Tag tag, Range range = {}, int64_t mostValues = INT64_MAX) const;
  std::optional<uint32_t> Integer(Tag tag, Range range = {}) const;
  double Real(Tag tag) const;
  std::vector<uint8_t> Bytes(Tag tag, int64_t mostValues = INT64_MAX) const;

private:
  Directory(const Directory& other, uint32_t offset);

  uint32_t ReadTIFFHeader();
  void ReadEntries(uint32_t offset);

  TByteReader* reader_;
  int64_t base_;
  ByteOrder order_ = ByteOrder::kBigEndian;
  uint32_t next_ = 0;
  std::map<Tag, Entry> entries_;
};

}  // namespace tif
