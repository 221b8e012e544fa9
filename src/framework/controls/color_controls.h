#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "codes/framework/controls.h"
#include "framework/controls/control_host.h"
#include "graphics/colors/color.h"
#include "platform/image.h"

// A view with colours to take. The Info palette tells the one under the pointer.
class ShowsColors {
public:
  virtual std::optional<RGB16Color> ColorAt(LongPoint point) const = 0;

protected:
  ~ShowsColors() = default;
};

// A view whose pixels a subclass computes; invalidate it when they change. A press sends kEventRampHit with
// a TInputEventRecord.
class TRampView : public TView {
public:
  using TView::TView;

protected:
  // `pixels` stand for `area` of the view.
  virtual void FillPixels(const LongRect& area, platform::Image& pixels) const = 0;

  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;
};

// The levels 0 to 255 of one channel from left to right, at first as greys.
class TBandRamp : public TRampView {
public:
  // The colour in which a level shows; the owner knows the colour space and the other channels.
  using Coloring = std::function<RGB16Color(uint8_t level)>;

  using TRampView::TRampView;

  // An empty one means greys.
  void SetColoring(Coloring coloring);
  void SetAscending(bool ascending);
  uint8_t LevelAt(int32_t column) const;

protected:
  void FillPixels(const LongRect& area, platform::Image& pixels) const override;

private:
  Coloring coloring_;
  bool ascending_ = true;
};

// Starts descending.
class TBandRamp2 : public TBandRamp {
public:
  explicit TBandRamp2(ViewRecord& record) : TBandRamp(record) { SetAscending(false); }
};

// Shows a colour. A click, or Enter, sends kEventColorPatchHit: at once without a picker, and with one after
// the user has picked.
class TColorPatch : public TNativeControl, public ShowsColors {
public:
  // Is given the patch's colour, and answers nothing when the user cancels: ChooseSystemColor is one.
  using Picker = std::function<std::optional<RGB16Color>(RGB16Color current)>;

  explicit TColorPatch(ViewRecord& record);

  RGB16Color GetColor() const { return color_; }
  void SetColor(RGB16Color color);
  void SetPicker(Picker picker);

  std::optional<RGB16Color> ColorAt(LongPoint) const override { return color_; }

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;
  // Without a name it goes by its label. The value is as "#ff8000".
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;

private:
  void Press();

  RGB16Color color_;
  Picker picker_;
};
