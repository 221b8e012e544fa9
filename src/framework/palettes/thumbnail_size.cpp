/*
 * Fits an image's size into one of three fixed lengths, and runs the dialog that picks the length
 * for a panel's thumbnails.
 */
#include "framework/palettes/thumbnail_size.h"

#include <algorithm>

#include "foundation/resources/resources.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/palettes/palette_panel.h"
#include "framework/windows/alert.h"

namespace {

struct PaletteOptionsPosition {
  TSettingsRecord record{"thmL"_code};
};

}  // namespace

LongPoint ThumbnailSize(ThumbnailKind kind, LongPoint imageSize) {
  if (kind == ThumbnailKind::kNone || !imageSize.IsBeyond({})) return {};
  const int64_t length = kind == ThumbnailKind::kMedium ? 54 : kind == ThumbnailKind::kLarge ? 78 : 30;
  const int64_t longer = std::max(imageSize.v, imageSize.h);
  const auto scaled = [&](int32_t side) {
    // Rounds to the nearest: 100 by 150 at length 30 gives (3000 + 75) / 150 = 20 by 30. A very
    // thin side would round to 0, so it is raised to 1.
    return std::max(int32_t((length * side + longer / 2) / longer), 1);
  };
  return {scaled(imageSize.v), scaled(imageSize.h)};
}

bool PaletteOptionsDialog(const TPalettePanel& panel, ThumbnailKind& kind) {
  // Kept because the form is handed `kind` itself to change.
  const ThumbnailKind before = kind;
  Form form(kViewPaletteOptions);
  form.Dialog().SetTitle(ExpandParamText(GetIndexedString(kTextPaletteOptions), {panel.GetPanelTitle()}));
  form.Choice("size"_code, kind);
  form.Run(GetFeatures().Shared<PaletteOptionsPosition>().record);
  return kind != before;
}
