#include "graphics/colors/color_table.h"

#include <algorithm>
#include <cstdlib>

#include "foundation/resources/records.h"
#include "foundation/resources/resource_reader.h"
#include "foundation/resources/resources.h"

namespace {

constexpr int kStandardCubeLevels = 6;
constexpr uint8_t kStandardCubeGrays[] = {6,   19,  31,  44,  57,  70,  83,  95,  108,
                                          121, 137, 153, 169, 185, 205, 221, 237, 253};
constexpr RGB16Color kSkinTone{0xFFFF, 0xE6E6, 0xB4B4};

constexpr uint16_t Widen(int component) {
  return uint16_t(component * 257);
}

constexpr int RampLevel(int step, int count) {
  return step * 255 / (count - 1);
}

int ColorDistance(RGB16Color a, RGB16Color b) {
  const auto apart = [](uint16_t x, uint16_t y) { return std::abs((x >> 8) - (y >> 8)); };
  return apart(a.red, b.red) + apart(a.green, b.green) + apart(a.blue, b.blue);
}

}  // namespace

ColorTableRecord MakeRampTable(int count, RampChannel channel, RampOrder order) {
  ColorTableRecord table;
  for (int step = 0; step < count; ++step) {
    const int level = order == RampOrder::kDarkFirst ? RampLevel(step, count) : 255 - RampLevel(step, count);
    const auto component = [&](RampChannel own) {
      return Widen(channel == own || channel == RampChannel::kGray ? level : 0);
    };
    table.push_back(
        {component(RampChannel::kRed), component(RampChannel::kGreen), component(RampChannel::kBlue)});
  }
  return table;
}

ColorTableRecord MakeRGBCubeTable(int levels) {
  const auto component = [&](int digits) { return Widen(RampLevel(digits % levels, levels)); };
  ColorTableRecord table;
  for (int index = 0; index < levels * levels * levels; ++index) {
    table.push_back({component(index), component(index / levels), component(index / levels / levels)});
  }
  return table;
}

ColorTableRecord NewColorCubeTable(int levels) {
  const auto component = [&](int digits) { return uint16_t(digits % levels * 0xFFFF / (levels - 1)); };
  ColorTableRecord table;
  for (int index = 0; index < levels * levels * levels; ++index) {
    table.push_back({component(index / levels / levels), component(index / levels), component(index)});
  }
  if (levels == kStandardCubeLevels) {
    for (const uint8_t gray : kStandardCubeGrays) {
      const auto level = uint16_t(gray << 8);
      table.push_back({level, level, level});
    }
  }
  table.push_back(kSkinTone);
  return table;
}

ColorTableRecord ColorTableFromRGBArrays(std::span<const uint8_t, 768> planes, int count) {
  ColorTableRecord table;
  for (int index = 0; index < std::min(count, 256); ++index) {
    table.push_back({Widen(planes[index]), Widen(planes[256 + index]), Widen(planes[512 + index])});
  }
  return table;
}

ColorTableRecord GetColorTableById(ColorTableNumber number) {
  const auto resource = GetResourceHandle(kColorTableResource, number);
  if (!resource) return NewColorCubeTable(kStandardCubeLevels);

  ColorTableRecord table;
  for (ResourceReader reader(resource->content); !reader.AtEnd();) {
    table.push_back({reader.ReadUint16(), reader.ReadUint16(), reader.ReadUint16()});
  }
  return table;
}

size_t NearestTableColor(RGB16Color color, std::span<const RGB16Color> table) {
  const auto distance = [&](RGB16Color entry) { return ColorDistance(color, entry); };
  return size_t(std::ranges::min_element(table, {}, distance) - table.begin());
}
