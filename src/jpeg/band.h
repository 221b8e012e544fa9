#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>

namespace jpeg {

inline constexpr int kMaxComponents = 4;
inline constexpr int kMaxSide = 30000;

// Pixels travel in bands of whole rows, one plane to a component (grey; R, G, B; or C, M, Y, K). The memory
// of a band is the caller's: one tile as wide as the image, or several side by side from left to right, all
// but the last of an even width.
template <typename Byte>
struct BasicTile {
  std::array<Byte*, kMaxComponents> planes{};  // the top left sample of each
  ptrdiff_t rowBytes = 0;
  int columns = 0;
};
using Tile = BasicTile<uint8_t>;
using ConstTile = BasicTile<const uint8_t>;

// Bands of about this height keep all cores busy.
inline constexpr int kGoodBandRows = 256;

// Both are only ever called on the caller's own thread, and may throw to abandon the work.
using ByteSink = std::function<void(std::span<const uint8_t>)>;
using Poll = std::function<void()>;  // now and then during work on the whole image; may be empty

}  // namespace jpeg
