/*
 * Compiles drawings and tables into binary records. Pictures, icons, tiles and cursors share one
 * path: ReadDrawing finds the SVG file and its size, and WritePicture renders it and writes header
 * and pixels. Patterns and colours share CompileTable, which leaves each line of the block to a
 * function for its form. A record is added to the library only at the end, so a refused statement
 * adds nothing.
 */
#include "resource_compiler/drawings.h"

#include <span>
#include <string>

#include "foundation/resources/records.h"
#include "platform/image.h"
#include "platform/svg.h"
#include "resource_compiler/source_files.h"

namespace resource_compiler {
namespace {

// Sharp on the finest screens; the others scale down.
constexpr int kPictureRatio = 2;
// The sum of the header fields written in WritePicture: 4 + 4 + 4 + 2 + 2 + 24.
constexpr int kPictureHeaderSize = 40;
constexpr int kPatternRows = 8;
constexpr NumberKind kSide{.maximum = 4096};
constexpr NumberKind kByte{.minimum = 0, .maximum = 255};

// The size is in units, before the ratio is applied.
struct Drawing {
  std::string svg;
  LongPoint size;
};

// Looks for the file from the folder of the source that names it. A side that is not given comes
// from the SVG, on its own: `height=32` for a drawing of 16 by 16 makes it 32 high and 16 wide.
Drawing ReadDrawing(Arguments& arguments) {
  const auto path = arguments.Where().file.parent_path() / arguments.RequireText();
  const auto file = ReadSourceFile(path);
  if (!file)
    Refuse(arguments.Where(), "there is no file " + path.string() + "; name it as seen from this source");
  const auto size = platform::SvgSize(file->text);
  if (!size)
    Refuse(arguments.Where(), path.string() + " can't be drawn; it must be SVG with a width and a height");
  return {file->text,
          {arguments.TakeNumber(kSide, "height").value_or(size->v),
           arguments.TakeNumber(kSide, "width").value_or(size->h)}};
}

// Writes ten bytes that end in the size in units, a Windows bitmap header with the size in pixels,
// and then the pixels. For 32 by 32 pixels that is 10 + 40 + 4096 bytes.
void WritePicture(const Drawing& drawing, int ratio, RecordWriter& record) {
  const platform::Image image = platform::RenderSvg(drawing.svg, drawing.size, ratio);
  const LongPoint pixels = image.DeviceSize();
  record.WriteZeros(6);
  record.Write16(drawing.size.v);
  record.Write16(drawing.size.h);

  record.Write32(kPictureHeaderSize);
  record.Write32(pixels.h);
  record.Write32(pixels.v);
  record.Write16(1);   // planes
  record.Write16(32);  // bits in a pixel
  record.WriteZeros(24);

  // The bottom row comes first, as usual in a Windows bitmap. Rows need no padding, since pixels
  // of four bytes already fill whole 32-bit units.
  for (int v = pixels.v - 1; v >= 0; --v) {
    for (const platform::Pixel pixel : std::span(image.Row(v), pixels.h)) record.Write32(pixel);
  }
}

void CompileDrawing(Arguments arguments, const ResourceKind& kind, FourCharCode type, int ratio,
                    LibraryWriter& library) {
  const int number = arguments.RequireNumber(kind.number);
  const Drawing drawing = ReadDrawing(arguments);
  // Refuses leftover values before the drawing is rendered.
  arguments.Finish();
  RecordWriter record;
  WritePicture(drawing, ratio, record);
  library.Add(type, number, record);
}

// A resource whose block has nothing but lines of one keyword.
struct TableForm {
  ResourceKind kind;
  FourCharCode type;
  std::string_view lineKeyword;
  void (*writeLine)(Arguments& arguments, RecordWriter& record);
};

// Lines are written one after another with no count in front; an empty block gives an empty
// record.
void CompileTable(const TableForm& form, const Statement& statement, const Catalog& catalog,
                  LibraryWriter& library) {
  Arguments arguments = catalog.ArgumentsOf(statement);
  const int number = arguments.RequireNumber(form.kind.number);
  RecordWriter record;
  for (const Statement& line : arguments.TakeBlock()) {
    if (line.keyword != form.lineKeyword) RefuseKeyword(line, form.lineKeyword);
    Arguments lineArguments = catalog.ArgumentsOf(line);
    form.writeLine(lineArguments, record);
    // Holds each line to its exact length: a ninth number in a pattern is refused here.
    lineArguments.Finish();
  }
  arguments.Finish();
  library.Add(form.type, number, record);
}

void WritePattern(Arguments& arguments, RecordWriter& record) {
  for (int row = 0; row < kPatternRows; ++row) {
    // TakeNumber instead of RequireNumber, so that a short pattern gets a message of its own.
    const auto bits = arguments.TakeNumber(kByte);
    if (!bits)
      Refuse(arguments.Where(), "this pattern is too short; it needs a number for each of eight rows");
    record.WriteByte(*bits);
  }
}

void WriteColor(Arguments& arguments, RecordWriter& record) {
  const std::string text = arguments.RequireText();
  // The length check limits the number to six digits, so it fits the cast below: "#1f6fd6" is
  // parsed as 0x1f6fd6.
  const auto color = text.size() == 7 && text[0] == '#' ? ParseNumber("0x" + text.substr(1)) : std::nullopt;
  if (!color) Refuse(arguments.Where(), "\"" + text + "\" is no colour; write it like \"#1f6fd6\"");
  record.WriteColor(static_cast<uint32_t>(*color));
}

}  // namespace

void CompilePicture(const Statement& statement, const Catalog& catalog, LibraryWriter& library) {
  CompileDrawing(catalog.ArgumentsOf(statement), kPictureKind, kPictureResource, kPictureRatio, library);
}

void CompileIcon(const Statement& statement, const Catalog& catalog, LibraryWriter& library) {
  CompileDrawing(catalog.ArgumentsOf(statement), kIconKind, kIconResource, kPictureRatio, library);
}

void CompileTile(const Statement& statement, const Catalog& catalog, LibraryWriter& library) {
  // Ratio 1 renders a tile with one pixel for each unit, unlike pictures and icons.
  CompileDrawing(catalog.ArgumentsOf(statement), kTileKind, kPixelPatternResource, 1, library);
}

void CompileCursor(const Statement& statement, const Catalog& catalog, LibraryWriter& library) {
  Arguments arguments = catalog.ArgumentsOf(statement);
  const int number = arguments.RequireNumber(kCursorKind.number);
  // Has to be read before `y` and `x`, whose limits come from its size: in a cursor of 32 by 32
  // each can be 0 to 31.
  const Drawing drawing = ReadDrawing(arguments);
  RecordWriter record;
  // These zeros, then y, x and the number, make 70 bytes in front of the picture data.
  record.WriteZeros(64);
  record.Write16(arguments.RequireNumber({.minimum = 0, .maximum = drawing.size.v - 1}, "y"));
  record.Write16(arguments.RequireNumber({.minimum = 0, .maximum = drawing.size.h - 1}, "x"));
  record.Write16(number);
  arguments.Finish();
  WritePicture(drawing, kPictureRatio, record);
  library.Add(kCursorResource, number, record);
}

void CompilePatterns(const Statement& statement, const Catalog& catalog, LibraryWriter& library) {
  CompileTable({kPatternsKind, kPatternListResource, "pattern", WritePattern}, statement, catalog, library);
}

void CompileColors(const Statement& statement, const Catalog& catalog, LibraryWriter& library) {
  CompileTable({kColorsKind, kColorTableResource, "color", WriteColor}, statement, catalog, library);
}

// Reads the file but renders nothing. There is no Finish, because the statement still holds values
// that are of no use here, such as its number.
LongPoint DrawingSize(const Statement& statement, const Catalog& catalog) {
  Arguments arguments = catalog.ArgumentsOf(statement);
  return ReadDrawing(arguments).size;
}

}  // namespace resource_compiler
