#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "jpeg/band.h"
#include "jpeg/common/block.h"
#include "jpeg/header.h"

namespace jpeg {

constexpr int DivideRoundingUp(int value, int divisor) {
  return (value + divisor - 1) / divisor;
}

// The numbers are those of the APP14 segment.
enum class ColourTransform { kNone = 0, kYCbCr = 1, kYcck = 2 };

constexpr ColourTransform TransformFor(int components) {
  return components == 4   ? ColourTransform::kYcck
         : components == 3 ? ColourTransform::kYCbCr
                           : ColourTransform::kNone;
}

struct Component {
  uint8_t id = 0;
  int h = 1;  // blocks across and down in one MCU
  int v = 1;
  int table = 0;  // of quantisers
};

// The geometry of an image. An MCU (minimum coded unit) is the smallest rectangle of pixels that holds whole
// blocks of every component; the image is padded to whole MCUs.
struct Frame {
  int columns = 0;
  int rows = 0;
  CodingMode codingMode = CodingMode::kBaseline;
  ColourTransform transform = ColourTransform::kNone;
  std::vector<Component> components;
  int maxH = 1;
  int maxV = 1;

  void AddComponent(const Component& component);

  int ComponentCount() const { return static_cast<int>(components.size()); }
  bool IsProgressive() const { return codingMode == CodingMode::kProgressive; }
  int McuHeight() const { return maxV * kBlockSide; }
  int McuColumns() const { return DivideRoundingUp(columns, maxH * kBlockSide); }
  int McuRows() const { return DivideRoundingUp(rows, McuHeight()); }

  // Without the padding.
  int SampleColumns(int component) const { return DivideRoundingUp(columns * components[component].h, maxH); }
  int SampleRows(int component) const { return DivideRoundingUp(rows * components[component].v, maxV); }
  // With it.
  int BlockColumns(int component) const { return McuColumns() * components[component].h; }
};

struct ScanComponent {
  int index = 0;  // in the frame
  int dcTable = 0;
  int acTable = 0;
};

// One pass over the blocks. A progressive one codes only a band of coefficients, and only down to bit
// `shift`.
struct Scan {
  enum class Kind { kSequential, kFirstDc, kRefineDc, kFirstAc, kRefineAc };

  std::vector<ScanComponent> components;
  int first = 0;
  int last = kBlockSize - 1;
  int previousShift = 0;  // 0 in the first scan of a band
  int shift = 0;

  Kind GetKind() const;
  bool UsesDcTables() const { return first == 0 && previousShift == 0; }
  bool UsesAcTables() const { return last > 0; }
};

// The order in which a scan visits the blocks. A scan of one component has MCUs of one block and no padding.
struct ScanLayout {
  struct Block {
    ScanComponent component;
    int h, v;         // the component's blocks in one MCU
    int column, row;  // this one among them
  };

  ScanLayout(const Frame& frame, const Scan& scan);

  int mcuColumns = 0;
  int mcuRows = 0;
  std::vector<Block> blocks;
};

// Whether the tiles are a band of an image with so many columns.
template <typename Byte>
bool TilesSpan(std::span<const BasicTile<Byte>> tiles, int columns) {
  int left = 0;
  for (const BasicTile<Byte>& tile : tiles) {
    if (left % 2 != 0 || tile.columns <= 0 || tile.columns > columns - left) return false;
    left += tile.columns;
  }
  return left == columns;
}

}  // namespace jpeg
