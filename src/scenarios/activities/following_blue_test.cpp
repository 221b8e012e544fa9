// Whoever presses only what stands out gets through every activity, and to its result.

#include <algorithm>
#include <set>

#include "app/testing/editor_fixture.h"
#include "codes/exchange/mail.h"
#include "codes/product/buttons.h"
#include "codes/product/galleries.h"
#include "codes/product/pages.h"
#include "codes/product/sources.h"
#include "codes/projects/calendars.h"
#include "codes/projects/cards.h"
#include "document/image/paint_colors.h"
#include "document/view/image_view.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/file_replacement.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "product/activities/activity_table.h"
#include "product/activities/put_away.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_app.h"
#include "product/controls/strip.h"
#include "product/galleries/photo_gallery.h"
#include "scenarios/testing/bare_desktop.h"
#include "scenarios/testing/print_server.h"
#include "scenarios/testing/scene_crops.h"
#include "scenarios/testing/test_scanner.h"

namespace {

namespace fs = std::filesystem;

// Runs the program as a user would: for each page below, one test starts the activities that no
// earlier page offers and presses only the button that stands out, or the next tab when none does.
// Test photos are opened first, and a text summing up files, print jobs and open photos is taken
// before and after, so that an activity must leave a trace. The fixture supplies the home folder,
// mail program, printer and scanner that the steps need. The order of this table decides which
// page tests a button found on several of them.
constexpr PageNumber kPagesWithActivities[] = {
    kPageGetPhoto,     kPageAfterScanning, kPageSeveralPhotos,  kPageImprove, kPageMend,
    kPageNewColor,     kPageArtActivities, kPageBendActivities, kPageMoods,   kPageAddAndCombine,
    kPageCardsAndMore, kPageCards,         kPageFrames,         kPageParties, kPageGifts,
    kPageHomeOffice,   kPageShare,         kPagePrint,          kPageSave,    kPageSend,
    kPageOnScreen};

// Those that no page before it has.
std::vector<PageButton> NewActivitiesOf(PageNumber page) {
  // Filled page by page in table order, so a button on both the first and the fourth page is kept
  // only for the first. Buttons that start no activity are dropped before the insert and never
  // enter the set. A page outside the table yields an empty list.
  std::set<ButtonNumber> known;
  for (const PageNumber earlier : kPagesWithActivities) {
    std::vector<PageButton> buttons = ReadPage(earlier).buttons;
    std::erase_if(buttons, [&](const PageButton& button) {
      return !button.startsActivity || !known.insert(button.number).second;
    });
    if (earlier == page) return buttons;
  }
  return {};
}

class FollowingTheBlue : public EditorFixture, public testing::WithParamInterface<PageNumber> {
protected:
  FollowingTheBlue() { startsWithFullMenus = false; }

  void SetUp() override {
    desktop.SetUpMailProgram();
    Start();
    Settle();
    // Set only after Start and Settle, so the program's own start still sees the former value.
    display.emplace("DISPLAY", ":none");  // for what the program starts
    GetFeatures().Shared<ColorPickerHooks>().pickColor = [](auto&&...) {
      return ColorSpec::FromRGB8(30, 60, 200);
    };
    Play(Script().ResizeFrame({728, 1366}));
    // Written before any call of Results, so this file never counts as something an activity made.
    ReplaceFileContents(home.Path() / "scene.jpg", jpeg::Encode(jpeg::MakePhoto(300, 200)));
  }

  // A print that lies askew on the lid of the scanner, or photos to be joined, or any photo.
  void OpenPhotosFor(ButtonNumber activity) {
    if (activity == kButtonPanorama) {
      for (const int left : {0, 200}) OpenPhoto(CropOfScene(1, left));
      return;
    }
    OpenPhoto(FadedPhoto({210, 280}));
    if (activity != kButtonTidyScan) return;
    for (const int slot : {0, 1, 2}) {
      TPixelBuffer& channel = *Photo().GetChannelRef(slot);
      channel.FillRect(channel.Bounds(), 20);
      // Each row is one pixel high and 180 wide, and its left edge moves one pixel for every eight
      // rows: 45 at row 40, 61 at row 169. That gives a light print leaning by about seven degrees
      // on a dark ground, gray because all three channels get the same values.
      for (int32_t v = 40; v < 170; ++v) channel.FillRect(LongRect::At({v, 40 + v / 8}, {1, 180}), 220);
    }
  }

  Script& Save(Script& script, const std::string& extension) const {
    const fs::path file = home.Path() / ("saved" + extension);
    script.Press(platform::KeyFor('A'), kControl).Type(file.string() + "\n");
    if (extension == ".jpg") script.ExpectText("A JPEG file is small").Press(Key::kReturn);
    // The path is captured by copy because the wait runs when the caller plays the script, after
    // this function has returned. A file left from an earlier activity would end the wait at once,
    // so the test removes such files first.
    return script.WaitUntil([=] { return fs::exists(file); }, "the file");
  }

