/*
 * Shows tips, either as advice in the place of the page's text or in a modal window, and remembers
 * which of them the user still wants. Listeners set up in InstallTips post a tip when something
 * happens in the program, and the product's showTip hook leads to ShowTip, which decides whether
 * and how it appears. The wishes are kept as a preference section with one boolean for each tip.
 */
#include "product/tips/tip_manager.h"

#include <algorithm>
#include <optional>

#include "codes/color/adjustments.h"
#include "codes/commands/fill.h"
#include "codes/product/tip_window.h"
#include "codes/product/tips.h"
#include "codes/tools/move.h"
#include "codes/tools/type.h"
#include "core/scope_guard.h"
#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "document/saving/open_hooks.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/application/application_base.h"
#include "framework/application/frame_base.h"
#include "framework/controls/buttons.h"
#include "framework/controls/static_text.h"
#include "framework/features/features.h"
#include "framework/views/view_registry.h"
#include "framework/windows/window.h"
#include "platform/repeat_input.h"
#include "print/job/print_hooks.h"
#include "product/activities/activity.h"
#include "product/controller/product_app.h"
#include "product/controller/product_hooks.h"
#include "tools/crop/crop_mode.h"

namespace {

// The section is registered and looked up by this code, so both must use the same one.
constexpr FourCharCode kTipsSection = "qlcc"_code;

// Those that press its buttons, go from one to the other, or are only held for another key.
bool IsKeyOfTip(const platform::KeyEvent& event) {
  using enum platform::Key;
  constexpr platform::Key kKeys[] = {kEscape, kReturn, kEnter,   kSpace,   kTab,
                                     kShift,  kAlt,    kControl, kCapsLock};
  // Alt+D has to reach the tip's check box, though other letters close the tip.
  const bool isDontShowAgain = event.modifiers.alt && event.key == platform::KeyFor('d');
  return isDontShowAgain || std::ranges::count(kKeys, event.key) != 0;
}

// A click beside it closes it and does its work there, and so does any key that is not for the tip itself,
// and the frame's close button. It also closes when the user turns to another program.
class TQLClueCardWindow final : public TWindow {
public:
  using TWindow::TWindow;

  // By now the modal loop has its filter, and the newer one is asked first.
  void SetShown(bool shown) override {
    TWindow::SetShown(shown);
    // Whatever an earlier showing had set up is dropped first, so showing twice doesn't answer an
    // event twice, and a hidden window listens to nothing.
    inputBeside_.reset();
    programLeft_ = {};
    closingRefused_ = {};
    if (!shown) return;
    inputBeside_.emplace(std::bind_front(&TQLClueCardWindow::JudgeInput, this));
    programLeft_ = Application().Hooks().programLeft.Connect([this] { EndModal(kOkItem); });
    closingRefused_ = Application().Hooks().closingRefused.Connect([this] {
      EndModal(kOkItem);
      // The quit is posted because the modal loop is still running here; it has to end before the
      // command is carried out.
      PostPress([] { Application().DispatchMenuCommand(kCmdQuit); });
    });
  }

private:
  // Only presses are judged. Releases, movements and other kinds of input pass, and so does a
  // press of the mouse in the tip's own window.
  bool IsForTip(const platform::InputEvent& event, const platform::InputTarget& target) const {
    if (const auto* mouse = std::get_if<platform::MouseEvent>(&event))
      return mouse->action != platform::MouseEvent::Action::kDown || target.window == &PlatformWindow();
    const auto* key = std::get_if<platform::KeyEvent>(&event);
    return !key || key->action != platform::KeyEvent::Action::kDown || IsKeyOfTip(*key);
  }

  platform::Verdict JudgeInput(const platform::InputEvent& event, const platform::InputTarget& target) {
    if (IsForTip(event, target)) return platform::Verdict::kPass;
    // The filter must be gone before the input is repeated, or it would catch the same event
    // again. The original event counts as taken, since the repeated one does its work.
    inputBeside_.reset();
    EndModal(kOkItem);
    platform::RepeatInput();
    return platform::Verdict::kTaken;
  }

