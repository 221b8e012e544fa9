/*
 * Sketches, in the preview's pixels, the marks and bars that the print settings put around an
 * image. `PageMarksAround` runs a step of the sketcher for each setting that is on, and the steps
 * append rectangles to one list. No step looks at the marks of another: bars keep clear by rules
 * on the length of a side and on whether there are marks in the middle of the sides.
 */
#include "print/preview/page_marks.h"

#include "document/image/image_properties.h"
#include "pixels/image_mode.h"

namespace {

// Below this length of a side its bar would run into the marks at the corners.
constexpr int32_t kShortSide = 69;
// From these on there is room for a bar beside the mark in the middle.
constexpr int32_t kWidthForTwo = 138;
constexpr int32_t kHeightForTwo = 114;
constexpr int32_t kStepAside = 8;

// Sizes are {height, width}: the bars for text and grey lie flat, and those for colour stand
// upright.
constexpr LongPoint kRoundMark = {7, 7};
constexpr LongPoint kTextBar = {3, 25};
constexpr LongPoint kGreyBar = {5, 41};
constexpr LongPoint kColorBar = {31, 5};

class MarkSketcher {
public:
  using Kind = PageMark::Kind;

  MarkSketcher(const LongRect& image, const PrintSettings& settings) : image_(image), settings_(settings) {}

  void AddCornerCropMarks() {
    ForEachCorner([this](LongPoint corner, LongPoint out) {
      // Centred 6 pixels out, so that a gap of 3 stays: beside a left edge at 100 the line covers
      // 91 to 97.
      AddAround(Kind::kLine, corner + LongPoint{0, 6 * out.h}, {1, 6});
      AddAround(Kind::kLine, corner + LongPoint{6 * out.v, 0}, {6, 1});
    });
  }

  void AddCenterCropMarks() {
    for (const int32_t v : {image_.top - 4, image_.bottom + 4}) AddCross({v, Across(2)}, {4, 8});
    for (const int32_t h : {image_.left - 4, image_.right + 4}) AddCross({Down(2), h}, {8, 4});
  }

  void AddTargets() {
    ForEachCorner([this](LongPoint corner, LongPoint out) {
      // The -5 steps back along the image's side, so a corner gets one target above or below the
      // image and one beside it.
      AddAround(Kind::kTarget, corner + LongPoint{6 * out.v, -5 * out.h}, kRoundMark);
      AddAround(Kind::kTarget, corner + LongPoint{-5 * out.v, 6 * out.h}, kRoundMark);
    });
  }

  void AddDots() {
    ForEachCorner([this](LongPoint corner, LongPoint out) {
      // Picks the top left and bottom right corners, or the other two when the emulsion is down,
      // as if the sheet were mirrored.
      if ((out.v == out.h) != settings_.emulsionDown)
        AddAround(Kind::kDot, corner + LongPoint{6 * out.v, 6 * out.h}, kRoundMark);
    });
  }

  void AddLabel() {
    // With room enough the label appears twice, on both sides of the middle mark; otherwise once,
    // in the middle.
    if (!HasRoomBesideMiddle(image_.Width(), kWidthForTwo))
      return AddBar(image_.top - 9 - StepAside(image_.Width()), Across(2), kTextBar);
    for (const int quarter : {1, 3}) AddBar(image_.top - 9, Across(quarter), kTextBar);
  }

  void AddCaption() {
    // Starts 10 pixels below the image, past the middle mark, which ends at 6, so only a short
    // side moves it.
    AddBar(image_.bottom + 10 + (image_.Width() < kShortSide ? kStepAside : 0), Across(2), kTextBar);
  }

  void AddGreyBar() {
    if (HasRoomBesideMiddle(image_.Width(), kWidthForTwo))
      return AddBar(image_.bottom + 3, Across(1), kGreyBar);
    AddBar(image_.bottom + 3 + StepAside(image_.Width()), Across(2), kGreyBar);
  }

  void AddColorBars() {
    // The height counts here, as these bars stand to the left and right of the image.
    const bool isLower = HasRoomBesideMiddle(image_.Height(), kHeightForTwo);
    const int32_t top = Down(isLower ? 3 : 2) - kColorBar.v / 2;
    const int32_t gap = 3 + (isLower ? 0 : StepAside(image_.Height()));
    for (const int32_t left : {image_.left - gap - kColorBar.h, image_.right + gap})
      marks.push_back({Kind::kBar, LongRect::At({top, left}, kColorBar)});
  }

  std::vector<PageMark> marks;

private:
  int32_t Across(int quarters) const { return image_.left + image_.Width() * quarters / 4; }
  int32_t Down(int quarters) const { return image_.top + image_.Height() * quarters / 4; }
  bool HasRoomBesideMiddle(int32_t side, int32_t needed) const {
    return settings_.centerCropMarks && side >= needed;
  }
  // Two things push a bar out by 8 pixels: a mark in the middle, and a side so short that the
  // corner marks are in the way.
  int32_t StepAside(int32_t side) const {
    return settings_.centerCropMarks || side < kShortSide ? kStepAside : 0;
  }

  // `out` points away from the image.
  void ForEachCorner(const std::function<void(LongPoint corner, LongPoint out)>& add) const {
    for (const int32_t v : {-1, 1}) {
      for (const int32_t h : {-1, 1})
        add({v < 0 ? image_.top : image_.bottom, h < 0 ? image_.left : image_.right}, {v, h});
    }
  }

  void AddAround(Kind kind, LongPoint center, LongPoint size) {
    // A size of 7 around 10 covers 7 up to 14.
    marks.push_back({kind, LongRect::At(center - LongPoint{size.v / 2, size.h / 2}, size)});
  }

  void AddCross(LongPoint center, LongPoint size) {
    AddAround(Kind::kLine, center, {1, size.h});
    AddAround(Kind::kLine, center, {size.v, 1});
  }

  void AddBar(int32_t top, int32_t middle, LongPoint size) {
    marks.push_back({Kind::kBar, LongRect::At({top, middle - size.h / 2}, size)});
  }

  LongRect image_;
  // Refers to the caller's settings, which must outlive the sketcher.
  const PrintSettings& settings_;
};

}  // namespace

bool HasDescriptionMark(const ImageProperties& properties) {
  return properties.printSettings.printCaption && properties.caption && !properties.caption->text.empty();
}

std::vector<PageMark> PageMarksAround(const LongRect& image, const ImageProperties& properties,
                                      ImageMode mode) {
  const PrintSettings& settings = properties.printSettings;
  const bool hasColors = mode == ImageMode::kIndexed || mode == ImageMode::kRGB || mode == ImageMode::kCMYK;
  MarkSketcher sketcher(image, settings);
  if (settings.cornerCropMarks) sketcher.AddCornerCropMarks();
  if (settings.centerCropMarks) sketcher.AddCenterCropMarks();
  if (settings.registrationMarks) sketcher.AddTargets();
  if (settings.registrationMarks || settings.centerCropMarks) sketcher.AddDots();
  if (settings.printLabel) sketcher.AddLabel();
  if (HasDescriptionMark(properties)) sketcher.AddCaption();
  if (settings.calibrationBars) sketcher.AddGreyBar();
  if (settings.calibrationBars && hasColors) sketcher.AddColorBars();
  return sketcher.marks;
}
