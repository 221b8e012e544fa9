/*
 * Converts blend options between a tool's state and a 14-byte stored record. Read pins the opacity
 * to 0..100 but keeps the signature and key as found. ToToolState judges them later through
 * BlendModeFromSettings, which answers kNormal for a bad pair, and then fits the mode to the
 * caller's list. Read and Write must keep the same order of fields.
 */
#include "compositing/blend_settings.h"

#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/rows/arithmetic.h"

namespace {

// They fill the stored record up to 14 bytes.
constexpr int kUnusedBytes = 2;

}  // namespace

int ValidateBlendMode(ToolBlendState& state, BlendModeList list) {
  // Fitting the mode to the list comes first, so that the lookup below finds an item and can be
  // dereferenced.
  state.mode = BlendModeOrFirst(state.mode, list);
  return *BlendModeMenuIndex(state.mode, list);
}

BlendSettings BlendSettings::FromToolState(const ToolBlendState& state) {
  return {.modeKey = BlendModeKey(state.mode),
          .opacityPercent = rows::Product(state.opacity, 100),
          .preserveTransparency = state.preserveTransparency,
          .antiAlias = state.antiAlias};
}

BlendSettings BlendSettings::Read(TByteReader& reader) {
  // A braced list is evaluated from left to right, so the fields must stand in stored order. For
  // antiAlias a byte of 1 alone means on: a 2 reads as off.
  const BlendSettings settings{.signature = reader.ReadCode(),
                               .modeKey = reader.ReadCode(),
                               .opacityPercent = reader.ReadPinnedShort(0, 100),
                               .preserveTransparency = reader.ReadBoolean(),
                               .antiAlias = reader.ReadByte() == 1};
  reader.Skip(kUnusedBytes);
  return settings;
}

ToolBlendState BlendSettings::ToToolState(BlendModeList list, ModeRules rules) const {
  // The transparency rule must judge the mode that will be used, not the stored one, so the list
  // is applied first. In the opacity, the 50 rounds to the nearest step: 50 percent gives 12800 /
  // 100 = 128.
  const BlendMode mode = BlendModeOrFirst(BlendModeFromSettings(*this), list);
  return {.mode = mode,
          .preserveTransparency = rules == ModeRules::kApply
                                      ? PreserveTransparencyForMode(mode, preserveTransparency)
                                      : preserveTransparency,
          .antiAlias = antiAlias,
          .opacity = rows::ClampToByte((opacityPercent * 255 + 50) / 100)};
}

void BlendSettings::Write(TByteWriter& writer) const {
  writer.WriteCode(signature);
  writer.WriteCode(modeKey);
  writer.WriteShort(opacityPercent);
  writer.WriteBoolean(preserveTransparency);
  writer.WriteBoolean(antiAlias);
  writer.WriteZeros(kUnusedBytes);
}

void BlendSettings::SetMode(BlendMode mode) {
  // Without this, a record that was read with a foreign signature would still count as kNormal
  // after a new mode is set.
  signature = kBlendSignature;
  modeKey = BlendModeKey(mode);
}

bool BlendSettingsValid(const BlendSettings& settings) {
  return settings.signature == kBlendSignature && BlendModeForKey(settings.modeKey);
}

BlendMode BlendModeFromSettings(const BlendSettings& settings) {
  return BlendSettingsValid(settings) ? *BlendModeForKey(settings.modeKey) : BlendMode::kNormal;
}

PreserveTransparencyBox PreserveTransparencyBoxFor(BlendMode mode, bool storedValue) {
  return {.isOn = PreserveTransparencyForMode(mode, storedValue),
          .isEnabled = BlendModeMayPreserveTransparency(mode) && BlendModeUsesPaintColor(mode)};
}