  std::optional<platform::InputFilter> inputBeside_;
  Connection programLeft_;
  Connection closingRefused_;
};

// They only tell how to go on, which needs no window: they take the place of the page's text.
constexpr TipNumber kTipsInStrip[] = {
    kTipPhotoArrived,       kTipAddPhotos,         kTipHappyWithIt,
    kTipSmallColorChanges,  kTipCutOutArrived,     kTipYearIsNext,
    kTipDesignIsNext,       kTipChoiceMade,        kTipSourceChosen,
    kTipSecondSourceChosen, kTipThirdSourceChosen, kTipFourthSourceChosen,
    kTipFifthSourceChosen,  kTipPatternNeedsPage,  kTipGoOn,
    kTipNextPhoto,          kTipGoOnAgain,         kTipAdding,
    kTipTakingAway,         kTipNextFreePlace,     kTipPasted,
    kTipTrimCorners,
};

struct TipOfItem {
  CommandNumber command;
  TipNumber tip;
};

constexpr TipOfItem kTipsOfItems[] = {
    {kCmdResizeByHand, kTipResize},        {kCmdStretch, kTipResize},
    {kCmdDistortByHand, kTipDistort},      {kCmdPaintedLettering, kTipDragLettering},
    {kCmdUseAsPattern, kTipPatternInFill}, {kCmdAutomaticCorrection, kTipCorrected},
};

void PostTipOfItem(CommandNumber command) {
  // The loop doesn't stop at a match, so a command may have several rows, just as several commands
  // may share a tip.
  for (const TipOfItem& row : kTipsOfItems) {
    if (row.command == command) PostTip(row.tip);
  }
}

void PostOpenTip(TImageDocument&) {
  // There may be no activity at all, and one that isn't waiting for a photo gets no tip when a
  // document opens.
  const TQLActivity* activity = ProductApp().CurrentActivity();
  if (activity && activity->AwaitsPhoto()) PostTip(kTipPhotoArrived);
}

// The two commands made here work as a pair: the one whose `showsTips` equals the option is
// checked. Choosing one also overwrites the wish for each single tip, so showing all brings back
// those that the user had turned off. The lambdas copy their values, as they are called long after
// this returns.
void AddTipsSwitch(Features& features, CommandNumber command, bool showsTips) {
  features.Commands().Add(
      command, [=] { return CommandState(true).Checked(GetProductOptions().showsTips == showsTips); },
      [=] {
        GetProductOptions().showsTips = showsTips;
        showsTips ? TipManager().WantAllTips() : TipManager().WantNoTips();
      },
      CommandReach::kUnderDialogs);
}

}  // namespace

TQLTipManager::TQLTipManager() : TPreferenceSection(kTipsSection, 2) {}

bool TQLTipManager::ShowTip(TipNumber tip) {
  // The modal window below handles events, which may ask for another tip meanwhile. That one is
  // refused, not put off, and the caller learns it from the result.
  if (showing_ || !IsTipWanted(tip) || platform::IsQuitting()) return false;
  // These return before any wish is changed, so they come again each time, until all tips are
  // turned off.
  if (std::ranges::count(kTipsInStrip, tip) != 0) {
    ProductApp().ShowAdvice(GetIndexedString({kListTips, static_cast<int16_t>(tip)}));
    return true;
  }
  // The flag is restored however this ends, even by a failure; otherwise no tip could appear
  // again.
  const ScopedValue showing(showing_, true);
  const std::unique_ptr<TWindow> window = CreateWindowFromResource(kViewTip);
  // The tip's number is also the index of its text in the list, here as in the strip, so the
  // numbers and the resource must change together.
  window->RequireSubView<TStaticText>("text"_code).SetTextFromList({kListTips, static_cast<int16_t>(tip)});
  window->PoseModally();
  // However the window was closed, this line is reached, so a ticked box counts even when a click
  // beside the tip ended it. The box must be read while the window still exists.
  SetTipWanted(tip, !window->RequireSubView<TCheckBox>("btn0"_code).IsChecked());
  return true;
}

// Without a reader, as when nothing has been stored, all tips stay wanted.
void TQLTipManager::Read(TByteReader* reader) {
  WantAllTips();
  // The booleans are stored without their numbers, so the order must be that of Write. A tip put
  // in between would shift the wishes for all those after it.
  for (TipNumber tip = 1; reader && tip <= kTipCount; ++tip) SetTipWanted(tip, reader->ReadBoolean());
}

void TQLTipManager::Write(TByteWriter& writer) {
  for (TipNumber tip = 1; tip <= kTipCount; ++tip) writer.WriteBoolean(IsTipWanted(tip));
}

TQLTipManager& TipManager() {
  return GetFeatures().SectionWithCode<TQLTipManager>(kTipsSection);
}

void InstallTips(Features& features) {
  // The window is created from a resource, which finds the class by this name, so the name must
  // match the resource and be registered before the first tip.
  RegisterClass<TQLClueCardWindow>("TQLClueCardWindow");
  auto& tips = features.Section<TQLTipManager>();
  // `tips` refers to the section that `features` holds, not to something local, so the hook can
  // still use it after this returns.
  GetProductHooks().showTip = [&](TipNumber tip) { return tips.ShowTip(tip); };
  AddTipsSwitch(features, kCmdShowAllTips, true);
  AddTipsSwitch(features, kCmdShowNoTips, false);

  // The cast throws if the application's frame is not a TFrameBase, so the frame must exist before
  // the tips are installed.
  features.Listen(dynamic_cast<TFrameBase&>(Application().Frame()).itemPerformed, PostTipOfItem);
  features.Listen(GetOpenHooks().opened, PostOpenTip);
  features.Listen(TCropMode::FrameGivenUp(), [] { PostTip(kTipFrameGone); });
  features.Listen(GetPrintHooks().printingSingly, [](const TImageDocument& document) {
    // Only a project whose settings name a sku gets this tip.
    if (!ProjectOf(document).settings.sku.empty()) PostTip(kTipSpecialPaper);
  });
  features.Listen(GetPrintHooks().previewOmitsPages, [] { PostTip(kTipOnlyOneSidePrinted); });
}
