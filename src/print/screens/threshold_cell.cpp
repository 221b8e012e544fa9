/*
 * Builds a square of thresholds that repeats as a halftone screen of nearly the wanted angle and
 * cell size. FoldAngle brings the angle into 0 to 45 degrees, FindScreenTile looks for a cell of
 * whole pixels whose tile is small enough, and RankCellPoints orders the pixels of one cell by
 * spot value. FillThresholdTile stamps that order onto all cells of the tile, and
 * BuildThresholdCell copies the result through the flips that undo the folding. The random
 * sequence has a fixed seed, so equal input gives equal thresholds.
 */
#include "print/screens/threshold_cell.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <optional>
#include <random>

#include "pixels/rows/byte_rows.h"
#include "pixels/transform/flip.h"
#include "print/screens/spot_values.h"

namespace {

constexpr int kLargestTileSide = 256;
constexpr int kWantedLevels = 200;
// 64 cells are as many as DitherOrder has entries; a larger exponent would make the shift in
// FillThresholdTile negative.
constexpr int kLargestExponent = 6;

// The cells of a tile lie on the lattice of (u, v) and (-v, u); a side of the tile is q of the one and r of
// the other.
struct ScreenTile {
  int side;
  int levelsExponent;  // 2 to this power cells take turns, for more shades than one cell has pixels
  int q;
  int r;

  int CountCells() const { return q * q + r * r; }
  // The divisions are exact: TileWithCell(7, 7, 2) makes q and r 2 and side 28, so with 8 cells U
  // is 2 * 28 / 8 = 7, the i it began with.
  int U() const { return q * side / CountCells(); }
  int V() const { return r * side / CountCells(); }
};

std::optional<ScreenTile> TileWithCell(int i, int j, int exponent) {
  if (i + j > kLargestTileSide || i <= 0 || j < 0 || i < j) return std::nullopt;
  int q = i / std::gcd(i, j);
  int r = j / std::gcd(i, j);
  const int each = 1 << exponent / 2;
  const int both = 1 << (exponent + 1) / 2;
  // Doubles the tile until the order in which cells take turns also fits its sides, and so goes on
  // unbroken in the next tile. For i = 10, j = 0 and exponent 1 it starts from q = 1, r = 0; q + r
  // has to be even, so q becomes 2 and side 20.
  while (q % each != 0 || r % each != 0 || (q + r) % both != 0) {
    q *= 2;
    r *= 2;
  }
  const int side = i * q + j * r;
  if (side > kLargestTileSide) return std::nullopt;
  return ScreenTile{side, exponent, q, r};
}

// Walks a spiral around the wanted cell, up to the first that gives a tile. The angle is 0 to 45 degrees.
ScreenTile FindScreenTile(double cellSize, double degrees) {
  const double size = std::clamp(cellSize, 1.0, 64.0);
  int exponent = 0;
  while (size * size * (1 << exponent) < kWantedLevels && exponent < kLargestExponent) ++exponent;

  const double radians = degrees * std::numbers::pi / 180;
  auto i = static_cast<int>(std::lround(size * std::cos(radians)));
  auto j = static_cast<int>(std::lround(size * std::sin(radians)));
  // Legs are 1, 1, 2, 2, 3, 3 steps long, in turn along i and j. The search ends because (1, 0)
  // gives a tile for every exponent in use, at most 8 pixels wide.
  for (int leg = 0;; ++leg) {
    for (int step = 0; step <= leg / 2; ++step) {
      if (const auto tile = TileWithCell(i, j, exponent)) return *tile;
      (leg % 2 == 0 ? i : j) += leg % 4 < 2 ? 1 : -1;
    }
  }
}

struct CellPoint {
  int32_t value;
  int tieBreak;
  int x;
  int y;

