#include "document/view/top_bar.h"

#include <utility>

#include "codes/document.h"
#include "document/view/image_view.h"
#include "foundation/resources/resources.h"
#include "framework/windows/alert.h"
#include "graphics/drawing/drawing.h"
#include "graphics/text/text.h"
#include "platform/look.h"

namespace look = platform::look;

namespace {

constexpr LongPoint kTextStart = {16, 11};  // of the baseline, under the start of the window's title

}  // namespace

void TTopBar::Describe(const TImageView& view) {
  using std::to_string;
  std::string magnification = ExpandParamText(GetString(kStringMagnification),
                                              {to_string(MagnificationPercent(view.Magnification()))});
  std::string size = ExpandParamText(GetString(kStringSizeInPixels),
                                     {to_string(view.ImageSize().h), to_string(view.ImageSize().v)});
  if (magnification == magnification_ && size == size_) return;
  magnification_ = std::move(magnification);
  size_ = std::move(size);
  InvalidateAll();
}

void TTopBar::Draw(GraphicsPort& port, const LongRect& area) {
  FillRectSolid(port, area, ToRGB16Color(look::kPanel));
  FillRectSolid(port, {kHeight - 1, 0, kHeight, Size().h}, ToRGB16Color(look::kLine));
  SetPortTextStyle(port, {.font = kSmallFont, .color = ToRGB16Color(look::kSoft)});
  MovePenTo(port, kTextStart);
  DrawTextRun(port, magnification_);
  MovePenBy(port, {0, look::kGroupGap});
  DrawTextRun(port, size_);
}
