#pragma once

#include <map>
#include <string>
#include <variant>
#include <vector>

#include "platform/xml.h"
#include "template_compiler/typefaces.h"

// What a template's SVG holds. Lengths are those of its view box, until an item is mapped to a page.

namespace template_compiler {

struct Window {
  platform::Outline outline;
  double angle = 0;  // degrees, anticlockwise
  std::string prompt;
  Location where;
};

struct Words {
  platform::Outline Outline() const;
  double Size() const;
  double Angle() const;
  double Width() const { return face->WidthOf(text) * Size(); }

  std::string text;
  ShippedFace* face = nullptr;
  RunAlignment alignment = RunAlignment::kLeft;
  AffineMatrix fromEms = {};
  RGB8 color = {};
  bool isEditable = true;
  Location where = {};
};

struct Item {
  [[nodiscard]] Item Mapped(const AffineMatrix& matrix) const;
  RealRect Bounds() const;

  std::variant<ArtworkShape, Window, Words> what;
  std::string sample = {};  // in a calendar: what it stands for; it is not painted where it is
};

struct Guide {
  RealRect rect;
  std::string value;
};

struct Source {
  std::string Attribute(std::string_view name) const;

  Location where;
  std::map<std::string, std::string, std::less<>> attributes;  // of the root
  std::string title;
  std::map<std::string, RealRect, std::less<>> faces;
  std::map<std::string, Guide, std::less<>> guides;  // by their attribute: "data-days"
  std::vector<Item> items;                           // the lowest first
};

platform::XmlElement ParseSource(const std::filesystem::path& file, std::string_view text);
std::string TitleOf(const platform::XmlElement& root);
// For the main thread.
Source ReadSource(const std::filesystem::path& file, const platform::XmlElement& root);

// Unlike Outline::Bounds, without the points that steer curves.
RealRect TightBounds(const platform::Outline& outline);
platform::Outline Mapped(const platform::Outline& outline, const AffineMatrix& matrix);

}  // namespace template_compiler
