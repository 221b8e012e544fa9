#pragma once

#include <span>
#include <string>
#include <string_view>

#include "template_compiler/page.h"

namespace template_compiler {

// The list shows the front, small; a proof shows the whole sheet, large enough to judge it.
enum class Picture { kPreview, kProof };

// A JPEG file of the page, read back as the program would, with a landscape in each window.
std::string DrawPreview(const Page& page, const Sheet& sheet, Picture picture,
                        std::span<const std::string_view> overlays = {});

}  // namespace template_compiler
