#pragma once

// What the start-up needs of this folder.

#include <vector>

class TPreferenceSection;

// Builds the format list.
void RegisterFileFormats();
// Lets view resources name the classes of the formats' dialogs.
void RegisterFormatClasses();
std::vector<TPreferenceSection*> FormatPreferenceSections();
