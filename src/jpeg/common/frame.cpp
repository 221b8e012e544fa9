#include "jpeg/common/frame.h"

#include <algorithm>

namespace jpeg {

void Frame::AddComponent(const Component& component) {
  components.push_back(component);
  maxH = std::max(maxH, component.h);
  maxV = std::max(maxV, component.v);
}

Scan::Kind Scan::GetKind() const {
  if (first > 0) return previousShift == 0 ? Kind::kFirstAc : Kind::kRefineAc;
  if (last > 0) return Kind::kSequential;
  return previousShift == 0 ? Kind::kFirstDc : Kind::kRefineDc;
}

ScanLayout::ScanLayout(const Frame& frame, const Scan& scan) {
  if (scan.components.size() == 1) {
    const ScanComponent& only = scan.components.front();
    mcuColumns = DivideRoundingUp(frame.SampleColumns(only.index), kBlockSide);
    mcuRows = DivideRoundingUp(frame.SampleRows(only.index), kBlockSide);
    blocks.push_back({only, 1, 1, 0, 0});
    return;
  }
  mcuColumns = frame.McuColumns();
  mcuRows = frame.McuRows();
  for (const ScanComponent& member : scan.components) {
    const Component& component = frame.components[member.index];
    for (int row = 0; row < component.v; ++row) {
      for (int column = 0; column < component.h; ++column) {
        blocks.push_back({member, component.h, component.v, column, row});
      }
    }
  }
}

}  // namespace jpeg
