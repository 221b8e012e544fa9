/*
 * Makes patterns from a selected rectangle or a picture, and repeats them over an area as the
 * source of a fill. Defining one copies the merged pixels, moves them to 0, 0, looks for the
 * smallest motif that repeats, and keeps that motif with a gray version. Filling maps the
 * pattern's channels to the document's targets, tiles each one and converts it to the document's
 * depth. The current and the user's own pattern sit together in one shared Patterns, which the
 * define command swaps as a whole.
 */
#include "commands/fill/pattern.h"

#include <algorithm>
#include <cstring>
#include <utility>
#include <vector>

#include "codes/commands/fill.h"
#include "commands/fill/earlier_images.h"
#include "document/image/channel_lists.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "framework/features/features.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/convert_rows.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/tile_iterator.h"

namespace {

struct Patterns {
  std::optional<TPatternRecord> current;
  std::optional<TPatternRecord> own;
};

bool IsUniformCode(ChannelCode code) {
  return code == kChannelOf0 || code == kChannelOf128 || code == kChannelOf255;
}

// Codes other than those of 0 and 128 give 255, so ask IsUniformCode first.
uint8_t UniformValueOf(ChannelCode code) {
  return code == kChannelOf0 ? 0 : code == kChannelOf128 ? 128 : 255;
}

// `depth` may differ from the channel's.
PixelBufferRef InDepth(const PixelBufferRef& channel, int depth) {
  // At equal depth the caller gets the same buffer and not a copy, so the result must not be
  // painted on.
  if (channel->Depth() == depth) return channel;
  PixelBufferRef converted = NewPixelBuffer(channel->Bounds(), depth);
  channel->CopyAllTo(*converted);
  return converted;
}

PixelBufferRef MappedThrough(const TPixelBuffer& channel, const MapTable& table) {
  PixelBufferRef mapped = channel.Clone();
  mapped->MapThroughTable(table);
  return mapped;
}

PixelBufferRef GrayOfRGB(const ChannelSet& colors) {
  PixelBufferRef gray = NewPixelBuffer(colors.Bounds());
  ForEachPieceInParallel(TTileIterator(*gray, gray->Bounds()), Progress::kShown, [&](const LongRect& tile) {
    // The scratch planes belong to one tile, because tiles are worked on in parallel. The first
    // three hold the colours, the fourth the result.
    const ScratchPlane planes[] = {ScratchPlane(tile.Size()), ScratchPlane(tile.Size()),
                                   ScratchPlane(tile.Size()), ScratchPlane(tile.Size())};
    for (const int slot : {0, 1, 2}) LoadPlaneFromPixelBuffer(*colors[slot], tile, planes[slot].Samples());
    rows::PlanesToGray({planes[0].Samples(), planes[1].Samples(), planes[2].Samples()}, planes[3].Samples(),
                       tile.Size());
    StorePlaneInPixelBuffer(*gray, tile, planes[3].Samples());
  });
  return gray;
}

// In indexed and duotone modes the samples are indexes, so each goes through the luminance of its
// table entry: index 5 becomes the gray of red[5], green[5] and blue[5]. Modes without a table,
// apart from RGB, share their first channel as the gray.
PixelBufferRef GrayOfPattern(const TPatternRecord& pattern) {
  if (pattern.mode == ImageMode::kRGB) return GrayOfRGB(pattern.channels);
  if (pattern.mode != ImageMode::kIndexed && pattern.mode != ImageMode::kDuotone) return pattern.channels[0];
  const IndexedColorTable& colors = pattern.colorTable;
  MapTable grays;
  for (size_t index = 0; index < grays.size(); ++index) {
    grays[index] = RGBLuminance(colors.red[index], colors.green[index], colors.blue[index]);
  }
  return MappedThrough(*pattern.channels[0], grays);
}

// Codes from 0 up are slots of the pattern, and what no case names falls back to the gray. Uniform
// codes have no case here, so FillChannels handles them before it calls this.
PixelBufferRef PatternChannelFor(const TPatternRecord& pattern, ChannelCode code) {
  switch (code) {
    case kRedOfColorTable: return MappedThrough(*pattern.channels[0], pattern.colorTable.red);
    case kGreenOfColorTable: return MappedThrough(*pattern.channels[0], pattern.colorTable.green);
    case kBlueOfColorTable: return MappedThrough(*pattern.channels[0], pattern.colorTable.blue);
    default: return code >= 0 ? pattern.channels[code] : pattern.gray;
  }
}

struct ChannelPiece {
  const TPixelBuffer* channel;
  LongRect rect;

