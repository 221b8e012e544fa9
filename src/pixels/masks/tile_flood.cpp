/*
 * Spreads a selection from the seeds through fully similar pixels, and computes similarities just
 * for the tiles that it reaches. The mask carries the state from wave to wave: a tile that is
 * entered again is loaded from it and not judged anew. While a wave runs, each thread writes its
 * own tile, that tile's state and its own entry of the results. Neighbours' states and the marks
 * for the next wave are touched only between waves, on one thread.
 */
#include "pixels/masks/tile_flood.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "pixels/masks/rows/flood_rows.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/tile_lock.h"
#include "pixels/tile_marks.h"

// The flood goes in waves. In one, all marked tiles are filled at once, each by itself; between two, what
// reached the side of a tile is handed to its neighbour. The order makes no difference to what is connected.
namespace {

// Top, left, bottom, right: the opposite side is two further on.
constexpr std::array<LongPoint, 4> kOutward{{{-1, 0}, {0, -1}, {1, 0}, {0, 1}}};

// For each side of a tile, some places along it.
using SidePlaces = std::array<std::vector<int32_t>, kOutward.size()>;

// One edge row or column of a tile, in the tile's own coordinates. In a tile 256 high and 200
// wide, side 3 starts at {0, 199} and has 256 places. Facing sides of two neighbours number their
// places alike, so places can be handed over unchanged.
struct TileSide {
  TileSide(LongPoint size, size_t side)
      : start{kOutward[side].v > 0 ? size.v - 1 : 0, kOutward[side].h > 0 ? size.h - 1 : 0},
        isLevel(kOutward[side].v != 0),
        length(isLevel ? size.h : size.v) {}

  LongPoint At(int place) const { return start + (isLevel ? LongPoint{0, place} : LongPoint{place, 0}); }

  LongPoint start;
  bool isLevel;
  int length;
};

// A corner pixel lies on two sides and is listed for both, as the flood can leave through either.
SidePlaces FullySimilarOnSides(ConstPlane pixels, LongPoint size) {
  SidePlaces places;
  for (size_t side = 0; side < places.size(); ++side) {
    const TileSide line(size, side);
    for (int place = 0; place < line.length; ++place) {
      if (pixels[line.At(place)] == rows::kFullySimilar) places[side].push_back(place);
    }
  }
  return places;
}

// Those of the places whose pixels have the value.
SidePlaces PlacesWith(uint8_t value, SidePlaces places, ConstPlane pixels, LongPoint size) {
  for (size_t side = 0; side < places.size(); ++side) {
    std::erase_if(places[side],
                  [&, line = TileSide(size, side)](int place) { return pixels[line.At(place)] != value; });
  }
  return places;
}

class TileFlood {
public:
  TileFlood(const TColorRange& range, const SampleArea& seeds, TPixelBuffer& mask)
      : range_(range),
        seeds_(seeds),
        mask_(mask),
        marks_(mask.Grid()),
        tiles_(mask.Grid().Counts().v * mask.Grid().Counts().h) {}

  void Run() {
    marks_.MarkRect(IntersectLongRects(seeds_.rect, mask_.Bounds()));
    // Taking the marks clears them. Those set while places are handed on make up the next wave,
    // and the flood ends when none were set.
    for (auto wave = marks_.TakeMarked(); !wave.empty(); wave = marks_.TakeMarked()) {
      for (LongRect& tile : wave) tile = tile.Intersect(mask_.Bounds());
      std::vector<SidePlaces> reached(wave.size());
      {
        // Nobody knows how many waves will come: progress is the share of the tiles that were looked at.
        const int64_t fresh =
            std::ranges::count(wave, false, [this](const LongRect& tile) { return StateOf(tile).isVisited; });
        // The fresh tiles were counted before FloodTile marks them as visited. With 12 tiles of
        // which 4 were visited, 2 fresh ones make 2 of the remaining 8. The lower limit of 1
        // avoids a division by zero when all have been visited.
        const auto step = BeginProgressPartOf(fresh, std::max<int64_t>(std::ssize(tiles_) - visited_, 1));
        visited_ += fresh;
        ParallelFor(static_cast<int>(wave.size()), Progress::kShown,
                    [&](int i) { reached[i] = FloodTile(wave[i]); });
      }
      for (size_t i = 0; i < wave.size(); ++i) HandToNeighbours(wave[i], std::move(reached[i]));
    }
  }

private:
  struct TileState {
    bool isVisited = false;
    SidePlaces entering;
  };

