/*
 * Turns the drawings of a template into the layers, text items and project pages of a document.
 * ReadTemplate gathers the tagged items first, then sets the document's format, and only then
 * builds layers, since artwork is rasterized over the document's bounds and in its mode. Artwork
 * layers can keep a reference to the template data, which tells them from layers that hold pixels
 * alone.
 */
#include "projects/templates/template_reader.h"

#include <algorithm>
#include <cmath>

#include "codes/formats/artwork.h"
#include "codes/projects/templates.h"
#include "commands/layers/layer_rules.h"
#include "document/image/image_document.h"
#include "formats/artwork/rasterize.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/settings.h"
#include "framework/features/features.h"
#include "projects/templates/placeholders.h"
#include "text/items/real_text_item.h"

namespace {

constexpr std::string_view kYearMark = "{year}";

// Only the first year mark of a run is replaced, and without a year the mark stays in the wording.
TextItemRef MakeRealTextFromRun(ArtworkRun run, std::optional<int> year) {
  if (const size_t mark = run.text.find(kYearMark); year && mark != std::string::npos)
    run.text.replace(mark, kYearMark.size(), std::to_string(*year));
  // The run's alignment is used as an index here, so this order must match the values of its
  // enumeration.
  constexpr TextAlignment kAlignments[] = {TextAlignment::kLeft, TextAlignment::kCenter,
                                           TextAlignment::kRight};
  // Rounding comes before the lower limit: a size of 0.3 becomes 0 and then 1, which keeps the
  // scale above zero.
  const Fixed scale = RealToFixed(std::max(std::round(std::abs(run.size)), 1.0) / kUsualTextSize);
  return std::make_shared<TRealTextItem>(TextFields{
      .wording = {run.text, FaceOrDefault(run.face).name, kAlignments[static_cast<int>(run.alignment)]},
      .color = run.color,
      .rotation = static_cast<int16_t>((std::lround(run.angle) % 360 + 360) % 360),
      .widthScale = scale,
      .heightScale = scale,
      .origin = {RealToFixed(run.origin.v), RealToFixed(run.origin.h)}});
}

void PlaceItems(TImageDocument& document, const TemplateDataRef& data, const TemplateItems& items) {
  TImageData& image = *document.ImageData();
  const auto background = MakeCounted<TLayer>();
  background->channels = image.GetChannels();
  image.AddLayer(0, background);
  for (const auto& item : items.layers) {
    const auto* photo = std::get_if<TPhotoPlaceholderItem>(&item);
    const LayerRef layer = photo ? NewPlaceholderLayer(document, *photo)
                                 : NewArtworkLayer(document, data, std::get<TArtworkLayerItem>(item));
    // The count already includes the background, so the first item goes to index 1 and each later
    // one lies above the last.
    const int index = image.CountLayers();
    image.AddLayer(index, layer);
    // The last layer without project data ends up as the target; artwork that keeps its drawing is
    // passed over.
    if (!layer->projectData) image.SetTargetLayer(index);
  }
}

struct TemplateSignals {
  Signal<> hadNoTags;
};

}  // namespace

int GetTemplateResolution() {
  return std::clamp(GetAppSettingInt("TemplateRes", 150), 72, 240);
}

void ReadTemplate(TImageDocument& document, const TemplateDataRef& data, std::optional<int> year) {
  TemplateItems items = ReadTemplateItems(data->Recording());
  if (items.layers.empty()) items.layers.push_back(TArtworkLayerItem{.keepsDrawing = false});
  // The background takes one place too, so as many items as kMaxLayerCount would already be one
  // layer too many.
  if (std::ssize(items.layers) >= kMaxLayerCount) RaiseFailure(kErrDamagedTemplate);
  SetFormatForArtwork(document, data->Recording(), GetTemplateResolution());
  PlaceItems(document, data, items);

  TPathList words;
  for (const ArtworkRun& run : items.words) words.push_back(MakeRealTextFromRun(run, year));
  document.Properties().paths = SharePathList(std::move(words));
  items.project.settings.madeFromTemplate = true;
  document.Properties().projectPages = std::make_shared<TProjectPageList>(items.project);
  if (!items.hasTags) TemplateHadNoTags().Emit();
}

LayerRef NewArtworkLayer(const TImageDocument& document, const TemplateDataRef& data,
                         const TArtworkLayerItem& item) {
  const TProgressTask task(GetIndexedString(kTextDrawingTemplate));
  const LongRect& bounds = document.GetBounds();
  const auto layer = MakeCounted<TLayer>();
  layer->info = {.name = item.layerName, .opacity = item.opacity};
  layer->channels = RasterizeArtwork(data->Recording(), bounds, bounds, document.Mode(), Progress::kShown);
  if (item.keepsDrawing) layer->projectData = data;
  return layer;
}

Signal<>& TemplateHadNoTags() {
  return GetFeatures().Shared<TemplateSignals>().hadNoTags;
}
