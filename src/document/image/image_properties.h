#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "core/geometry.h"
#include "document/formats/foreign_resources.h"
#include "document/print_records/image_caption.h"
#include "document/print_records/print_record.h"
#include "document/print_records/print_settings.h"
#include "graphics/colors/color_spec.h"
#include "pixels/channel_mask.h"

// What the white of a channel stands for. Files store these numbers.
enum class ChannelIndicates : int16_t { kSelectedAreas = 0, kMaskedAreas = 1 };

// How an alpha channel is called and shown.
struct ChannelInfo {
  std::string name;  // empty: the default name
  ColorSpec color = ColorSpec::FromRGB8(255, 0, 0);
  int16_t opacity = 50;  // percent
  ChannelIndicates indicates = ChannelIndicates::kMaskedAreas;

  friend bool operator==(const ChannelInfo&, const ChannelInfo&) = default;
};

struct IndexedColorTable {
  std::array<uint8_t, 256> red = {};
  std::array<uint8_t, 256> green = {};
  std::array<uint8_t, 256> blue = {};
};

// All that a document and its file hold beside the pixels. It is one value: a copy shares nothing.
struct ImageProperties {
  PrintSettings printSettings;  // with the resolution
  std::optional<PrintRecord> printRecord;
  std::optional<TImageCaption> caption;
  ForeignResources foreign;
  IndexedColorTable colorTable;
  std::array<ChannelInfo, kChannelSlots> channelInfos;
  // The image was turned, flipped or resized, on opening or since, so what the file said about its shape
  // and about places in it no longer holds.
  bool geometryChanged = false;
};
