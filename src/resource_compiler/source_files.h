#pragma once

#include <filesystem>
#include <optional>
#include <vector>

#include "resource_compiler/syntax.h"

namespace resource_compiler {

std::optional<SourceFile> ReadSourceFile(const std::filesystem::path& path);

// Of the folder resources/, in the order of their paths.
std::vector<SourceFile> ReadCodeHeaders(const std::filesystem::path& folder);
std::vector<SourceFile> ReadSources(const std::filesystem::path& folder);

}  // namespace resource_compiler
