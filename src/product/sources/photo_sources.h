#pragma once

// The buttons of the page "Sources" and the menu Get Photo From. Each has a slot that remembers, also between
// runs, where its photos come from.

#include <string>

class Features;

enum class AcquireSlot { kCamera, kScanner, kFileType, kOtherDevice };

// Empty until one has been chosen.
std::string SourceInSlot(AcquireSlot slot);
// Cancel fails silently.
void ChooseAcquireSource(AcquireSlot slot);
// Asks for one if the slot is empty.
std::string RequireSourceInSlot(AcquireSlot slot);

// From the device of that title, with the dialog of its settings. Tells the user when there is none, or no
// room for another photo. All failures end in one alert; the answer is whether there were none.
bool RunAcquireByName(const std::string& name);

void InstallSources(Features& features);
