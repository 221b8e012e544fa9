#include "graphics/colors/color_spec.h"

#include <algorithm>
#include <cmath>

#include "codes/graphics/colors.h"
#include "core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "graphics/colors/lab.h"

namespace {

constexpr int kFull = 65535;
constexpr int kAllHundredths = 10000;
constexpr int kNeutralByte = 128;

// From a scale that ends at `from` to one that ends at `to`, rounded.
int Rescale(int value, int from, int to) {
  return static_cast<int>((int64_t{value} * to + from / 2) / from);
}

int ToWord(uint8_t byte) {
  return byte * 257;
}

uint8_t ToByte(int word) {
  return static_cast<uint8_t>(Rescale(word, kFull, 255));
}

uint8_t RoundToByte(double value) {
  return static_cast<uint8_t>(std::clamp(std::lround(value), 0L, 255L));
}

LabColor LabOf(const std::array<uint16_t, 4>& components) {
  return {components[0] / 100.0, static_cast<int16_t>(components[1]) / 100.0,
          static_cast<int16_t>(components[2]) / 100.0};
}

bool IsKnown(ColorSpace space) {
  switch (space) {
    case ColorSpace::kRGB:
    case ColorSpace::kHSB:
    case ColorSpace::kCMYK:
    case ColorSpace::kLab:
    case ColorSpace::kGray: return true;
  }
  return false;
}

}  // namespace

ColorSpec ColorSpec::FromRGB8(uint8_t red, uint8_t green, uint8_t blue) {
  ColorSpec color;
  color.SetRGB8(red, green, blue);
  return color;
}

void ColorSpec::Set(ColorSpace space, std::array<int, 4> components) {
  space_ = space;
  std::ranges::transform(components, components_.begin(), [](int value) { return uint16_t(value); });
}

void ColorSpec::SetRGB8(uint8_t red, uint8_t green, uint8_t blue) {
  Set(ColorSpace::kRGB, {ToWord(red), ToWord(green), ToWord(blue)});
}

void ColorSpec::SetRGB16(RGB16Color color) {
  Set(ColorSpace::kRGB, {color.red, color.green, color.blue});
}

void ColorSpec::SetHSB16(HSVColor color) {
  Set(ColorSpace::kHSB, {color.hue, color.saturation, color.value});
}

void ColorSpec::SetCMYK8(CMYK8 inks) {
  Set(ColorSpace::kCMYK, {ToWord(inks[0]), ToWord(inks[1]), ToWord(inks[2]), ToWord(inks[3])});
}

void ColorSpec::SetLab8(Lab8 bytes) {
  Set(ColorSpace::kLab, {Rescale(bytes[0], 255, kAllHundredths), (bytes[1] - kNeutralByte) * 100,
                         (bytes[2] - kNeutralByte) * 100});
}

void ColorSpec::SetGrayByte(uint8_t level) {
  Set(ColorSpace::kGray, {Rescale(255 - level, 255, kAllHundredths)});
}

RGB16Color ColorSpec::GetScreenRGB() const {
  const auto [first, second, third, fourth] = components_;
  switch (space_) {
    case ColorSpace::kRGB: break;
    case ColorSpace::kHSB: return ConvertHSVToRGB({first, second, third});
    case ColorSpace::kLab: return ConvertLabToRGB(LabOf(components_));
    case ColorSpace::kCMYK:
      return {uint16_t(Rescale(first, kFull, fourth)), uint16_t(Rescale(second, kFull, fourth)),
              uint16_t(Rescale(third, kFull, fourth))};
    case ColorSpace::kGray: {
      const auto level =
          uint16_t(kFull - Rescale(std::min<int>(first, kAllHundredths), kAllHundredths, kFull));
      return {level, level, level};
    }
  }
  return {first, second, third};
}

RGB8 ColorSpec::GetRGB8() const {
  const RGB16Color color = GetScreenRGB();
  return {ToByte(color.red), ToByte(color.green), ToByte(color.blue)};
}

HSVColor ColorSpec::GetHSB16() const {
  if (space_ == ColorSpace::kHSB) return {components_[0], components_[1], components_[2]};
  return ConvertRGBToHSV(GetScreenRGB());
}

HSBDegrees ColorSpec::GetHSBDegrees() const {
  const HSVColor color = GetHSB16();
  return {Rescale(color.hue, kFull, 360) % 360, Rescale(color.saturation, kFull, 100),
          Rescale(color.value, kFull, 100)};
}

CMYK8 ColorSpec::GetCMYK8() const {
  if (space_ == ColorSpace::kCMYK) {
    return {ToByte(components_[0]), ToByte(components_[1]), ToByte(components_[2]), ToByte(components_[3])};
  }
  const RGB8 color = GetRGB8();
  const uint8_t black = std::ranges::max(color);
  const auto ink = [&](uint8_t level) { return uint8_t(black == 0 ? 255 : Rescale(level, black, 255)); };
  return {ink(color[0]), ink(color[1]), ink(color[2]), black};
}

Lab8 ColorSpec::GetLab8() const {
  const LabColor color = space_ == ColorSpace::kLab ? LabOf(components_) : ConvertRGBToLab(GetScreenRGB());
  return {RoundToByte(color.lightness * 2.55), RoundToByte(color.a + kNeutralByte),
          RoundToByte(color.b + kNeutralByte)};
}

int ColorSpec::GetGrayInk() const {
  if (space_ == ColorSpace::kGray) return std::min<int>(components_[0], kAllHundredths);
  const auto [red, green, blue] = GetRGB8();
  return Rescale(255 - RGBLuminance(red, green, blue), 255, kAllHundredths);
}

uint8_t ColorSpec::GetGrayByte() const {
  return static_cast<uint8_t>(255 - Rescale(GetGrayInk(), kAllHundredths, 255));
}

int ColorSpec::GetGrayPercent() const {
  return Rescale(GetGrayInk(), kAllHundredths, 100);
}

void ColorSpec::ReadFrom(TByteReader& reader) {
  const auto space = static_cast<ColorSpace>(reader.ReadShort());
  std::array<int, 4> components{};
  for (int& component : components) component = reader.ReadUnsignedShort();
  if (!IsKnown(space)) RaiseFailure(kErrBadColorSpace);
  Set(space, components);
}

void ColorSpec::WriteTo(TByteWriter& writer) const {
  writer.WriteShort(static_cast<uint16_t>(space_));
  for (const uint16_t component : components_) writer.WriteShort(component);
}
