/*
 * Copies a whole photo, or a single layer, into a new photo or an open one. The menu handlers
 * settle the title, the layer's name and the destination first, in a dialog unless Alt skips it,
 * and the copying follows. A copied photo is made in a posted action, a layer for an open photo
 * goes through the copy command, and a layer for a new photo is built and shown at once.
 * InstallDuplicate must run before DuplicateLayerWithDialog, which reads its dialog position from
 * the shared DuplicateDialogs.
 */
#include "commands/layers/duplicate.h"

#include <algorithm>
#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "codes/commands/layers.h"
#include "commands/layers/copy_layer.h"
#include "commands/layers/layer_rules.h"
#include "document/image/image_document.h"
#include "document/new_image/new_image.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "document/view/photo_commands.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"
#include "framework/application/application_base.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/windows/window_list.h"

namespace {

// InstallDuplicate sets the pointer, and DuplicateLayerWithDialog dereferences it.
struct DuplicateDialogs {
  TSettingsRecord* layerPosition = nullptr;
};

// "Beach.jpg" gives "Beach copy"; a photo without a file counts on from "Untitled-1".
std::string ProposeTitleOfCopy(const TImageDocument& document) {
  const std::string& title = document.GetTitle();
  const std::vector<std::string> taken = Application().Documents().Titles();
  if (!document.GetFileHandler().Origin().empty()) {
    // The stem loses only the last extension, so "a.b.jpg" counts as "a.b".
    return MakeUniqueNumberedName(std::filesystem::path(title).stem().string(), taken);
  }
  // Where the digits at the end begin: 9 for "Untitled-1", which leaves "Untitled-" as the
  // template. For a title of digits alone the search gives npos, and adding 1 wraps it round to 0,
  // so the template is empty. If no digits end the title, the result equals its size.
  const size_t digits = title.find_last_not_of("0123456789") + 1;
  if (digits == title.size()) return MakeUniqueNumberedName(title, taken);
  return MakeUniqueFromTemplate(title.substr(0, digits), taken, 1, Numbering::kFirstFree);
}

void PostDuplicateImage(TImageDocument& document, TSettingsRecord& position) {
  std::string title = ProposeTitleOfCopy(document);
  bool merged = false;
  if (!Application().AltDownAtCommand()) {
    Form form(kViewDuplicateImage);
    form.Label("srcn"_code, [&] { return document.GetTitle(); });
    form.Text("name"_code, title);
    form.Check("merg"_code, merged).EnabledIf([&] { return document.ImageData()->CountLayers() > 1; });
    form.Run(position);
  }
  using enum TImageDocument::Duplication;
  // The title and the flag are locals, so the action takes copies of them; the document is held by
  // reference.
  PostAction(&document, [&document, title, merged] {
    WithFailureMessage(FailureMessage::ForCommand(kCmdDuplicateImage), document.GetTitle(), [&] {
      if (merged) {
        // The document keeps what it has merged, and this is the long part.
        const TProgressTask task(kCmdDuplicateImage);
        document.GetMergedChannels(document.GetBounds(), Progress::kShown);
      }
      ShowAsNewPhoto(document.Duplicate(merged ? kMerge : kKeepLayers), title);
    });
  });
}

// The index must be a valid one, since LayerOrFlatImage answers null for a bad one. Apart from the
// name, the copy's settings are the layer's own.
LayerInfo NamedInfoOf(const TImageDocument& document, int index, const std::string& name) {
  LayerInfo info = LayerOrFlatImage(document, index)->info;
  info.name = name;
  return info;
}

// A background stays one, in a flat photo.
std::unique_ptr<TImageDocument> PhotoOfLayer(const TImageDocument& source, int index,
                                             const std::string& name) {
  // A clone, because the name, visibility and link group are changed below and the source must
  // keep its own.
  const LayerRef layer = LayerOrFlatImage(source, index)->Clone();
  auto photo = std::make_unique<TImageDocument>();
  // Size, mode, depth and channel count match the source, so the layer's channels fit without
  // conversion.
  photo->SetFormat(source.GetBounds().Size(), {source.Mode(), source.Depth(), source.CountColorChannels()},
                   kErrGeneral);
  const ImageProperties& from = source.Properties();
  ImageProperties& to = photo->Properties();
  to.printSettings = from.printSettings;
  to.colorTable = from.colorTable;
  to.duotoneInkCount = from.duotoneInkCount;
  to.dotRange = from.dotRange;
  to.largeNudge = from.largeNudge;
  // A background hands over its channels alone, so `name` has no effect on it.
  if (source.ImageData()->IsLayerOpaque(index)) {
    photo->ImageData()->SetChannels(layer->channels);
    return photo;
  }
  layer->info.name = name;
  // A hidden layer would leave the new photo with nothing to show. Its link group goes too, as the
  // layers it was linked with stay behind in the source.
  layer->visible = true;
  layer->linkGroup = 0;
  photo->ImageData()->AddLayer(0, layer);
  return photo;
}

// A view of each photo that can take the layer; the source's own stands for its photo.
std::vector<TImageView*> LayerDestinations(TImageView& source) {
  std::vector<TImageView*> views = OneViewOfEachPhoto();
  std::erase_if(views, [&](const TImageView* view) {
    return !CanAddLayer(view) || !CanConvertLayer(source.Document(), view->Document());
  });
  // A photo may have several views. DuplicateLayerWithDialog compares pointers with the view it
  // was given, so that one has to be in the list.
  std::ranges::replace_if(
      views, [&](const TImageView* view) { return &view->Document() == &source.Document(); }, &source);
  return views;
}

// `destination` is null for a new photo.
std::string ProposeNameOfCopy(const TImageView& source, const TImageView* destination) {
  const TImageData& image = *source.Document().ImageData();
  const bool isBackground = image.IsLayerOpaque(image.GetTargetLayer());
  const std::string name = image.GetLayerName(image.GetTargetLayer());
  // An ordinary layer that bears the name meant for a background.
  const bool isMisnamed = !isBackground && name == DefaultLayerName(0);
  // In a new photo a background keeps its default name, a misnamed layer becomes number 1, and
  // others keep theirs.
  if (!destination) return isBackground ? DefaultLayerName(0) : isMisnamed ? DefaultLayerName(1) : name;
  const TImageData& other = *destination->Document().ImageData();
  // Another photo takes an ordinary layer under its own name, even if a layer there is called the
  // same.
  if (destination == &source || isBackground) return MakeUniqueLayerName(name, other);
  return isMisnamed ? MakeDefaultLayerName(other) : name;
}

}  // namespace

