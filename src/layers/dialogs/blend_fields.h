#pragma once

// The fields that say how a layer or a floating image is laid on.

#include <cstdint>
#include <optional>
#include <vector>

#include "compositing/blend_ranges.h"
#include "document/image/channel_lists.h"
#include "platform/event_loop.h"

class Form;
class FormField;
class TImageDocument;

// 'opac', in percent. A value that the user leaves alone is not rounded.
FormField& BindOpacity(Form& form, uint8_t& opacity);

struct BlendModeChoice {
  BlendModeMenu menu = BlendModeMenu::kLayer;
  EffectiveMode target;
  TargetTransparency transparency = TargetTransparency::kFixed;
  std::optional<BlendMode> extraItem = {};  // the value of an item that the caller has appended
};

// 'mode'. Modes that the target does not allow are greyed; one of those, or one that is not listed, becomes
// normal.
FormField& BindBlendMode(Form& form, BlendMode& mode, const BlendModeChoice& choice);

// The cluster 'rang': one band at a time, with a slider and its numbers for what is laid on, and the same for
// what lies below. Ctrl with a digit chooses the band. It must live as long as the form is used.
class BlendRangeFields {
public:
  BlendRangeFields(Form& form, BlendRanges& ranges, const TImageDocument& document, ChannelMask channels);
  BlendRangeFields(const BlendRangeFields&) = delete;
  BlendRangeFields& operator=(const BlendRangeFields&) = delete;

private:
  struct Side;

  void BindSlider(const Side& side);
  void BindNumbers(const Side& side);
  platform::Verdict ChooseBandByKey(const platform::InputEvent& event, const platform::InputTarget& target);
  void ColorRamps() const;
  BlendRange& RangeOf(const Side& side) const;

  Form& form_;
  BlendRanges& ranges_;
  ImageMode mode_;
  std::vector<ChannelCode> bands_;
  platform::InputFilter keys_{std::bind_front(&BlendRangeFields::ChooseBandByKey, this)};
  ChannelCode band_ = 0;  // a colour channel, or kAnyComposite for the brightness
};
