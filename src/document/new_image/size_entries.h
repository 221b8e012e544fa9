#pragma once

#include <optional>

#include "document/image/image_size.h"
#include "framework/controls/units.h"

class Form;

// What is typed into the dialogs that give a photo its size, and how the entries follow each other. Nothing
// is rounded before the end, so the first digits of a number do no harm.
class SizeEntries {
public:
  enum class Link { kNone, kProportions, kPixels };
  using LeadingUnits = TImageSizeUnit::LeadingUnits;

  // The unit is that of both sides, and one of the pop-ups with these leading units.
  SizeEntries(const ImageSize& original, LeadingUnits leading, LengthUnit unit, Link link);

  // The width 'colU', the height 'rowU' and, if the dialog has it, the resolution 'resU'.
  void BindTo(Form& form);

  // Percent, pixels, or inches for any length on paper.
  double Entry(Orientation side) const;
  // With the pixels linked, a length changes the resolution; any other entry loosens that link.
  void SetEntry(Orientation side, double value);
  // Unless the pixels are linked, what is entered as a length stays as long.
  void SetResolution(double pixelsPerInch);
  Link GetLink() const { return link_; }
  // A tighter one goes back to the original pixels.
  void SetLink(Link link);
  // In the units of the rulers. Leaves nothing linked.
  void SetPixels(LongPoint pixels);

  // Nothing for percent.
  std::optional<LengthUnit> UnitOf(Orientation side) const;
  void SetUnits(LengthUnit unit);

  // Nothing if a side is longer than a photo's can be.
  std::optional<ImageSize> Result() const;

  BasicPoint<int> units;  // items of the pop-ups
  DensityUnit resolutionUnit;

private:
  bool IsLength(Orientation side) const {
    return UnitOf(side).value_or(LengthUnit::kPixels) != LengthUnit::kPixels;
  }
  // From the number that is shown to the entry.
  double ScaleOf(Orientation side) const;
  double PixelsPerUnit(Orientation side) const;
  void ChangeResolution(double pixelsPerInch);
  void TakeTyped(Orientation side, double number, const TImageSizeUnit& field);
  void SetUnit(Orientation side, int unit, const TImageSizeUnit& field);

  BasicPoint<double> original_;
  BasicPoint<double> pixels_;
  double resolution_;
  LeadingUnits leading_;
  Link link_;
  BasicPoint<double> typed_;  // the numbers that the user has typed; 0 for none
  Link linkBeforeTyping_ = Link::kNone;
  double resolutionBeforeTyping_ = 0;
};
