#pragma once

#include <map>
#include <optional>
#include <string>

#include "template_compiler/source.h"

namespace template_compiler {

// Writes a drawing (formats/artwork/README.md). It takes points from the top left corner of the page.
class DrawingWriter {
public:
  explicit DrawingWriter(RealPoint pageSize);

  void Clip(const RealRect& rect);
  void Paint(const ArtworkShape& shape);
  // The file holds the outline once, however often the same object comes.
  void PaintAgain(const ArtworkShape& shape, RealPoint offset);
  void AddEditable(const Words& words);
  void AddTag(const std::string& words);
  void AddTag(const std::string& words, const platform::Outline& corners, int angle = 0);

  const std::string& Text() const { return text_; }

private:
  void Write(std::string_view word, std::initializer_list<double> numbers, char end = '\n');
  void WritePath(const platform::Outline& outline);
  void SetColor(RGB8 color);
  void Finish(const ArtworkShape& shape);

  double height_;
  std::string text_;
  std::optional<RGB8> color_;
  std::map<const ArtworkShape*, double> numbers_;
};

platform::Outline OutlineOf(const RealRect& rect);
// Words as their outlines. Not for a window.
ArtworkShape ShapeOf(const Item& item);

}  // namespace template_compiler
