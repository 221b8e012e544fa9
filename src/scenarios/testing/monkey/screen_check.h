#pragma once

#include <filesystem>
#include <string>

// Whether each window shows what it would show if it were drawn again. Answers what is wrong, or nothing; the
// screen then shows the old drawing still, and `fresh` becomes a picture of the new one.
std::string CheckScreen(const std::filesystem::path& fresh);
