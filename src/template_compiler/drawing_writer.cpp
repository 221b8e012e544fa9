/*
 * Builds up the text of a drawing in one string, command by command. Callers give y downward from
 * the top of the page and the text holds it upward from the bottom, so positions are subtracted
 * from height_. Numbers pass through Write and outlines through WritePath, while SetColor
 * remembers the last colour and leaves out repeats.
 */
#include "template_compiler/drawing_writer.h"

#include <charconv>
#include <cmath>

namespace template_compiler {

// Goes round from the top left corner without a line back to it; AddTag closes such a path with
// its own h.
platform::Outline OutlineOf(const RealRect& rect) {
  platform::Outline outline;
  outline.MoveTo(rect.TopLeft());
  outline.LineTo({rect.top, rect.right});
  outline.LineTo(rect.BottomRight());
  outline.LineTo({rect.bottom, rect.left});
  return outline;
}

ArtworkShape ShapeOf(const Item& item) {
  const auto* words = std::get_if<Words>(&item.what);
  return words ? ArtworkShape{words->Outline(), words->color} : std::get<ArtworkShape>(item.what);
}

DrawingWriter::DrawingWriter(RealPoint pageSize) : height_(pageSize.v) {
  Write("QN1", {pageSize.h, pageSize.v});
  Write("width", {0});
}

void DrawingWriter::Clip(const RealRect& rect) {
  Write("clip", {rect.left, height_ - rect.bottom, rect.Width(), rect.Height()});
}

void DrawingWriter::Paint(const ArtworkShape& shape) {
  WritePath(shape.outline);
  Finish(shape);
}

// Shapes are told apart by their address, so a shape must stay in place while the writer is in
// use. The first call gives it the next number, counted from 0, and writes its outline.
void DrawingWriter::PaintAgain(const ArtworkShape& shape, RealPoint offset) {
  const auto [number, isNew] = numbers_.emplace(&shape, numbers_.size());
  if (isNew) {
    Write("shape", {number->second});
    WritePath(shape.outline);
    Write("end", {});
  }
  Write("use", {number->second, offset.h, -offset.v});
  Finish(shape);
}

// A project keeps whole points and degrees.
void DrawingWriter::AddEditable(const Words& words) {
  // The value of the enum is the index, so both must keep the same order.
  constexpr const char* kAlignments[] = {"left", "center", "right"};
  SetColor(words.color);
  Write("text \"" + words.face->Name() + "\"",
        {std::round(words.Size()), std::round(words.Angle()), words.fromEms.tx, height_ - words.fromEms.ty},
        ' ');
  text_ += kAlignments[static_cast<int>(words.alignment)] + (" \"" + words.text + "\"\n");
}

void DrawingWriter::AddTag(const std::string& words) {
  text_ += "tag 0 <" + words + ">\n";
}

void DrawingWriter::AddTag(const std::string& words, const platform::Outline& corners, int angle) {
  WritePath(corners);
  text_ += "h\nstroke\ntag " + std::to_string(angle) + " <" + words + ">\n";
}

void DrawingWriter::Write(std::string_view word, std::initializer_list<double> numbers, char end) {
  text_ += word;
  for (const double number : numbers) {
    char digits[32] = " ";
    // Adding zero takes the sign off a negative one.
    text_.append(digits,
                 std::to_chars(digits + 1, std::end(digits), std::round(number * 100) / 100 + 0.0).ptr);
  }
  text_ += end;
}

void DrawingWriter::WritePath(const platform::Outline& outline) {
  using Step = platform::Outline::Step;
  // Moves on in step with the commands: three points for a curve, one for a move or a line.
  const RealPoint* at = outline.Points().data();
  for (const Step step : outline.Steps()) {
    if (step == Step::kCurve) {
      Write("c", {at[0].h, height_ - at[0].v, at[1].h, height_ - at[1].v, at[2].h, height_ - at[2].v});
      at += 3;
    } else {
      Write(step == Step::kMove ? "m" : "l", {at->h, height_ - at->v});
      ++at;
    }
  }
}

void DrawingWriter::SetColor(RGB8 color) {
  // The first colour is written whatever it is, because color_ starts out empty.
  if (color_ != color) Write("rgb", {double(color[0]), double(color[1]), double(color[2])});
  color_ = color;
}

void DrawingWriter::Finish(const ArtworkShape& shape) {
  // Erasing sets no colour, so color_ still matches what the text last set.
  if (shape.action == PaintAction::kErase) return Write("erase", {});
  SetColor(shape.color);
  Write(shape.fill == platform::OutlineFill::kWinding ? "fill" : "eofill", {});
}

}  // namespace template_compiler
