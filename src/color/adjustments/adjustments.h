#pragma once

#include <span>

#include "commands/preview/filter.h"

extern const Filter kAutomaticCorrection;
extern const Filter kBrightnessAndContrast;
extern const Filter kColorBalance;
extern const Filter kHueAndSaturation;
extern const Filter kBlackAndWhite;
extern const Filter kNegative;
extern const Filter kPosterize;
// Offered among the filters, and so not one of AllAdjustments.
extern const Filter kRemoveColorCast;

std::span<const Filter* const> AllAdjustments();
