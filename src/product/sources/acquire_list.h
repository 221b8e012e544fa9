#pragma once

// Both dialogs start with `current` selected and answer the row that was chosen. Cancel fails silently.

#include <string>

// The list grows while devices are found. Answers a title.
std::string AskForDevice(const std::string& current);
// Of the formats that can be opened.
std::string AskForFileType(const std::string& current);

void RegisterAcquireListClasses();
