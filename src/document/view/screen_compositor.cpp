/*
 * Turns the channels of an image into screen pixels for one area. CompositeForScreen cuts the area
 * into pieces that are worked on in parallel; for each, a PieceReader brings samples to screen
 * size, MakeColors joins them into pixels, and then the transparency and the overlays are blended
 * in. These pass one by one through the scratch lane of the target pixels, so each must be blended
 * before the next is read. A magnification above 0 enlarges, and one below 0 reduces by its
 * absolute value.
 */
#include "document/view/screen_compositor.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "document/view/rows/view_rows.h"
#include "foundation/coordinates.h"
#include "pixels/flat_buffer.h"
#include "pixels/parallel.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/ink_rows.h"
#include "pixels/rows/resample_rows.h"

namespace {

// One piece of work has no more pixels than this, in the image or on the screen: it stays in a core's cache.
constexpr LongPoint kPieceSize = {64, 1024};

// Memory of its own for a block of samples, which start undefined.
class Samples {
public:
  // The plane points into heap memory, whose address survives a move, so Samples can be returned
  // and kept in a vector.
  explicit Samples(LongPoint size, int bytesEach = 1)
      : bytes_(std::make_unique_for_overwrite<uint8_t[]>(size_t(size.v) * size.h * bytesEach)),
        plane_{bytes_.get(), size.h * bytesEach, bytesEach} {}

  Plane Pixels() const { return plane_; }
  // Moves only where reading starts; the whole block stays owned.
  void StartAt(LongPoint corner) { plane_ = plane_.From(corner); }

private:
  std::unique_ptr<uint8_t[]> bytes_;
  Plane plane_;
};

// The lengths of the blocks in a run of image pixels; the last may be cut short by the image's edge.
std::vector<int32_t> BlockLengths(int32_t length, int reduction) {
  // A length of 10 at a reduction of 4 gives 4, 4 and 2.
  std::vector<int32_t> lengths(length / reduction, reduction);
  if (length % reduction != 0) lengths.push_back(length % reduction);
  return lengths;
}

// Reads channels as they appear in one piece of the magnified image.
class PieceReader {
public:
  PieceReader(const LongRect& bounds, int magnification, const LongRect& piece)
      : magnification_(magnification),
        piece_(piece),
        size_(piece.Size()),
        source_(magnification > 0 ? UnzoomLongRect(piece, magnification)
                                  : ZoomLongRect(piece, -magnification).Intersect(bounds)) {}

  LongPoint Size() const { return size_; }

  Samples Read(const DisplayComponent& component) const {
    if (!component.channel) return Uniform(component.level);
    Samples samples(source_.Size(), component.channel->Depth() == 16 ? 2 : 1);
    LoadPlaneFromPixelBuffer(*component.channel, source_, samples.Pixels());
    // The table comes before the scaling, so a reduced pixel is the mean of mapped values, not the
    // mapped value of a mean.
    if (component.table) rows::MapRows(samples.Pixels(), samples.Pixels(), source_.Size(), *component.table);
    if (magnification_ == 1) return samples;
    return magnification_ > 1 ? Enlarge(samples.Pixels()) : Reduce(samples.Pixels());
  }

  void ReadIntoScratchLane(const PixelBufferRef& channel, PixelPlane to) const {
    rows::CopyRows(Read({.channel = channel}).Pixels(), to.Samples(Lane::kScratch), size_);
  }

private:
  Samples Uniform(uint8_t level) const {
    Samples samples(size_);
    rows::FillRows(samples.Pixels(), size_, level);
    return samples;
  }

  // The piece's edges may cut through enlarged pixels.
  Samples Enlarge(ConstPlane from) const {
    // Whole pixels are enlarged and the surplus is skipped: at magnification 4 a piece from column
    // 5 needs image column 1, enlarged from 4 on, so reading starts 1 further in.
    const LongRect whole = ZoomLongRect(source_, magnification_);
    Samples enlarged(whole.Size());
    rows::ZoomByteRows(from, enlarged.Pixels(), source_.Size(), magnification_);
    enlarged.StartAt(piece_.TopLeft() - whole.TopLeft());
    return enlarged;
  }