  friend auto operator<=>(const CellPoint&, const CellPoint&) = default;
};

// Grows with the angle of (u, v).
int PseudoAngle(int u, int v) {
  if (v < 0) return -PseudoAngle(u, -v);
  if (u < 0) return 8192 - PseudoAngle(-u, v);
  return u >= v ? v >> 4 : 4096 - PseudoAngle(v, u);
}

// A pixel half-way between two centres belongs to one of them only.
bool IsInCell(int x, int y, int u, int v) {
  const auto distance = [&](int toX, int toY) { return (x - toX) * (x - toX) + (y - toY) * (y - toY); };
  const int own = distance(0, 0);
  // A pixel as far from (u, v) as from here is left out, and the neighbour there takes it, since
  // this centre is its (-u, -v).
  return own < distance(u, v) && own < distance(-v, u) && own <= distance(-u, -v) && own <= distance(v, -u);
}

// The pixels of one cell, from the highest spot value down.
std::vector<CellPoint> RankCellPoints(const ScreenTile& tile, DotShape shape) {
  constexpr int kTrigonometricOne = 16384;
  constexpr int kSubpixels = 32;
  const double length = std::sqrt(tile.CountCells());
  const int64_t cosine = std::lround(tile.q * kTrigonometricOne / length);
  const int64_t sine = std::lround(tile.r * kTrigonometricOne / length);
  const int64_t scale = std::llround(length * kFractionOne / tile.side);
  const auto toSpotSpace = [&](int64_t turned) {
    return static_cast<int>(
        std::clamp<int64_t>(turned / kTrigonometricOne * scale / kFixedOne / 8, -32767, 32767));
  };
  const bool isRound = shape == DotShape::kRound || shape == DotShape::kCustom;
  const bool growsInTurn = isRound || shape == DotShape::kDiamond || shape == DotShape::kEllipse;
  // Half a pixel moves the dot's centre from the middle of a pixel to the corner where four meet.
  const int offset = isRound && tile.U() == tile.V() && tile.U() % 2 == 0 ? kSubpixels / 2 : 0;
  const int reach = tile.U() / 2 + tile.V() / 2 + 4;

  std::minstd_rand random;
  std::vector<CellPoint> points;
  for (int x = -reach; x <= reach; ++x) {
    for (int y = -reach; y <= reach; ++y) {
      if (!IsInCell(x, y, tile.U(), tile.V())) continue;
      const int fineX = kSubpixels * x + offset;
      const int fineY = kSubpixels * y + offset;
      const int u = toSpotSpace(fineX * cosine + fineY * sine);
      const int v = toSpotSpace(fineY * cosine - fineX * sine);
      const int tieBreak = growsInTurn ? PseudoAngle(u, v) : static_cast<int>(random());
      points.push_back({SpotValue(shape, u, v), tieBreak, x, y});
    }
  }
  std::sort(points.rbegin(), points.rend());
  return points;
}

// The entry of Bayer's matrix of 8 by 8, which repeats in all directions.
int DitherOrder(int row, int column) {
  int order = 0;
  for (int bit = 0; bit < 3; ++bit) order = order << 2 | ((row ^ column) >> bit & 1) << 1 | (row >> bit & 1);
  return order;
}

std::vector<uint8_t> FillThresholdTile(const ScreenTile& tile, DotShape shape) {
  const std::vector<CellPoint> points = RankCellPoints(tile, shape);
  const int turns = 1 << tile.levelsExponent;
  const int levels = static_cast<int>(points.size()) * turns;
  // The remainder of a negative number is not positive in C++, so -1 in a tile of 20 becomes 19
  // only through the addition.
  const auto wrapped = [&](int at) { return (at % tile.side + tile.side) % tile.side; };
  const auto isInTile = [&](int along) { return along >= 0 && along < tile.CountCells(); };

  std::vector<uint8_t> thresholds(static_cast<size_t>(tile.side * tile.side));
  for (int k = 0; k < tile.q + tile.r; ++k) {
    for (int j = -tile.r; j < tile.q; ++j) {
      if (!isInTile(k * tile.q - j * tile.r) || !isInTile(k * tile.r + j * tile.q)) continue;
      const LongPoint centre = {k * tile.U() - j * tile.V(), j * tile.U() + k * tile.V()};
      // Cells that take turns begin at different levels and step by turns, so together they use
      // each level. With 100 points and 2 turns there are 200: level 0 gives 255 / 400 + 1 = 1,
      // and level 199 gives 101745 / 400 + 1 = 255.
      int level = DitherOrder(k, j) >> (kLargestExponent - tile.levelsExponent);
      for (const CellPoint& point : points) {
        thresholds[wrapped(centre.v + point.x) * tile.side + wrapped(centre.h + point.y)] =
            static_cast<uint8_t>((2 * 255 * level + 255) / (2 * levels) + 1);
        level += turns;
      }
    }
  }
  return thresholds;
}

// Every angle is one of 0 to 45 degrees, mirrored.
struct FoldedAngle {
  double degrees;
  Flips flips;
};

// For example, -22.5 becomes 112.5, is flipped vertically to 67.5 and transposed to 22.5. Exactly
// 45 is not transposed.
FoldedAngle FoldAngle(Fixed angle) {
  double degrees = 90 - FixedToReal(angle);
  if (degrees > 180) degrees -= 360;
  Flips flips{.horizontal = degrees < 0};
  degrees = std::abs(degrees);
  flips.vertical = degrees > 90;
  if (flips.vertical) degrees = 180 - degrees;
  flips.transpose = degrees > 45;
  return {flips.transpose ? 90 - degrees : degrees, flips};
}

}  // namespace

ThresholdCell BuildThresholdCell(const HalftoneScreen& screen, Fixed cellSize) {
  const FoldedAngle angle = FoldAngle(screen.angle);
  const ScreenTile tile = FindScreenTile(FixedToReal(cellSize), angle.degrees);
  const std::vector<uint8_t> folded = FillThresholdTile(tile, screen.shape);

  const LongPoint size = {tile.side, tile.side};
  ThresholdCell cell{tile.side, std::vector<uint8_t>(folded.size())};
  rows::CopyRows(angle.flips.View(ConstPlane{folded.data(), tile.side}, size),
                 {cell.thresholds.data(), tile.side}, size);
  return cell;
}
