/*
 * Converts, merges, layers and resizes whole photos. Most changes are built as commands and run at
 * once through PerformNow, so that each line can rely on the result of the one before. A photo
 * being opened passes through NormalizeOpenedDocument, which converts its colours, then merges
 * surplus layers, then parts it from its file. Steps that should not count as edits note the
 * document's state first and put it back at the end. The two copy commands work on a converted
 * duplicate and leave the open photo alone.
 */
#include "product/controller/photo_operations.h"

#include <algorithm>
#include <cmath>

#include "codes/commands/clipboard.h"
#include "codes/commands/selection.h"
#include "codes/product/activities.h"
#include "codes/product/buttons.h"
#include "codes/product/controller.h"
#include "color/modes/indexed_dialog.h"
#include "commands/base/photo_scale.h"
#include "commands/canvas/resize_commands.h"
#include "commands/convert/mode_change.h"
#include "commands/layers/float_to_layer.h"
#include "commands/layers/layer_commands.h"
#include "commands/layers/layer_rules.h"
#include "commands/layers/select_layer.h"
#include "commands/selection/float_selection.h"
#include "commands/selection/selection_commands.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/new_image/new_image.h"
#include "document/shapes/draw_words.h"
#include "document/shapes/path_list.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"
#include "foundation/text/text.h"
#include "framework/application/application_base.h"
#include "framework/windows/alert.h"
#include "layers/dialogs/layer_options.h"
#include "text/items/real_text_item.h"

namespace {

constexpr int kScreenResolution = 72;
constexpr int kAnswerUsualColors = 1;

// Posts the command and empties the queue before returning. With null nothing is added, but what
// others have posted runs all the same.
void PerformNow(std::unique_ptr<TImageCommand> command) {
  if (command) PostEvent(std::move(command));
  Application().FlushPostedCommands();
}

// Turns an opaque bottom layer, index 0, into an ordinary one. If it has transparency already,
// nothing happens.
void GiveBottomLayerTransparency(TImageView& view) {
  if (!view.Document().ImageData()->IsLayerOpaque(0)) return;
  PerformNow(NewLayerFromBackgroundCommand(view, ProposeLayerFromBackground(view.Document())));
}

bool IsNativeFormat(const TFileFormat& format) {
  const int id = format.GetFormatId();
  return id == kNativeOpenFormatId || id == kNativeFormatId || id == kNativeProjectFormatId;
}

// The photo itself is never converted, so a cancelled dialog has nothing to take back.
std::unique_ptr<TImageDocument> ConvertedCopyOf(const TImageDocument& document, const ModeChange& change) {
  // The few colours are chosen for the words as well.
  auto copy = change.mode == ImageMode::kIndexed ? CopyWithWordsAsPixels(document) : nullptr;
  // Reached with null for every mode but indexed, and also when CopyWithWordsAsPixels gives
  // nothing back. Then the copy keeps its layers.
  if (!copy) copy = document.Duplicate(TImageDocument::Duplication::kKeepLayers);
  ConvertDocumentMode(*copy, change);
  copy->SetTitle(document.GetTitle());
  copy->GetFileHandler().DetachFromFile(document.GetFileHandler().Origin());
  return copy;
}

// Items that aren't words come back as they are. Words are not changed in place: a new item is
// made whose colour components all have the same value, the luminance of the old ones, which makes
// a grey.
TPathRef InGrey(const TPathRef& path) {
  const auto* words = dynamic_cast<const TRealTextItem*>(path.get());
  if (!words) return path;
  TextFields fields = words->Fields();
  fields.color.fill(RGBLuminance(fields.color[0], fields.color[1], fields.color[2]));
  return words->With(fields);
}

const TFileFormat* BitmapFormat() {
  return FileFormatForExtension(ExtensionCode("BMP"));
}

// A copy in our own format opens in colours again, and what is drawn afresh would have them too.
void SaveCopyAsGreyscale(const ViewMenuState& state) {
  const auto copy = ConvertedCopyOf(state.document, {ImageMode::kGreyscale});
  TPathList words = PathsOf(*copy);
  std::ranges::transform(words, words.begin(), InGrey);
  copy->Properties().paths = SharePathList(std::move(words));
  for (const LayerEntry& entry : copy->ImageData()->Layers()) entry.layer->projectData = nullptr;
  copy->SaveDocument(SaveKind::kCopy);
}

// The questions come before the copy is made, so a cancelled alert leaves nothing to clean up.
// BitmapFormat() is used without a test for null; the condition given with the command in
// InstallPhotoOperations is what covers that.
void SaveCopyAsIndexedBitmap(const ViewMenuState& state) {
  const int answer = AlertWithAnswer(kAlertWhichColors);
  if (answer == kAnswerCancel) RaiseFailure(kErrSilent);
  const IndexedOptions options = answer == kAnswerUsualColors ? IndexedOptions() : AskForIndexedOptions();
  ConvertedCopyOf(state.document, {ImageMode::kIndexed, options})
      ->GetFileHandler()
      .SaveInFormat(*BitmapFormat(), SaveKind::kCopy);
}

}  // namespace

