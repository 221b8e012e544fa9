#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

// From now on this process and those that it starts can write only into `home`, and the desktop's tools do
// nothing.
void LockIn(const std::filesystem::path& home);

// Whoever writes a larger one finds the disk full.
void LimitFiles(int64_t bytes);

// Copies of all the small files that the tests of the formats start from, some of them damaged. Answers their
// names.
std::vector<std::string> PutSamplePhotos(const std::filesystem::path& folder);
