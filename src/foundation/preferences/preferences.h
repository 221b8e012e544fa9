#pragma once

#include <filesystem>
#include <vector>

#include "foundation/preferences/preference_section.h"

// In the settings folder. Empty before that is set up: then nothing is read or stored.
std::filesystem::path GetPreferencesFilePath();

// Reads all sections, which must live until ForgetPreferenceSections. A damaged file is set aside with one
// alert, and the sections that can't be read get their defaults; so this fails only if defaults do.
void LoadPreferencesAtStartup(std::vector<TPreferenceSection*> sections,
                              const std::filesystem::path& file = GetPreferencesFilePath());

// Does nothing unless the start-up went through. If the file can't be written the old one stays, and
// nobody is told: the user is leaving.
void SavePreferencesFile();

void ForgetPreferenceSections();
