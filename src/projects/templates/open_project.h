#pragma once

#include <span>
#include <string>

#include "projects/templates/template_files.h"

class TImageDocument;
class TImageView;

// A new project in a window of its own: untitled, and in need of saving. After a failure, which says that the
// template could not be opened, nothing is left.
TImageDocument& OpenTemplateProject(const TemplateChoice& choice);

// Posts a command that lays drawings over a project: in place of the layer of that name, or else as a new one
// on top. The target layer stays.
void PlaceTemplateFilesInLayer(TImageView& view, std::span<const std::filesystem::path> files,
                               const std::string& layerName);
