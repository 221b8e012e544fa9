/*
 * Runs the dialogs that edit halftone screens, and leaves the caller's value alone until the user
 * has accepted. Each Edit method copies the value in with Set, runs the form, and writes the
 * result back only once Run has returned. In between, the controls are bound to members of the
 * dialog, so Set has to refresh the form after it changes them. Loading a file or the defaults
 * goes through the same Set. InstallScreenDialogs has to run before any dialog is opened.
 */
#include "print/screens/screen_dialogs.h"

#include <algorithm>
#include <functional>

#include "codes/print/screens.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/menus/menu.h"
#include "framework/views/view_registry.h"
#include "platform/event_loop.h"
#include "print/screens/halftone_cluster.h"
#include "print/screens/screen_files.h"

namespace {

using Inks = HalftoneScreenSet::Inks;

// Each of these is the code of a settings section that InstallScreenDialogs adds and RunAt looks
// up, so a new dialog needs its code in both places.
constexpr FourCharCode kBitmapScreenPosition = "bmsL"_code;
constexpr FourCharCode kGrayScreenPosition = "hsmL"_code;
constexpr FourCharCode kInkScreensPosition = "hscL"_code;
constexpr FourCharCode kAutoScreensPosition = "ahsL"_code;

void RunAt(Form& form, FourCharCode position) {
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(position));
}

// The file takes four screens, so the one screen goes into all of them. Reading takes the first
// back, and the dialog for four inks can load the same file.
void SaveScreen(ScreenFlags flags, const HalftoneScreen& screen) {
  HalftoneScreenSet four(Inks::kProcess);
  four.flags = flags;
  four.screens.fill(screen);
  WriteScreenFile(four, kStringScreenFileName, kTextSavingScreen);
}

class TBitmapScreen final : public TKVDialog {
public:
  using TKVDialog::TKVDialog;

  void DoPostCreate() override {
    TKVDialog::DoPostCreate();
    form_.emplace(*this);
    RequireSubView<THalftoneCluster>("half"_code).BindPlain(*form_, shown_);
    form_->Button("load"_code, [this] {
      if (const auto read = ReadScreenFile(kTextLoadingScreen)) Set(read->screens.front());
    });
    form_->Button("save"_code, [this] {
      if (Validate()) SaveScreen({.printerDefault = false}, shown_);
    });
  }

  void Edit(HalftoneScreen& screen) {
    Set(screen);
    RunAt(*form_, kBitmapScreenPosition);
    screen = shown_;
  }

private:
  void Set(const HalftoneScreen& screen) {
    shown_ = screen;
    // A custom shape turns into a diamond and its text is dropped, whether it comes from the
    // caller or a file: kCustom with "{pop}" is shown as kDiamond with no text.
    if (shown_.shape == DotShape::kCustom) shown_.shape = DotShape::kDiamond;
    shown_.spotFunction.clear();
    form_->Refresh();
  }

  // The form is bound to this screen, which is declared first and so is destroyed after the form.
  HalftoneScreen shown_;
  std::optional<Form> form_;
};

// What the dialogs for one screen and for four share.
class TScreenDialog : public TLoadSaveDialog {
public:
  using TLoadSaveDialog::TLoadSaveDialog;

  void DoPostCreate() override {
    TLoadSaveDialog::DoPostCreate();
    form_.emplace(*this);
    form_->Check("pdef"_code, flags_.printerDefault);
    form_->Check("accu"_code, flags_.accurate).EnabledIf(hasOwnScreens_);
    Cluster().Bind(*form_, shown_);
    form_->Item("half"_code).EnabledIf(hasOwnScreens_);
    SetLoadSaveMode(true);
  }

protected:
  THalftoneCluster& Cluster() { return RequireSubView<THalftoneCluster>("half"_code); }

  ScreenFlags flags_;
  HalftoneScreen shown_;
  // Asked anew at each call, so the items follow the check box while the form runs. It holds this,
  // so a dialog must not be copied or moved.
  const std::function<bool()> hasOwnScreens_ = [this] { return !flags_.printerDefault; };
  std::optional<Form> form_;
};

class TScreenDialogM final : public TScreenDialog {
public:
  using TScreenDialog::TScreenDialog;

