#pragma once

#include "commands/preview/filter.h"

class Features;
class TImageView;

// Asks for the filter's values if it has any, with a preview, and posts its command. The dialog starts with
// `start`, else with the values that were used last in this run. Cancel fails silently.
void RunFilter(TImageView& view, const Filter& filter, std::optional<Values> start = std::nullopt);

// For an Install function: its own number runs the filter, or `number` does. It must live for ever.
void AddFilterCommand(Features& features, const Filter& filter, CommandNumber number = 0);

void InstallFilterDialog(Features& features);
