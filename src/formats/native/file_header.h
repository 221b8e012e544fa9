#pragma once

#include <cstdint>

#include "document/formats/resource_blocks.h"
#include "document/image/image_data.h"
#include "document/image/image_properties.h"
#include "formats/native/file_layout.h"

class TByteReader;
class TByteWriter;

namespace native {

// Which file of which set: of a photo that was split over several files.
struct SegmentMark {
  uint32_t set = 0;
  uint16_t number = 0;

  friend bool operator==(const SegmentMark&, const SegmentMark&) = default;
};

// What all layouts start with.
struct FileHeader {
  // Leaves the reader behind the image resources.
  static FileHeader Read(TByteReader& reader);
  void Write(TByteWriter& writer) const;

  FourCharCode signature = kSignature;
  int16_t version = kLayersVersion;
  SegmentMark segment = {};
  LongPoint size;
  ChannelLayout layout;  // of the merged image, which may have more channels than a document can
  IndexedColorTable colorTable = {};
  ImageResourceBlocks blocks = {};
};

// Fails with kErrDamagedData.
void Demand(bool isSound);
// A section of a file starts with its length. Answers where it ends, which must not be beyond `outerEnd`.
int64_t EnterSection(TByteReader& reader, int64_t outerEnd);
// Passes over the rest. The reader must not be beyond it.
void LeaveSection(TByteReader& reader, int64_t end);

}  // namespace native