  TileState& StateOf(const LongRect& tile) { return tiles_[mask_.Grid().IndexAt(tile.TopLeft())]; }

  // Answers where the flood has newly reached the sides.
  SidePlaces FloodTile(const LongRect& tile) {
    const LongPoint size = tile.Size();
    // Taken out and left empty, so that the next wave finds only new places.
    SidePlaces entering = std::exchange(StateOf(tile).entering, {});
    const bool isFresh = !std::exchange(StateOf(tile).isVisited, true);
    if (!isFresh) {
      // Places that are filled already, or not similar, lead nowhere; if no others are left, the
      // tile need not be loaded. A fresh tile has no similarities yet to check against, so its
      // places go to the fill unsifted.
      entering = PlacesWith(rows::kFullySimilar, std::move(entering),
                            TTileReadLock(mask_, tile.TopLeft()).Pixels(), size);
      if (entering == SidePlaces()) return {};
    }

    const ScratchPlane scratch(size);
    const Plane pixels = scratch.Samples();
    if (isFresh) {
      range_.ApplyTile(tile, pixels);
    } else {
      LoadPlaneFromPixelBuffer(mask_, tile, pixels);
    }
    // Noted before anything is filled. Pixels from earlier waves are no longer fully similar by
    // value, so the answer below holds only what this call has filled. Without that, two tiles
    // would wake each other forever.
    SidePlaces open = FullySimilarOnSides(pixels, size);
    // Once is enough: all tiles under the seeds are marked for the first wave.
    if (isFresh) FloodFromFirstSeeds(tile, pixels);
    for (size_t side = 0; side < entering.size(); ++side) {
      const TileSide line(size, side);
      for (const int place : entering[side]) rows::FloodFillFrom(pixels, size, line.At(place));
    }
    StorePlaneInPixelBuffer(mask_, tile, pixels);
    return PlacesWith(rows::kFilled, std::move(open), pixels, size);
  }

  void FloodFromFirstSeeds(const LongRect& tile, Plane pixels) const {
    const LongRect area = IntersectLongRects(tile, seeds_.rect);
    if (area.IsEmpty()) return;
    const ScratchPlane seedMask(area.Size());
    rows::CountedPixels seeds;
    if (seeds_.mask) {
      LoadPlaneFromPixelBuffer(*seeds_.mask, area, seedMask.Samples(), OutsideMode::Fill(0));
      seeds = {seedMask.Samples(), seeds_.threshold};
    }
    rows::FloodFillFromSeeds(pixels, tile.Size(), area - tile.TopLeft(), seeds);
  }

  void HandToNeighbours(const LongRect& tile, SidePlaces reached) {
    for (size_t side = 0; side < reached.size(); ++side) {
      // The first pixel past the side, which tells the neighbour's tile.
      const LongPoint beyond = tile.TopLeft() + TileSide(tile.Size(), side).start + kOutward[side];
      if (reached[side].empty() || !mask_.Bounds().ContainsPoint(beyond)) continue;
      // What leaves on the right, side 3, enters the neighbour on its left, side (3 + 2) % 4 = 1.
      // Assigning loses nothing: a side has one neighbour, and earlier places were taken when the
      // tile was filled.
      tiles_[mask_.Grid().IndexAt(beyond)].entering[(side + 2) % reached.size()] = std::move(reached[side]);
      marks_.MarkPoint(beyond);
    }
  }

  const TColorRange& range_;
  const SampleArea& seeds_;
  TPixelBuffer& mask_;
  TTileMarks marks_;
  std::vector<TileState> tiles_;
  int64_t visited_ = 0;
};

}  // namespace

void FloodSimilarPixels(const TColorRange& range, const SampleArea& seeds, TPixelBuffer& mask) {
  // Tiles that the flood does not reach are never written, so they need their 0 now.
  mask.Fill(0);
  TileFlood(range, seeds, mask).Run();
}
