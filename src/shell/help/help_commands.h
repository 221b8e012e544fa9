#pragma once

#include <cstdint>

class Features;

// The contents, for a topic without a page of its own.
void ShowHelpTopic(int32_t topic);

// The Help menu and F1.
void InstallHelp(Features& features);
