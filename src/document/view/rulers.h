#pragma once

#include <optional>

#include "core/signal.h"
#include "document/view/ruler_scale.h"
#include "framework/views/view.h"

class TImageView;

inline constexpr int32_t kRulerThickness = 16;

// Measures an image view of the same window along one axis, from the document's ruler origin.
class TRulerControl : public TView {
public:
  TRulerControl(TImageView& view, Orientation along);

  RulerScale Scale() const;
  // Where it reads 0.
  double OriginPosition() const;
  // Redraws it if its scale or its origin is no longer the one that is seen.
  void Refresh();

  std::optional<int32_t> MouseMark() const { return mark_; }
  void SetMouseMark(std::optional<LongPoint> windowPoint);

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DoMouseCommand(LongPoint, const platform::MouseEvent&) override {}

private:
  bool IsHorizontal() const { return along_ == Orientation::kHorizontal; }
  int32_t Along(LongPoint point) const { return IsHorizontal() ? point.h : point.v; }
  LongPoint PointAt(int32_t along, int32_t across) const;
  // One pixel wide, from the edge that faces the image.
  LongRect TickRect(int32_t position, int32_t length) const;
  void DrawNumber(GraphicsPort& port, int32_t position, const std::string& number) const;

  TImageView& view_;
  Orientation along_;
  RulerScale seenScale_;
  double seenOrigin_ = 0;
  std::optional<int32_t> mark_;
  Connection unitsChanged_;
};

// The corner between the rulers. A drag from it places the origin, and a double click puts that back.
class TRulerOriginBox : public TView {
public:
  explicit TRulerOriginBox(TImageView& view);

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;

private:
  TImageView& view_;
};
