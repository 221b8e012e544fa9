#include "text/editing/picked_words.h"

#include <memory>
#include <utility>

#include "codes/text.h"
#include "codes/tools/move.h"
#include "commands/selection/selection_commands.h"
#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "document/view/image_view.h"
#include "framework/application/application_base.h"
#include "framework/events/command_watch.h"
#include "framework/menus/menu_commands.h"
#include "text/editing/picked_commands.h"
#include "text/editing/words_commands.h"
#include "text/editing/words_tool.h"
#include "tools/base/tool_box.h"
#include "tools/move/move_tool.h"
#include "tools/move/transform_mode.h"

namespace {

struct RunningPick {
  TWeakRef<TPickedWords> words;
};

TWeakRef<TPickedWords>& RunningWords() {
  return GetFeatures().Shared<RunningPick>().words;
}

// Wider than the words, or the handles would hide small ones and leave nothing to drag them by.
RealQuad BoxAround(const TRealTextItem& item, const TImageView& view) {
  constexpr double kGapOnScreen = 9;
  const double gap = view.GetZoom().ViewToImageReal({0, kGapOnScreen}).h;
  const RealQuad corners = item.Corners(view.Document().Resolution());
  const RealPoint across = Normalize(corners[1] - corners[0]) * gap;
  const RealPoint down = Normalize(corners[3] - corners[0]) * gap;
  return {corners[0] - across - down, corners[1] + across - down, corners[2] + across + down,
          corners[3] - across + down};
}

bool SuitsWords(const TransformStyle& style) {
  return style.action == TransformStyle::kScale || style.action == TransformStyle::kScaleInProportion;
}

}  // namespace

TPickedWords& TPickedWords::Pick(TImageView& view, TextItemRef item) {
  if (Running()) Running()->Accept();
  if (view.Document().Selection().HasSelection()) DispatchEvent(NewDropSelectionCommand(view.Document()));
  const ToolId previousTool = Tools().Current().Id() == ToolId::kMove ? ToolId::kMove : ToolId::kDefault;
  std::unique_ptr<TPickedWords> owned(new TPickedWords(view, std::move(item), previousTool));
  TPickedWords& words = *owned;
  InstallModalViewHandler(view, std::move(owned));
  RunningWords() = &words;
  SetCurrentTool(ToolId::kTextTransform);
  return words;
}

TPickedWords* TPickedWords::Running() {
  return RunningWords().Get();
}

TPickedWords::TPickedWords(TImageView& view, TextItemRef item, ToolId previousTool)
    : view_(view),
      item_(std::move(item)),
      previousTool_(previousTool),
      style_(FindTransformStyle(kCmdReshapeFreely)),
      box_(std::in_place, view, BoxAround(*item_, view), style_->handles),
      following_(view.Document().Signals().pathsChanged.Connect([this] { FollowItem(); })),
      zooming_(view.zoomChanged.Connect([this] { FollowItem(); })),
      otherCommands_(CommandStarts().Connect([this](const TCommand& command) {
        const bool isForPhoto = command.Context() == &view_.Document();
        if (isForPhoto && (command.CanUndo() || command.CausesChange())) KeepSteps();
      })) {}

void TPickedWords::FollowItem() {
  const TImageDocument& document = view_.Document();
  const std::optional<int> place = PlaceOfItem(document, *item_);
  if (!place || !AreWordsShown(document)) return Accept();
  enterRetypes_ = enterRetypes_ && PathsOf(document)[*place] == item_;
  item_ = std::static_pointer_cast<const TRealTextItem>(PathsOf(document)[*place]);
  box_->TrySetCorners(BoxAround(*item_, view_));
}

void TPickedWords::SetStyle(const TransformStyle& style) {
  style_ = &style;
  box_->SetHandles(style.handles);
}

void TPickedWords::Step(CommandNumber number, const TextItemRef& later) {
  if (later->Fields() == item_->Fields()) return;
  TImageDocument& document = view_.Document();
  if (!steps_.GetLastCommand()) {
    pathsBeforeSteps_ = document.Properties().paths;
    stateBeforeSteps_ = document.Safety().State();
  }
  steps_.PerformCommand(std::make_unique<TPathListCommand>(number, steps_, document,
                                                           SharePathList(PathsWithVersion(document, later))));
  stateOfSteps_ = document.Safety().State();
}

