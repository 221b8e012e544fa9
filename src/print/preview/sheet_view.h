#pragma once

#include <optional>

#include "framework/views/view.h"
#include "print/preview/preview_painter.h"

// A page in the middle of its view.
class TSheetView : public TView {
public:
  explicit TSheetView(ViewRecord& record) : TView(record) {}

  void SetPainter(PreviewPainter painter);

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  // Only with a painter.
  LongPoint PageCorner() const;

private:
  std::optional<PreviewPainter> painter_;
};