bool ConvertToWorkingColors(TImageDocument& document) {
  if (document.Mode() == ImageMode::kRGB && document.Depth() == 8) return false;
  // Converting counts as a change to the document. The state is noted before and put back after,
  // so that a photo just read doesn't ask to be saved.
  const DocumentState asRead = document.Safety().State();
  ConvertDocumentMode(document, {ImageMode::kRGB});
  document.Safety().CountAs(asRead);
  return true;
}

bool LeaveRoomForLayers(TImageDocument& document) {
  if (document.ImageData()->CountLayers() <= kMaxLayerCount) return false;
  AlertNotice(kAlertLayersMerged);
  const DocumentState asRead = document.Safety().State();
  // The document needs a view by now, because the commands below work through one.
  TImageView& view = *document.Views().front();
  PerformNow(NewMergeVisibleCommand(view, MergeInto::kLowestVisible));
  GiveBottomLayerTransparency(view);
  // Committed before the state is put back, so that the merge is not left behind as a step to undo
  // in a photo that counts as unchanged.
  document.CommitLastCommand();
  document.Safety().CountAs(asRead);
  if (document.GetFileHandler().HasFile())
    document.GetFileHandler().DetachFromFile(document.GetFileHandler().Path());
  return true;
}

void NormalizeOpenedDocument(TImageDocument& document) {
  TFileFormat* format = document.FileFormat();
  const bool isNative = format && IsNativeFormat(*format);
  // Has to be worked out before the conversion, which removes the very things it looks for. A
  // greyscale photo with 8 bits is converted too, but has one channel and loses nothing, so it
  // isn't noted.
  const bool isReduced = document.Depth() > 8 || document.CountColorChannels() > 3 ||
                         document.ImageData()->CountLayers() > kMaxLayerCount;
  if (format && isReduced) format->NoteLeftBehind();
  const bool isConverted = ConvertToWorkingColors(document);
  // LeaveRoomForLayers stands first so that it runs for native files as well. If it merged, it has
  // dealt with the file itself. A native file stays attached only if neither step had work to do:
  // one in 8-bit greyscale was converted and goes on to be detached.
  if (LeaveRoomForLayers(document) || (isNative && !isConverted)) return;
  document.GetFileHandler().DetachFromFile(document.GetFileHandler().Path());
}

void DetachDocumentFromFile(TImageDocument& document) {
  if (!document.GetFileHandler().HasFile()) return;
  document.GetFileHandler().DetachFromFile();
  document.SetTitle(ProposeTitleOfNewPhoto());
}

// The sign of an unfinished activity is a layer with the name from the string list, in any case of
// letters.
bool RefuseUnfinishedActivity(const TImageDocument& document) {
  if (!FindLayerByName(document, GetIndexedString(kTextUnfinishedLayer))) return false;
  AlertNotice(kAlertUnfinishedActivity);
  return true;
}

void MergeLayersAndDetach(TImageView& view) {
  TImageDocument& photo = view.Document();
  if (photo.ImageData()->CountLayers() == 1) return;
  const DocumentState withLayers = photo.Safety().State();
  PerformNow(NewMergeVisibleCommand(view, MergeInto::kLowestVisible));
  DetachDocumentFromFile(photo);
  // Comes after the merge and the new title, so that neither makes the photo count as more changed
  // than it was with its layers.
  photo.Safety().CountAs(withLayers);
}

std::optional<int> FindLayerByName(const TImageDocument& document, const std::string& name) {
  const TImageData& image = *document.ImageData();
  for (int index = 0; index < std::ssize(image.Layers()); ++index) {
    if (EqualIgnoringCase(image.GetLayerName(index), name)) return index;
  }
  return std::nullopt;
}

