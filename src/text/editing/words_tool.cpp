/*
 * Lets words be added, picked with a click or Tab, dragged and retyped. A press on words picks
 * them and hands the same press to a tracker, so one movement can do both. Adding and retyping run
 * the dialog, fit its result and put it into the photo as a command. TPickedWords::Running is the
 * shared state: it is asked anew at each point, since a dialog or another tool may have ended the
 * pick in the meantime.
 */
#include "text/editing/words_tool.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "codes/graphics.h"
#include "codes/text.h"
#include "codes/tools/move.h"
#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "framework/application/application_base.h"
#include "graphics/drawing/pictures.h"
#include "text/editing/fitted_words.h"
#include "text/editing/picked_words.h"
#include "text/editing/words_commands.h"
#include "text/editing/words_dialog.h"
#include "text/editing/words_tracker.h"
#include "tools/base/tool_box.h"
#include "tools/base/words_hooks.h"

namespace {

TextItemRef PlaceRealTextInView(const TRealTextItem& item, const TImageView& view) {
  const RealRect seen = ToRealRect(view.VisibleImageRect());
  return item.CentredOn((seen.TopLeft() + seen.BottomRight()) * 0.5, view.Document().Resolution());
}

void AddRealText(TImageView& view) {
  // Leaving the words' tool finishes a running pick through Deactivate. Queued commands are then
  // performed before the dialog takes its measures from the photo.
  SetCurrentTool(ToolId::kDefault);
  Application().PerformQueuedCommands();
  const TRealTextItem item(RunRealTextDialog(view.Document(), nullptr));
  const TextItemRef placed = PlaceRealTextInView(item, view);
  const LongPoint middle = Round(QuadCentre(placed->Corners(view.Document().Resolution())));
  // New words have no earlier bounds to be fitted by, so an empty rectangle at their middle takes
  // the place of those that EditRealText passes.
  AddAndPick(kCmdAddWords, view, FittedToSide(placed, LongRect::At(middle, {}), view.Document()));
}

// `item` is taken by value because `old` refers into it, and the pick may let go of its version
// while the dialog is open.
void EditRealText(TImageView& view, TextItemRef item) {
  TImageDocument& document = view.Document();
  const TextFields& old = item->Fields();
  TextItemRef later = item->With(RunRealTextDialog(document, &old));
  const bool hasOtherFonts = later->Layout().versionOfFaces != item->Layout().versionOfFaces;
  // Equal fields still count as a change if the layout was made with another version of the faces.
  // If the item has left the photo during the dialog, there is nothing to replace, and
  // PathsWithVersion would throw.
  if ((later->Fields() == old && !hasOtherFonts) || !PlaceOfItem(document, *item)) return;
  // Words that switch between horizontal and vertical take up quite another shape, so they are
  // placed afresh in the middle of the view.
  if (IsVertical(later->Fields().wording.alignment) != IsVertical(old.wording.alignment))
    later = PlaceRealTextInView(*later, view);
  later = FittedToSide(later, PixelBoundsOf(*item, document), document);
  ChangePaths(kCmdChangeWords, document, PathsWithVersion(document, later));
  // The colour window borrows a tool.
  if (!TPickedWords::Running()) TPickedWords::Pick(view, later);
}

TextItemRef WordsAt(const TImageView& view, LongPoint point) {
  return FindRealTextAt(view.Document(), view.GetZoom().ViewToImageReal(ToRealPoint(point)));
}

bool PressOnWords(TImageView& view, LongPoint point, const platform::MouseEvent& event) {
  const TextItemRef item = WordsAt(view, point);
  if (item) StartWordsTracker(TPickedWords::Pick(view, item), {BoxHit::kInside}, event);
  return item != nullptr;
}

// A click on other words is meant for those, also where a handle lies over them.
BoxHit HitOfPickedWords(const TImageView& view, LongPoint point) {
  const TPickedWords* words = TPickedWords::Running();
  if (!words || &words->View() != &view) return {};
  const BoxHit hit = words->Box().HitTest(point);
  const TextItemRef top = WordsAt(view, point);
  // Where no words lie under the point, the hit stands, as handles also reach beyond the letters.
  return top && top != words->Item() ? BoxHit{} : hit;
}

// Current while words have handles. It handles presses on the picked words itself and passes
// others on to the tool that follows.
class TTextTransformTool : public TTool {
public:
  TTextTransformTool()
      : TTool({.id = ToolId::kTextTransform, .name = kTextWordsTool, .hint = kHintWordsTool}) {}

