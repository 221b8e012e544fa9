#pragma once

#include <array>
#include <cstdint>

#include "graphics/colors/color.h"

class TByteReader;
class TByteWriter;

// Files store these numbers.
enum class ColorSpace : int16_t {
  kRGB = 0,   // 0 to 65535
  kHSB = 1,   // 0 to 65535
  kCMYK = 2,  // 65535 is no ink
  kLab = 7,   // hundredths; a and b are signed
  kGray = 8,  // hundredths of a percent of ink
};

// The bytes that the channels of an image hold.
using RGB8 = std::array<uint8_t, 3>;
using CMYK8 = std::array<uint8_t, 4>;  // 255 is no ink
using Lab8 = std::array<uint8_t, 3>;   // lightness 0 to 255; 128 is neutral in a and b

struct HSBDegrees {
  int hue = 0;         // 0 to 359
  int saturation = 0;  // percent, as is the brightness
  int brightness = 0;

  friend constexpr bool operator==(HSBDegrees, HSBDegrees) = default;
};

// The grey of a colour in photos and files. Drawing has ComputeLuminance of color.h.
constexpr uint8_t RGBLuminance(uint8_t red, uint8_t green, uint8_t blue) {
  return static_cast<uint8_t>((30 * red + 59 * green + 11 * blue + 50) / 100);
}

// A colour in the space in which it was given; at first RGB black. Two are equal only in the same space.
class ColorSpec {
public:
  static constexpr int kStoredSize = 10;

  static ColorSpec FromRGB8(uint8_t red, uint8_t green, uint8_t blue);

  ColorSpace Space() const { return space_; }

  void SetRGB8(uint8_t red, uint8_t green, uint8_t blue);
  void SetRGB16(RGB16Color color);
  void SetHSB16(HSVColor color);
  void SetCMYK8(CMYK8 inks);
  void SetLab8(Lab8 bytes);
  // 255 is white.
  void SetGrayByte(uint8_t level);

  RGB8 GetRGB8() const;
  RGB16Color GetScreenRGB() const;
  HSVColor GetHSB16() const;
  HSBDegrees GetHSBDegrees() const;
  CMYK8 GetCMYK8() const;
  Lab8 GetLab8() const;
  uint8_t GetGrayByte() const;
  // Of ink: 100 is black.
  int GetGrayPercent() const;

  // An unknown space fails with kErrBadColorSpace. A failure leaves the colour as it was.
  void ReadFrom(TByteReader& reader);
  void WriteTo(TByteWriter& writer) const;

  friend bool operator==(const ColorSpec&, const ColorSpec&) = default;

private:
  void Set(ColorSpace space, std::array<int, 4> components);
  int GetGrayInk() const;

  ColorSpace space_ = ColorSpace::kRGB;
  std::array<uint16_t, 4> components_{};
};
