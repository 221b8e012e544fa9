/*
 * Turns a readout of colours, places, angles and sizes into labelled lines of text, grouped in
 * blocks. BuildInfoDisplay adds the colour blocks first and then, if the settings ask for them,
 * the blocks of places; nothing is kept between calls. Lengths arrive in subpixels and are
 * converted by the unit and the resolution. A missing colour or position keeps its labels with
 * empty values, while a missing anchor, offset, angle or size gets no block.
 */
#include "document/info/info_display.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "codes/document/info.h"
#include "codes/framework/units.h"
#include "foundation/geometry/subpixel.h"
#include "foundation/resources/resources.h"
#include "framework/controls/number_text.h"

namespace {

using Kind = InfoBlock::Kind;

// Angles are whole numbers of tenths of a degree, so 1800 is 180.0.
constexpr int kTenthsInHalfTurn = 1800;

// Pixels with two decimals.
NumberFormat LengthFormat(RulerUnit unit) {
  const int decimals = unit == RulerUnit::kInches ? 3 : unit == RulerUnit::kPoints ? 1 : 2;
  return {.decimals = decimals, .dropTrailingZeros = false};
}

std::string FormatLength(double subpixels, RulerUnit unit, Fixed resolution) {
  double length = subpixels / kSubpixelsPerPixel;
  // The divisor is the number of pixels in one unit. For centimetres at 300 per inch that is about
  // 118.11, so 450 pixels become 3.81. The cast needs both enums to number their units alike.
  if (unit != RulerUnit::kPixels)
    length /= FixedToReal(resolution) * ScaleToInches(static_cast<LengthUnit>(unit)).scale;
  const NumberFormat format = LengthFormat(unit);
  // The formatter takes a whole number of the last decimal place: 3.81 with two decimals goes in
  // as 381. Adding a half before the floor rounds to the nearest.
  return FormatFixedNumber(RealToLong(std::floor(length * std::pow(10, format.decimals) + 0.5)), format);
}

std::string PluralName(RulerUnit unit) {
  // Steps through the list by twos: unit 0 reads entry 2 and unit 1 entry 4, so the list must
  // follow the order of the enum.
  return GetIndexedString({kListLengthUnits, static_cast<int16_t>(2 * static_cast<int>(unit) + 2)});
}

InfoLine Line(ListItem label, std::string value) {
  return {GetIndexedString(label), std::move(value)};
}

std::string Percent(int number) {
  return std::to_string(number) + GetIndexedString(kTextInfoPercent);
}

ReadoutSpace ResolveReadoutSpace(const InfoReadout& readout, ReadoutSpace space) {
  if (space != ReadoutSpace::kActual) return space;
  // Without a colour under the pointer the readout's own flag decides, so that the labels are
  // right even while the values are blank.
  const bool isGray = readout.color ? readout.color->Space() == ColorSpace::kGray : readout.isGray;
  return isGray ? ReadoutSpace::kGray : ReadoutSpace::kRGB;
}

std::vector<InfoLine> LinesOf(const ColorSpec& color, ReadoutSpace space) {
  using std::to_string;
  if (space == ReadoutSpace::kGray) return {Line(kTextInfoGray, Percent(color.GetGrayPercent()))};
  if (space == ReadoutSpace::kHSB) {
    const auto [hue, saturation, brightness] = color.GetHSBDegrees();
    return {Line(kTextInfoHue, to_string(hue) + GetIndexedString(kTextInfoDegree)),
            Line(kTextInfoSaturation, Percent(saturation)), Line(kTextInfoBrightness, Percent(brightness))};
  }
  const auto [red, green, blue] = color.GetRGB8();
  return {Line(kTextInfoRed, to_string(red)), Line(kTextInfoGreen, to_string(green)),
          Line(kTextInfoBlue, to_string(blue))};
}

InfoBlock ColorBlock(Kind kind, const InfoReadout& readout, ReadoutSpace space) {
  // With no colour, a default one supplies the labels, and its values are cleared at once.
  InfoBlock block = {kind, LinesOf(readout.color.value_or(ColorSpec()), space)};
  if (!readout.color) {
    for (InfoLine& line : block.lines) line.value.clear();
  } else if (readout.previewedColor) {
    // Both lists are made for the same space, so they have the same lines in the same order and
    // can be paired by position.
    for (size_t at = 0; const InfoLine& after : LinesOf(*readout.previewedColor, space))
      block.lines[at++].value += GetIndexedString(kTextInfoBecomes) + after.value;
  }
  if (kind == Kind::kFirstColor && readout.hasOpacity) {
    // Turns 0 to 255 into a rounded percentage: 128 gives 12927 / 255 = 50, and 255 gives 100. An
    // unknown opacity keeps its label with no value.
    block.lines.push_back(
        Line(kTextInfoOpacity, readout.opacity ? Percent((*readout.opacity * 100 + 127) / 255) : ""));
  }
  return block;
}

void AddColorBlocks(InfoDisplay& display, const InfoReadout& readout, const InfoSettings& settings) {
  const auto& [first, second] = settings.colors;
  // Both spaces are resolved before they are compared. If the first shows the actual colour of an
  // RGB photo and the second asks for RGB, the second would only repeat the first and is left out.
  const ReadoutSpace firstSpace = ResolveReadoutSpace(readout, first.space);
  const ReadoutSpace secondSpace = ResolveReadoutSpace(readout, second.space);
  if (first.shown) display.push_back(ColorBlock(Kind::kFirstColor, readout, firstSpace));
  if (second.shown && (!first.shown || secondSpace != firstSpace))
    display.push_back(ColorBlock(Kind::kSecondColor, readout, secondSpace));
}

InfoBlock DirectionBlock(LongPoint offset, RulerUnit unit, Fixed resolution) {
  // Vertical offsets grow downward, so the sign is turned to make upward angles positive: 10 up
  // and 10 to the right gives 450, or 45.0 degrees.
  const auto angle = int(std::lround(std::atan2(-offset.v, offset.h) * kTenthsInHalfTurn / std::numbers::pi));
  // The distance keeps its fraction even in pixels: one pixel across and one down reads 1.41.
  const std::string distance = FormatLength(std::hypot(offset.v, offset.h), unit, resolution);
  return {Kind::kAngle,
          {Line(kTextInfoAngle, FormatAngle(angle)), Line(kTextInfoDistance, distance + PluralName(unit))}};
}

void AddPlaceBlocks(InfoDisplay& display, const InfoReadout& readout, RulerUnit unit) {
  const auto addPair = [&](Kind kind, ListItem across, ListItem down, std::optional<LongPoint> pair) {
    // The size may be measured at another resolution than the places.
    const Fixed resolution = kind == Kind::kSize ? readout.sizeResolution : readout.resolution;
    const auto text = [&](int32_t LongPoint::*axis) {
      return pair ? FormatPosition((*pair).*axis, unit, resolution) + PluralName(unit) : "";
    };
    display.push_back({kind, {Line(across, text(&LongPoint::h)), Line(down, text(&LongPoint::v))}});
  };
  addPair(Kind::kPosition, kTextInfoX, kTextInfoY, readout.position);
  // From here on a block appears only when the readout has its value; the position above is shown
  // even when blank.
  if (readout.anchor) addPair(Kind::kAnchor, kTextInfoAnchorX, kTextInfoAnchorY, readout.anchor);
  if (readout.offset) {
    addPair(Kind::kOffset, kTextInfoAcross, kTextInfoDown, readout.offset);
    display.push_back(DirectionBlock(*readout.offset, unit, readout.resolution));
  }
  // This block has one line, while DirectionBlock gives the same kind two, so the kind does not
  // tell the number of lines.
  if (readout.angle) display.push_back({Kind::kAngle, {Line(kTextInfoAngle, FormatAngle(*readout.angle))}});
  if (readout.size) addPair(Kind::kSize, kTextInfoWidth, kTextInfoHeight, readout.size);
}

}  // namespace

std::string FormatPosition(int32_t subpixels, RulerUnit unit, Fixed resolution) {
  if (unit == RulerUnit::kPixels) return std::to_string(subpixels / kSubpixelsPerPixel);
  return FormatLength(subpixels, unit, resolution);
}

std::string FormatAngle(int tenths) {
  // Half a turn is written in one way only. An offset far to the left and a hair downward rounds
  // to -1800, which would otherwise read -180.0 beside the 180.0 of a level one.
  return FormatFixedNumber(tenths == -kTenthsInHalfTurn ? kTenthsInHalfTurn : tenths,
                           {.decimals = 1, .dropTrailingZeros = false}) +
         GetIndexedString(kTextInfoDegree);
}

InfoDisplay BuildInfoDisplay(const InfoReadout& readout, const InfoSettings& settings, RulerUnit unit) {
  InfoDisplay display;
  AddColorBlocks(display, readout, settings);
  if (settings.showPositions) AddPlaceBlocks(display, readout, unit);
  return display;
}
