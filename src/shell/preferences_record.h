#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "core/fixed_point.h"
#include "core/signal.h"
#include "graphics/colors/color.h"
#include "pixels/transform/interpolation.h"

class Features;

// The numbers of these enumerations are stored.
enum class RulerUnit : int16_t { kPixels, kInches, kCentimeters, kPoints, kPicas };
enum class ToolCursor : int16_t { kStandard, kPrecise, kBrushSize };

inline constexpr int16_t kDesktopColorPicker = 1;
inline constexpr int16_t kOwnColorPicker = 2;

inline constexpr int16_t kPreviewsAlways = 2;
inline constexpr int16_t kPreviewsAsDocumentSays = 3;

// The chequerboard that shows through a transparent photo.
struct TransparencyGrid {
  bool shown = false;  // else plain white does
  RGB16Color color1 = {0xffff, 0xffff, 0xffff};
  RGB16Color color2 = {0xcccc, 0xcccc, 0xcccc};
  int16_t size = 8;  // of a square: 4, 8 or 16
  bool livePreview = true;

  friend bool operator==(const TransparencyGrid&, const TransparencyGrid&) = default;
};

// The general preferences. Whoever changes them works on a copy and applies that.
struct PreferencesRecord {
  int16_t colorPicker = kOwnColorPicker;
  Interpolation interpolation = Interpolation::kCubic;
  int16_t toolOptionsChoice = 0;  // how many pixels the eyedropper's sample reaches out
  bool channelsInColor = false;
  bool fastCmyk = true;
  bool useSystemPalette = false;
  bool diffusionDither = true;
  bool useVideoLut = false;
  bool beepWhenDone = false;
  bool keepPalettePositions = false;
  bool exportClipboard = true;
  bool hintsHidden = false;
  bool antiOption = true;
  RulerUnit rulerUnit = RulerUnit::kInches;  // a first start takes the user's measure
  bool traditionalPoints = false;
  bool pantOption = true;
  Fixed columnWidth = 0x28000;  // inches, as is the gutter
  RulerUnit columnWidthUnit = RulerUnit::kPicas;
  Fixed gutterWidth = 10922;
  RulerUnit gutterWidthUnit = RulerUnit::kPicas;
  std::string scratchVolume1;
  std::string scratchVolume2;
  ToolCursor otherToolsCursor = ToolCursor::kPrecise;
  ToolCursor paintingToolsCursor = ToolCursor::kBrushSize;
  int16_t previewsOnSave = kPreviewsAlways;
  std::array<bool, 3> saveOptions = {true, true, false};  // the second one: a thumbnail
  bool mctsOption = false;
  bool dynamicSliders = true;
  bool flatOption = false;  // lasts for one run
  std::array<std::string, 5> acquisitionTexts;
  TransparencyGrid grid;

  friend bool operator==(const PreferencesRecord&, const PreferencesRecord&) = default;
};

const PreferencesRecord& GetPreferences();
void ApplyPreferences(const PreferencesRecord& record);

struct PreferencesSignals {
  Signal<> displayChanged;  // how photos look on the screen
  Signal<> unitsChanged;    // of the rulers
};

PreferencesSignals& GetPreferencesSignals();

double GetPointsPerInch();

// The section "pref".
void InstallGeneralPreferences(Features& features);
