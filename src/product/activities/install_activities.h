#pragma once

class Features;

// The button New page, the questions before Remove Red Eye, and where the rest of the program asks what
// activity runs.
void InstallActivities(Features& features);
