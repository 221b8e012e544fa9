/*
 * Paints a dragged piece into a reduced copy of the rest of the picture. ShowOn only notes the new
 * corners and invalidates the old and new places; the work is done when PartsFor is asked for a
 * part to paint. That first brings the cached reductions of rest, piece and source up to date,
 * then clones the reduced rest and places the piece in the clone. A piece that is only moved is
 * copied with an offset, while any other shape is projected back tile by tile, in parallel. The
 * cached pixels hold only as long as the reductions and the area noted beside them.
 */
#include "commands/transform/piece_preview.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "commands/transform/layer_source.h"
#include "commands/transform/rows/picking_rows.h"
#include "document/view/image_view.h"
#include "foundation/coordinates.h"
#include "pixels/flat_buffer.h"
#include "pixels/tile_iterator.h"

namespace {

// A part of the picture that comes from more pixels than this is done in halves.
constexpr int64_t kMostPixelsAtOnce = 1 << 20;

// From reduced pixels of the picture to those of `from`, counted from the corner of its reduced rectangle.
rows::BackProjection BackProjectionOf(const RealQuad& corners, int reduction, const LongRect& from,
                                      int fromReduction) {
  const auto [a, b, c, d, e, f, g, h] = ProjectionOnto(corners);
  const auto atMiddles = [&](double x, double y, double constant) {
    // A reduced pixel is sampled at its middle: with a reduction of 4, column 3 covers 12 to 15
    // and is taken at 3 * 4 + 2 = 14.
    return std::array{x * reduction, y * reduction, constant + (x + y) * reduction / 2};
  };
  // These are the cofactors of the matrix a to h with 1 in its last corner, which is its inverse
  // but for a common factor. That factor needs no division, since it drops out when h and v are
  // divided by w.
  rows::BackProjection map = {atMiddles(e - f * h, c * h - b, b * f - c * e),
                              atMiddles(f * g - d, a - c * g, c * d - a * f),
                              atMiddles(d * h - e * g, b * g - a * h, a * e - b * d)};
  const LongRect reduced = ReducedRect(from, fromReduction);
  // The reduced rectangle may begin before the real one: if a left side of 10 reduces by 4 to 2,
  // that stands for 8, and the margin is 2.
  const LongPoint margin = {from.top - reduced.top * fromReduction, from.left - reduced.left * fromReduction};
  for (size_t term = 0; term < map.w.size(); ++term) {
    // From the unit square to whole pixels, then to reduced ones. The margin is multiplied by w
    // because the division by w comes later and must leave it as it is.
    map.h[term] = (map.h[term] * from.Width() + map.w[term] * margin.h) / fromReduction;
    map.v[term] = (map.v[term] * from.Height() + map.w[term] * margin.v) / fromReduction;
  }
  return map;
}

// How many pixels of the rectangle, laid on the corners, come to one of a view with that reduction.
int ReductionOnto(const Quad& corners, const LongRect& rect, int reduction) {
  const RealPoint sides = LongerSides(corners);
  // The side that shrinks least decides, so that neither loses detail it could show. At a view
  // reduction of 2, a square of 400 laid on one of 200 gives 4; laid on 800 it gives 1.
  const double shrinkage = std::min(rect.Height() / sides.v, rect.Width() / sides.h);
  return std::max(static_cast<int>(std::lround(reduction * shrinkage)), 1);
}

// Holds references to the caller's lists, so it must not outlive the call that made it. Channels
// and twins are paired by index.
struct Warp {
  rows::BackProjection map;
  LongRect source;
  const std::vector<Piece::Channel>& channels;
  const std::vector<PixelBufferRef>& twins;

  void Draw(const LongRect& area) const {
    const int count = area.Height() * area.Width();
    std::vector<int32_t> columns(count);
    std::vector<int32_t> lines(count);
    // The positions are worked out once and serve all channels. The rectangle that comes back
    // counts from the corner of the source, hence the shift when it is loaded.
    const LongRect needed = rows::ProjectBack(map, area, source.Size(), columns.data(), lines.data());
    if (needed.IsEmpty()) return;
    if (int64_t{needed.Height()} * needed.Width() > kMostPixelsAtOnce) return DrawHalves(area);

    TFlatPixelBuffer from(needed + source.TopLeft());
    std::vector<uint8_t> to(count);
    for (size_t index = 0; index < channels.size(); ++index) {
      const uint8_t fill = channels[index].fill;
      // Where a channel has no pixels of its own, its fill is read, the same value that it left
      // behind in the rest.
      from.LoadFrom(*channels[index].pixels, OutsideMode::Fill(fill));
      rows::PickPixels(from.Pixels().data, from.Pixels().rowStep, needed, columns.data(), lines.data(), fill,
                       to.data(), count);
      StorePlaneInPixelBuffer(*twins[index], area, ConstPlane{to.data(), area.Width()});
    }
  }

