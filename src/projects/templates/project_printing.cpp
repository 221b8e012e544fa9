/*
 * Gives printing three callbacks: one turns a document's page list into a layout in pixels, one
 * tells whether a layer holds artwork, and one rasterizes that artwork for the printer. They keep
 * no state of their own and work from the document or layer they are given.
 */
#include "projects/templates/project_printing.h"

#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "formats/artwork/rasterize.h"
#include "print/job/print_hooks.h"
#include "projects/templates/template_data.h"

namespace {

// No value means an ordinary document. A project without panels still gives its orientation and
// placement, but no pages.
std::optional<ProjectLayout> DescribeProject(const TImageDocument& document) {
  if (!document.Properties().projectPages) return std::nullopt;
  const TProjectPageList& project = ProjectOf(document);
  const ProjectSettings& settings = project.settings;
  ProjectLayout layout;
  // The landscape flag counts only for a project made from a template; otherwise the orientation
  // stays unset.
  if (settings.madeFromTemplate)
    layout.orientation = settings.landscape ? PageOrientation::kLandscape : PageOrientation::kPortrait;
  if (settings.justification != 0) layout.placement = PagePlacement{settings.justification};
  if (project.Panels().empty()) return layout;

  // A number that no panel has, or panels that were trimmed away, cost no blank page.
  for (int number = 1; number <= project.LastPageNumber(); ++number) {
    const LongRect bounds = project.GetPageBounds(number, document);
    if (bounds.IsEmpty()) continue;
    layout.pages.push_back(bounds);
    for (const ProjectPanel& panel : project.PanelsOnPage(number)) {
      const LongRect rect = ConvertPointRectToPixels(panel.rect, document);
      // Panels refer to the pages kept, counted from 1, and not to their own page numbers: with
      // panels on pages 1 and 3 only, those of page 3 get 2.
      if (!rect.IsEmpty())
        layout.panels.push_back({static_cast<int>(layout.pages.size()), rect, panel.rotateAtPrint});
    }
  }
  return layout;
}

// Needs a source with projectData, which is what hasArtwork tests. The print layer's channels are
// replaced, but their bounds decide which part is drawn.
void RenderLayerTemplateAtResolution(const TLayer& source, TLayer& print, const LongRect& scaledBounds,
                                     ImageMode mode) {
  const TRecordedArtwork& artwork = source.projectData->Recording();
  print.channels = RasterizeArtwork(artwork, print.channels.Bounds(), scaledBounds, mode, Progress::kSilent);
}

}  // namespace

void InstallProjectPrinting() {
  PrintHooks& hooks = GetPrintHooks();
  hooks.describeProject = DescribeProject;
  hooks.hasArtwork = [](const TLayer& layer) { return layer.projectData != nullptr; };
  hooks.drawArtwork = RenderLayerTemplateAtResolution;
}