  Samples Reduce(ConstPlane from) const {
    const int reduction = -magnification_;
    // The vertical pass comes first, which leaves the horizontal one only as many rows as the
    // piece has on the screen.
    const Samples lower({size_.v, source_.Width()});
    rows::BoxReduceVertical(from, lower.Pixels(), source_.Width(), BlockLengths(source_.Height(), reduction));
    Samples reduced(size_);
    rows::BoxReduceHorizontal(lower.Pixels(), reduced.Pixels(), size_.v,
                              BlockLengths(source_.Width(), reduction));
    return reduced;
  }

  int magnification_;
  LongRect piece_;
  LongPoint size_;
  LongRect source_;
};

void MakeColors(const DisplaySetup& setup, const PieceReader& reader, PixelPlane to) {
  using enum DisplaySetup::Colors;
  std::vector<Samples> components;
  for (const DisplayComponent& component : setup.components) components.push_back(reader.Read(component));
  // Grey uses its one component for all three colours. Index 3 is asked for only with CMYK, which
  // therefore needs four components.
  const auto plane = [&](int index) { return components[setup.colors == kGrey ? 0 : index].Pixels(); };
  const rows::ColorPlanes colors = {plane(0), plane(1), plane(2)};
  // Both conversions write their result back into the components' own samples, from which the
  // pixels are then made.
  if (setup.colors == kCMYK) rows::CombineInks(colors, plane(3), reader.Size());
  if (setup.colors == kLab) rows::LabPlanesToRGB(colors, reader.Size());
  rows::PlanesToXRGB(colors[0], colors[1], colors[2], to, reader.Size());
}

void CompositePiece(const DisplaySetup& setup, int magnification, const LongRect& piece, PixelPlane to) {
  const PieceReader reader(setup.bounds, magnification, piece);
  // Colours that are already reduced are in screen pixels and read one to one, and the
  // transparency with them. Overlays are still at full size and need the real magnification.
  const PieceReader colorReader = setup.colorsAreReduced ? PieceReader(setup.bounds, 1, piece) : reader;
  MakeColors(setup, colorReader, to);
  if (setup.transparency) {
    rows::Checkerboard board = setup.background;
    // The pattern is counted from the piece's place in the whole picture; otherwise it would start
    // afresh in each piece and show seams.
    board.phase = piece.TopLeft();
    colorReader.ReadIntoScratchLane(setup.transparency, to);
    rows::CompositeOverChecker(to, piece.Size(), board);
  }
  for (const DisplayOverlay& overlay : setup.overlays) {
    reader.ReadIntoScratchLane(overlay.channel, to);
    rows::BlendOverlayColor(to, piece.Size(), overlay.ramp, overlay.color);
  }
}

}  // namespace

void CompositeForScreen(const DisplaySetup& setup, int magnification, const LongRect& area, PixelPlane to) {
  // Whether full-size pixels have to be read for a reduced view. If the colours are reduced
  // already and there are no overlays, the work depends on screen pixels alone.
  const bool readsBlocks = magnification < 0 && (!setup.colorsAreReduced || !setup.overlays.empty());
  // Pieces are then measured in the image: at a reduction of 3 they take 22 by 342 screen pixels.
  // Rounding up keeps the step above 0, without which the loops below would not advance.
  const LongPoint step = readsBlocks ? ZoomLongPoint(kPieceSize, magnification, Rounding::kUp) : kPieceSize;
  std::vector<LongRect> pieces;
  for (int32_t top = area.top; top < area.bottom; top += step.v) {
    for (int32_t left = area.left; left < area.right; left += step.h) {
      pieces.push_back(LongRect::At({top, left}, step).Intersect(area));
    }
  }
  ForEachPieceInParallel(pieces, Progress::kSilent, [&](const LongRect& piece) {
    // `to` begins at the area's corner, hence the offset. The pieces do not overlap, so no two
    // tasks write the same pixel.
    CompositePiece(setup, magnification, piece, to.From(piece.TopLeft() - area.TopLeft()));
  });
}
