/*
 * Turns a choice of template files into an untitled document with views and windows, or lays
 * further drawings over a project that is open. Both ways first join the files into one shared
 * data object, and trouble while reading them is reported as a failure to open the template.
 * Placing works on a copy of the layer list and leaves the change itself to a posted command.
 */
#include "projects/templates/open_project.h"

#include <algorithm>

#include "codes/projects/templates.h"
#include "commands/layers/layer_commands.h"
#include "commands/layers/layer_rules.h"
#include "document/image/image_document.h"
#include "document/new_image/new_image.h"
#include "document/saving/open_hooks.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "framework/application/application_base.h"
#include "projects/templates/template_reader.h"

TImageDocument& OpenTemplateProject(const TemplateChoice& choice) {
  auto document = std::make_unique<TImageDocument>();
  TImageDocument& project = *document;
  WithFailureMessage(kTextOpenTemplate, [&] {
    ReadTemplate(project, JoinTemplateFiles(choice.files), choice.year);
    project.SetTitle(ProposeTitleOfNewPhoto());
    MakeViews(project);
    project.ShowWindows();
  });
  // Until here the local pointer owns the project, so a throw while reading or making windows
  // destroys it. The reference outlives the move, which hands over the pointer and not the object.
  Application().Documents().Add(std::move(document));
  GetOpenHooks().opened.Emit(project);
  return project;
}

void PlaceTemplateFilesInLayer(TImageView& view, std::span<const std::filesystem::path> files,
                               const std::string& layerName) {
  const TImageData& image = *view.Document().ImageData();
  const LayerRef layer = WithFailureMessage(kTextOpenTemplate, [&] {
    return NewArtworkLayer(view.Document(), JoinTemplateFiles(files), {.layerName = layerName});
  });
  if (image.HasNoLayers())
    return PostEvent(NewAddLayerCommandWithLayer(view, layer, {.number = kCmdPlaceArtwork}));

  TLayerList layers = image.Layers();
  // The name alone is not enough: a layer without projectData, such as a painted one, is kept even
  // if it is called the same.
  const auto named = std::ranges::find_if(layers, [&](const LayerEntry& entry) {
    return entry.layer->projectData && entry.layer->info.name == layerName;
  });
  if (named != layers.end()) {
    named->layer = layer;
  } else if (std::ssize(layers) < kMaxLayerCount) {
    layers.push_back({layer});
  } else {
    // Raised before anything is posted, so a full document keeps its layers.
    RaiseFailure(kErrNoRoomForArtwork, FailureMessage::ForCommand(kCmdPlaceArtwork));
  }
  PostEvent(NewLayerOrderCommand(kCmdPlaceArtwork, view, std::move(layers), image.GetTargetLayer()));
}
