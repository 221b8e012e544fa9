/*
 * Puts a small image document and its view into a palette, and connects them with menu commands, a
 * lock, files and the stored settings. The panel reaches the pixels through Pad() and the view
 * through PadView(), and the commands at the end go through the same two. The lock is a flag in
 * the view; the check box, the menu command and the settings all set it through SetLocked. The
 * commands that change the pad's pixels are disabled while it is locked, but Copy and Save are
 * not.
 */
#include "tools/scratch_pad/scratch_panel.h"

#include <memory>

#include "codes/commands/fill.h"
#include "codes/framework/palettes.h"
#include "codes/tools/scratch_pad.h"
#include "commands/clipboard/cut_copy.h"
#include "commands/clipboard/paste.h"
#include "commands/fill/pattern.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "document/view/view_hooks.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/files/settings_files.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "tools/scratch_pad/scratch_document.h"

namespace {

constexpr FourCharCode kScratchSection = "scra"_code;
constexpr FourCharCode kScratchFileType = "7QSR"_code;
constexpr int16_t kScratchFileVersion = 1;

// A base, so that the document is there before its view and after it.
struct ScratchOwner {
  TScratchDocument pad;
};

class TScratchView : public ScratchOwner, public TImageView {
public:
  TScratchView() : TImageView(pad, ViewRole::kScratch) {}

  bool IsLocked() const override { return locked; }
  bool WantsHover() const override { return true; }
  void DoMouseOver(LongPoint, HoverPhase phase) override {
    if (phase == HoverPhase::kLeave) GetImageViewSignals().pointerLeft.Emit(*this);
  }

  // Public because the panel's check box is bound straight to it.
  bool locked = false;
};

class TScratchPanel : public TPalettePanel {
public:
  using TPalettePanel::TPalettePanel;

  // The base goes first, since the subview that is looked up next has to exist. That subview owns
  // the pad's view, and view_ merely points to it.
  void DoPostCreate() override {
    TPalettePanel::DoPostCreate();
    view_ = &RequireSubView<TView>("iscr"_code).AddSubView(std::make_unique<TScratchView>());
    form_ = std::make_unique<Form>(*this);
    // When the box reports a change, the flag already has its new value. SetLocked is still needed
    // to settle the pad and bring the menus up to date.
    form_->Check("lock"_code, view_->locked).OnChange([this] { SetLocked(view_->locked); });
  }

  bool IsLocked() const { return view_->locked; }

  void SetLocked(bool locked) {
    // Whatever floats is put down and Undo is ended before the lock closes, so no unfinished
    // change is left on a locked pad.
    if (locked) Pad().Settle();
    view_->locked = locked;
    // Brings the check box into line when the change came from the menu or the settings.
    form_->Refresh();
    InvalidateMenuState();
  }

  // Without a selection the whole pad takes the background colour. With one, the Clear command of
  // the photos does the work, given the state of the pad's view in place of a photo's.
  void Clear() {
    if (!Pad().Selection().HasSelection()) return Pad().FillWithBackground();
    PhotoCommandsOf(GetFeatures()).Offer(kCmdClear, CommandReach::kNoDialog, MenuStateOf(*view_));
  }

  void Load() {
    ChooseAndReadFile({kScratchFileType}, kTextLoadingScratch,
                      [this](TByteReader& reader, const ChosenSettingsFile& file) {
                        // The version is checked before the pad is touched. The name is stored
                        // last, so a load that fails leaves both the pixels and the name that Save
                        // suggests.
                        if (reader.ReadShort() != kScratchFileVersion) RaiseFailure(kErrDamagedData);
                        Pad().ReadChannels(reader);
                        fileName_ = ReduceToFileName(file.path);
                      });
  }

  void Save() {
    // Suggests the name of the file last loaded, or the panel's name from the menu if none was.
    ChooseAndWriteFile(fileName_.empty() ? StripMenuItemText(GetIndexedString(kTextScratchPanel)) : fileName_,
                       kScratchFileType, kTextSavingScratch, [this](TByteWriter& writer) {
                         writer.WriteShort(kScratchFileVersion);
                         Pad().WriteChannels(writer);
                       });
  }

  TImageView& PadView() const { return *view_; }
  TScratchDocument& Pad() const { return view_->pad; }

  // Hiding the panel settles the pad, so nothing stays afloat out of sight. Showing it picks the
  // magnification that fits and leaves the window's size alone.
  void PanelShownChanged() override {
    if (!IsPanelShown()) return Pad().Settle();
    view_->SetMagnification(view_->GetFitMagnification(WindowSizing::kKeep), WindowSizing::kKeep);
  }