  void Edit(SingleScreenSet& screen) {
    Set(screen);
    RunAt(*form_, kGrayScreenPosition);
    screen = {flags_, shown_};
  }

private:
  void Set(const SingleScreenSet& screen) {
    flags_ = screen.flags;
    shown_ = screen.screen;
    form_->Refresh();
  }

  // A cancelled or failed read gives nothing, and leaves the form as the user had it. Of a file's
  // four screens the first is taken.
  void LoadSettings(SettingsPlace place) override {
    if (place == SettingsPlace::kDefaults) return Set(GetScreenPreferences().grayScreen);
    if (const auto read = ReadScreenFile(kTextLoadingScreen)) Set({read->flags, read->screens.front()});
  }

  void SaveSettings(SettingsPlace place) override {
    if (place == SettingsPlace::kDefaults) {
      GetScreenPreferences().grayScreen = {flags_, shown_};
      return;
    }
    SaveScreen(flags_, shown_);
  }
};

bool SameShape(const HalftoneScreen& a, const HalftoneScreen& b) {
  return a.shape == b.shape && a.spotFunction == b.spotFunction;
}

void AskForAutoScreens(HalftoneScreenSet& set, Inks inks) {
  ScreenPreferences& last = GetScreenPreferences();
  Form form(kViewAutoScreens);
  form.Measure("prnt"_code, last.autoResolution, last.autoResolutionUnit);
  form.Measure("scrn"_code, last.autoFrequency, last.autoFrequencyUnit);
  form.Check("accu"_code, set.flags.accurate);
  RunAt(form, kAutoScreensPosition);

  ComputeAutoScreens({.resolution = last.autoResolution,
                      .frequency = last.autoFrequency,
                      .accurate = set.flags.accurate,
                      .rotate = inks == Inks::kDuotone,
                      .unit = last.autoFrequencyUnit},
                     set.screens);
  // Reached only when the form was accepted. The computed screens would otherwise stay greyed if
  // the printer's own screen was on.
  set.flags.printerDefault = false;
  for (HalftoneScreen& screen : set.screens) screen.unit = last.autoFrequencyUnit;
}

// Holds four screens, of which the fields show one. Edits go to shown_, while screens_ keeps the
// others; Get puts the two together, so code that needs the whole set has to go through it.
class TScreenDialogC final : public TScreenDialog {
public:
  using TScreenDialog::TScreenDialog;

  void DoPostCreate() override {
    TScreenDialog::DoPostCreate();
    form_->Choice("ink "_code, chosenInk_).EnabledIf(hasOwnScreens_).OnChange([this] { ShowChosenInk(); });
    form_->Check("same"_code, sameShape_).EnabledIf(hasOwnScreens_);
    form_->Button("auto"_code, [this] {
      if (!Validate()) return;
      // Works on a copy, so when the second form is cancelled, Set is not reached and the screens
      // stay as they were.
      HalftoneScreenSet set = Get();
      AskForAutoScreens(set, inks_);
      Set(set);
    });
  }

  void Edit(HalftoneScreenSet& set, Inks inks) {
    // Get and Defaults depend on inks_, and the refresh in Set has to find the right menu, so both
    // are settled before Set.
    inks_ = inks;
    if (IsDuotone()) form_->Get<TPopup>("ink "_code).SetMenu(GetMenuRecord(kMenuDuotoneInks), 1);
    Set(set);
    const platform::InputFilter keys(std::bind_front(&TScreenDialogC::ChooseInkByKey, this));
    RunAt(*form_, kInkScreensPosition);
    set = Get();
  }

private:
  bool IsDuotone() const { return inks_ == Inks::kDuotone; }

  void Set(const HalftoneScreenSet& set) {
    flags_ = set.flags;
    screens_ = set.screens;
    // Both go back to 0 together with shown_, or Get would store the first ink's screen under
    // another ink.
    shownInk_ = chosenInk_ = 0;
    shown_ = screens_.front();
    sameShape_ = std::ranges::all_of(screens_, std::bind_front(SameShape, shown_));
    form_->Refresh();
  }

