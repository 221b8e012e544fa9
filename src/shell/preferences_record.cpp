/*
 * Keeps the one shared record of general preferences, stores it as a section of fixed layout, and
 * tells listeners what changed. Exchange names the fields in stored order and works with either
 * FieldReader or FieldWriter, so both directions follow the same list. Reading starts from
 * defaults, lays the section over them, then the paths from the settings, and last corrects what
 * may not stand. Changes at run time go through ApplyPreferences, which replaces the record before
 * it emits signals.
 */
#include "shell/preferences_record.h"

#include <algorithm>
#include <tuple>
#include <type_traits>
#include <utility>

#include "foundation/settings/settings.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/controls/number_text.h"
#include "framework/features/features.h"
#include "platform/desktop.h"
#include "platform/locale.h"

namespace {

constexpr size_t kTextWidth = 255;
constexpr int16_t kSectionVersion = 13;

PreferencesRecord& Preferences() {
  return GetFeatures().Shared<PreferencesRecord>();
}

struct FieldReader {
  TByteReader& reader;

  void Field(bool& value) { value = reader.ReadBoolean(); }
  void Field(int16_t& value) { value = reader.ReadShort(); }
  void Field(int32_t& value) { value = reader.ReadLong(); }
  void Field(std::string& value) { value = reader.ReadCountedString(kTextWidth); }
  void Field(ShortRect& value) { value = reader.ReadShortRect(); }
  void Field(Interpolation& value) { Choice(value, Interpolation::kCubic); }
  void Field(RulerUnit& value) { Choice(value, RulerUnit::kPicas); }
  void Field(ToolCursor& value) { Choice(value, ToolCursor::kBrushSize); }
  void Field(RGB16Color& value) {
    reader.Skip(1);
    // The factor spreads a byte over both halves of a channel: 0x11 becomes 0x1111 and 0xff
    // becomes 0xffff. The writer keeps the high byte alone, so 0x1234 would come back as 0x1212.
    for (uint16_t* channel : {&value.red, &value.green, &value.blue}) *channel = reader.ReadByte() * 0x101;
  }

  template <typename Enum>
  void Choice(Enum& value, Enum last) {
    // A number outside the enumeration is pinned to its range, so the cast yields a value that the
    // enumeration has.
    value = static_cast<Enum>(reader.ReadPinnedShort(0, static_cast<int16_t>(last)));
  }
};

struct FieldWriter {
  TByteWriter& writer;

  void Field(bool value) { writer.WriteBoolean(value); }
  void Field(int16_t value) { writer.WriteShort(value); }
  void Field(int32_t value) { writer.WriteLong(value); }
  void Field(const std::string& value) { writer.WriteCountedString(value, kTextWidth); }
  void Field(const ShortRect& value) { writer.WriteShortRect(value); }
  void Field(RGB16Color value) {
    writer.WriteByte(0);
    for (const uint16_t channel : {value.red, value.green, value.blue}) writer.WriteByte(channel >> 8);
  }