  void ShowMagnification() {
    // The title names the factor when it is above 1: at 3 the text is filled in with "3".
    const int factor = view_->Magnification();
    SetPanelTitle(factor > 1 ? ExpandParamText(GetString(kStringMagnifiedScratch), {std::to_string(factor)})
                             : "");
  }

  // Without a reader the pad starts unlocked, with the spectrum. The lock can be set before the
  // pixels are read, because it doesn't hold back ReadChannels.
  void ReadSettings(TByteReader* reader) override {
    SetLocked(reader && reader->ReadBoolean());
    if (!reader) return Pad().FillWithSpectrum();
    // Not used, but it must be read so that the pixels start at the right place.
    reader->ReadShort();  // the number of channels
    Pad().ReadChannels(*reader);
  }

  // The order must match ReadSettings: lock, count, pixels. Files from Save start with a version
  // instead, so the two forms can't be exchanged.
  void WriteSettings(TByteWriter& writer) const override {
    writer.WriteBoolean(IsLocked());
    writer.WriteShort(uint16_t(Pad().CountColorChannels()));
    Pad().WriteChannels(writer);
  }

private:
  TScratchView* view_ = nullptr;
  std::unique_ptr<Form> form_;
  std::string fileName_;
};

}  // namespace

TImageView* ScratchViewAt(LongPoint screenPoint) {
  // A panel that isn't found and one of another class both give null here, which the next line
  // handles together with a hidden panel.
  const auto* panel = dynamic_cast<TScratchPanel*>(Palettes().FindPanelById(kScratchSection));
  if (!panel || !panel->IsPanelShown()) return nullptr;
  TImageView& view = panel->PadView();
  // The window test fails where another window covers the pad. The second test leaves out the rest
  // of the panel around the view.
  const bool isThere = WindowAt(screenPoint) == view.GetWindow() &&
                       view.GetVisibleRect().ContainsPoint(view.ScreenToLocalPoint(screenPoint));
  return isThere ? &view : nullptr;
}

void InstallScratchPad(Features& features) {
  RegisterClass<TScratchPanel>("TScratchPanel");
  auto& panel = AddPanel<TScratchPanel>(features, {.view = kViewScratchPanel,
                                                   .title = kTextScratchPanel,
                                                   .command = kCmdShowScratchPad,
                                                   .popoutMenu = kMenuScratchPanel,
                                                   .section = kScratchSection,
                                                   .sectionVersion = 5,
                                                   .settingsComeFirst = true});

  features.Listen(GetImageViewSignals().zoomChanged, [&](TImageView& view) {
    // The signal comes for other image views too, so the address picks out the pad's.
    if (&view == &panel.PadView()) panel.ShowMagnification();
  });
  // A rectangle on the pad goes before one on the photo.
  for (const CommandNumber number : {kCmdDefinePattern, kCmdUseAsPattern}) {
    // Both lambdas pass over the state they are given and look at the pad's view instead, when
    // they are called.
    PhotoCommandsOf(features).Override(
        number, [&](const ViewMenuState&) { return MenuStateOf(panel.PadView()).isRectangleSelected; },
        [&](const ViewMenuState&) { PostEvent(NewDefinePatternCommand(panel.PadView())); });
  }

  // Captures the panel by reference, so the lock is looked up at each call and not fixed at
  // installation.
  const auto unlocked = [&] { return !panel.IsLocked(); };
  CommandTable<>& commands = features.Commands();
  commands.Add(kCmdCopyScratch, kAlways, [&] { PostEvent(NewCopyCommand(panel.PadView())); });
  // The image is fetched when the command runs, not when it is enabled, as the clipboard can
  // change in between.
  commands.Add(
      kCmdPasteScratch, [&] { return !panel.IsLocked() && ClipboardHasImage(); },
      [&] { PostEvent(NewPasteCommand(panel.PadView(), RequireClipboardImage())); });
  commands.Add(kCmdClearScratch, unlocked, [&] { panel.Clear(); });
  commands.Add(kCmdScratchSpectrum, unlocked, [&] { panel.Pad().FillWithSpectrum(); });
  commands.Add(kCmdLoadScratch, unlocked, [&] { panel.Load(); });
  commands.Add(kCmdSaveScratch, kAlways, [&] { panel.Save(); });
  // Stays enabled while the pad is locked, or the menu couldn't unlock it; the check mark shows
  // the state.
  commands.Add(
      kCmdLockScratch, [&] { return CommandState(true).Checked(panel.IsLocked()); },
      [&] { panel.SetLocked(!panel.IsLocked()); });
}