  // As far as that lies inside the channel.
  bool ComesAgainAt(LongPoint shift) const {
    // Compares just the pixels whose shifted partner exists. In a channel from 0 to 100 with a
    // shift of 30, a tile from 64 to 100 is cut to 64 to 70 and compared with 94 to 100.
    const LongRect area = IntersectLongRects(rect, channel->Bounds() - shift);
    // A piece wholly within the last period has no partners, and so cannot speak against the
    // shift.
    if (area.IsEmpty()) return true;
    const ScratchPlane here(area.Size());
    const ScratchPlane there(area.Size());
    LoadPlaneFromPixelBuffer(*channel, area, here.Samples());
    LoadPlaneFromPixelBuffer(*channel, area + shift, there.Samples());
    return std::memcmp(here.Samples().data, there.Samples().data, size_t(area.Width()) * area.Height()) == 0;
  }
};

// Counts up from 1, so the smallest period wins, and stops at half the extent, so the motif fits
// at least twice: an extent of 7 tries 1 to 3. The last repeat may be cut off, as with a period of
// 4 in an extent of 10. If nothing fits, the extent itself is the period.
int PeriodAlong(std::vector<ChannelPiece>& pieces, int extent, Orientation along) {
  for (int period = 1; period <= extent / 2; ++period) {
    CheckForAbort();
    LongPoint shift;
    shift.Coordinate(along) = period;
    const auto odd =
        std::ranges::find_if(pieces, [&](const auto& piece) { return !piece.ComesAgainAt(shift); });
    if (odd == pieces.end()) return period;
    // It will most likely tell against the next one too.
    std::iter_swap(pieces.begin(), odd);
  }
  return extent;
}

class TDefinePatternCommand : public TImageCommand {
public:
  explicit TDefinePatternCommand(TImageView& view)
      : TImageCommand(kCmdDefinePattern, view, {.causesChange = false}), targets_(view.TargetChannels()) {}

private:
  void Prepare() override {
    const TProgressTask task(Number());
    const LongRect rect = Document().Selection().GetClippedSelection().rect;
    if (rect.IsEmpty()) RaiseFailure(kErrSilent);
    ChannelSet seen = CopyOfMergedChannels(Document(), targets_, rect);
    for (const int slot : SlotsInMask(seen.PresenceMask())) {
      // TilePattern and the period search count from the pattern's corner, hence the move to 0, 0.
      seen[slot] = NewMovedPixelBuffer(*InDepth(seen[slot], 8), -rect.TopLeft());
    }
    other_.own = PatternOf(seen, LongRect::OfSize(FindPatternPeriod(seen)));
    other_.current = other_.own;
  }

  TPatternRecord PatternOf(const ChannelSet& seen, const LongRect& motif) const {
    ListedChannels listed = SelectedChannelsMode(Document(), targets_);
    const PixelBufferRef& transparency = seen[kTransparencySlot];
    // A transparency of 255 throughout would hold nothing back, so it is left out and fills need
    // no area mask.
    if (transparency && !transparency->GetContentBounds(255).IsEmpty()) {
      listed.list[kTransparencySlot] = kTransparencySlot;
    }

    TPatternRecord pattern;
    pattern.mode = listed.mode == ImageMode::kBitmap ? ImageMode::kGreyscale : listed.mode;
    pattern.colorTable = Document().Properties().colorTable;
    for (int slot = 0; slot < kChannelSlots; ++slot) {
      const ChannelCode code = listed.list[slot];
      // The code says which merged channel to read, the slot where it goes in the pattern; the two
      // can differ.
      if (code >= 0) pattern.channels[slot] = seen[code]->CloneRect(motif);
      if (IsUniformCode(code))
        pattern.channels[slot] = NewConstantPixelBuffer(motif, 8, UniformValueOf(code));
    }
    // Comes last, since the gray is worked out from the mode, the table and the channels set
    // above.
    pattern.gray = GrayOfPattern(pattern);
    return pattern;
  }

  // Leaves the former pair in other_, so a second swap would bring it back.
  void Do() override { std::swap(other_, GetFeatures().Shared<Patterns>()); }

  ChannelMask targets_;
  Patterns other_;
};

}  // namespace