  // An enumeration goes out as a short, the width that the reader's Choice takes in.
  template <typename Enum>
  requires std::is_enum_v<Enum>
  void Field(Enum value) { Field(static_cast<int16_t>(value)); }
};

ShortRect ScreenRect() {
  return ToShortRect(LongRect::OfSize(platform::MainScreen().bounds.Size()));
}

// The layout of the section, for reading and writing alike.
void Exchange(auto stream, PreferencesRecord& p) {
  // A fold over the comma runs from left to right, so the order of the arguments is the order of
  // the bytes. The stream is a copy, but it refers to the caller's reader or writer and moves that
  // one on.
  const auto fields = [&](auto&... field) { (stream.Field(field), ...); };
  auto& texts = p.acquisitionTexts;
  ShortRect screen = ScreenRect();  // which is only written
  int32_t unused = 0;

  fields(p.colorPicker, p.interpolation, p.toolOptionsChoice);
  fields(p.channelsInColor, p.fastCmyk, p.useSystemPalette, p.diffusionDither, p.useVideoLut);
  fields(p.beepWhenDone, p.keepPalettePositions, p.exportClipboard, p.hintsHidden, p.antiOption);
  fields(p.rulerUnit, p.traditionalPoints, p.pantOption);
  fields(p.columnWidth, p.columnWidthUnit, p.gutterWidth, p.gutterWidthUnit);
  fields(p.scratchVolume1, p.scratchVolume2, p.otherToolsCursor, p.paintingToolsCursor, p.previewsOnSave);
  fields(p.saveOptions[0], p.saveOptions[1], p.saveOptions[2], p.mctsOption, p.dynamicSliders, p.flatOption);
  fields(texts[0], texts[1], texts[2], texts[4], texts[3]);  // the fifth does come before the fourth
  // Four shorts and a long, 12 bytes in all. The reader puts them into the two locals and they are
  // dropped, but they must be read for the grid to be found behind them.
  fields(screen, unused);
  fields(p.grid.shown, p.grid.color1, p.grid.color2, p.grid.size, p.grid.livePreview);
}

// The section holds only short texts of single bytes. A path that they may spoil is also kept in the
// settings.
constexpr std::pair<std::string_view, std::string PreferencesRecord::*> kPathSettings[] = {
    {"ScratchVolume1", &PreferencesRecord::scratchVolume1},
    {"ScratchVolume2", &PreferencesRecord::scratchVolume2}};

void WritePathSettings() {
  for (const auto& [key, field] : kPathSettings) {
    const std::string& path = Preferences().*field;
    // The bytes are compared as unsigned, since a signed char above 0x7f would be negative and
    // pass for plain. A plain path hands over no value, or a longer path from before would win at
    // the next reading.
    const bool isPlain =
        path.size() <= kTextWidth && std::ranges::all_of(path, [](uint8_t byte) { return byte < 0x80; });
    WriteAppSettingString(key, isPlain ? std::nullopt : std::optional<std::string_view>(path));
  }
}

void ReadPathSettings() {
  for (const auto& [key, field] : kPathSettings) {
    std::string& path = Preferences().*field;
    // The text from the section decides whether there is a path at all, and stands in if the
    // settings have none. This must therefore follow the reading of the section.
    if (!path.empty()) path = GetAppSettingString(key, path);
  }
}

void PublishPrintersUnits() {
  CurrentPrintersUnits() = {GetPointsPerInch(), GetPreferences().columnWidth, GetPreferences().gutterWidth};
}

class TGeneralSection : public TPreferenceSection {
public:
  TGeneralSection() : TPreferenceSection("pref"_code, kSectionVersion) {}

  void Read(TByteReader* reader) override {
    // The shared record is reset in place, so without a reader the defaults remain. The user's
    // measure is set before the section is read, and a stored ruler unit replaces it.
    PreferencesRecord& preferences = Preferences() = {};
    if (platform::IsMetricMeasure()) preferences.rulerUnit = RulerUnit::kCentimeters;
    if (reader) Exchange(FieldReader{*reader}, preferences);
    ReadPathSettings();

    preferences.flatOption = false;
    int16_t& gridSize = preferences.grid.size;
    if (gridSize != 4 && gridSize != 16) gridSize = 8;
    PublishPrintersUnits();
  }

  void Write(TByteWriter& writer) override {
    Exchange(FieldWriter{writer}, Preferences());
    WritePathSettings();
  }
};

// The tuple refers to the fields of the record it is given, which must outlive the comparison. A
// field that belongs in neither this list nor the next changes without a signal.
auto DisplayFieldsOf(const PreferencesRecord& p) {
  return std::tie(p.channelsInColor, p.fastCmyk, p.useSystemPalette, p.diffusionDither, p.grid);
}

auto UnitFieldsOf(const PreferencesRecord& p) {
  return std::tie(p.traditionalPoints, p.rulerUnit);
}

}  // namespace

const PreferencesRecord& GetPreferences() {
  return Preferences();
}

void ApplyPreferences(const PreferencesRecord& record) {
  // The copy is made before the old record is moved out, so a caller may even pass the shared
  // record itself. The printer's units follow before the signals, and listeners find both up to
  // date.
  const PreferencesRecord old = std::exchange(Preferences(), PreferencesRecord(record));
  PublishPrintersUnits();
  PreferencesSignals& signals = GetPreferencesSignals();
  if (DisplayFieldsOf(old) != DisplayFieldsOf(Preferences())) signals.displayChanged.Emit();
  if (UnitFieldsOf(old) != UnitFieldsOf(Preferences())) signals.unitsChanged.Emit();
}

PreferencesSignals& GetPreferencesSignals() {
  return GetFeatures().Shared<PreferencesSignals>();
}

// A width of 2.5 inches is 180 points of the one kind and 180.675 of the traditional kind.
double GetPointsPerInch() {
  return GetPreferences().traditionalPoints ? 72.27 : 72.0;
}

void InstallGeneralPreferences(Features& features) {
  features.Section<TGeneralSection>();
}
