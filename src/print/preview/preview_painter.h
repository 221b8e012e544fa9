#pragma once

#include <vector>

#include "graphics/colors/color.h"
#include "print/job/page_layout.h"
#include "print/preview/page_marks.h"

class GraphicsPort;

// A small picture of a sheet. The photo in it has come the same way as on the printer.
class PreviewPainter {
public:
  // `ratio` is that of the screen.
  PreviewPainter(const TImageDocument& document, const PrinterPage& page, const PageLayout& layout,
                 double ratio);

  static LongPoint SheetSizeFor(LongPoint dots);
  LongPoint Size() const { return sheet_.Size(); }
  bool HasMarks() const { return !marks_.empty(); }
  void Paint(GraphicsPort& port, LongPoint corner) const;
  // Where that is in the picture.
  LongRect FromDots(const LongRect& rect) const;

private:
  struct Picture {
    LongPoint size;
    std::vector<LongRect> places = {};  // one for each copy
    std::vector<platform::Pixel> pixels = {};
  };
  class PictureTaker;

  LongRect paperInDots_;
  LongRect sheet_;
  LongRect printable_;
  RGB16Color background_;
  std::vector<PageMark> marks_;
  std::vector<Picture> pictures_;
};
