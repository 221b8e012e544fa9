#pragma once

#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <vector>

#include "core/failure.h"
#include "core/huge_pages.h"
#include "jpeg/common/frame.h"

namespace jpeg {

// The blocks of all components for some rows of MCUs, zero at first. Rows are numbered as in the image; a
// store that holds fewer than all is a ring.
template <typename Item>
class BlockStore {
public:
  // One block of every MCU in a row: `step` items lie between those of two neighbours.
  struct Track {
    Item* first;
    size_t step;
    ScanComponent component;
  };

  BlockStore(const Frame& frame, int mcuRows, int itemsPerBlock = 1)
      : mcuRows_(mcuRows), itemsPerBlock_(itemsPerBlock) {
    for (int index = 0; index < frame.ComponentCount(); ++index) {
      const Plane plane{mcuRowItems_, itemsPerBlock_ * frame.BlockColumns(index), frame.components[index].v};
      planes_.push_back(plane);
      mcuRowItems_ += plane.rowItems * plane.v;
    }
    // Unlike a vector, this leaves a large store untouched until its pages are used.
    const size_t size = mcuRowItems_ * mcuRows * sizeof(Item);
    size_t space = size + kCacheLine;
    void* start = FailIfNull(std::calloc(space, 1));
    memory_.reset(start);
    PreferHugePages(start, space);
    items_ = static_cast<Item*>(std::align(kCacheLine, size, start, space));
  }

  size_t ItemsPerBlock() const { return itemsPerBlock_; }

  Item* BlockRow(int component, int blockRow) const {
    const Plane& plane = planes_[component];
    return McuRow(blockRow / plane.v) + plane.offset + blockRow % plane.v * plane.rowItems;
  }

  // One track for each block of the scan's MCU, in coding order.
  std::vector<Track> Tracks(const ScanLayout& layout, int scanRow) const {
    std::vector<Track> tracks;
    tracks.reserve(layout.blocks.size());
    for (const ScanLayout::Block& block : layout.blocks) {
      Item* row = BlockRow(block.component.index, scanRow * block.v + block.row);
      tracks.push_back({row + block.column * itemsPerBlock_, block.h * itemsPerBlock_, block.component});
    }
    return tracks;
  }

  void Clear(int mcuRow) { std::memset(McuRow(mcuRow), 0, mcuRowItems_ * sizeof(Item)); }

private:
  static constexpr size_t kCacheLine = 64;

  struct Plane {
    size_t offset;
    size_t rowItems;
    int v;
  };
  struct Free {
    void operator()(void* memory) const { std::free(memory); }
  };

  Item* McuRow(int mcuRow) const { return items_ + mcuRow % mcuRows_ * mcuRowItems_; }

  int mcuRows_;
  size_t itemsPerBlock_;
  size_t mcuRowItems_ = 0;
  std::vector<Plane> planes_;
  std::unique_ptr<void, Free> memory_;
  Item* items_ = nullptr;
};

}  // namespace jpeg
