#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/typeface.h"

// An installed cut of a font, by the name that items and files know it by.
struct Face {
  std::string name;   // "OpenSans-BoldItalic"
  std::string title;  // "Open Sans Bold Italic"
  platform::TypefaceName typeface;

  friend bool operator==(const Face&, const Face&) = default;
};

inline constexpr std::string_view kDefaultFaceName = "OpenSans-Regular";

// Asks the desktop anew; the other two do so only once. Their answers are good until then.
const std::vector<Face>& BuildRealTextFontMenu();
// Grows when the desktop is found to have other fonts than before.
int VersionOfFaces();
// Case, blanks, hyphens and a closing "Regular" do not count, so a title will do, or a family and a style one
// after the other. Null when it is not installed.
const Face* FindFace(std::string_view name);
const Face& FaceOrDefault(std::string_view name);
