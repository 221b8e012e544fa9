#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace template_compiler {

struct Output {
  std::filesystem::path path;  // from the folder of templates
  std::string contents;        // of a link: where it leads
  bool isLink = false;
};

using Outputs = std::vector<Output>;

}  // namespace template_compiler
