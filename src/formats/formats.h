#pragma once

// Builds the format list.
void RegisterFileFormats();