EditSource TPatternRecord::FillChannels(const TImageDocument& document, ChannelMask targets,
                                        const LongRect& rect) const {
  ListedChannels listed = {mode};
  for (int slot = 0; slot < kChannelSlots; ++slot) {
    // Transparency is no colour to be mapped to a target. It is tiled separately below and becomes
    // the area mask.
    listed.list[slot] = channels[slot] && slot != kTransparencySlot ? slot : kNoChannel;
  }
  const ChannelList codes = MapChannelsForMode(
      listed, document, targets,
      {.colorTable = &colorTable, .wrongMode = kErrPatternMode, .wrongColorTable = kErrPatternColors});

  EditSource source;
  const std::vector<int> slots = SlotsInMask(targets);
  for (int done = 0; const int slot : slots) {
    const auto step = BeginProgressStep(done++, std::ssize(slots));
    const ChannelCode code = codes[slot];
    source.channels[slot] =
        InDepth(IsUniformCode(code) ? NewConstantPixelBuffer(rect, 8, UniformValueOf(code))
                                    : TilePattern(*PatternChannelFor(*this, code), rect),
                document.Depth());
  }
  if (channels[kTransparencySlot]) source.areaMask = TilePattern(*channels[kTransparencySlot], rect);
  return source;
}

std::optional<TPatternRecord>& CurrentPattern() {
  return GetFeatures().Shared<Patterns>().current;
}

// Patterns is private to this file, and callers get a const reference, so the user's own pattern
// changes just through the define command's swap.
const std::optional<TPatternRecord>& OwnPattern() {
  return GetFeatures().Shared<Patterns>().own;
}

TPatternRecord NewPatternFromPicture(const platform::Image& picture) {
  const LongRect bounds = picture.DeviceBounds();
  const ScratchPlane plane(bounds.Size());
  TPatternRecord pattern;
  for (const int slot : {0, 1, 2}) {
    // Shifts by 16, 8 and 0 for slots 0, 1 and 2, and the cast drops the higher bits: 0xFF336699
    // gives 0x33, 0x66 and 0x99.
    std::ranges::transform(picture.Pixels(), plane.Samples().data,
                           [=](platform::Pixel pixel) { return uint8_t(pixel >> (16 - 8 * slot)); });
    pattern.channels[slot] = NewPixelBuffer(bounds);
    StorePlaneInPixelBuffer(*pattern.channels[slot], bounds, plane.Samples());
  }
  pattern.gray = GrayOfPattern(pattern);
  return pattern;
}

std::unique_ptr<TImageCommand> NewDefinePatternCommand(TImageView& view) {
  return std::make_unique<TDefinePatternCommand>(view);
}

// The tiles of all channels go into one list, so a period counts only if every channel repeats
// with it.
LongPoint FindPatternPeriod(const ChannelSet& channels) {
  std::vector<ChannelPiece> pieces;
  for (const TPixelBuffer* channel : channels.PresentBuffers()) {
    for (const LongRect& tile : TTileIterator(*channel, channel->Bounds())) pieces.push_back({channel, tile});
  }
  return {PeriodAlong(pieces, channels.Bounds().Height(), Orientation::kVertical),
          PeriodAlong(pieces, channels.Bounds().Width(), Orientation::kHorizontal)};
}

PixelBufferRef TilePattern(const TPixelBuffer& pattern, const LongRect& rect) {
  const LongPoint period = pattern.Bounds().Size();
  // The remainder of a negative number is negative in C++, so size is added: for -3 and 8 that
  // gives 5, where a plain remainder gives -3.
  const auto wrap = [](int32_t value, int32_t size) { return (value % size + size) % size; };
  PixelBufferRef tiled = NewPixelBuffer(rect);
  ForEachPieceInParallel(TTileIterator(*tiled, rect), Progress::kShown, [&](const LongRect& tile) {
    const ScratchPlane pixels(tile.Size());
    // The first period of the tile lies on up to four copies of the pattern.
    const LongRect first =
        LongRect::At({wrap(tile.top, period.v), wrap(tile.left, period.h)},
                     {std::min(period.v, tile.Height()), std::min(period.h, tile.Width())});
    // With a period of 10, a tile that starts at 64 needs columns 4 to 14. The unshifted copy
    // supplies 4 to 10, and the one moved by 10 supplies 10 to 14, read from 0 to 4 of the pattern
    // and stored 6 columns in. Rows work alike.
    for (const LongPoint copy : {LongPoint{}, LongPoint{0, period.h}, LongPoint{period.v, 0}, period}) {
      const LongRect part = IntersectLongRects(first, pattern.Bounds() + copy);
      if (part.IsEmpty()) continue;
      LoadPlaneFromPixelBuffer(pattern, part - copy, pixels.Samples().From(part.TopLeft() - first.TopLeft()));
    }
    // Needs the whole first period in place, since the rest of the tile is repeated from it.
    rows::ReplicateTile(pixels.Samples(), tile.Size(), first.Size());
    StorePlaneInPixelBuffer(*tiled, tile, pixels.Samples());
  });
  return tiled;
}
