/*
 * Shows the Info palette and keeps it in step with the last readout, the settings and the ruler
 * unit. UpdateInfo keeps each readout and Redisplay turns it into blocks of lines with
 * BuildInfoDisplay; the view takes the blocks, and the palette then takes the height that the view
 * needs. A change of settings or unit goes through Redisplay with the kept readout, so it needs no
 * pointer move. The view works out every box from its block list, so that drawing, named parts and
 * clicks agree on where things are. The menu commands write into the same settings object that the
 * palette stores.
 */
#include "document/info/info_panel.h"

#include <algorithm>
#include <utility>

#include "codes/document/info.h"
#include "document/info/info_updates.h"
#include "framework/dialogs/settings_record.h"
#include "framework/events/command_popup.h"
#include "framework/features/features.h"
#include "framework/menus/menu.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "graphics/drawing/drawing.h"
#include "platform/look.h"

namespace look = platform::look;

namespace {

constexpr FourCharCode kInfoPanelId = "info"_code;
constexpr int32_t kBlockPadding = 5;
constexpr int32_t kIconColumn = 36;
constexpr int32_t kRightMargin = 12;

// A menu of 0 means that the icon takes no click, is drawn in the soft colour and is not named
// among the view's parts.
struct BlockLook {
  IconNumber icon;
  MenuNumber menu = 0;  // for a click on the icon
};

// By InfoBlock::Kind.
constexpr BlockLook kBlockLooks[] = {{kIconInfoColor, kMenuFirstReadout},
                                     {kIconInfoColor, kMenuSecondReadout},
                                     {kIconInfoPosition, kMenuInfoUnits},
                                     {kIconInfoAnchor},
                                     {kIconInfoOffset},
                                     {kIconInfoAngle},
                                     {kIconInfoSize}};

// For each readout, in the order of kReadoutSpaces.
constexpr CommandNumber kSpaceCommands[2][kReadoutSpaces.size()] = {
    {kCmdFirstReadoutActual, kCmdFirstReadoutGray, kCmdFirstReadoutRGB, kCmdFirstReadoutHSB},
    {kCmdSecondReadoutActual, kCmdSecondReadoutGray, kCmdSecondReadoutRGB, kCmdSecondReadoutHSB}};

// The kind's number is the index, so a new Kind needs its row at the same place in kBlockLooks.
const BlockLook& LookOf(const InfoBlock& block) {
  return kBlockLooks[static_cast<int>(block.kind)];
}

// The padding counts above and below the lines, and the last 1 is the row for the dividing line
// under the block. Three lines make 3 * kSmallLineHeight + 11.
int32_t HeightOf(const InfoBlock& block) {
  return static_cast<int32_t>(block.lines.size()) * look::kSmallLineHeight + 2 * kBlockPadding + 1;
}

}  // namespace

class TInfoView : public TView {
public:
  using TView::TView;

  const InfoDisplay& Display() const { return display_; }

  // Equal contents return early, so a pointer move that changes no figure causes no repaint.
  void SetDisplay(InfoDisplay display) {
    if (display == display_) return;
    display_ = std::move(display);
    InvalidateAll();
  }

  // The top of the block one past the last is the sum of all heights, and 0 for an empty display.
  int32_t NeededHeight() const { return BlockTop(display_.size()); }

private:
  // `block` may equal the number of blocks, as NeededHeight has it, but must not be greater.
  int32_t BlockTop(size_t block) const {
    int32_t top = 0;
    for (size_t before = 0; before < block; ++before) top += HeightOf(display_[before]);
    return top;
  }

  // Points and sizes have the vertical part first. The box is the whole icon column of the block,
  // so a click beside the icon counts too; one row is left off for the dividing line.
  LongRect IconBox(size_t block) const {
    return LongRect::At({BlockTop(block), 0}, {HeightOf(display_[block]) - 1, kIconColumn});
  }

  LongRect LineBox(size_t block, size_t line) const {
    const int32_t top = BlockTop(block) + kBlockPadding + static_cast<int32_t>(line) * look::kSmallLineHeight;
    return {top, kIconColumn, top + look::kSmallLineHeight, Size().h - kRightMargin};
  }

  void Draw(GraphicsPort& port, const LongRect& area) override {
    FillRectSolid(port, area, ToRGB16Color(look::kPanel));
    for (size_t block = 0; block < display_.size(); ++block) {
      const int32_t top = BlockTop(block);
      // This is the last row of the block above, the one that HeightOf adds, so the line crosses
      // no text. The first block has nothing above it to be divided from.
      if (block > 0) FillRectSolid(port, {top - 1, 0, top, Size().h}, ToRGB16Color(look::kLine));
      const BlockLook& blockLook = LookOf(display_[block]);
      DrawSmallIcon(port, blockLook.icon, IconBox(block), blockLook.menu ? look::kAccent : look::kSoft);
      for (size_t line = 0; line < display_[block].lines.size(); ++line) {
        const auto& [label, value] = display_[block].lines[line];
        LongRect box = LineBox(block, line);
        DrawLabel(port, label, box, {.color = look::kSoft});
        // The label stays at the left of the box; moving the left edge to the text's width from
        // the right makes the value end at the right margin.
        box.left = box.right - MeasureLabel(value);
        DrawLabel(port, value, box);
      }
    }
  }

