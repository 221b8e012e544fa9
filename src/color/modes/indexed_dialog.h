#pragma once

#include "commands/convert/few_colors.h"

// Asks how a photo is to be reduced to an indexed image, and starts from the answer of the last time in this
// run. Cancel fails silently.
IndexedOptions AskForIndexedOptions();
