/*
 * Shows the same window resource in two roles: as a modal about box whose credits roll, and as a
 * status display while the program starts. The credits stand still until the dialog starts them;
 * from then on a timer moves an offset, and drawing lays the text out anew and records its total
 * height, by which the timer knows when to begin again. The splash shows the window without
 * running it modally, so nothing rolls there.
 */
#include "product/about/about_box.h"

#include "codes/framework.h"
#include "codes/product/about.h"
#include "codes/shell.h"
#include "foundation/resources/resources.h"
#include "framework/controls/static_text.h"
#include "framework/dialogs/dialog.h"
#include "framework/features/features.h"
#include "framework/views/view_registry.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/pictures.h"
#include "graphics/text/text.h"
#include "platform/clock.h"
#include "platform/look.h"

namespace look = platform::look;

namespace {

constexpr std::chrono::seconds kSlowStart{1};

// The credits rest for a while, roll upwards, and begin again. With Alt held they hurry.
class TQLScrollText final : public TView {
public:
  using TView::TView;

  void StartCredits() {
    restsUntil_ = platform::TickCount() + kRest;
    offset_ = 0;
    steps_.Start(2 * platform::kTickLength);
  }

private:
  static constexpr platform::Ticks kRest = 300;

  void StepCredits() {
    if (platform::TickCount() < restsUntil_) return;
    // The interval of the timer stays the same; Alt doubles the distance of a step.
    offset_ += platform::CurrentModifiers().alt ? 2 : 1;
    // The height dates from the last drawing and includes the top margin. With a height of 500,
    // the end of the credits reaches the top edge at offset 500, and 501 starts them over with a
    // new rest.
    if (offset_ > height_) StartCredits();
    InvalidateAll();
  }

  void Draw(GraphicsPort& port, const LongRect&) override {
    FillRectSolid(port, GetExtent(), ToRGB16Color(look::kField));
    const LongRect column = GetExtent().InsetByPoint({look::kGap, look::kGroupGap});
    // From here on the height is the running position at which the next item goes, before the
    // offset is taken off.
    height_ = column.top;
    const auto drawParagraphs = [&](ListItem item, TextFace face) {
      const std::string text = GetIndexedString(item);
      SetPortTextStyle(port, {.font = kSmallFont, .face = face});
      const LongPoint size = {MeasureTextBox(port, text, column.Width()), column.Width()};
      DrawTextInBox(port, text, LongRect::At({height_ - offset_, column.left}, size));
      height_ += size.v + look::kGap;
    };
    drawParagraphs(kTextCreditsHeading, kFaceBold);
    drawParagraphs(kTextCredits, kFacePlain);
    if (logo_) {
      const LongPoint corner = {height_ - offset_, column.left + (column.Width() - logo_->Size().h) / 2};
      DrawPicture(port, *logo_, LongRect::At(corner, logo_->Size()));
      height_ += logo_->Size().v + look::kGap;
    }
    SetForeColorRGB(port, ToRGB16Color(look::kLine));
    // Drawn last, so that text rolling over the edge cannot cover the frame.
    FrameRectWithPen(port, GetExtent());
  }

  const std::optional<platform::Image> logo_ = GetIconResource(kIconApplication);
  platform::Timer steps_{[this] { StepCredits(); }};
  platform::Ticks restsUntil_ = 0;
  int32_t offset_ = 0;
  int32_t height_ = 0;  // of all that is drawn, as of the last time
};

// A click anywhere in it closes it.
class TKVAboutDialog final : public TKVDialog {
public:
  using TKVDialog::TKVDialog;

  FourCharCode PoseModally() override {
    // This has to come before the base call, which returns only when the dialog has ended.
    RequireSubView<TQLScrollText>("scrl"_code).StartCredits();
    return TKVDialog::PoseModally();
  }

  bool HandleMouseDown(LongPoint, const platform::MouseEvent&) override {
    EndModal(kOkItem);
    return true;
  }
};

}  // namespace

Splash::Splash() : begun_(platform::Now()) {}
// Defined here because the header merely declares TWindow, and a unique_ptr needs the complete
// type to delete it.
Splash::~Splash() = default;

void Splash::SetSplashStatus(ListItem stage) {
  if (platform::Now() - begun_ < kSlowStart) return;
  if (!window_) {
    window_ = CreateWindowFromResource(kViewAbout);
    // The splash is not run modally, so there is no dialog for this button to end.
    window_->RequireSubView(kOkItem).SetShown(false);
    window_->Show();
  }
  window_->RequireSubView<TStaticText>("sta3"_code).SetTextFromList(stage);
  window_->UpdateNow();
  platform::PollInput();
}

void InstallAboutBox(Features& features) {
  RegisterClass<TQLScrollText>("TQLScrollText");
  RegisterClass<TKVAboutDialog>("TKVAboutDialog");
  // The window is a temporary that lives until PoseModally returns.
  features.Commands().Add(
      kCmdAbout, kAlways, [] { CreateWindowFromResource(kViewAbout)->PoseModally(); },
      CommandReach::kUnderDialogs);
}
