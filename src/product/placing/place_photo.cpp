#include "product/placing/place_photo.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "codes/commands/clipboard.h"
#include "codes/exchange.h"
#include "commands/base/command_sequence.h"
#include "commands/canvas/resize_commands.h"
#include "commands/clipboard/paste.h"
#include "commands/layers/layer_rules.h"
#include "commands/layers/placeholder.h"
#include "document/image/new_layers.h"
#include "document/image/project_pages.h"
#include "document/view/image_view.h"
#include "exchange/transfer/drops.h"
#include "foundation/files/paths.h"
#include "foundation/progress/progress.h"
#include "foundation/settings/settings.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/windows/alert.h"
#include "pixels/image_limits.h"
#include "tools/move/photo_drop.h"

namespace {

constexpr double kFinestPage = 240;
constexpr double kLeastGain = 1.1;

// Of a card; all of any other photo.
LongRect ShownSide(const TImageDocument& page) {
  if (!HasProjectPages(page)) return page.GetBounds();
  const TProjectPageList& card = ProjectOf(page);
  return ConvertPointRectToPixels(card.Panels()[card.GetCurrentPanel()].rect, page);
}

// Which the printer's dots divide evenly.
double PrintTargetResolution(const TImageDocument& page) {
  const std::optional<PrintRecord>& printer = page.Properties().printRecord;
  return !printer || std::max(printer->vertRes, printer->horzRes) % 150 == 0 ? 600 : 720;
}

// Null if the page is fine enough.
std::unique_ptr<TImageCommand> NewUpsampleCommand(TImageDocument& page, LongPoint photo, int layer) {
  if (GetAppSettingInt("UpsampleTemplates", 1) == 0) return nullptr;
  const LongRect place = GetPlacementRect(*page.ImageData()->GetLayerRef(layer), page);
  const double resolution = ChooseUpsampleResolution(page, photo, place.Size());
  ImageSize size = ImageSize::Of(page);
  const double scale = resolution / FixedToReal(size.resolution);
  size.pixels = {int32_t(std::lround(size.pixels.v * scale)), int32_t(std::lround(size.pixels.h * scale))};
  size.resolution = RealToFixed(resolution);
  const bool gains = scale > 1 && std::max(size.pixels.v, size.pixels.h) <= kMaxImageSide;
  return gains ? NewResizeCommand(page, size) : nullptr;
}

void FillPlace(TImageView& view, const ClipboardImageRef& image, int layer) {
  const auto upsample = [=](TImageView& page) {
    return NewUpsampleCommand(page.Document(), image->Size(), layer);
  };
  const auto fill = [=](TImageView& page) {
    return NewCopyLayerIntoLayerCommand(*image->ToPhoto(), 0, page, layer, Oversize::kFitsPlace);
  };
  DispatchEvent(NewCommandSequence(kCmdPlacePhoto, view, {upsample, fill}));
}

void AddAsLayer(TImageView& view, ClipboardImageRef image, const LongRect& room) {
  if (!CanAddLayer(&view, TargetNeeded::kComposite)) {
    AlertNotice(kAlertCannotAddLayer);
    RaiseFailure(kErrSilent);
  }
  {
    const TProgressTask task(kCmdPlacePhoto);
    image = ReducedToFit(image, room.Size());
  }
  PasteAndPickLayer(view, std::move(image), {kCmdPlacePhoto, AddLayerRequest{}, room});
}

void ReadAndPlace(const std::filesystem::path& file,
                  const std::function<void(TImageView&, ClipboardImageRef)>& place) {
  if (!ActiveImageView()) return GetFeatures().Shared<DropSignals>().filesDropped.Emit({&file, 1});
  Application().Hooks().defaultToolRequested.Emit();
  Application().FlushPostedCommands();
  Application().MarkMenusStale();
  WithFailureMessage(FailureMessage::ForCommand(kCmdPlacePhoto), ReduceToFileName(file),
                     [&] { place(*ActiveImageView(), NewClipboardImageView(*ReadPhotoToPlace(file))); });
}

std::optional<int> ChoosePlace(const TImageDocument& page, std::optional<LongPoint> pixel) {
  if (pixel) return ChoosePlaceForDrop(page, *pixel);
  const std::optional<int> layer = FindPlaceholderLayer(page);
  return layer && ConfirmPlace(page, *layer) ? layer : std::nullopt;
}

}  // namespace

void PlacePhoto(const std::filesystem::path& file) {
  ReadAndPlace(file, [](TImageView& view, ClipboardImageRef image) {
    AddAsLayer(view, std::move(image), view.Document().GetBounds());
  });
}

void PlacePhotoInProject(const std::filesystem::path& file, std::optional<LongPoint> pixel) {
  ReadAndPlace(file, [&](TImageView& view, ClipboardImageRef image) {
    const TImageDocument& page = view.Document();
    if (const std::optional<int> layer = ChoosePlace(page, pixel)) {
      FillPlace(view, image, *layer);
    } else {
      const LongRect side = ShownSide(page);
      AddAsLayer(view, std::move(image), side.InsetByPoint({side.Height() / 4, side.Width() / 4}));
    }
    PhotoPlaced().Emit(view);
  });
}

Signal<TImageView&>& PhotoPlaced() {
  return GetFeatures().Shared<DropSignals>().filePlaced;
}

std::optional<int> FindPlaceholderLayer(const TImageDocument& document) {
  const LongRect side = ShownSide(document);
  const TLayerList& layers = document.ImageData()->Layers();
  std::optional<int> taken;
  for (int index = 0; index < std::ssize(layers); ++index) {
    // A place may reach over the rim of its side.
    const LongRect place = GetPlacementRect(*layers[index].layer, document);
    const LongPoint middle = place.TopLeft() + LongPoint{place.Height() / 2, place.Width() / 2};
    if (place.IsEmpty() || !side.ContainsPoint(middle)) continue;
    if (ClassifyColorFill(*layers[index].layer) != ColorFill::kOther) return index;
    if (!taken) taken = index;
  }
  return taken;
}

double ChooseUpsampleResolution(const TImageDocument& page, LongPoint photo, LongPoint place) {
  const double own = FixedToReal(page.Resolution());
  const double target = PrintTargetResolution(page);
  for (int divisor = int(std::ceil(target / kFinestPage)); target / divisor >= own * kLeastGain; ++divisor) {
    const double scale = target / divisor / own;
    if (place.v * scale <= photo.v && place.h * scale <= photo.h) return target / divisor;
  }
  return own;
}
