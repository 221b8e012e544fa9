/*
 * Runs the Commands palette: the panel owns the list of entries, and the view shows a copy of it
 * as buttons. Changes in the menus reach the list through FollowMenus; loading and resetting go
 * through Join, which resolves and refreshes the new entries before it merges them. A command is
 * sent from a button in the view, from the pop-up menu, or from a function key that the filter on
 * the application hands to PressKey. Each change of the list has to end in ShowEntries, or the
 * view would go on showing its old copy.
 */
#include "shell/commands_palette/commands_panel.h"

#include <algorithm>

#include "codes/shell/commands_palette.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/application/application_base.h"
#include "framework/events/event_filter.h"
#include "framework/features/features.h"
#include "framework/files/settings_files.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "framework/windows/input_routing.h"
#include "shell/commands_palette/commands_view.h"

namespace {

constexpr FourCharCode kCommandSetType = "7QFK"_code;
constexpr int16_t kMostCommandColumns = 8;

enum class Joining { kReplace, kAppend };

class TCommandsPanel : public TPalettePanel {
public:
  using TPalettePanel::TPalettePanel;

  void FollowMenus() {
    // The view is redrawn and measured again only if a name or state has really changed.
    if (RefreshCommandEntries(entries_)) ShowEntries();
  }

  void PopUp(LongPoint screenPoint) {
    // The menus are brought up to date first, because the items below depend on names and states
    // that come from them.
    Application().UpdateMenusIfStale();
    platform::Menu menu;
    for (const CommandEntry& entry : entries_) {
      if (entry.name.empty()) continue;
      menu.items.push_back(
          {.text = EscapeMenuItemText(entry.name), .command = entry.command, .enabled = entry.enabled});
    }
    const auto choice = platform::PopUpMenu(menu, LongRect::At(screenPoint, {}));
    if (choice) Application().DispatchMenuCommand(choice->command, platform::CurrentModifiers());
  }

  // Answers whether a button has the key.
  bool PressKey(int key) {
    const auto entry = std::ranges::find_if(
        entries_, [=](const CommandEntry& each) { return each.key == key && each.command != kCmdNotFound; });
    if (entry == entries_.end()) return false;
    // Shift is not passed on, as it has already served to choose the button: Shift with F5 looks
    // for key -5.
    Application().DispatchMenuCommand(entry->command);
    return true;
  }

  void Load(Joining joining) {
    const auto read = [&](TByteReader& reader, const ChosenSettingsFile& file) {
      CommandEntries loaded = ReadCommandSet(reader);
      // Set after the read, so a file that raises a failure does not change the name that Save
      // proposes.
      fileName_ = ReduceToFileName(file.path);
      // A set without a usable entry leaves the present buttons alone, even when they were to be
      // replaced.
      if (loaded.empty()) return Application().Beep();
      Join(std::move(loaded), joining);
    };
    const std::string title = joining == Joining::kAppend ? GetString(kStringAppendCommandsTitle) : "";
    ChooseAndReadFile({kCommandSetType}, kTextLoadingCommands, read, title);
  }

  void Save() {
    // Brings the paths in line with the numbers before they are written, since it is the path that
    // wins when the file is loaded again.
    ResolveCommandEntries(entries_);
    ChooseAndWriteFile(fileName_.empty() ? GetPanelTitle() : fileName_, kCommandSetType, kTextSavingCommands,
                       [this](TByteWriter& writer) { WriteCommandSet(writer, entries_); });
  }

  void Reset() {
    // A full list has no room to append to, so the question is a different one.
    const AlertNumber question =
        entries_.size() < kMostCommandEntries ? kAlertResetCommands : kAlertResetFullCommands;
    // Alt skips the question and replaces the list at once. Of the answers, yes replaces, cancel
    // does nothing, and any other appends the defaults.
    const int answer = Application().AltDownAtCommand() ? kAnswerYes : AlertWithAnswer(question);
    if (answer == kAnswerCancel) return;
    Join(DefaultCommandEntries(), answer == kAnswerYes ? Joining::kReplace : Joining::kAppend);
  }

