#pragma once

#include <filesystem>
#include <string>

#include "document/image/image_document.h"

// Whether the merged images are at most that many shades apart, on average.
bool LooksEqual(const TImageDocument& a, const TImageDocument& b, int shade);

// Whether a copy in the program's own format, written over `file`, shows the same when it is opened. Answers
// what is wrong, or nothing.
std::string CheckSavedCopy(TImageDocument& photo, const std::filesystem::path& file);
