#pragma once

#include <bit>
#include <cstdint>
#include <optional>
#include <vector>

#include "pixels/image_mode.h"

// Colour and alpha channels fill the slots from 0 upward.
inline constexpr int kChannelSlots = 26;
inline constexpr int kLayerMaskSlot = 24;
inline constexpr int kTransparencySlot = 25;

// A slot, or all colour channels of a mode together.
using ChannelCode = int;
inline constexpr ChannelCode kRGBComposite = -1;
inline constexpr ChannelCode kCMYKComposite = -2;
inline constexpr ChannelCode kLabComposite = -3;

// Bit i stands for slot i. Files store these words.
using ChannelMask = uint32_t;
inline constexpr ChannelMask kAllChannels = (1u << kChannelSlots) - 1;

constexpr ChannelMask ChannelMaskOfFirst(int count) {
  return (1u << count) - 1;
}

constexpr ChannelMask ChannelMaskBit(ChannelCode code) {
  if (code == kRGBComposite || code == kLabComposite) return ChannelMaskOfFirst(3);
  if (code == kCMYKComposite) return ChannelMaskOfFirst(4);
  return code >= 0 && code < 32 ? 1u << code : 0;
}

// A composite needs all its channels.
constexpr bool IsChannelInMask(ChannelCode code, ChannelMask mask) {
  return (mask & ChannelMaskBit(code)) == ChannelMaskBit(code);
}

constexpr int CountMaskBits(ChannelMask mask) {
  return std::popcount(mask);
}

// kChannelSlots when there is none.
constexpr int FirstChannelInMask(ChannelMask mask) {
  return std::countr_zero(mask | ~kAllChannels);
}

// Counts from 1.
constexpr std::optional<int> NthChannelInMask(int n, ChannelMask mask) {
  for (int slot = 0; slot < kChannelSlots; ++slot) {
    if (IsChannelInMask(slot, mask) && --n == 0) return slot;
  }
  return std::nullopt;
}

inline std::vector<int> SlotsInMask(ChannelMask mask) {
  std::vector<int> slots;
  for (mask &= kAllChannels; mask != 0; mask &= mask - 1) slots.push_back(FirstChannelInMask(mask));
  return slots;
}

// These two move the bits as ChannelSet::RemoveAt and InsertAt move the channels: the transparency stays.
constexpr ChannelMask MaskRemoveChannel(int slot, ChannelMask mask) {
  const ChannelMask moving = ChannelMaskOfFirst(kTransparencySlot) & ~ChannelMaskOfFirst(slot);
  return (mask & ~moving) | ((mask & moving) >> 1 & moving);
}

constexpr ChannelMask MaskInsertChannel(int slot, bool isSet, ChannelMask mask) {
  const ChannelMask moving = ChannelMaskOfFirst(kTransparencySlot) & ~ChannelMaskOfFirst(slot);
  return (mask & ~moving) | ((mask & moving) << 1 & moving) | (isSet ? ChannelMaskBit(slot) : 0);
}

// Slot 0 for the modes that have no composite.
constexpr ChannelCode CompositeCodeForMode(ImageMode mode) {
  switch (mode) {
    case ImageMode::kRGB: return kRGBComposite;
    case ImageMode::kCMYK: return kCMYKComposite;
    case ImageMode::kLab: return kLabComposite;
    default: return 0;
  }
}

constexpr ChannelMask CompositeMaskForMode(ImageMode mode) {
  return ChannelMaskBit(CompositeCodeForMode(mode));
}
