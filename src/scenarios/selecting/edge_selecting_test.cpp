// Selecting along edges.

#include "app/testing/editor_fixture.h"
#include "document/view/image_view.h"
#include "layers/channels/channel_commands.h"
#include "testing/printers.h"

namespace {

// Leads the edge tool round the middle cell of a sketch of three by three and checks that the
// selection clings to the cell and not to the hand's path. Open picks the tool, and GoAround
// queues the way round on the shared script but leaves the outline open, so that each test can
// close it or give it up in its own manner.
class EdgeSelectingTest : public EditorFixture {
protected:
  void Open(const Sketch& sketch, int scale) {
    OpenPhoto(sketch, scale);
    Play(script.ChooseMenu({"Selections", "Select With", "Along Edges"}));
  }

  // Around the middle one of nine cells, in an unsteady hand that keeps outside it.
  Script& GoAround(int cell) {
    constexpr int kSteps = 30;
    // A cell of 60 is passed 4 pixels outside, from 56 to 124; one of 700 at 14, from 686 to 1414.
    const int off = 3 + cell / 60, near = cell - off, far = 2 * cell + off;
    LongPoint from = {cell, cell * 3 / 2};
    script.Click(InPhoto(from));
    // Clockwise from the middle of the top edge, ending at the top left corner.
    for (const LongPoint to : {LongPoint{near, far}, {far, far}, {far, near}, {near, near}}) {
      for (int step = 1; step <= kSteps; ++step)
        script.MoveTo(
            InPhoto(from + LongPoint{(to.v - from.v) * step / kSteps, (to.h - from.h) * step / kSteps}));
      from = to;
    }
    return script;
  }

  static void ExpectMiddleCell(int cell) {
    const LongRect selected = Photo().Selection().GetClippedSelection().rect;
    const LongRect middle = {cell, cell, 2 * cell, 2 * cell};
    // 2 pixels for a cell of 60, 5 for one of 700.
    const int slack = 2 + cell / 200;
    EXPECT_TRUE(middle.InsetByPoint({-slack, -slack}).ContainsRect(selected) &&
                selected.ContainsRect(middle.InsetByPoint({slack, slack})))
        << testing::PrintToString(selected);
  }

  Script script;
};

TEST_F(EdgeSelectingTest, TheOutlineClingsToAnEdgeInSmallAndLargePhotos) {
  for (const int cell : {60, 700}) {
    Open({"...", ".k.", "..."}, cell);
    // Closes the outline on the top edge, short of the first anchor.
    Play(GoAround(cell).Click(InPhoto({cell, cell * 4 / 3}), kControl));
    ExpectMiddleCell(cell);
  }
}

TEST_F(EdgeSelectingTest, ADoubleClickOnTheFirstAnchorClosesAndBackspaceTakesALineBack) {
  Open({"...", ".k.", "..."}, 60);
  // The drag draws a line astray into the corner, which Backspace must remove before the outline
  // is closed.
  ExpectUndoAndRedo("Select Along Edges", GoAround(60)
                                              .Drag(InPhoto({60, 70}), InPhoto({10, 10}))
                                              .Press(Key::kBackspace)
                                              .DoubleClick(InPhoto({60, 90})));
  ExpectMiddleCell(60);
}

TEST_F(EdgeSelectingTest, APhotoWithoutColoursHasEdgesToo) {
  Open({"...", ".k.", "..."}, 60);
  PostDeleteChannel(*ActiveImageView(), 0);
  Play(GoAround(60).Click(InPhoto({60, 80}), kControl));
  ExpectMiddleCell(60);
}

TEST_F(EdgeSelectingTest, EscapeGivesUpAndATinyPhotoIsRefused) {
  Open({"...", ".k.", "..."}, 60);
  ExpectNoChange(GoAround(60).Press(Key::kEscape));
  Open({"k."}, 4);
  ExpectNoChange(script.Click(InPhoto({1, 1})).ExpectText("too small").Click("OK"));
}

}  // namespace
