// Whoever presses only what stands out gets through an activity, and to its result.

#include <algorithm>
#include <set>

#include "app/testing/editor_fixture.h"
#include "codes/product/buttons.h"
#include "codes/product/pages.h"
#include "document/image/paint_colors.h"
#include "document/view/image_view.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/file_replacement.h"
#include "product/activities/activity_table.h"
#include "product/activities/put_away.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_app.h"
#include "product/controls/strip.h"

namespace {

constexpr PageNumber kPagesOfImprove[] = {kPageImprove,       kPageMend,           kPageNewColor,
                                          kPageArtActivities, kPageBendActivities, kPageMoods,
                                          kPageAddAndCombine};

class FollowingTheBlue : public EditorFixture, public testing::WithParamInterface<PageNumber> {
protected:
  FollowingTheBlue() { startsWithFullMenus = false; }

  void PressMainButton(const PageButton& button) {
    Script script;
    script.Click(platform::Named(button.title, "Guide"));
    switch (button.number) {
      case kButtonMagnifier: script.Drag(InPhoto({30, 30}), InPhoto({180, 250})); break;
      case kButtonOval:
      case kButtonRectangle:
      case kButtonBrush: script.Drag(InPhoto({70, 70}), InPhoto({140, 160})); break;
      case kButtonAlongEdges:
        script.Click(InPhoto({70, 70})).Click(InPhoto({70, 160})).DoubleClick(InPhoto({140, 160}));
        break;
      case kButtonAddWords: script.Type("Hello").Click("OK"); break;
      case kButtonOpen: script.Type((home.Path() / "scene.jpg").string() + "\n"); break;
      case kButtonVariations: script.Click("More blue").Click("OK"); break;
      default: script.Type("4\n");  // into its dialog, if it has one
    }
    Play(script);
    Settle();
  }

  // Answers how often it was possible before the activity was over.
  int FollowTheBlue() {
    std::set<ButtonNumber> pressed;  // at this step
    for (int presses = 0; presses < 20 && !platform::IsQuitting(); ++presses) {
      const Page& page = ProductApp().Strip().Panel().ShownPage();
      const auto button = std::ranges::find_if(page.buttons, &PageButton::standsOut);
      if (button != page.buttons.end()) {
        EXPECT_TRUE(pressed.insert(button->number).second) << button->title << " stands out twice";
        PressMainButton(PageButton(*button));
        continue;
      }
      pressed.clear();
      const std::vector<PageTab> tabs = ProductApp().CurrentActivity()->Tabs();
      const auto next = std::ranges::find(tabs, PageTab::State::kNext, &PageTab::state);
      Play(Script().Click(platform::Named(next->title, "Guide")));
      if (next->isDone) return presses;
    }
    return 0;
  }
};

TEST_P(FollowingTheBlue, LeadsToTheResult) {
  Start();
  Settle();
  OwnColorPicker() = [](const std::string&, const ColorSpec&) { return ColorSpec::FromRGB8(30, 60, 200); };
  Play(Script().ResizeFrame({728, 1366}));
  ReplaceFileContents(home.Path() / "scene.jpg", jpeg::Encode(jpeg::MakePhoto(300, 200)));
  for (const PageButton& button : ReadPage(GetParam()).buttons) {
    const ActivityRow* row = button.startsActivity ? FindOfferedActivity(button.number) : nullptr;
    const bool needsScan = button.number == kButtonTidyScan;
    if (!row || row->steps.empty() || needsScan) continue;
    SCOPED_TRACE(button.title);
    for (TImageDocument* open : PhotosOtherThan(nullptr)) CloseWithoutSaving(*open);
    TImageDocument& photo = OpenPhoto({"rgb+", "by+r", "+rgb"}, 70);
    const int32_t before = photo.GetChangeCount();
    ProductApp().StartActivity(*row);
    Settle();
    EXPECT_GT(FollowTheBlue(), 0);
    EXPECT_TRUE(&Photo() != &photo || photo.GetChangeCount() != before);
  }
}

INSTANTIATE_TEST_SUITE_P(Pages, FollowingTheBlue, testing::ValuesIn(kPagesOfImprove));

}  // namespace