  void DrawHalves(const LongRect& area) const {
    LongRect first = area;
    LongRect second = area;
    // The longer side is cut, so 100 high by 200 wide becomes two squares of 100. Each half finds
    // its own needed rectangle and may be cut again.
    if (area.Height() > area.Width()) {
      first.bottom = second.top = area.top + area.Height() / 2;
    } else {
      first.right = second.left = area.left + area.Width() / 2;
    }
    Draw(first);
    Draw(second);
  }
};

}  // namespace

// The corners are computed from piece_, so piece_ must stay declared before them. They begin where
// the piece came from, and showing it there first changes nothing.
TPiecePreview::TPiecePreview(TImageView& view, Piece piece)
    : TImageStandIn(view),
      piece_(std::move(piece)),
      corners_(RoundQuad(QuadFromRect(piece_.bounds))),
      edgesWereShown_(view.SetEdgesShown(false)) {
  // PlaceFloating reshapes the shape mask like a channel and so needs one; a full mask stands in
  // for none.
  if (const FloatingImageRef& floating = piece_.floating; floating && !floating->shapeMask) {
    floating->shapeMask = NewConstantPixelBuffer(piece_.bounds, 8, 255);
  }
}

TPiecePreview::~TPiecePreview() {
  if (View() && edgesWereShown_) View()->SetEdgesShown(true);
}

void TPiecePreview::ShowOn(const Quad& corners) {
  if (corners == corners_ || !View()) return;
  const LongRect before = QuadBounds(std::exchange(corners_, corners));
  // One reduced pixel covers that many real ones, so an edge can spill over by as much. Before the
  // first painting the reduction is still 0, and 1 is used.
  const int margin = std::max(reduction_, 1);
  for (const LongRect& rect : {before, QuadBounds(corners)}) {
    View()->InvalidateImageRect(
        IntersectLongRects(rect.InsetByPoint({-margin, -margin}), piece_.rest->Bounds()));
  }
}

std::vector<ImagePart> TPiecePreview::PartsFor(const LongRect& imageRect, int reduction) {
  if (imageRect.IsEmpty() || piece_.bounds.IsEmpty()) return {};
  ReduceFor(imageRect, reduction);
  // The piece goes into a clone, so that the cached rest stays without it for the next step.
  const ImageDataRef image = reduced_.rest->Clone();
  const LongRect area = IntersectLongRects(ReducedRect(imageRect, reduction), image->Bounds());
  reduced_.floating ? PlaceFloating(*image, area) : PlaceChannels(*image, area);
  return {{image, reduction, restArea_}};
}

void TPiecePreview::ReduceFor(const LongRect& imageRect, int reduction) {
  // Indexes cannot be averaged: the mean of entries 2 and 6 would be entry 4, which may be any
  // colour.
  const bool holdsIndexes = piece_.rest->Layout().mode == ImageMode::kIndexed;
  const Reduction how = {reduction, holdsIndexes ? Reduction::kFirstOfBlock : Reduction::kMean};
  // Single pixels are picked from it, and would show thin lines with gaps.
  const int pieceReduction = ReductionOnto(corners_, piece_.bounds, reduction);
  // The piece's reduction depends on the corners, so scaling can renew the piece while the view's
  // reduction, and with it the rest, stays.
  if (reduction != reduction_ || pieceReduction != pieceReduction_) {
    Piece reduced = piece_;
    const Reduction ofPiece = {pieceReduction, how.method};
    const auto reduce = [](PixelBufferRef& pixels, Reduction by) {
      if (pixels && by.factor > 1) pixels = ReduceChannel(pixels, pixels->Bounds(), by);
    };
    for (Piece::Channel& channel : reduced.channels) reduce(channel.pixels, ofPiece);
    if (FloatingImageRef& floating = reduced.floating) {
      // Its fields are replaced below, which without a clone would also change the full-size
      // piece.
      floating = floating->Clone();
      if (pieceReduction > 1)
        floating->channels = ReduceChannels(floating->channels, floating->Bounds(), ofPiece);
      reduce(floating->shapeMask, ofPiece);
      // The second mask is not reshaped with the piece, so it follows the reduction of the view.
      reduce(floating->secondMask, how);
    }
    if (reduction == reduction_) {
      reduced.rest = reduced_.rest;
    } else {
      // An unreduced rest serves as it is for the whole picture. Otherwise the empty area forces a
      // new copy below.
      restArea_ = reduction > 1 ? LongRect{} : piece_.rest->Bounds();
    }
    reduced_ = std::move(reduced);
    reduction_ = reduction;
    pieceReduction_ = pieceReduction;
  }
  // Comes after the reductions are set, as it reads reduction_, and runs at each painting because
  // the corners may have changed.
  if (piece_.source) ReduceSource(how.method);
  if (restArea_.ContainsRect(imageRect)) return;

  // Grown by its own size on each side, so 500 visible columns become 1500 and short scrolls need
  // no new copy. Going through reduced pixels and back widens it to whole blocks.
  const LongRect seen = View()->VisibleImageRect().Union(imageRect);
  const LongRect around = ZoomLongRect(ReducedRect(seen.InsetByPoint(-seen.Size()), reduction), reduction);
  reduced_.rest = MakeReducedCopy(*piece_.rest, around.Intersect(piece_.rest->Bounds()), how);
  restArea_ = around.Intersect(piece_.rest->Bounds());
}

