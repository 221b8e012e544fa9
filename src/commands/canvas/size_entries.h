#pragma once

#include <optional>

#include "commands/canvas/resize_commands.h"

// What is typed into the dialogs that change a photo's size, and how the entries follow each other. Nothing
// is rounded before the end, so the first digits of a number do no harm.
class SizeEntries {
public:
  // Units are those of a TImageSizeUnit with these two first. All later ones are lengths on paper, in inches.
  static constexpr int kPercent = 1;
  static constexpr int kPixels = 2;

  enum class Link { kNone, kProportions, kPixels };

  SizeEntries(const ImageSize& original, int unit, Link link);

  double Entry(Orientation side) const;
  // With the pixels linked, a length changes the resolution; any other entry loosens that link.
  void SetEntry(Orientation side, double value);
  double Resolution() const { return resolution_; }
  // Unless the pixels are linked, what is entered as a length stays as long.
  void SetResolution(double pixelsPerInch);
  Link GetLink() const { return link_; }
  // A tighter one goes back to the original pixels.
  void SetLink(Link link);
  // Leaves nothing linked.
  void SetPixels(LongPoint pixels);

  // Nothing if a side is longer than a photo's can be.
  std::optional<ImageSize> Result() const;

  BasicPoint<int> units;
  DensityUnit resolutionUnit;

private:
  bool IsLength(Orientation side) const { return units.Coordinate(side) > kPixels; }
  double PixelsPerUnit(Orientation side) const;

  BasicPoint<double> original_;
  BasicPoint<double> pixels_;
  double resolution_;
  Link link_;
};
