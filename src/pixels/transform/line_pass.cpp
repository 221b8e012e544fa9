#include "pixels/transform/line_pass.h"

#include <algorithm>
#include <thread>
#include <vector>

#include "core/failure.h"
#include "pixels/flat_buffer.h"

namespace {

// A band of a photo then stays in the processor's cache, and there are enough of them for all cores.
constexpr int kThickestBand = 64;

int BandThickness(const LinePass& pass) {
  const int64_t lineBytes = pass.from.Length() + 2 * kLineMargin + pass.to.Length();
  const int64_t cores = std::max(1u, std::thread::hardware_concurrency());
  // As much again is left for the work, and half of all for tiles.
  const int64_t bandBytes = TVirtualMemory::Current()->GetFreeVMMemory() / 4 / cores;
  return static_cast<int>(std::clamp<int64_t>(bandBytes / lineBytes, 1, kThickestBand));
}

OutsideMode OutsideOf(const TPixelBuffer& source, std::optional<uint8_t> fill) {
  if (!fill) return {OutsideMode::kRepeatEdge};
  // Set bits are loaded as 0.
  return OutsideMode::Fill(source.Depth() == 1 ? 255 - *fill : *fill);
}

Lines SomeLinesOf(const Lines& lines, int first, int count, int margin) {
  const bool areRows = lines.along == Orientation::kHorizontal;
  const LongPoint start = areRows ? LongPoint{first, -margin} : LongPoint{-margin, first};
  const int length = lines.Length() + 2 * margin;
  const LongPoint size = areRows ? LongPoint{count, length} : LongPoint{length, count};
  return {LongRect::At(lines.rect.TopLeft() + start, size), lines.along};
}

// They do not stop where tiles do: the thin rest of a tile would take as long as a whole band.
std::vector<LongRect> BandsOf(const Lines& lines, int thickness) {
  std::vector<LongRect> bands;
  for (int first = 0; first < lines.Count(); first += thickness) {
    bands.push_back(SomeLinesOf(lines, first, std::min(thickness, lines.Count() - first), 0).rect);
  }
  return bands;
}

// Memory for some lines of an image.
class LineBuffer {
public:
  LineBuffer(const Lines& lines, BandLayout layout)
      : lines_(lines), layout_(layout), memory_(int64_t{lines.Count()} * lines.Length()) {}

  const LongRect& Area() const { return lines_.rect; }
  Plane AsLines() const {
    uint8_t* bytes = memory_.Bytes().data();
    return layout_ == BandLayout::kAlongLines ? Plane{bytes, lines_.Length()}
                                              : Plane{bytes, lines_.Count()}.Transposed();
  }
  Plane AsImage() const {
    return lines_.along == Orientation::kHorizontal ? AsLines() : AsLines().Transposed();
  }

private:
  Lines lines_;
  BandLayout layout_;
  TTempBuffer memory_;
};

}  // namespace

void RunLinePass(const TPixelBuffer& source, TPixelBuffer& destination, const LinePass& pass,
                 const std::function<void(const Band& band)>& work) {
  if (source.Depth() > 8 || destination.Depth() > 8 || pass.from.Count() != pass.to.Count()) {
    FailProgramError();
  }
  const auto makeBand = [&](const LongRect& piece) {
    const LongPoint start = piece.TopLeft() - pass.to.rect.TopLeft();
    const int first = pass.to.along == Orientation::kHorizontal ? start.v : start.h;
    const int count = Lines{piece, pass.to.along}.Count();
    const LineBuffer from(SomeLinesOf(pass.from, first, count, kLineMargin), pass.layout);
    const LineBuffer to(SomeLinesOf(pass.to, first, count, 0), pass.layout);

    LoadPlaneFromPixelBuffer(source, from.Area(), from.AsImage(), OutsideOf(source, pass.fill));
    work({from.AsLines().From({0, kLineMargin}), to.AsLines(), first, count});
    StorePlaneInPixelBuffer(destination, to.Area(), to.AsImage());
  };

  const Lines inside{IntersectLongRects(pass.to.rect, destination.Bounds()), pass.to.along};
  const std::vector<LongRect> bands = BandsOf(inside, BandThickness(pass));
  // Neighbouring bands of one-bit pixels may share a byte.
  if (destination.Depth() == 1) return ForEachPieceInOrder(bands, makeBand);
  ForEachPieceInParallel(bands, Progress::kShown, makeBand);
}