void ShowAsNewPhoto(std::unique_ptr<TImageDocument> document, const std::string& title) {
  document->SetTitle(title.empty() ? ProposeTitleOfNewPhoto() : title);
  MakeViews(*document);
  document->ShowWindows();
  // This comes last, because the move leaves `document` empty.
  Application().Documents().Add(std::move(document));
}

void DuplicateLayer(TImageView& view, int index, LongPoint offset) {
  const TImageData& image = *view.Document().ImageData();
  const LayerInfo info =
      NamedInfoOf(view.Document(), index, MakeUniqueLayerName(image.GetLayerName(index), image));
  // Source and target are one photo, so the sizes agree and the layer is moved by `offset` instead
  // of to a drop point.
  PostCopyLayerToCentre(view, index, view, {.index = index + 1, .offset = offset, .info = info});
}

void DuplicateLayerWithDialog(TImageView& view) {
  const TImageDocument& document = view.Document();
  const TImageData& image = *document.ImageData();
  const int index = image.GetTargetLayer();
  std::vector<TImageView*> destinations = LayerDestinations(view);
  // Null stands for a new photo. It also keeps the list from being empty, so `front()` below has
  // an element to give.
  destinations.push_back(nullptr);

  TImageView* destination = std::ranges::count(destinations, &view) > 0 ? &view : destinations.front();
  std::string name = ProposeNameOfCopy(view, destination);
  std::string title = ProposeTitleOfNewPhoto();
  // As long as this is false, a change of destination proposes the name anew. Clearing the field
  // sets it back to false.
  bool isNameTyped = false;

  Form form(kViewDuplicateLayer);
  for (const TImageView* each : destinations) {
    // The items follow the order of `destinations`, the same list that Choice gets for this popup.
    form.Get<TPopup>("dest"_code)
        .AppendItem(each ? each->Document().GetTitle() : GetIndexedString(kTextNewPhotoDestination));
  }
  form.Label("srcn"_code, [&] { return image.GetLayerName(index); });
  // The name can't be edited for a background that goes to a new photo, where PhotoOfLayer doesn't
  // use it.
  form.Text("name"_code, name).OnChange([&] { isNameTyped = !name.empty(); }).EnabledIf([&] {
    return destination || !image.IsLayerOpaque(index);
  });
  form.Choice("dest"_code, destination, destinations).OnChange([&] {
    if (!isNameTyped) name = ProposeNameOfCopy(view, destination);
  });
  form.Text("dnam"_code, title).EnabledIf([&] { return !destination; });
  form.Run(*GetFeatures().Shared<DuplicateDialogs>().layerPosition);

  if (!destination) return ShowAsNewPhoto(PhotoOfLayer(document, index, name), title);
  LayerCopy copy = {.info = NamedInfoOf(document, index, name)};
  // Right above the original; in another photo the index stays unset, which means on top.
  if (destination == &view) copy.index = index + 1;
  PostCopyLayerToCentre(view, index, *destination, copy);
  if (destination != &view) destination->ImageWindow().Select();
}

void InstallDuplicate(Features& features) {
  // The handler below still refers to this section after the function has returned, so it has to
  // last as long as the commands.
  auto& imagePosition = features.Section<TSettingsRecord>("dpiL"_code);
  features.Shared<DuplicateDialogs>().layerPosition = &features.Section<TSettingsRecord>("dplL"_code);

  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(
      kCmdDuplicateImage, [](const ViewMenuState&) { return HasRoomForDocumentWindow(); },
      [&](const ViewMenuState& state) { PostDuplicateImage(state.document, imagePosition); });
  commands.Add(
      kCmdDuplicateLayer,
      [](const ViewMenuState& state) {
        // A layered photo needs no room for another layer here, since the copy may go to a
        // different photo.
        return !state.document.Selection().HasFloatingImage() && (!state.isFlat || CanAddLayer(&state.view));
      },
      [](const ViewMenuState& state) {
        // Without a dialog the copy can only go to the same photo, so if that can't take a layer
        // the dialog opens even with Alt held.
        if (!Application().AltDownAtCommand() || !CanAddLayer(&state.view))
          return DuplicateLayerWithDialog(state.view);
        DuplicateLayer(state.view, state.targetLayer);
      });
}
