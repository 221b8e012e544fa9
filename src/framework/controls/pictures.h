#pragma once

// Controls that show a drawing of the resources. One whose drawing does not exist shows nothing.

#include <optional>

#include "framework/controls/control.h"
#include "platform/image.h"

// Stretched to the inset rectangle.
class TPicture : public TControl {
public:
  explicit TPicture(ViewRecord& record);

  void SetPictureID(PictureNumber number);

protected:
  TPicture(ViewRecord& record, EventNumber eventNumber) : TControl(record, eventNumber) {}

  void Show(std::optional<platform::Image> picture);
  const std::optional<platform::Image>& Picture() const { return picture_; }
  void Draw(GraphicsPort& port, const LongRect& area) override;

private:
  std::optional<platform::Image> picture_;
};

// Is hit at the press.
class TNonTrackingPicture : public TPicture {
public:
  using TPicture::TPicture;

protected:
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;
};

// While it is on, it shows the picture whose number follows its own.
class TBinaryPicture : public TNonTrackingPicture {
public:
  explicit TBinaryPicture(ViewRecord& record);

  void SetOn(bool on) { SetPictureID(static_cast<PictureNumber>(first_ + on)); }

private:
  PictureNumber first_;
};

class TIcon : public TPicture {
public:
  // Besides the program's own icons.
  static constexpr IconNumber kInformation = 1;
  static constexpr IconNumber kWarning = 2;

  explicit TIcon(ViewRecord& record);

  void SetIcon(IconNumber number);
};

class TSmallIcon : public TPicture {
public:
  explicit TSmallIcon(ViewRecord& record);
};

// Filled with a colour pattern.
class TPattern : public TPicture {
public:
  explicit TPattern(ViewRecord& record);

  void SetPatternID(PatternNumber number);

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
};

// A separator along the top edge, or along the left one if the view is higher than wide.
class TDashedLine : public TView {
public:
  using TView::TView;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
};
