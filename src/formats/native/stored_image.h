#pragma once

#include <array>
#include <optional>
#include <set>
#include <vector>

#include "codes/types.h"
#include "document/image/layer.h"
#include "formats/native/file_header.h"
#include "formats/native/stored_rows.h"

class TImageDocument;

namespace native {

struct StoredSource {
  std::array<RealPoint, 4> corners;
  int64_t position = 0;  // of the colours, as a JPEG file
  int64_t length = 0;
  std::optional<StoredRows> transparency = {};
};

struct StoredChannel {
  int slot;  // of a layer also kTransparencySlot or kLayerMaskSlot
  StoredRows rows;
};

// Where its rows leave nothing, a layer is white and transparent.
struct StoredLayer {
  enum class Shape { kWholeCanvas, kItsRect, kItsTransparency };

  LayerAttributes attributes;
  Grouping grouping = Grouping::kAlone;
  LongRect rect;
  Shape shape = Shape::kWholeCanvas;
  bool hasMask = false;
  LongRect maskRect;
  uint8_t aroundMask = 255;
  std::vector<StoredChannel> channels;
  std::optional<StoredSource> source;
};

// All that a file says, in any layout, and where its pixels are. It has been held against the length of the
// file, and no memory has been taken for pixels yet.
struct StoredImage {
  explicit StoredImage(FileHeader fileHeader) : header(std::move(fileHeader)) {}

  LongRect Bounds() const { return LongRect::OfSize(header.size); }
  int CountColorChannels() const { return ColorChannelCountForMode(header.layout.mode); }
  // Refuses what no document can be. Channels beyond the most that one can have are left out, with a notice.
  void SetChannelCount(int count);
  void AddChannel(int slot, StoredRows rows);

  FileHeader header;
  ChannelLayout layout;                 // of the document
  std::vector<StoredChannel> channels;  // those that belong to no layer
  std::vector<StoredLayer> layers;
  std::optional<ChannelInfo> maskDisplay;
  bool areSourcesDamaged = false;  // what could be read of them is there
  std::set<AlertNumber> notices;
};

// These read what follows the header.
void ReadLayersLayout(TByteReader& reader, StoredImage& image);
void ReadSheetsLayout(TByteReader& reader, StoredImage& image);
// Sheets bring modes that the program offers for no layer, and keep them when they are saved as layers.
bool IsSheetMode(BlendMode mode);

// Gives a new document the image. False if rows were damaged.
bool LoadImage(const TDiskFile& file, StoredImage& image, TImageDocument& document);

}  // namespace native
