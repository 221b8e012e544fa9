#include "layers/palettes/words_row.h"

#include "codes/document/shapes.h"
#include "codes/layers/palettes.h"
#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "document/view/image_view.h"
#include "document/view/view_hooks.h"
#include "foundation/resources/resources.h"
#include "graphics/drawing/drawing.h"
#include "graphics/ports/port.h"
#include "platform/look.h"

void TLayerRealTextView::DoPostCreate() {
  TPhotoListView::DoPostCreate();
  switching_ = GetImageViewSignals().activeViewChanged.Connect([this] { FollowWordsOfActivePhoto(); });
}

void TLayerRealTextView::FollowWordsOfActivePhoto() {
  const TImageView* view = ActiveImageView();
  changing_ = view ? view->Document().Signals().pathsChanged.Connect([this] { ShowWords(); }) : Connection();
  ShowWords();
}

void TLayerRealTextView::ShowWords() {
  InvalidateAll();
  const int32_t height = RowCount() * RowHeight();
  if (height == Size().v) return;
  Resize({height, Size().h});
  TView& layers = *SuperView()->RequireSubView<TView>("list"_code).SuperView();
  LongRect frame = layers.GetFrame();
  frame.top = GetFrame().bottom;
  layers.SetFrame(frame);
}

int TLayerRealTextView::RowCount() const {
  return ActiveImageView() && HasTextItems(PhotoView().Document());
}

ListRow TLayerRealTextView::DescribeRow(int) const {
  const std::string name = GetIndexedString(kTextWordsLayer);
  return {.text = name,
          .indicators = {EyeOf(name, AreWordsShown(PhotoView().Document()))},
          .subItems = {{NameOfPart(kTextPictureOfRow, name)}},
          .selectable = false};
}

// On grey, where white words show as well as black ones.
void TLayerRealTextView::DrawSubItem(GraphicsPort& port, RowPart, const LongRect& box) {
  FillRectSolid(port, box, ToRGB16Color(platform::look::kEdge));
  const TImageDocument& document = PhotoView().Document();
  const LongRect device = port.ToDevice(box);
  const RealPoint full = ToRealPoint(document.GetBounds().Size());
  port.Paint(device, [&](platform::Image& pixels, const Region& area, LongPoint offset) {
    for (const LongRect& rect : area.Rects())
      DrawRealTextItems(document, pixels, rect, offset - device.TopLeft(),
                        {device.Height() / full.v, device.Width() / full.h});
  });
}

bool TLayerRealTextView::ClickIndicator(int, int, const platform::MouseEvent&) {
  TImageDocument& document = PhotoView().Document();
  SetWordsShown(document, !AreWordsShown(document));
  return false;
}
