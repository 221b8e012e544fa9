#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>

#include "core/geometry.h"
#include "document/formats/foreign_resources.h"
#include "document/image/channel_info.h"
#include "document/print_records/image_caption.h"
#include "document/print_records/print_record.h"
#include "document/print_records/print_settings.h"
#include "foundation/geometry/real_geometry.h"
#include "graphics/colors/color_spec.h"
#include "pixels/channel_mask.h"

class TPathList;
class TProjectPageList;

struct IndexedColorTable {
  std::array<uint8_t, 256> red = {};
  std::array<uint8_t, 256> green = {};
  std::array<uint8_t, 256> blue = {};

  friend bool operator==(const IndexedColorTable&, const IndexedColorTable&) = default;
};

// The first of those that are equally near.
uint8_t NearestColorIndex(const IndexedColorTable& table, RGB8 color);

// The values of the darkest and the lightest dot that a press holds.
struct DotRange {
  uint8_t black = 0;
  uint8_t white = 255;

  friend bool operator==(const DotRange&, const DotRange&) = default;
};

// The last channel holds the selection for a while, to be painted on.
struct QuickMask {
  bool wholeImage = false;  // nothing was selected when it began

  friend bool operator==(const QuickMask&, const QuickMask&) = default;
};

// All that a document and its file hold beside the pixels. It is one value: a copy shares only what never
// changes.
struct ImageProperties {
  PrintSettings printSettings;  // with the resolution
  std::optional<PrintRecord> printRecord;
  std::optional<TImageCaption> caption;
  ForeignResources foreign;
  IndexedColorTable colorTable;
  std::optional<DotRange> dotRange;  // of a CMYK image, where it is not the default one
  int16_t duotoneInkCount = 2;
  std::array<ChannelInfo, kChannelSlots> channelInfos;  // after the last channel's comes that of layer masks
  std::optional<QuickMask> quickMask;
  LongPoint rulerOrigin;
  LongPoint largeNudge = {320, 320};  // in 1/32 pixel
  // Their owners replace them to change them. Null when there are none.
  std::shared_ptr<const TPathList> paths;
  bool hidesPaths = false;
  std::shared_ptr<const TProjectPageList> projectPages;
  // The image was turned, flipped or resized, on opening or since, so what the file said about its shape
  // and about places in it no longer holds.
  bool geometryChanged = false;
  // Where a place of the image as it is in its file lies now.
  AffineMatrix sinceSaved;
};
