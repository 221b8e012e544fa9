#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/geometry/real_geometry.h"
#include "graphics/colors/color_spec.h"
#include "platform/outline.h"

// Lengths are points from the top left corner of the page, v downward. Angles are degrees, anticlockwise.

enum class PaintAction { kFill, kErase };

struct ArtworkShape {
  platform::Outline outline;
  RGB8 color = {};
  platform::OutlineFill fill = platform::OutlineFill::kWinding;
  PaintAction action = PaintAction::kFill;
  std::optional<RealRect> clip = {};
};

enum class RunAlignment { kLeft, kCenter, kRight };

// Words or a tag. Neither is painted.
struct ArtworkRun {
  std::string text;
  std::string face = {};
  double size = 0;
  double angle = 0;
  RealPoint origin = {};
  RunAlignment alignment = RunAlignment::kLeft;
  RGB8 color = {};
  // The first straight corners of the last outline, if one was begun since the run before.
  std::optional<std::array<RealPoint, 4>> corners = {};
};

// A drawing as it was read. It may be painted from many threads at once.
struct TRecordedArtwork {
  RealRect Page() const { return RealRect::OfSize(pageSize); }

  RealPoint pageSize = {};
  std::vector<ArtworkShape> shapes = {};  // the lowest first
  std::vector<ArtworkRun> runs = {};
};

inline constexpr std::string_view kDrawingMark = "QN1 ";
inline constexpr std::string_view kDrawingExtension = ".qn";
// Beside the program: the fonts that drawings name.
inline constexpr std::string_view kFontFolderName = "fonts";

// Reads drawings that lie over each other, the lowest first; the page is the first one's. Anything that is
// not as README.md says fails with kErrDamagedTemplate.
TRecordedArtwork RecordArtworkPages(std::span<const std::string_view> files);
