#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "core/fixed_point.h"

class TByteReader;
class TByteWriter;
class Features;

// Only what the user is shown: the values are always per inch. Files store these numbers.
enum class DensityUnit : int16_t { kPerInch = 1, kPerCentimeter = 2 };
// Anything unknown counts as per inch.
DensityUnit ReadDensityUnit(TByteReader& reader);

enum class DotShape { kCustom, kRound, kDiamond, kEllipse, kLine, kSquare, kCross };

// How a printer turns levels of grey into dots. At first the screen that suits 300 dots per inch.
struct HalftoneScreen {
  static constexpr size_t kLongestSpotFunction = 32767;

  Fixed frequency = IntToFixed(53);  // lines per inch
  DensityUnit unit = DensityUnit::kPerInch;
  Fixed angle = IntToFixed(45);  // degrees, -180 to 180
  DotShape shape = DotShape::kDiamond;
  std::string spotFunction;  // the bytes of a PostScript procedure; only for a custom shape

  void SetDefaultForResolution(Fixed dotsPerInch);
  // Frequency, angle and procedure, as `setscreen` takes them. A custom procedure that does more than
  // compute is replaced by the diamond.
  void WriteSpotFunction(TByteWriter& writer) const;

  friend bool operator==(const HalftoneScreen&, const HalftoneScreen&) = default;
};

// Cyan, magenta, yellow and black, or the inks of a duotone.
using FourScreens = std::array<HalftoneScreen, 4>;

struct AutoScreenRequest {
  Fixed resolution = 0;  // of the printer
  Fixed frequency = 0;
  bool accurate = false;
  bool rotate = false;                       // for duotones: the first ink gets the screen of black
  DensityUnit unit = DensityUnit::kPerInch;  // frequencies are rounded to what it shows
};
// Gives the screens the frequencies and angles that the printer can make without moire.
void ComputeAutoScreens(const AutoScreenRequest& request, FourScreens& screens);

struct ScreenFlags {
  bool printerDefault = true;  // the printer's own screens are used instead
  bool accurate = false;

  friend bool operator==(ScreenFlags, ScreenFlags) = default;
};

inline constexpr int kScreenFormatVersion = 5;

// Reading either set fails with kErrDamagedData or kErrEndOfFile, and then leaves it as it was.
struct SingleScreenSet {
  ScreenFlags flags;
  HalftoneScreen screen;

  void Read(TByteReader& reader);
  void Write(TByteWriter& writer) const;

  friend bool operator==(const SingleScreenSet&, const SingleScreenSet&) = default;
};

struct HalftoneScreenSet {
  enum class Inks { kProcess, kDuotone };

  explicit HalftoneScreenSet(Inks inks);

  ScreenFlags flags;
  FourScreens screens;

  void Read(TByteReader& reader, int formatVersion = kScreenFormatVersion);
  void Write(TByteWriter& writer) const;

  friend bool operator==(const HalftoneScreenSet&, const HalftoneScreenSet&) = default;
};

// The screens of new documents, and what automatic screens were last computed from.
struct ScreenPreferences {
  SingleScreenSet grayScreen;
  HalftoneScreenSet colorScreens{HalftoneScreenSet::Inks::kProcess};
  HalftoneScreenSet duotoneScreens{HalftoneScreenSet::Inks::kDuotone};
  Fixed autoResolution = IntToFixed(2400);
  DensityUnit autoResolutionUnit = DensityUnit::kPerInch;
  Fixed autoFrequency = IntToFixed(133);
  DensityUnit autoFrequencyUnit = DensityUnit::kPerInch;
};

ScreenPreferences& GetScreenPreferences();
// The section "scrn".
void InstallScreenPreferences(Features& features);