  // Uses the boxes that Draw uses. An icon is a part only where it opens a menu, and takes that
  // menu's title as its name; a line gives its label as the name and its figure as the value.
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override {
    for (size_t block = 0; block < display_.size(); ++block) {
      if (const MenuNumber menu = LookOf(display_[block]).menu)
        parts.push_back({.name = GetMenuRecord(menu).title, .bounds = IconBox(block), .value = {}});
      for (size_t line = 0; line < display_[block].lines.size(); ++line) {
        const auto& [label, value] = display_[block].lines[line];
        parts.push_back({.name = label,
                         .role = platform::NamedPart::Role::kText,
                         .bounds = LineBox(block, line),
                         .value = value});
      }
    }
  }

  void DoMouseCommand(LongPoint point, const platform::MouseEvent&) override {
    for (size_t block = 0; block < display_.size(); ++block) {
      const MenuNumber menu = LookOf(display_[block]).menu;
      // Adding the screen place of the view's own origin turns the box from view into screen
      // coordinates for the popup. Clicks on lines, or on icons without a menu, fall through and
      // do nothing.
      if (menu && IconBox(block).ContainsPoint(point))
        return PopUpCommands(menu, IconBox(block) + LocalToScreenPoint({}));
    }
  }

  InfoDisplay display_;
};

// Redisplay uses view_ without a check, so this has to run before UpdateInfo, ReadSettings or a
// change of units can reach it. For the same reason the view is found before the signal is
// connected.
void TInfoPanel::DoPostCreate() {
  TPalettePanel::DoPostCreate();
  view_ = &RequireSubView<TInfoView>("infv"_code);
  unitsChanged_ = GetPreferencesSignals().unitsChanged.Connect([this] { Redisplay(); });
}

const InfoDisplay& TInfoPanel::Display() const {
  return view_->Display();
}

void TInfoPanel::UpdateInfo(const InfoReadout& readout) {
  readout_ = readout;
  Redisplay();
}

void TInfoPanel::Redisplay() {
  view_->SetDisplay(BuildInfoDisplay(readout_, settings_, GetPreferences().rulerUnit));
  // Height first: the lines decide it, while the width stays what it was.
  const LongPoint size = {view_->NeededHeight(), GetStandardSize().h};
  // Most readouts change figures and not the number of lines, so the palette is resized only when
  // the height differs.
  if (size == GetStandardSize()) return;
  SetMinimumSize(size);
  SetStandardSize(size);
}

// While the palette is hidden, ShownInfoPanel gives null and no readout arrives. On being shown it
// therefore fetches one for where the pointer is now.
void TInfoPanel::PanelShownChanged() {
  if (IsPanelShown()) TrackMousePosition(platform::PointerPosition());
}

void TInfoPanel::ReadSettings(TByteReader* reader) {
  // Starts from the defaults, which are also what a null reader leaves. The object is assigned in
  // place because the menu commands hold references into it.
  settings_ = {};
  if (reader) {
    FieldExchange fields(*reader);
    settings_.Exchange(fields);
  }
  Redisplay();
}

void TInfoPanel::WriteSettings(TByteWriter& writer) const {
  FieldExchange fields(writer);
  // Exchange may correct the fields it is given and is not const, so it works on a copy here.
  InfoSettings(settings_).Exchange(fields);
}

TInfoPanel* ShownInfoPanel() {
  // The cast passes a null on, so a panel that is not found and one that is hidden look the same
  // to callers.
  auto* panel = dynamic_cast<TInfoPanel*>(Palettes().FindPanelById(kInfoPanelId));
  return panel && panel->IsPanelShown() ? panel : nullptr;
}

void InstallInfoPanel(Features& features) {
  RegisterClass<TInfoPanel>("TInfoPanel");
  RegisterClass<TInfoView>("TInfoView");
  auto& panel = AddPanel<TInfoPanel>(features, {.view = kViewInfoPanel,
                                                .title = kTextInfoPanel,
                                                .command = kCmdShowInfo,
                                                .popoutMenu = kMenuInfoPanel,
                                                .section = "info"_code,
                                                .sectionVersion = 14,
                                                .settingsComeFirst = true});
  features.Section<TSettingsRecord>(kInfoOptionsSection);

  CommandTable<>& commands = features.Commands();
  // The handlers run long after this function has returned. They refer to the palette itself,
  // which has to live as long as the commands do.
  commands.Add(kCmdInfoOptions, kAlways,
               [&] { RunInfoOptionsDialog(panel.Settings(), [&] { panel.Redisplay(); }); });
  // The commands from pixels to picas must be numbered in the order of RulerUnit, as the handler's
  // number is cast straight to it. The palette is not redrawn here, since it listens for the
  // change of units.
  commands.AddRange(
      kCmdUnitsPixels, kCmdUnitsPicas - kCmdUnitsPixels + 1,
      [](int unit) { return CommandState(true).Checked(GetPreferences().rulerUnit == RulerUnit(unit)); },
      [](int unit) { SetRulerUnits(RulerUnit(unit)); });
  for (size_t readout = 0; readout < std::size(kSpaceCommands); ++readout) {
    // Row 0 of kSpaceCommands belongs to colors[0] and row 1 to colors[1]. The reference leads
    // into the palette's own settings, so the check marks also follow what the dialog or
    // ReadSettings puts there.
    ReadoutSpace& chosen = panel.Settings().colors[readout].space;
    for (size_t item = 0; item < kReadoutSpaces.size(); ++item) {
      const ReadoutSpace space = kReadoutSpaces[item];
      commands.Add(
          kSpaceCommands[readout][item],
          [&chosen, space] { return CommandState(true).Checked(chosen == space); },
          [&chosen, &panel, space] {
            // Only the space changes; choosing one for a readout that is switched off does not
            // switch it on.
            chosen = space;
            panel.Redisplay();
          });
    }
  }
}