bool EnsureWorkingLayer(TImageView& view, const std::string& name) {
  // Shortened before the search, because the layer is also made with the short name. A search for
  // the long one would miss it, and each call would add another.
  const std::string shortName = FirstCharacters(name, kLongestMadeName);
  if (const auto index = FindLayerByName(view.Document(), shortName)) {
    PostSelectLayerCommand(view, *index);
    Application().FlushPostedCommands();
    return true;
  }
  if (!CanAddLayer(&view)) {
    AlertNotice(kAlertCannotAddLayer);
    return false;
  }
  const TImageData& image = *view.Document().ImageData();
  const int above = image.GetTargetLayer() + 1;
  // Keeps a group whole. With the target at 2, the new layer goes in at 3; if the layer now at 3
  // is grouped with the one below, the new one must join or it would split them. Above the topmost
  // layer there is nothing to ask, and the first test keeps the index in range.
  const bool joinsGroup = above < image.CountLayers() && image.IsLayerGrouped(above);
  auto command = NewAddLayerCommand(
      view, {LayerInfo{shortName}, joinsGroup ? Grouping::kWithLayerBelow : Grouping::kAlone, above});
  command->JoinStep();  // nobody sees it yet
  PerformNow(std::move(command));
  return true;
}

void SelectContentOfTargetLayer(TImageView& view) {
  if (view.Document().Depth() == 16) return;  // nothing can be selected in it
  const TImageData& image = *view.Document().ImageData();
  // An opaque layer has no transparency to load as a mask, so everything is selected. For others
  // the transparency channel itself becomes the selection, and half-transparent pixels are half
  // selected.
  if (image.IsLayerOpaque(image.GetTargetLayer())) return PerformNow(NewSelectAllCommand(view));
  const PixelBufferRef transparency = image.GetLayerChannelRef(image.GetTargetLayer(), kTransparencySlot);
  PerformNow(NewMaskSelectionCommand(kCmdLoadSelection, view, transparency));
}

// Makes sure that the target can be see-through before its options are shown. A selection becomes
// a new layer, and a bottom layer loses its opaqueness; any other layer is fit for it already.
void AskForOpacity(TImageView& view) {
  TImageDocument& document = view.Document();
  if (document.Selection().HasSelection()) {
    if (!CanAddLayer(&view, TargetNeeded::kComposite)) return AlertNotice(kAlertCannotAddLayer);
    // A selection that doesn't float yet is lifted as a copy, so the pixels under it stay. One
    // that floats already goes straight into its layer.
    if (!document.Selection().HasFloatingImage())
      PerformNow(NewFloatSelectionCommand(kCmdFloatCopy, view, Lifting::kCopy));
    PerformNow(NewFloatToLayerCommand(view, ProposeLayerForFloating(document)));
  } else if (!ModeAllowsLayers(document.Mode(), document.Depth())) {
    return AlertNotice(kAlertNotForThisPhoto);
  } else if (document.ImageData()->GetTargetLayer() == 0) {
    GiveBottomLayerTransparency(view);
  }
  // Posted without a flush, unlike the steps before it, which must have run by the time the
  // options come up.
  PostLayerOptionsCommand(view);
}

void ResizeForScreen(TImageView& view) {
  const ImageSize old = ImageSize::Of(view.Document());
  const int scale = PhotoScale(old.pixels);
  // At 300 pixels per inch the divisor is 4.17: a side of 3000 pixels becomes 720, which is 10
  // inches before and after. If PhotoScale gave 5, that would win, and the side would become 600
  // pixels, smaller on paper too. Below 72 the divisor is less than 1 and the photo grows.
  double divisor = FixedToReal(old.resolution) / kScreenResolution;
  if (scale > 1) divisor = std::max<double>(divisor, scale);
  const auto divided = [=](int32_t side) {
    // The lower limit matters for very thin photos: 2 pixels divided by 4.17 round to 0, and a
    // side must keep at least 1.
    return static_cast<int32_t>(std::clamp<double>(std::round(side / divisor), 1, kMaxImageSide));
  };
  const LongPoint pixels = {divided(old.pixels.v), divided(old.pixels.h)};
  auto resize = NewResizeCommand(view.Document(), {pixels, IntToFixed(kScreenResolution)});
  // Null means that the size and resolution are already as wanted. The failure leaves the function
  // here, so the view keeps its magnification.
  if (!resize) {
    AlertNotice(kAlertScreenSizeAlready);
    RaiseFailure(kErrSilent);
  }
  PerformNow(std::move(resize));
  view.SetMagnification(std::min(view.GetFitMagnification(WindowSizing::kFitToImage), 1),
                        WindowSizing::kFitToImage);
}

// Whether there is a bitmap format is asked each time the command's state is needed, not once at
// the start.
void InstallPhotoOperations(Features& features) {
  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(kCmdGreyCopy, kAlways, SaveCopyAsGreyscale);
  commands.Add(
      kCmdFewColorsCopy, [](const ViewMenuState&) { return BitmapFormat() != nullptr; },
      SaveCopyAsIndexedBitmap);
  commands.Add(kButtonSeeThrough, kAlways, [](const ViewMenuState& state) { AskForOpacity(state.view); });
  commands.Add(kButtonScreenSize, kAlways, [](const ViewMenuState& state) { ResizeForScreen(state.view); });
}
