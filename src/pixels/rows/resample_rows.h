#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "pixels/rows/plane.h"

// Scaling, shearing and sampling blocks of 8-bit samples. Tables have one entry for each row or column of the
// destination, and so give its size. They are trusted: all that they name, with the taps around it, must lie
// in the source. Source and destination must not overlap.
namespace rows {

// `from` points at the source pixel `origin`; the tables name source rows and columns.
struct NearestTables {
  LongPoint origin;
  std::span<const int32_t> rows;
  std::span<const int32_t> columns;
};

void ResampleRowsNearest(ConstPlane from, Plane to, const NearestTables& tables);
void ResampleBitRowsNearest(ConstBitPlane from, BitPlane to, const NearestTables& tables);

// Each output is the rounded mean of the next run of source columns or rows. A run of 0 writes nothing.
void BoxReduceHorizontal(ConstPlane from, Plane to, int rows, std::span<const int32_t> widths);
void BoxReduceVertical(ConstPlane from, Plane to, int columns, std::span<const int32_t> heights);

inline constexpr int kFilterPhases = 32;
inline constexpr int kFullWeight = 16384;

// For a position `phase` 32nds past the sample s, tap k weighs the sample s - taps / 2 + 1 + k.
struct Filter {
  std::span<const int16_t> weights;  // all taps of phase 0, then those of phase 1, ...

  int Taps() const { return static_cast<int>(weights.size()) / kFilterPhases; }
};

// Positions in the source, counted from the sample that `from` points at.
struct FilterPositions {
  std::span<const int32_t> starts;
  std::span<const uint8_t> phases;
};

void FilterResampleHorizontal(ConstPlane from, Plane to, int rows, FilterPositions columns, Filter filter);
void FilterResampleVertical(ConstPlane from, Plane to, int columns, FilterPositions rows, Filter filter);

// The next two map each source row of `length` samples onto a destination row of `columns`, and read from
// kRowMarginBefore samples in front of it to kRowMarginAfter samples behind it: what lies there shows beside
// the mapped row. The filter has 2 or 4 taps; without one they take the nearest sample.
inline constexpr int kRowMarginBefore = 3;
inline constexpr int kRowMarginAfter = 4;

// Where a source row lands, in 256ths of a destination pixel. A negative extent mirrors it.
struct ScaledRow {
  int32_t offset = 0;
  int32_t extent = 0;
};

void ResampleRowsScaled(ConstPlane from, int length, Plane to, int columns, std::span<const ScaledRow> rows,
                        std::optional<Filter> filter);

// A pixel comes from the source position numerator / (denominator >> 16), in 32nds of a sample. Both advance
// by their steps from one pixel to the next.
struct ProjectiveRow {
  int64_t numeratorStep = 0;
  int64_t numerator = 0;
  int64_t denominatorStep = 0;
  int64_t denominator = 0;
};

void ResampleRowsProjective(ConstPlane from, int length, Plane to, int columns,
                            std::span<const ProjectiveRow> rows, std::optional<Filter> filter);

struct Sampling {
  enum class Method { kNearest, kInterpolate };
  enum class Outside { kClamp, kLeaveUnwritten };

  LongRect bounds;  // of the source, whose plane points at the top left corner
  Method method = Method::kNearest;
  Outside outside = Outside::kClamp;
};

// One 16.16 position for each destination pixel, row after row. SampleRows stays in the pixel's own row, and
// uses only the left and right bounds.
void SampleRows(ConstPlane from, Plane to, LongPoint size, std::span<const int32_t> positions,
                const Sampling& sampling);
void SamplePoints(ConstPlane from, Plane to, LongPoint size, std::span<const LongPoint> positions,
                  const Sampling& sampling);

}  // namespace rows
