/*
 * Loads drawing files into one shared object and records their pages when they are first needed.
 */
#include "projects/templates/template_data.h"

#include <algorithm>

#include "codes/projects/templates.h"
#include "core/failure.h"
#include "formats/artwork/artwork_format.h"
#include "foundation/files/disk_file.h"

const TRecordedArtwork& LayerProjectData::Recording() const {
  // Stored only after recording succeeds, so a failure is met again at the next call. The views
  // passed here point into files_.
  if (!recording_)
    recording_ = RecordArtworkPages(std::vector<std::string_view>(files_.begin(), files_.end()));
  return *recording_;
}

TemplateDataRef JoinTemplateFiles(std::span<const std::filesystem::path> files) {
  std::vector<std::string> drawings;
  for (const std::filesystem::path& path : files.first(std::min(files.size(), kMostTemplateFiles))) {
    // With an error code, a path that cannot be examined counts as missing too, instead of
    // throwing a filesystem error.
    if (std::error_code error; !std::filesystem::exists(path, error)) RaiseFailure(kErrTemplateMissing);
    drawings.push_back(ReadDrawingFile(TDiskFile(path)));
  }
  return std::make_shared<LayerProjectData>(std::move(drawings));
}