  void SetCursor(TImageView& view, LongPoint point) override {
    const BoxHit hit = HitOfPickedWords(view, point);
    if (hit.kind == BoxHit::kNothing) return SetCursorById(kCursorArrow);
    SetCursorById(hit.kind == BoxHit::kInside ? kCursorMoveSelection
                                              : TPickedWords::Running()->Box().CursorFor(hit));
  }

  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent& event) override {
    TPickedWords* words = TPickedWords::Running();
    // A second click opens the dialog through a posted action, not from within the press.
    if (const BoxHit hit = HitOfPickedWords(view, point); hit.kind != BoxHit::kNothing)
      return event.clicks > 1 ? PostRetyping(view) : StartWordsTracker(*words, hit, event);
    if (words) words->Accept();
    // If this tool were still current, the next line would call this very method again without
    // end.
    if (IsCurrent()) SetCurrentTool(ToolId::kDefault);
    Tools().Current().MouseDown(view, point, event);
  }

  void Deactivate() override {
    // Finish, unlike Accept, doesn't bring back the earlier tool, which would get in the way of
    // the one about to become current.
    if (TPickedWords::Running()) TPickedWords::Running()->Finish();
  }
};

// In the order in which they were added. Of a card, only those on the side that is shown.
std::vector<TextItemRef> WordsInView(const TImageView& view) {
  std::vector<TextItemRef> words;
  if (!AreWordsShown(view.Document())) return words;
  for (const TPathRef& path : PathsOf(view.Document())) {
    auto item = std::dynamic_pointer_cast<const TRealTextItem>(path);
    if (item && PixelBoundsOf(*item, view.Document()).Overlaps(view.ShownPart())) words.push_back(item);
  }
  return words;
}

// Tab goes from one to the next, and after the last on to the buttons of the frame.
bool TabToWords(const platform::KeyEvent& key, TImageView& view) {
  if (key.key != platform::Key::kTab || key.modifiers.control || key.modifiers.alt) return false;
  const ToolId tool = Tools().Current().Id();
  TPickedWords* picked = TPickedWords::Running();
  const bool maySelect = picked || tool == ToolId::kDefault || tool == ToolId::kMove;
  if (!maySelect || view.Document().Selection().HasSelection()) return false;

  std::vector<TextItemRef> words = WordsInView(view);
  // Reversing the list lets the same forward search go backwards. With the second of three picked,
  // Tab leads to the third and Shift-Tab to the first.
  if (key.modifiers.shift) std::ranges::reverse(words);
  auto next = words.begin();
  if (picked) next = std::ranges::find(words, picked->Item());
  if (picked && next != words.end()) ++next;
  // Reached after the last words, with none in view, or when the picked ones are out of view.
  // Returning false leaves the key to others.
  if (next == words.end()) {
    if (picked) picked->Accept();
    return false;
  }
  TPickedWords::Pick(view, *next).LetEnterRetype();
  const LongRect bounds = view.GetZoom().ImageToViewRect(PixelBoundsOf(**next, view.Document()));
  view.RevealRect(bounds, bounds.Size());
  return true;
}

}  // namespace

void PostRetyping(TImageView& view) {
  PostAction(&view.Document(), [] {
    // The words are looked up when the action runs, so a pick that ended since then opens no
    // dialog.
    if (const TPickedWords* words = TPickedWords::Running()) EditRealText(words->View(), words->Item());
  });
}

void InstallWordsTool(Features& features) {
  AddTool<TTextTransformTool>(features);
  // Through these hooks, code that handles presses for other tools can find words and start a pick
  // with a drag.
  features.Shared<WordsHooks>() = {
      .areAt = [](const TImageView& view, LongPoint point) { return WordsAt(view, point) != nullptr; },
      .press = PressOnWords};
  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(kCmdAddWords, kAlways, [](const ViewMenuState& state) { AddRealText(state.view); });
  commands.AddKeys(TabToWords);
}
