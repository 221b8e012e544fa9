/*
 * Turns a document's mode, its shown channels and the preferences into a description the screen
 * compositor can follow. The shown channels are split into colours and extras. Extras become
 * overlays if there is something to lie over or there are several; what remains is shown as a
 * composite, through a colour table, or as a single grey component.
 */
#include "document/view/display_setup.h"

#include "document/image/dot_range.h"
#include "document/image/image_document.h"
#include "graphics/colors/color.h"
#include "shell/preferences_record.h"

namespace {

using Colors = DisplaySetup::Colors;

void ShowComposite(DisplaySetup& setup, ImageMode mode, const ChannelSet& channels) {
  setup.colors = mode == ImageMode::kRGB   ? Colors::kRGB
                 : mode == ImageMode::kLab ? Colors::kLab
                                           : Colors::kCMYK;
  // No light, no tint and no ink.
  const uint8_t empty = mode == ImageMode::kRGB ? 0 : mode == ImageMode::kLab ? 128 : 255;
  // Channels that are not shown have been removed by now, so their buffer is null and `level`
  // counts. With slots 0 and 1 of an RGB image shown, the third component is 0 throughout.
  for (int slot = 0; slot < ColorChannelCountForMode(mode); ++slot) {
    setup.components.push_back({.channel = channels[slot], .level = empty});
  }
}

void ShowThroughColorTable(DisplaySetup& setup, const PixelBufferRef& channel,
                           const IndexedColorTable& table) {
  setup.colors = Colors::kRGB;
  // The same channel serves three times, read through a different table for each component.
  for (const MapTable& component : {table.red, table.green, table.blue}) {
    setup.components.push_back({.channel = channel, .table = component});
  }
}

DisplayOverlay OverlayOf(const PixelBufferRef& channel, const ChannelInfo& info) {
  DisplayOverlay overlay = {channel, {}, ToPixel(info.color.GetScreenRGB())};
  // At an opacity of 60 the base is 102: value 0 leaves 102 of 255 of what lies beneath, and value
  // 255 leaves it untouched.
  const int base = (100 - info.opacity) * 255 / 100;
  for (int value = 0; value < 256; ++value) {
    overlay.ramp[value] = static_cast<uint8_t>(base + value * (255 - base) / 255);
  }
  return overlay;
}

rows::Checkerboard Background(const TransparencyGrid& grid) {
  if (!grid.shown) return {.phase = {}, .first = platform::kWhitePixel, .second = platform::kWhitePixel};
  return {
      .phase = {}, .squareSize = grid.size, .first = ToPixel(grid.color1), .second = ToPixel(grid.color2)};
}

}  // namespace

DisplaySetup SetupDisplay(const TImageDocument& document, ChannelSet channels, const LongRect& bounds,
                          ChannelMask shown) {
  const ImageMode mode = document.Mode();
  const ChannelMask colors = shown & ChannelMaskOfFirst(document.CountColorChannels());
  const ChannelMask extras = shown & ~colors & channels.PresenceMask();

  DisplaySetup setup;
  setup.bounds = bounds;
  setup.background = Background(GetPreferences().grid);
  if (colors != 0) setup.transparency = channels[kTransparencySlot];
  // A single extra without colours is no overlay. It is shown in grey by the last branch below.
  if (colors != 0 || CountMaskBits(extras) > 1) {
    for (const int slot : SlotsInMask(extras)) {
      setup.overlays.push_back(OverlayOf(channels[slot], document.GetChannelInfo(slot)));
    }
  }

  // This must follow the lines above, which still take the transparency and the extras from
  // `channels`.
  channels.KeepMasked(setup.overlays.empty() ? shown : colors);
  const PixelBufferRef first = channels.CountPresent() > 0 ? channels[channels.FirstPresentIndex()] : nullptr;
  const bool hasColorTable = mode == ImageMode::kIndexed || mode == ImageMode::kDuotone;
  // Lets a colour channel that is shown alone take the composite's path, with the others empty,
  // instead of appearing grey.
  const bool inColor = GetPreferences().channelsInColor && CompositeCodeForMode(mode) < 0;
  if (CountMaskBits(colors) > 1 || (colors != 0 && inColor)) {
    ShowComposite(setup, mode, channels);
    if (const DotRange dots = DotRangeOf(document); dots != DotRange{}) {
      for (DisplayComponent& ink : setup.components) ink.table = TableBetweenDotRanges(dots, {});
    }
  } else if (colors != 0 && hasColorTable) {
    ShowThroughColorTable(setup, first, document.Properties().colorTable);
  } else {
    // With several extras and no colours no channel is left, so `first` is null and an even 255
    // lies beneath the overlays.
    setup.components.push_back({.channel = first, .level = 255});
  }
  return setup;
}
