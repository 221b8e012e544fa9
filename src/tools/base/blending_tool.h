#pragma once

#include <optional>

#include "compositing/blend_settings.h"
#include "tools/base/tool.h"

// What a tool's percentage means.
enum class StrengthKind { kNone, kOpacity, kPressure, kExposure };

struct BlendingDescription {
  std::optional<BlendModeMenu> modes = BlendModeMenu::kPaintingWithClear;  // none: the mode is fixed
  BlendMode mode = BlendMode::kNormal;
  StrengthKind strengthKind = StrengthKind::kOpacity;
  int strength = 100;
  // While that one is current, this one works with its settings.
  std::optional<ToolId> partner = {};
};

// A tool that lays something on, in a blend mode and with a strength. A subclass's BindOptions, ResetSettings
// and ExchangeSettings begin by calling these.
class TBlendingTool : public TTool {
public:
  explicit TBlendingTool(const ToolDescription& description, const BlendingDescription& blending = {});

  BlendMode GetBlendMode() const;
  void SetBlendMode(BlendMode mode);
  bool HasBlendModes() const { return blending_.modes.has_value(); }

  virtual StrengthKind GetStrengthKind() const { return blending_.strengthKind; }
  std::optional<int> GetStrength() const override;
  void SetStrength(int percent) override { stored_.opacityPercent = static_cast<int16_t>(percent); }
  // 255 unless the strength is an opacity.
  uint8_t GetOpacity255() const;

  // A mode that the view's target does not allow becomes the normal one.
  ToolBlendState GetBlendState(const TImageView& view) const;
  // Not where the active photo has no shades to mix.
  virtual bool UsesSoftEdges() const;

  // The strength 'strn'. With modes also the pop-up 'bpop', whose menus are in blending.res, and, if they
  // paint a colour, the check box 'keep', which preserves the transparency.
  void BindOptions(Form& form) override;
  void ResetSettings() override;

protected:
  void ExchangeSettings(FieldExchange& fields) override;
  // This tool, or its partner.
  const TBlendingTool& SettingsOwner() const;

private:
  BlendModeList Modes() const { return GetBlendModeList(*blending_.modes); }
  BlendMode ModeIn(const TImageView* view) const;
  void BindStrength(Form& form);
  void BindModes(Form& form);
  void BindPreserveTransparency(Form& form);

  BlendingDescription blending_;
  BlendSettings stored_;  // its opacity is the strength, of whatever kind
};

// From 0 to 255.
constexpr uint8_t PercentToByte(int percent) {
  return static_cast<uint8_t>((percent * 255 + 50) / 100);
}
