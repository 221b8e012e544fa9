#include "text/editing/picked_commands.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "codes/commands/layers.h"
#include "codes/commands/selection.h"
#include "codes/product/buttons.h"
#include "codes/text.h"
#include "commands/clipboard/cut_copy.h"
#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "text/editing/picked_words.h"
#include "text/editing/words_commands.h"
#include "tools/base/tool_box.h"

namespace {

constexpr RealPoint kDuplicateOffsetOnScreen = {12, 12};
constexpr int kAllTheWay = std::numeric_limits<int>::max();

class TPathClipboardView final : public TClipboardView {
public:
  explicit TPathClipboardView(TextFields copied) : fields(std::move(copied)) {}

  std::string Text() const override { return TextForOtherPrograms(fields); }

  const TextFields fields;
};

void CopyRealText(TImageView& view, const TextItemRef& item) {
  DispatchEvent(
      NewClaimClipboardCommand(kCmdCopy, view, std::make_shared<TPathClipboardView>(item->Fields())));
}

void CutRealText(TImageView& view, const TextItemRef& item) {
  auto cut = NewClaimClipboardCommand(kCmdCut, view, std::make_shared<TPathClipboardView>(item->Fields()));
  cut->ChainCommand(
      std::make_unique<TPathListCommand>(kCmdCut, view.Document(), PathsWithout(view.Document(), *item)));
  DispatchEvent(std::move(cut));
}

void ClearRealText(TImageView& view, const TextItemRef& item) {
  ChangePaths(kCmdClear, view.Document(), PathsWithout(view.Document(), *item));
}

void DuplicateRealText(TImageView& view, const TextItemRef& item) {
  const RealPoint offset = view.GetZoom().ViewToImageReal(kDuplicateOffsetOnScreen);
  AddAndPick(kCmdDuplicate, view,
             TRealTextItem(item->Fields()).MovedBy(offset, view.Document().Resolution()));
}

void LetGoOfRealText(TImageView&, const TextItemRef&) {
  TPickedWords::Running()->Accept();
}

// Words from a larger photo may not fit, and their handles would be out of reach.
TextItemRef ReducedToFit(const TextFields& fields, const TImageDocument& document) {
  constexpr double kShareOfPhoto = 0.9;
  const auto item = std::make_shared<TRealTextItem>(fields);
  const RealPoint size = ToRealPoint(PixelBoundsOf(*item, document).Size());
  const double excess =
      std::max(size.v / document.GetBounds().Height(), size.h / document.GetBounds().Width());
  if (excess <= 1) return item;
  return std::static_pointer_cast<const TRealTextItem>(
      item->Mapped(AffineMatrix::Scaling(RealPoint{1, 1} * (kShareOfPhoto / excess))));
}

// At the place that they had, if all of them is in sight there.
void PastePaths(const ViewMenuState& state) {
  TextItemRef item = ReducedToFit(Clipboard().Current<TPathClipboardView>()->fields, state.document);
  SetCurrentTool(ToolId::kDefault);
  Application().PerformQueuedCommands();
  const RealRect seen = ToRealRect(state.view.VisibleImageRect());
  const Fixed resolution = state.document.Resolution();
  if (!seen.ContainsRect(ToRealRect(PixelBoundsOf(*item, state.document))))
    item = item->CentredOn((seen.TopLeft() + seen.BottomRight()) * 0.5, resolution);
  AddAndPick(kCmdPaste, state.view, item);
}

constexpr struct {
  CommandNumber number;
  void (*perform)(TImageView&, const TextItemRef&);
} kEditItems[] = {
    {kCmdCopy, CopyRealText},   {kButtonCopy, CopyRealText},        {kCmdCut, CutRealText},
    {kCmdClear, ClearRealText}, {kCmdDuplicate, DuplicateRealText}, {kCmdDeselect, LetGoOfRealText}};

constexpr struct {
  CommandNumber number;
  int steps;
} kArrangeItems[] = {{kCmdBringToFront, kAllTheWay},
                     {kCmdBringForward, 1},
                     {kCmdSendBackward, -1},
                     {kCmdSendToBack, -kAllTheWay}};

}  // namespace

std::string TextForOtherPrograms(const TextFields& fields) {
  std::string text = fields.wording.text;
  std::ranges::replace(text, '\r', '\n');
  return text;
}

bool ActsOnPickedWords(CommandNumber number) {
  const auto hasNumber = [number](const auto& item) { return item.number == number; };
  return std::ranges::any_of(kEditItems, hasNumber) || std::ranges::any_of(kArrangeItems, hasNumber);
}

void PerformOnPickedWords(CommandNumber number, TImageView& view, TextItemRef item) {
  for (const auto& edit : kEditItems) {
    if (edit.number == number) return edit.perform(view, item);
  }
  for (const auto& arrange : kArrangeItems) {
    if (arrange.number != number) continue;
    TPathList paths = PathsWithRaised(view.Document(), *item, arrange.steps);
    if (paths != PathsOf(view.Document())) ChangePaths(kCmdArrangeWords, view.Document(), std::move(paths));
  }
}

void SetUpMenusForPickedWords(const TImageDocument& document, const TRealTextItem& item) {
  for (const auto& edit : kEditItems) EnableCommand(edit.number);
  for (const auto& arrange : kArrangeItems)
    EnableCommand(arrange.number, PathsWithRaised(document, item, arrange.steps) != PathsOf(document));
}

void InstallWordsPaste(Features& features) {
  PhotoCommandsOf(features).Override(
      kCmdPaste, [](const ViewMenuState&) { return Clipboard().Current<TPathClipboardView>() != nullptr; },
      PastePaths);
}