  void ReadSettings(TByteReader* reader) override {
    // Pinned from 1 to 8: the view divides by the number of columns, so it must not be 0. Without
    // a reader there are no settings, and the panel starts with one column and the default
    // buttons.
    columns_ = reader ? reader->ReadPinnedShort(1, kMostCommandColumns) : 1;
    entries_ = reader ? ReadCommandEntries(*reader) : CommandEntries();
    if (entries_.empty()) entries_ = DefaultCommandEntries();
    RefreshCommandEntries(entries_);
    ShowEntries();
  }

  void WriteSettings(TByteWriter& writer) const override {
    // The columns come before the entries, in the order in which ReadSettings takes them.
    writer.WriteShort(columns_);
    WriteCommandEntries(writer, entries_);
  }

private:
  void Join(CommandEntries more, Joining joining) {
    // Numbers are settled before names are fetched by them. Both happen before the merge, so that
    // AppendCommandEntries can tell which entries have a command and may claim a key.
    ResolveCommandEntries(more);
    RefreshCommandEntries(more);
    if (joining == Joining::kReplace) entries_.clear();
    AppendCommandEntries(entries_, more);
    ShowEntries();
  }

  void ShowEntries() {
    auto& grid = RequireSubView<TCommandsView>("cuts"_code);
    // The grid needs its entries before it is asked for its size, which follows from the number of
    // buttons that have a name.
    grid.ShowEntries(entries_, columns_);
    if (grid.PreferredSize() != GetStandardSize()) SetStandardSize(grid.PreferredSize());
  }

  // Includes entries without a name, which the view leaves out, so a position in this list is not
  // a button number in the view.
  CommandEntries entries_;
  int16_t columns_ = 1;
  // The last file loaded, without its folder. While it is empty, Save proposes the panel's title.
  std::string fileName_;
};

// On the application, so it gets the keys that no target before has used.
class TFunctionKeyFilter : public TEventFilter {
public:
  explicit TFunctionKeyFilter(TCommandsPanel& panel) : TEventFilter("fkey"_code), panel_(&panel) {}

  void PassEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    TInputEventRecord* input = number == kEventKeyDown ? KeyRecordOf(event) : nullptr;
    // Takes has already run the command when it answers true. The event is then marked as taken
    // and goes no further; all others go on to the base class.
    if (!input || !Takes(*input->Key())) return TEventFilter::PassEvent(number, source, event);
    input->taken = true;
  }

private:
  bool Takes(const platform::KeyEvent& key) {
    using platform::Key;
    // With Alt the key passes on, so Alt+F4 does not press the button of F4.
    if (key.key < Key::kF2 || key.key > Key::kF12 || key.modifiers.alt) return false;
    if (key.action != platform::KeyEvent::Action::kDown || !panel_) return false;
    // F5 gives 5, and -5 with Shift, the form in which CommandEntry holds its key. This relies on
    // the function keys having consecutive values in the enumeration.
    const int number = int(key.key) - int(Key::kF1) + 1;
    return panel_->PressKey(key.modifiers.shift ? -number : number);
  }

  // Weak, because the filter belongs to the application and must not keep the panel or use it once
  // it is gone.
  TWeakRef<TCommandsPanel> panel_;
};

}  // namespace

void InstallCommandsPalette(Features& features) {
  RegisterClass<TCommandsPanel>("TCommandsPanel");
  RegisterClass<TCommandsView>("TCommandsView");
  auto& panel = AddPanel<TCommandsPanel>(features, {.view = kViewCommandsPanel,
                                                    .title = kTextCommandsPanel,
                                                    .command = kCmdShowCommands,
                                                    .popoutMenu = kMenuCommandsPanel,
                                                    .section = "shrt"_code,
                                                    .sectionVersion = 2,
                                                    .settingsComeFirst = true});

  // The handlers refer to the panel without owning it, so they must not be called after its end.
  features.Commands().Add(kCmdLoadCommands, kAlways, [&] { panel.Load(Joining::kReplace); });
  features.Commands().Add(kCmdAppendCommands, kAlways, [&] { panel.Load(Joining::kAppend); });
  features.Commands().Add(kCmdSaveCommands, kAlways, [&] { panel.Save(); });
  features.Commands().Add(kCmdResetCommands, kAlways, [&] { panel.Reset(); });

  features.Listen(Application().Hooks().menusSetUp, [&] { panel.FollowMenus(); });
  features.Listen(Application().Hooks().commandsPopupRequested, [&](LongPoint point) { panel.PopUp(point); });
  Application().AddFilter(std::make_unique<TFunctionKeyFilter>(panel));
}
