#pragma once

#include "print/job/page_layout.h"

// How far a coarse photo is enlarged before the printer gets it.
enum class ResolutionChoice { kOwn, kNormal, kFiner, kFinest };

// The choices for one photo on one page. It counts as fine as it is on the paper, after any fitting.
class PrintResolutions {
public:
  PrintResolutions(const TImageDocument& document, const PrinterPage& page, double fitScale);

  // Coarser than the finest choice.
  bool IsCoarse() const { return own_ < ValueOf(ResolutionChoice::kFinest); }
  // So much coarser that one sees it at arm's length.
  bool LooksSoft() const { return own_ < 150; }
  bool IsOffered(ResolutionChoice choice) const;
  ResolutionChoice Usual() const;

  // Pixels per inch.
  double Effective(ResolutionChoice choice) const;
  // How many pixels the printer gets of that piece: never more than it has dots there.
  LongPoint PixelsFor(const PagePiece& piece, ResolutionChoice choice) const;

private:
  bool KeepsOwnPixels() const { return !gainsDetail_ && (isBitmap_ || !page_.hasDots); }
  double ValueOf(ResolutionChoice choice) const;
  ResolutionChoice FirstThatEnlarges() const;

  PrinterPage page_;
  double own_;
  double target_;
  bool gainsDetail_;  // it has words or artwork, which are drawn afresh
  bool isBitmap_;
};

// Whether the photo has far more pixels than its halftone screen can show on a PostScript printer.
bool IsFinerThanScreen(const TImageDocument& document, double fitScale);
