/*
 * Keeps a small RGB image of fixed size, 140 rows by 210 columns, whose contents are replaced as a
 * whole. The fills make packed pixels, ScratchChannelsOf splits these into a new channel set, and
 * reading fills such a set from a stream. Both end in ReplaceChannels, which settles the document
 * before the new set goes in.
 */
#include "tools/scratch_pad/scratch_document.h"

#include <algorithm>
#include <vector>

#include "codes/core.h"
#include "document/image/paint_colors.h"
#include "document/selection/floating_image.h"
#include "framework/application/application_base.h"
#include "pixels/flat_buffer.h"
#include "pixels/pixel_stream.h"
#include "pixels/rows/convert_rows.h"

namespace {

// Preferences and files of another size can't be read.
constexpr LongPoint kScratchSize = {140, 210};
constexpr Lane kScratchLanes[] = {Lane::kRed, Lane::kGreen, Lane::kBlue};

ChannelSet NewScratchChannels() {
  return ChannelSet::Allocate(CompositeMaskForMode(ImageMode::kRGB), LongRect::OfSize(kScratchSize));
}

ChannelSet ScratchChannelsOf(PixelPlane pixels) {
  ChannelSet channels = NewScratchChannels();
  for (int slot = 0; const Lane lane : kScratchLanes) {
    StorePlaneInPixelBuffer(*channels[slot++], LongRect::OfSize(kScratchSize), pixels.Samples(lane));
  }
  return channels;
}

}  // namespace

TScratchDocument::TScratchDocument() {
  SetFormat(kScratchSize, {ImageMode::kRGB, 8, 3}, kErrProgramError);
  AllocateChannels();
  FillChannels();
}

TUndoTarget* TScratchDocument::GetContext() {
  return &Application();
}

// Undo is committed before the floating image and the selection go, so no command is left that
// could act on them. The qualified call passes by any override in the application.
void TScratchDocument::Settle() {
  // A photo's Undo is none of its business.
  Application().TUndoTarget::CommitLastCommand();
  // After the exchange `none` holds what floated, and it goes when the function returns.
  FloatingState none;
  Selection().ExchangeFloating(none);
  Selection().DropSelection();
}

void TScratchDocument::ReplaceChannels(const ChannelSet& channels) {
  Settle();
  ImageData()->SetChannels(channels);
  InvalidateAll();
}

void TScratchDocument::FillWithBackground() {
  const RGB8 color = PaintColors().Direct().background.GetRGB8();
  std::vector<uint32_t> row(kScratchSize.h, OpaquePixel(color[0], color[1], color[2]));
  // With a row step of 0 all the lines read the same 210 pixels, so one row fills the pad.
  ReplaceChannels(ScratchChannelsOf({row.data(), 0}));
}

void TScratchDocument::FillWithSpectrum() {
  std::vector<uint32_t> pixels;
  for (int32_t v = 0; v < kScratchSize.v; ++v) {
    // Runs from 0 to 510. Up to 255 it raises the saturation at full brightness; beyond that the
    // brightness falls. Row 0 has saturation 0 and brightness 255, row 70 has 255 and 254, and row
    // 139 has 255 and 0.
    const int down = 510 * v / (kScratchSize.v - 1);
    for (int32_t h = 0; h < kScratchSize.h; ++h) {
      pixels.push_back(OpaquePixel(uint8_t(255 * h / (kScratchSize.h - 1)), uint8_t(std::min(down, 255)),
                                   uint8_t(std::min(510 - down, 255))));
    }
  }
  const PixelPlane plane = {pixels.data(), kScratchSize.h};
  // Converts in place: until here the three colour bytes hold hue, saturation and brightness.
  rows::HSBToXRGB(plane, kScratchSize);
  ReplaceChannels(ScratchChannelsOf(plane));
}

void TScratchDocument::ReadChannels(TByteReader& reader) {
  const ChannelSet channels = NewScratchChannels();
  // Reads into the new set, so a failure leaves before ReplaceChannels has touched the pixels, the
  // selection or Undo.
  for (int slot = 0; slot < CountColorChannels(); ++slot) ReadFromStream(*channels[slot], reader);
  ReplaceChannels(channels);
}

void TScratchDocument::WriteChannels(TByteWriter& writer) const {
  for (int slot = 0; slot < CountColorChannels(); ++slot) WriteToStream(*GetChannelRef(slot), writer);
}