void TPickedWords::UndoOrRedo() {
  if (!steps_.GetLastCommand()) return TEventFilter::PassCommand(kCmdUndo);
  steps_.HandleCommand(kCmdUndo);
  stateOfSteps_ = view_.Document().Safety().State();
}

void TPickedWords::TakeStepsBack() {
  if (!steps_.GetLastCommand()) return;
  steps_.CommitLastCommand();
  TImageDocument& document = view_.Document();
  ExchangePaths(document, pathsBeforeSteps_);
  // A layer may have been hidden since, which is no command.
  const bool isAsBefore = document.Safety().State() == stateOfSteps_;
  isAsBefore ? document.Safety().CountAs(stateBeforeSteps_) : document.Safety().Change();
}

void TPickedWords::KeepSteps() {
  if (!steps_.GetLastCommand()) return;
  const CommandNumber number = steps_.GetLastCommand()->Number();
  TImageDocument& document = view_.Document();
  const TPathListRef shown = document.Properties().paths;
  const DocumentState state = document.Safety().State();
  TakeStepsBack();
  if (shown != document.Properties().paths)
    DispatchEvent(std::make_unique<TPathListCommand>(number, document, document, shown));
  document.Safety().CountAs(state);  // the photo is what it was
}

void TPickedWords::Accept() {
  if (Running() != this) return;
  Finish();
  if (Tools().Current().Id() == ToolId::kTextTransform) SetCurrentTool(previousTool_);
}

void TPickedWords::Cancel() {
  if (Running() != this) return;
  TakeStepsBack();
  Accept();
}

void TPickedWords::Finish() {
  RunningWords() = nullptr;
  following_ = {};
  zooming_ = {};
  box_.reset();
  Remove();
  KeepSteps();
  InvalidateMenuState();
}

void TPickedWords::Changed(ChangeNumber change, TRootObject&, TCommand*) {
  if (change == kChangeClosing) Accept();
}

bool TPickedWords::TakeKey(const platform::KeyEvent& key) {
  const bool retypes =
      enterRetypes_ && (key.key == platform::Key::kReturn || key.key == platform::Key::kEnter);
  if (retypes && key.action == platform::KeyEvent::Action::kDown) PostRetyping(view_);
  const auto offset = NudgeOf(key, view_);
  const bool clears = IsClearingKey(key);
  if (offset) Step(kCmdMoveWords, item_->MovedBy(ToRealPoint(*offset), view_.Document().Resolution()));
  if (clears) PassCommand(kCmdClear);
  return offset || clears || retypes;
}

Meanwhile TPickedWords::AnswerTo(CommandNumber number) const {
  if (const TransformStyle* style = FindTransformStyle(number))
    return SuitsWords(*style) ? Meanwhile::kTake : Meanwhile::kRefuse;
  return number == kCmdUndo || ActsOnPickedWords(number) ? Meanwhile::kTake : Meanwhile::kEndFirst;
}

void TPickedWords::Take(CommandNumber number) {
  if (const TransformStyle* style = FindTransformStyle(number)) return SetStyle(*style);
  if (number == kCmdUndo) return UndoOrRedo();
  PerformOnPickedWords(number, view_, item_);
}

void TPickedWords::PassSetupMenus() {
  TEventFilter::PassSetupMenus();
  EnableCommand(kCmdAcceptModalView);
  EnableCommand(kCmdCancelModalView);
  for (const TransformStyle& style : TransformStyles()) {
    if (SuitsWords(style)) {
      SetCommandState(style.command, true, &style == style_);
    } else {
      GreyCommand(style.command, kAlertWordsStayUpright);
    }
  }
  SetUpMenusForPickedWords(view_.Document(), *item_);
  steps_.SetupMenus();
}

void AddAndPick(CommandNumber number, TImageView& view, const TextItemRef& item) {
  TImageDocument& document = view.Document();
  auto command = std::make_unique<TPathListCommand>(number, document, PathsWithAdded(document, item));
  if (document.Selection().HasSelection()) command->ChainCommand(NewDropSelectionCommand(document));
  DispatchEvent(std::move(command));
  SetWordsShown(document, true);
  if (PlaceOfItem(document, *item)) TPickedWords::Pick(view, item);
}