void TPiecePreview::ReduceSource(Reduction::Method method) {
  sourceCorners_.reset();
  if (IsOnlyMoved()) return;
  sourceCorners_ = CornersOfSource(*piece_.source, piece_.bounds, ToRealQuad(corners_));
  if (!sourceCorners_) return;
  const ChannelSet& channels = piece_.source->channels;
  const int reduction = ReductionOnto(RoundQuad(*sourceCorners_), channels.Bounds(), reduction_);
  // The number starts at 0 and a reduction is at least 1, so the first call gets past this.
  if (reduction == std::exchange(sourceReduction_, reduction)) return;
  reducedSource_ =
      reduction > 1 ? ReduceChannels(channels, channels.Bounds(), {reduction, method}) : channels;
}

bool TPiecePreview::IsOnlyMoved() const {
  return corners_ == RoundQuad(QuadFromRect(piece_.bounds + (corners_[0] - piece_.bounds.TopLeft())));
}

void TPiecePreview::Place(const std::vector<Piece::Channel>& channels,
                          const std::vector<PixelBufferRef>& twins, const LongRect& area) const {
  if (IsOnlyMoved()) {
    const LongPoint offset = corners_[0] - piece_.bounds.TopLeft();
    // Rounded to whole reduced pixels: an offset of 9 at a reduction of 4 is 2.25 and shows as 2.
    const LongPoint reducedOffset = Round(ToRealPoint(offset) * (1.0 / reduction_));
    for (size_t index = 0; index < channels.size(); ++index) {
      channels[index].pixels->CopyOffsetTo(reducedOffset, *twins[index], area);
    }
    return;
  }
  LayOn(ToRealQuad(corners_), {piece_.bounds, pieceReduction_}, channels, twins, area);
}

void TPiecePreview::LayOn(const RealQuad& corners, const Grid& grid,
                          const std::vector<Piece::Channel>& channels,
                          const std::vector<PixelBufferRef>& twins, const LongRect& area) const {
  const Warp warp = {BackProjectionOf(corners, reduction_, grid.bounds, grid.reduction),
                     ReducedRect(grid.bounds, grid.reduction), channels, twins};
  const LongRect covered = IntersectLongRects(area, ReducedRect(QuadBounds(RoundQuad(corners)), reduction_));
  std::vector<LongRect> tiles;
  // The first twin gives the tiles, so there must be one. The tiles do not overlap, and each task
  // draws its own in all twins.
  for (const LongRect& tile : TTileIterator(*twins.front(), covered)) tiles.push_back(tile);
  ForEachPieceInParallel(tiles, Progress::kSilent, [&](const LongRect& tile) { warp.Draw(tile); });
}

void TPiecePreview::PlaceChannels(TImageData& image, const LongRect& area) const {
  std::vector<Piece::Channel> own;
  std::vector<Piece::Channel> ofSource;
  for (Piece::Channel channel : reduced_.channels) {
    // Colours and transparency come from the source where it has them; a linked mask still uses
    // the piece's own pixels.
    const bool hasSource = sourceCorners_ && reducedSource_[channel.slot];
    if (hasSource) channel.pixels = reducedSource_[channel.slot];
    (hasSource ? ofSource : own).push_back(std::move(channel));
  }
  const auto twinsOf = [&](const std::vector<Piece::Channel>& channels) {
    std::vector<PixelBufferRef> twins;
    for (const Piece::Channel& channel : channels) twins.push_back(PlaceInRest(image, channel));
    return twins;
  };
  if (!own.empty()) Place(own, twinsOf(own), area);
  if (ofSource.empty()) return;
  // The source has bounds, corners and a reduction of its own, so it cannot share the call above.
  LayOn(*sourceCorners_, {piece_.source->channels.Bounds(), sourceReduction_}, ofSource, twinsOf(ofSource),
        area);
}

void TPiecePreview::PlaceFloating(TImageData& image, const LongRect& area) const {
  const TFloatingImage& floating = *reduced_.floating;
  FloatingImageRef placed = floating.Clone();
  // The new buffers cover only the painted area and start at 0, so nothing floats where the piece
  // does not reach.
  placed->shapeMask = NewConstantPixelBuffer(area, 8, 0);
  std::vector<Piece::Channel> channels = {{.pixels = floating.shapeMask}};
  std::vector<PixelBufferRef> twins = {placed->shapeMask};
  for (const int slot : SlotsInMask(floating.channels.PresenceMask())) {
    placed->channels[slot] = NewConstantPixelBuffer(area, floating.channels[slot]->Depth(), 0);
    channels.push_back({.pixels = floating.channels[slot]});
    twins.push_back(placed->channels[slot]);
  }
  Place(channels, twins, area);
  image.SwapFloating(placed, Progress::kSilent);
}
