/*
 * Finds the layer whose place lies under a pixel, asks before a photo there is replaced, and
 * builds the command that fills the place. That command has two steps: the page is resized to a
 * finer resolution if this gains anything, then the picture is fitted into the layer's place. The
 * order matters, since enlarging afterwards would only stretch a picture already reduced to the
 * coarse place.
 */
#include "commands/clipboard/place_image.h"

#include <algorithm>
#include <cmath>

#include "codes/commands/clipboard.h"
#include "commands/base/command_sequence.h"
#include "commands/canvas/resize_commands.h"
#include "commands/layers/placeholder.h"
#include "document/image/new_layers.h"
#include "document/image/project_pages.h"
#include "document/view/image_view.h"
#include "foundation/services.h"
#include "foundation/settings/settings.h"
#include "pixels/image_limits.h"

namespace {

constexpr double kFinestPage = 240;
constexpr double kLeastGain = 1.1;
// Answers of kAlertDropOnPhoto.
constexpr int kDropOnTop = 1;
constexpr int kCancelDrop = 2;

// Which the printer's dots divide evenly.
double PrintTargetResolution(const TImageDocument& page) {
  // Without a print record 600 is assumed. Otherwise the larger of the two resolutions decides:
  // 1200 is a multiple of 150 and gives 600, while 1440 gives 720.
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
  // If no finer resolution was found, the scale is 1 and nothing is resized, nor is it where the
  // longer side would exceed the limit.
  const bool gains = scale > 1 && std::max(size.pixels.v, size.pixels.h) <= kMaxImageSide;
  return gains ? NewResizeCommand(page, size) : nullptr;
}

}  // namespace

std::optional<int> FindLayerByPlacement(const TImageDocument& document, LongPoint pixel) {
  if (!ShownSide(document).ContainsPoint(pixel)) return std::nullopt;
  const TLayerList& layers = document.ImageData()->Layers();
  for (int index = static_cast<int>(layers.size()) - 1; index >= 0; --index) {
    if (GetPlacementRect(*layers[index].layer, document).ContainsPoint(pixel)) return index;
  }
  return std::nullopt;
}

double ChooseUpsampleResolution(const TImageDocument& page, LongPoint photo, LongPoint place) {
  const double own = FixedToReal(page.Resolution());
  const double target = PrintTargetResolution(page);
  // Tries whole fractions of the printer's resolution, finest first, until the photo has enough
  // pixels for the enlarged place. With a target of 600, a page at 72 and a place of 100 by 100, a
  // photo of 200 by 200 fails at 200 and 150 and succeeds at 120, where the place needs 167.
  for (int divisor = int(std::ceil(target / kFinestPage)); target / divisor >= own * kLeastGain; ++divisor) {
    const double scale = target / divisor / own;
    if (place.v * scale <= photo.v && place.h * scale <= photo.h) return target / divisor;
  }
  return own;
}

bool ConfirmPlace(const TImageDocument& document, int layer) {
  if (ClassifyColorFill(*document.ImageData()->GetLayerRef(layer)) != ColorFill::kOther) return true;
  const int answer = GetServices().showAlert({kAlertDropOnPhoto});
  if (answer == kCancelDrop) RaiseFailure(kErrSilent);
  return answer != kDropOnTop;
}

std::unique_ptr<TImageCommand> NewFillPlaceCommand(CommandNumber number, TImageView& view,
                                                   ClipboardImageRef image, int layer) {
  const auto upsample = [=](TImageView& page) {
    return NewUpsampleCommand(page.Document(), image->Size(), layer);
  };
  const auto fill = [=](TImageView& page) {
    return NewCopyLayerIntoLayerCommand(*image->ToPhoto(), 0, page, layer, Oversize::kFitsPlace);
  };
  return NewCommandSequence(number, view, {upsample, fill});
}
