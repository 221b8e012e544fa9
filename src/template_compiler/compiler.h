#pragma once

#include <filesystem>
#include <string>
#include <string_view>

// Fonts must work, and the shipped ones be among them. Mistakes in sources end in a SourceError that names
// all.

namespace template_compiler {

// Brings `output` up to date with the SVG files and the paper.dat in `sources`, on all cores. A source is
// built again only when it, the paper or `version` has changed; what a removed one left is removed. Answers
// how many were built.
int CompileFolder(const std::filesystem::path& sources, const std::filesystem::path& output,
                  std::string_view version);

// A JPEG file of one source on its first sheet: A4, unless it is the source for Letter.
std::string DrawProof(const std::filesystem::path& source);

std::string ReadText(const std::filesystem::path& file);
void WriteText(const std::filesystem::path& file, std::string_view contents);

}  // namespace template_compiler
