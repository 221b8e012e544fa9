#pragma once

#include <filesystem>
#include <string>

namespace platform {

// "file:///home/ann/a%20photo.jpg", whatever bytes the name has.
std::string AddressOfFile(const std::filesystem::path& file);

}  // namespace platform
