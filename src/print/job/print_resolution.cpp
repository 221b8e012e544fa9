/*
 * Works out how many pixels of a photo go to the printer for each choice of enlargement. The
 * photo's resolution on paper is compared with steps taken from a target of 600 or 720. `Usual`
 * and `IsOffered` narrow down the choices, `Effective` turns one into pixels per inch, and
 * `PixelsFor` scales a piece of the page by it. All this rests on values fixed in the constructor,
 * so another page or fit needs a new object.
 */
#include "print/job/print_resolution.h"

#include <algorithm>
#include <cmath>

#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "print/job/print_document.h"

// A photo of 300 pixels per inch fitted at 0.5 counts as 600. A printer of 1200 dots gets the
// target 600 and one of 1440 gets 720, so the steps are 150, 200, 300 or 180, 240, 360.
PrintResolutions::PrintResolutions(const TImageDocument& document, const PrinterPage& page, double fitScale)
    : page_(page),
      own_(FixedToReal(document.Resolution()) / fitScale),
      target_(page.FinestResolution() % 150 == 0 ? 600 : 720),
      gainsDetail_(HasTextItems(document) || HasVisibleArtwork(document)),
      isBitmap_(document.Mode() == ImageMode::kBitmap) {}

double PrintResolutions::ValueOf(ResolutionChoice choice) const {
  switch (choice) {
    case ResolutionChoice::kNormal: return target_ / 4;
    case ResolutionChoice::kFiner: return target_ / 3;
    case ResolutionChoice::kFinest: return target_ / 2;
    default: return own_;
  }
}

bool PrintResolutions::IsOffered(ResolutionChoice choice) const {
  if (KeepsOwnPixels()) return choice == ResolutionChoice::kOwn;
  if (choice == ResolutionChoice::kOwn) return IsCoarse();
  // Of those that give the same print there is only one.
  return choice == Usual() || (own_ < ValueOf(choice) && Effective(choice) != Effective(Usual()));
}

ResolutionChoice PrintResolutions::FirstThatEnlarges() const {
  for (const ResolutionChoice choice : {ResolutionChoice::kNormal, ResolutionChoice::kFiner}) {
    if (ValueOf(choice) > own_) return choice;
  }
  return ResolutionChoice::kFinest;
}

ResolutionChoice PrintResolutions::Usual() const {
  if (KeepsOwnPixels()) return ResolutionChoice::kOwn;
  return gainsDetail_ ? ResolutionChoice::kFinest : FirstThatEnlarges();
}

double PrintResolutions::Effective(ResolutionChoice choice) const {
  if (KeepsOwnPixels()) return own_;
  // Without words or artwork the larger steps gain nothing, so a photo at 100 with the target 600
  // gets 150 for each of the three.
  if (!gainsDetail_ && choice > ResolutionChoice::kNormal) choice = FirstThatEnlarges();
  return std::max(own_, std::min<double>(ValueOf(choice), page_.FinestResolution()));
}

LongPoint PrintResolutions::PixelsFor(const PagePiece& piece, ResolutionChoice choice) const {
  const LongPoint dots = {std::min(piece.destRect.Height(), kMostDots),
                          std::min(piece.destRect.Width(), kMostDots)};
  if (page_.isBlackAndWhite && !isBitmap_) return dots;

  const double factor = Effective(choice) / own_;
  const auto along = [&](Orientation axis) {
    const int32_t pixels = RealToLong(std::round(piece.sourceRect.Extent(axis) * factor));
    // Rounding alone is no reason to resample.
    const bool isFiner = page_.hasDots && pixels > dots.Coordinate(axis) + 1;
    // With 600 dots, 601 pixels stay as they are and 602 become 600.
    return std::min(isFiner ? dots.Coordinate(axis) : pixels, kMostDots);
  };
  return {along(Orientation::kVertical), along(Orientation::kHorizontal)};
}

bool IsFinerThanScreen(const TImageDocument& document, double fitScale) {
  constexpr double kLeastFrequency = 50;
  constexpr double kUsefulPixelsPerLine = 2.5;
  const std::optional<HalftoneScreen> screen = ChosenScreen(document);
  // A screen of 30 lines counts as 50, so the photo must exceed 125 pixels per inch.
  return screen && FixedToReal(document.Resolution()) / fitScale >
                       std::max(FixedToReal(screen->frequency), kLeastFrequency) * kUsefulPixelsPerLine;
}
