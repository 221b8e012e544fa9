#pragma once

#include <span>

#include "commands/preview/filter.h"

extern const Filter kBrightnessAndContrast;
extern const Filter kColorBalance;
extern const Filter kHueAndSaturation;
extern const Filter kBlackAndWhite;
extern const Filter kNegative;
extern const Filter kPosterize;

std::span<const Filter* const> AllAdjustments();
