/*
 * Works out how a blend mode acts on each channel of an image, as a plan that the compositor
 * carries out. SetupBlendForImageMode starts by giving all channels the same blend, then changes
 * the plan for indexed, RGB, CMYK and Lab images. Channels that are emptied are either left alone
 * or done together, which isJointColor tells apart.
 */
#include "compositing/blend_setup.h"

namespace {

using enum BlendMode;
using rows::Blend;
using rows::Matte;

// The modes without a neutral value replace the colour. For the others, the neutral is the source
// value that changes nothing: white for multiply, black for screen. Nothing is returned for a mode
// that does not paint, which leaves the whole plan empty.
std::optional<ChannelBlend> ChannelBlendFor(BlendMode mode) {
  switch (mode) {
    case kNormal:
    case kHue:
    case kSaturation:
    case kColor:
    case kLuminosity:
    case kClear:
    case kRevert:
    case kBehind: return {{Blend::kNormal}};
    case kDissolve: return {{Blend::kDissolve}};
    case kDarken: return {{Blend::kDarken, Matte::kWhite}};
    case kLighten: return {{Blend::kLighten, Matte::kBlack}};
    case kMultiply: return {{Blend::kMultiply, Matte::kWhite}};
    case kScreen: return {{Blend::kScreen, Matte::kBlack}};
    case kOverlay: return {{Blend::kOverlay, Matte::kGray}};
    case kHardLight: return {{Blend::kHardLight, Matte::kGray}};
    case kSoftLight: return {{Blend::kSoftLight, Matte::kGray}};
    case kDifference: return {{Blend::kDifference, Matte::kBlack}};
    case kDodgeShadows: return {{Blend::kDodgeShadows, Matte::kBlack}};
    case kDodgeMidtones: return {{Blend::kDodgeMidtones, Matte::kBlack}};
    case kDodgeHighlights: return {{Blend::kDodgeHighlights, Matte::kBlack}};
    case kBurnShadows: return {{Blend::kBurnShadows, Matte::kWhite}};
    case kBurnMidtones: return {{Blend::kBurnMidtones, Matte::kWhite}};
    case kBurnHighlights: return {{Blend::kBurnHighlights, Matte::kWhite}};
    case kDesaturate: return {{Blend::kDesaturate, Matte::kBlack}};
    case kSaturate: return {{Blend::kSaturate, Matte::kBlack}};
    default: return std::nullopt;
  }
}

void AdaptToRGB(BlendSetup& setup, BlendMode mode, ImageMode imageMode) {
  setup.isColorMode = mode == kHue || mode == kSaturation || mode == kColor || mode == kLuminosity;
  setup.isJointColor = setup.isColorMode || mode == kDesaturate || mode == kSaturate;
  if (!setup.isJointColor) return;
  // Emptied so that the pass over single channels does not blend them a second time after the
  // joint routine.
  setup.channels[0] = setup.channels[1] = setup.channels[2] = std::nullopt;
  // Black ink has no hue.
  if (imageMode == ImageMode::kCMYK && mode != kLuminosity) setup.channels[3].reset();
}

void AdaptToLab(BlendSetup& setup, BlendMode mode, ChannelMask channels) {
  std::optional<ChannelBlend>& lightness = setup.channels[0];
  const auto setChroma = [&](std::optional<ChannelBlend> blend) {
    setup.channels[1] = setup.channels[2] = blend;
  };

  switch (mode) {
    case kDarken:
    case kLighten:
    case kDifference:
    case kLuminosity:
      // Just the lightness is blended here. As a and b are left alone, transparent pixels need the
      // source's colour filled in first.
      setup.isColorMode = true;
      setChroma(std::nullopt);
      break;
    case kHue:
    case kSaturation:
    case kSaturate:
      // The joint routine needs both a and b. With one of them missing, the other keeps its plain
      // kNormal blend. In either case the lightness stays as it is.
      setup.isJointColor = IsChannelInMask(1, channels) && IsChannelInMask(2, channels);
      if (setup.isJointColor) setChroma(std::nullopt);
      [[fallthrough]];
    case kColor:
      setup.isColorMode = true;
      lightness.reset();
      break;
    // In a and b the middle value means no colour, so they take overlay, whose neutral is gray: a
    // source of 128 leaves a 30 at 30.
    case kMultiply:
    case kScreen: setChroma(ChannelBlendFor(kOverlay)); break;
    case kDesaturate: lightness.reset(); break;
    default:
      if (!BlendModeUsesPaintColor(mode)) setChroma(std::nullopt);
  }
}

}  // namespace

BlendSetup SetupBlendForImageMode(BlendMode mode, ImageMode imageMode, ChannelMask channels) {
  const std::optional<ChannelBlend> blend = ChannelBlendFor(mode);
  if (!blend) return {};

  BlendSetup setup{.usesTransparency = BlendModeUsesPaintColor(mode),
                   .hasNeutral = blend->neutral.has_value()};
  setup.channels.fill(blend);
  // The joint RGB routine needs all three colours. With fewer, a mode such as kHue acts as kNormal
  // on those there are.
  const int colors = CountMaskBits(channels & ChannelMaskOfFirst(3));
  if (imageMode == ImageMode::kIndexed) {
    // An index is replaced or kept, never mixed.
    setup.channels[0] = ChannelBlendFor(kDissolve);
  } else if ((imageMode == ImageMode::kRGB || imageMode == ImageMode::kCMYK) && colors == 3) {
    AdaptToRGB(setup, mode, imageMode);
  } else if (imageMode == ImageMode::kLab && colors > 1) {
    AdaptToLab(setup, mode, channels);
  }
  return setup;
}
