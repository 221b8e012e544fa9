/*
 * Lets the user edit the colour table of an indexed image. The table is unpacked into a list of
 * colours for the dialog, and packed again when the form has run. The document is not touched
 * meanwhile: a table that differs is posted as a command, which swaps it with the document's own.
 */
#include "color/modes/color_table_dialog.h"

#include <memory>
#include <utility>

#include "codes/color/modes.h"
#include "codes/color/pickers.h"
#include "color/pickers/color_list_view.h"
#include "commands/base/image_command.h"
#include "document/image/image_document.h"
#include "document/image/paint_colors.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "framework/dialogs/form.h"

namespace {

class TColorTableCommand final : public TImageCommand {
public:
  TColorTableCommand(TImageView& view, const IndexedColorTable& table)
      : TImageCommand(kCmdColorTable, view), other_(table) {}

private:
  void Do() override {
    // After the swap, `other_` holds the table that was replaced, so that doing it once more would
    // bring that one back.
    std::swap(Document().Properties().colorTable, other_);
    Document().InvalidateAll();
  }

  IndexedColorTable other_;
};

std::vector<RGB8> EntriesOf(const IndexedColorTable& table) {
  std::vector<RGB8> entries;
  for (size_t index = 0; index < table.red.size(); ++index) {
    entries.push_back({table.red[index], table.green[index], table.blue[index]});
  }
  return entries;
}

// The order of the entries is their index in the image, so it has to survive the way there and
// back. There must not be more entries than the table has room for.
IndexedColorTable TableOf(const std::vector<RGB8>& entries) {
  IndexedColorTable table;
  for (size_t index = 0; const auto& [red, green, blue] : entries) {
    table.red[index] = red;
    table.green[index] = green;
    table.blue[index++] = blue;
  }
  return table;
}

void ChangeSelectedEntry(TColorListView& list) {
  // Needs a selected entry, which is why it is called from the event of a colour in the list.
  const auto [red, green, blue] = *list.SelectedColor();
  const std::optional<ColorSpec> color =
      PickColor(GetIndexedString(kTextPickTableColor), ColorSpec::FromRGB8(red, green, blue));
  // Without an answer from the picker the entry stays as it was.
  if (color) list.ReplaceSelected(color->GetRGB8());
}

void EditColorTableWithDialog(const ViewMenuState& state, TSettingsRecord& position) {
  const IndexedColorTable& before = state.document.Properties().colorTable;
  Form form(kViewColorTable);
  auto& list = form.Get<TColorListView>("tabl"_code);
  list.SetColors(EntriesOf(before));
  form.Item("tabl"_code).On(kEventListColorReleased, [&] { ChangeSelectedEntry(list); });
  form.Run(position);

  const IndexedColorTable after = TableOf(list.Colors());
  // An unchanged table posts nothing, so looking at the dialog does not count as a change.
  if (after != before) PostEvent(std::make_unique<TColorTableCommand>(state.view, after));
}

}  // namespace

void InstallColorTable(Features& features) {
  auto& position = features.Section<TSettingsRecord>("ctbL"_code);
  // Only an indexed image has pixels that go through the table, so the command is off in other
  // modes.
  PhotoCommandsOf(features).Add(
      kCmdColorTable, [](const ViewMenuState& state) { return state.mode == ImageMode::kIndexed; },
      [&](const ViewMenuState& state) { EditColorTableWithDialog(state, position); });
}
