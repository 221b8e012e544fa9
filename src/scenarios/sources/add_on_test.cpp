// Our side of an add-on collection, with one that only notes what it is told.

#include <fstream>

#include "codes/commands/canvas.h"
#include "codes/product/buttons.h"
#include "platform/frame.h"
#include "product/galleries/design_picker.h"
#include "product/sources/add_on/brackenfolds_link.h"
#include "scenarios/testing/sources_fixture.h"

namespace {

// Drives BrackenfoldsLink as an add-on would, with a collection that writes the calls it receives
// into a list of strings. The tests send requests through the link, let Calls settle the program
// and fetch the list, and compare it in order. Points are noted width first, though LongPoint is
// written height first. CanRun leaves no note, so asking it does not count as a call.
struct NotingCollection : AddOnCollection {
  bool CanRun() const override { return canRun; }
  void OpenWindow(LongPoint size) override { Note("open", size); }
  void CloseWindow() override { calls.push_back("close"); }
  void ResizeWindow(LongPoint size) override { Note("size", lastSize = size); }
  void MoveWindow(LongPoint corner) override { Note("move", corner); }
  void ShowTopic(const std::optional<std::string>& topic) override {
    calls.push_back(topic.value_or("no topic"));
  }
  void SectionChanged() override { calls.push_back("changed"); }

  void Note(const std::string& call, LongPoint point) {
    calls.push_back(call + " " + std::to_string(point.h) + "x" + std::to_string(point.v));
  }

  bool canRun = true;
  LongPoint lastSize;
  std::vector<std::string> calls;
};

class AddOn : public SourcesFixture {
protected:
  void SetUp() override {
    OpenPhoto({"r.", ".."});
    Play(Script().Click(platform::Named("Get photo", "Sections")).Click(InGuide("Sources")));
  }

  std::vector<std::string> Calls() {
    Settle();
    // Empties the list while handing it over, so the next expectation sees just the calls made
    // since.
    return std::exchange(collection.calls, {});
  }

  NotingCollection collection;
  // Has to stand after collection, which it calls, so that it is destroyed first.
  BrackenfoldsLink link{collection};
};

TEST_F(AddOn, OneThatCannotRunIsNeverCalled) {
  collection.canRun = false;
  link.OpenBrackenfolds(1);
  link.PlaceBrackenfolds();
  link.RequestSize({200, 600});
  link.RequestClose();
  EXPECT_THAT(Calls(), testing::IsEmpty());
  EXPECT_FALSE(ProductApp().CurrentActivity());
}

TEST_F(AddOn, OpensWithItsTopicKeepsInsideTheFrameAndCloses) {
  using testing::ElementsAre;
  link.OpenBrackenfolds(2);
  // Less in both directions than the 497 by 98 the window opened with, so that size is kept.
  link.RequestSize({50, 100});
  EXPECT_THAT(Calls(), ElementsAre("open 497x98", "Sources", "size 497x98"));
  EXPECT_TRUE(ProductApp().CurrentActivity());

  link.RequestSize({30000, 30000});
  Calls();
  const LongPoint corner = ProductApp().Strip().PlatformWindow().ToScreen({});
  // The width is cut down so that the window, which starts at the strip's corner, ends at the
  // right edge of the frame.
  EXPECT_EQ(corner.h + collection.lastSize.h, Application().Frame().Bounds().right);

  link.RequestClose();
  EXPECT_THAT(Calls(), ElementsAre("close", "size 497x98", "Sources"));
  EXPECT_FALSE(ProductApp().CurrentActivity());
  EXPECT_EQ(ProductApp().Strip().Panel().ShownPage().title, "Get photo");

  link.OpenBrackenfolds();
  link.RequestButton(kButtonImprove);
  Calls();
  // The button has led to another section, which is the condition for "changed" in this kind of
  // closing.
  link.CloseBrackenfolds(BrackenfoldsLink::Tidying::kIfSectionChanged);
  EXPECT_THAT(Calls(), ElementsAre("close", "changed", "size 497x98", "Improve"));
}

TEST_F(AddOn, ItsRequestsWaitForADialogAndReportNamesThatFitNothing) {
  // The request is made while the dialog is open. The step after it still finds the photo
  // unturned, and the turn comes once Cancel has closed the dialog.
  Play(Script()
           .ChooseMenu({"Orientation", "Turn by an Angle"})
           .Do([&] { link.RequestMenuCommand(kCmdRotateRight); })
           .Do([&] {
             ExpectPhoto({"r.", ".."});
           })
           .Click("Cancel"));
  ExpectPhoto({".r", ".."});

  Play(Script().Do([&] { link.RequestFilter("Emboss"); }).ExpectText("Preview").Click("Cancel"));
  Play(Script()
           .Do([&] { link.RequestFilter("Nonsense"); })
           .ExpectText("no filter called “Nonsense”")
           .Click("OK"));
  Play(Script()
           .Do([&] { link.RequestExport("Nonsense"); })
           .ExpectText("can’t be saved as “Nonsense”")
           .Click("OK"));
  Play(Script().Do([&] { link.RequestWebAddress("/bin/sh"); }));
  EXPECT_THAT(reportedAlerts, testing::IsEmpty());
}

TEST_F(AddOn, ItsGalleryTakesThePlaceOfAllOthers) {
  link.RequestGallery(BrackenfoldsLink::Gallery::kSamples);
  Play(Script().ExpectText("Sample photos"));
  // The temporary stream closes at the end of the statement, so the list is complete on disk
  // before its folder is requested.
  std::ofstream(home.Path() / "Clips.gal") << "star.jpg\tStar\n";
  link.RequestGalleryFolder(home.Path());
  Play(Script().ExpectNoText("Sample photos"));
  EXPECT_TRUE(IsDesignPickerShown());
  link.RequestRestart();
  Settle();
  EXPECT_FALSE(IsDesignPickerShown());
}

}  // namespace