  // The shown ink's unit goes to all four, with the frequencies left as they are. A shared shape
  // is spread as well: with ink 1 shown as kLine, all four become lines, but each keeps its own
  // angle.
  HalftoneScreenSet Get() const {
    HalftoneScreenSet set(inks_);
    set.flags = flags_;
    set.screens = screens_;
    set.screens[shownInk_] = shown_;
    for (HalftoneScreen& screen : set.screens) {
      screen.unit = shown_.unit;
      if (!sameShape_) continue;
      screen.shape = shown_.shape;
      screen.spotFunction = shown_.spotFunction;
    }
    return set;
  }

  // Get has to run before shownInk_ changes, since it stores shown_ under that index. When the
  // fields don't validate, the old ink stays and the choice is set back to match.
  void ShowChosenInk() {
    if (!Cluster().Validate()) {
      chosenInk_ = shownInk_;
      return;
    }
    screens_ = Get().screens;
    shownInk_ = chosenInk_;
    shown_ = screens_[shownInk_];
  }

  // With Ctrl, since the fields take plain digits.
  platform::Verdict ChooseInkByKey(const platform::InputEvent& event, const platform::InputTarget& target) {
    const auto* key = std::get_if<platform::KeyEvent>(&event);
    if (!key || !key->modifiers.control || !hasOwnScreens_() || target.window != &PlatformWindow())
      return platform::Verdict::kPass;
    // Ctrl and 3 give ink 2. The key counts as taken even when the fields don't validate and the
    // ink stays.
    for (size_t ink = 0; ink < screens_.size(); ++ink) {
      if (key->key != platform::KeyFor(char('1' + ink))) continue;
      chosenInk_ = ink;
      ShowChosenInk();
      form_->Refresh();
      return platform::Verdict::kTaken;
    }
    return platform::Verdict::kPass;
  }

  HalftoneScreenSet& Defaults() const {
    return IsDuotone() ? GetScreenPreferences().duotoneScreens : GetScreenPreferences().colorScreens;
  }

  void LoadSettings(SettingsPlace place) override {
    if (place == SettingsPlace::kDefaults) return Set(Defaults());
    if (const auto read = ReadScreenFile(kTextLoadingScreens)) Set(*read);
  }

  void SaveSettings(SettingsPlace place) override {
    if (place == SettingsPlace::kFile)
      return WriteScreenFile(Get(), kStringScreensFileName, kTextSavingScreens);
    Defaults() = Get();
  }

  Inks inks_ = Inks::kProcess;
  FourScreens screens_;  // that of the ink that is shown is out of date
  size_t shownInk_ = 0;
  size_t chosenInk_ = 0;
  bool sameShape_ = true;
};

}  // namespace

void EditBitmapScreen(HalftoneScreen& screen) {
  CreateWindowFromResource<TBitmapScreen>(kViewBitmapScreen)->Edit(screen);
}

void EditGrayScreen(SingleScreenSet& screen) {
  CreateWindowFromResource<TScreenDialogM>(kViewGrayScreen)->Edit(screen);
}

void EditInkScreens(HalftoneScreenSet& screens, Inks inks) {
  CreateWindowFromResource<TScreenDialogC>(kViewInkScreens)->Edit(screens, inks);
}

void EditScreens(PrintSettings& settings, ImageMode mode) {
  switch (mode) {
    case ImageMode::kIndexed:
    case ImageMode::kRGB:
    case ImageMode::kCMYK:
    case ImageMode::kLab: return EditInkScreens(settings.colorScreens, Inks::kProcess);
    case ImageMode::kDuotone: return EditInkScreens(settings.duotoneScreens, Inks::kDuotone);
    // Modes without a set of four screens, such as kGreyscale and kMultichannel, end up here.
    default: return EditGrayScreen(settings.grayScreen);
  }
}

void InstallScreenDialogs(Features& features) {
  InstallHalftoneCluster(features);
  RegisterClass<TBitmapScreen>("TBitmapScreen");
  RegisterClass<TScreenDialogM>("TScreenDialogM");
  RegisterClass<TScreenDialogC>("TScreenDialogC");
  for (const FourCharCode code :
       {kBitmapScreenPosition, kGrayScreenPosition, kInkScreensPosition, kAutoScreensPosition}) {
    features.Section<TSettingsRecord>(code);
  }
}
