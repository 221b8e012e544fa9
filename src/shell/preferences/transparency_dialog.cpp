/*
 * Runs the dialog for the transparency grid, with a sample and, if wanted, a live preview in the
 * documents. The controls edit a local grid, partly through Bound pairs that turn a pop-up's
 * choice into fields and back. A change redraws the sample and puts either the new or the former
 * grid into the preferences. OK applies the new grid at the end; any other way out puts the former
 * one back.
 */
#include "codes/shell/preferences.h"
#include "core/scope_guard.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/views/view_registry.h"
#include "framework/windows/window_list.h"
#include "graphics/colors/color_table.h"
#include "graphics/drawing/drawing.h"
#include "shell/preferences/preferences_dialogs.h"
#include "shell/preferences_record.h"

namespace {

class TPatternPreview : public TView {
public:
  using TView::TView;

  void SetGrid(const TransparencyGrid& grid) {
    grid_ = grid;
    InvalidateAll();
  }

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override {
    FillRectSolid(port, area, grid_.shown ? grid_.color1 : kWhiteColor);
    // While the grid is shown its size must be above 0, or the loops below would not end.
    const int32_t side = grid_.size;
    for (int32_t row = 0; grid_.shown && row * side < Size().v; ++row) {
      // Even rows start at column 1 and odd ones at column 0, so the squares alternate and the top
      // left one keeps color1.
      for (int32_t column = 1 - row % 2; column * side < Size().h; column += 2) {
        FillRectSolid(port, LongRect::At({row * side, column * side}, {side, side}), grid_.color2);
      }
    }
    SetForeColorRGB(port, ToRGB16Color(platform::look::kEdge));
    FrameRectWithPen(port, GetExtent());
  }

private:
  TransparencyGrid grid_;
};

// None, then 4, 8 and 16 pixels. Without squares their size is kept.
Bound<int> SizeChoice(TransparencyGrid& grid) {
  // Sizes 4, 8 and 16 give 1 + 0, 1 + 1 and 1 + 2. The setter goes back with 2 << 1 = 4, 2 << 2 =
  // 8 and 2 << 3 = 16, so a new size must fit both formulas.
  return {[&grid] { return grid.shown ? 1 + grid.size / 8 : 0; },
          [&grid](int choice) {
            grid.shown = choice > 0;
            if (grid.shown) grid.size = static_cast<int16_t>(2 << choice);
          }};
}

// The user's own colours, then the pairs of the table.
Bound<int> PresetChoice(TransparencyGrid& grid) {
  // Both functions hold a copy of the table, since they are used after this one has returned.
  const ColorTableRecord pairs = GetColorTableById(kColorTableGridPresets);
  return {[&grid, pairs] {
            // A pair takes two entries: choice 2 stands for entries 2 and 3. Colours that match no
            // pair give 0, and choosing 0 leaves the colours as they are.
            for (size_t at = 0; at + 1 < pairs.size(); at += 2) {
              if (pairs[at] == grid.color1 && pairs[at + 1] == grid.color2)
                return static_cast<int>(at / 2 + 1);
            }
            return 0;
          },
          [&grid, pairs](int choice) {
            if (choice == 0) return;
            grid.color1 = pairs.at(2 * static_cast<size_t>(choice) - 2);
            grid.color2 = pairs.at(2 * static_cast<size_t>(choice) - 1);
          }};
}

void ApplyGrid(const TransparencyGrid& grid) {
  // Starts from the preferences as they are now, so that only the grid changes.
  PreferencesRecord record = GetPreferences();
  record.grid = grid;
  ApplyPreferences(record);
}

void RunTransparencyOptions(TSettingsRecord& position) {
  const TransparencyGrid before = GetPreferences().grid;
  TransparencyGrid grid = before;
  const auto hasSquares = [&] { return grid.shown; };

  Form form(kViewTransparencyOptions);
  auto& sample = form.Get<TPatternPreview>("patp"_code);
  form.Choice("size"_code, SizeChoice(grid));
  form.Choice("cpop"_code, PresetChoice(grid)).EnabledIf(hasSquares);
  form.Color("col1"_code, grid.color1).EnabledIf(hasSquares);
  form.Color("col2"_code, grid.color2).EnabledIf(hasSquares);
  form.Check("prev"_code, grid.livePreview).EnabledIf([] { return !DocumentWindows().empty(); });
  form.OnChange([&] {
    sample.SetGrid(grid);
    // With the preview off, the former grid is applied, so that switching it off takes an earlier
    // preview back.
    ApplyGrid(grid.livePreview ? grid : before);
  });
  // Gives the sample its grid before the first change.
  sample.SetGrid(grid);

  // Cancel leaves Run as a failure, and this then undoes the preview. It is dismissed only once
  // Run has returned, just before the chosen grid is applied.
  ScopeExit putBack([&] { ApplyGrid(before); });
  form.Run(position);
  putBack.Dismiss();
  ApplyGrid(grid);
}

}  // namespace

void InstallTransparencyOptions(Features& features) {
  // The dialog's view holds a TPatternPreview, so the class is registered before the command can
  // run.
  RegisterClass<TPatternPreview>("TPatternPreview");
  auto& position = features.Section<TSettingsRecord>("chkL"_code);
  features.Commands().Add(kCmdTransparencyOptions, kAlways, [&] { RunTransparencyOptions(position); });
}