  void PressMainButton(const PageButton& button) {
    Script script;
    script.Patience(std::chrono::seconds(20));
    if (button.number == kButtonAttach) script.WaitUntil([] { return IsCommandEnabled(kCmdSendByMail); });
    // Counted before the click, so that the wait for a print job below sees the number rise.
    const int jobs = server.CountJobs();
    const bool isLit = button.lit;  // the designs are shown already
    if (!isLit) script.Click(platform::Named(button.title, "Guide"));
    // These dialogs are worked by keys alone, and keys sent before the dialog is open would go
    // elsewhere.
    const std::set<ButtonNumber> withKeysOnly = {kButtonOpen, kButtonNewPage, kButtonSaveAsJpeg,
                                                 kButtonSaveAsPdf};
    if (withKeysOnly.contains(button.number))
      script.WaitUntil([] { return Application().Modal().InModalState(); }, "the dialog");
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
      case kButtonShowDesigns:
      case kButtonShowCardDesigns:
      case kButtonShowCalendarDesigns: script.Press(Key::kRight).Press(Key::kReturn); break;
      case kButtonChooseScanner: script.Click("frontend-tester").Click("Choose"); break;
      case kButtonScanWithDialog: script.Click("Scan"); break;
      case kButtonSaveAsJpeg: Save(script, ".jpg"); break;
      case kButtonSaveAsPdf: Save(script, ".pdf"); break;
      case kButtonAttach:
        // Removing answers true only if the log existed, so this both waits for the mail and
        // clears the log for the next one.
        script.Click("Open It").WaitUntil([this] { return fs::remove(home.Path() / "mailer.log"); },
                                          "the mail");
        break;
      case kButtonNewPage:
        script.ExpectText("Resolution").Press(platform::KeyFor('r'), kAlt).Type("20\n");
        break;
      case kButtonBackground:
      case kButtonSlideShow: script.Click("OK"); break;
      case kButtonPrint:
      // These two need "Print" clicked twice, the iron-on button only once.
      case kButtonSeveralOnSheet: script.Click("Print"); [[fallthrough]];
      case kButtonIronOn:
        script.Click("Print").WaitUntil([=, this] { return server.CountJobs() > jobs; }, "the job");
        break;
      default: script.Type("4\n");  // into its dialog, if it has one
    }
    Play(script);
    Settle();
  }

  // Answers how often it was possible before the activity was over.
  int FollowTheBlue() {
    // A button may stand out only once per step; moving to the next tab empties the set.
    std::set<ButtonNumber> pressed;  // at this step
    // Button presses and tab clicks both count. Two buttons and then a final tab take passes 0, 1
    // and 2, and the answer is 2. Running out of the 20 passes, quitting or a failure gives 0,
    // which the test rejects.
    for (int presses = 0; presses < 20 && !platform::IsQuitting(); ++presses) {
      const Page& page = ProductApp().Strip().Panel().ShownPage();
      const auto button = std::ranges::find_if(page.buttons, &PageButton::standsOut);
      if (button != page.buttons.end()) {
        EXPECT_TRUE(pressed.insert(button->number).second) << button->title << " stands out twice";
        if (HasFailure()) return 0;
        // Passed as a copy, since the press can change the page that the reference points into.
        PressMainButton(PageButton(*button));
        continue;
      }
      pressed.clear();
      const std::vector<PageTab> tabs = ProductApp().CurrentActivity()->Tabs();
      const auto next = std::ranges::find(tabs, PageTab::State::kNext, &PageTab::state);
      Play(Script().Click(platform::Named(next->title, "Guide")));
      // Read from the list fetched before the click, so it tells whether the tab just pressed was
      // the one that ends the activity.
      if (next->isDone) return presses;
    }
    return 0;
  }

  // A photo that is new or changed, a file, or a print.
  std::string Results() const {
    const auto files = std::distance(fs::recursive_directory_iterator(home.Path()), {});
    std::string results = std::to_string(files) + " " + std::to_string(server.CountJobs());
    for (const TImageDocument* photo : PhotosOtherThan(nullptr))
      results += " " + photo->GetTitle() + std::to_string(uint64_t(photo->Safety().State()));
    return results;
  }

  // Declared before the desktop, server and scanner, so HOME is already changed when they are
  // built.
  ScopedEnvironment user{"HOME", home.Path()};
  BareDesktop desktop{home.Path()};
  PrintServer server;
  TestScanner scanner{home.Path()};
  std::optional<ScopedEnvironment> display;
};

TEST_P(FollowingTheBlue, LeadsToTheResult) {
  for (const PageButton& button : NewActivitiesOf(GetParam())) {
    const ActivityRow* row = FindOfferedActivity(button.number);
    if (!row || row->steps.empty()) continue;
    SCOPED_TRACE(button.title);
    // The activities of a page share one running program, so each begins by clearing away what the
    // last one left open.
    for (TImageDocument* open : PhotosOtherThan(nullptr)) open->CloseUnasked();
    CloseAllGalleries();
    for (const char* extension : {".jpg", ".pdf"})
      fs::remove(home.Path() / (std::string("saved") + extension));
    OpenPhotosFor(button.number);
    // Taken after the test photos are opened and the old saved files removed, so neither passes
    // for a result.
    const std::string before = Results();
    ProductApp().StartActivity(*row);
    Settle();
    EXPECT_GT(FollowTheBlue(), 0);
    // The test photo gives this activity nothing to change, so equal results are accepted, but its
    // steps must still be followed to the end.
    const bool hasNothingToMend = button.number == kButtonRedEyes;
    EXPECT_TRUE(Results() != before || hasNothingToMend);
    if (HasFailure()) return;
  }
}

INSTANTIATE_TEST_SUITE_P(Pages, FollowingTheBlue, testing::ValuesIn(kPagesWithActivities));

}  // namespace
