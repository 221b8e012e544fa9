#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "formats/artwork/drawing/recorded_artwork.h"

inline constexpr size_t kMostTemplateFiles = 8;

// The drawings that a layer was made from, so that it can be made again at any size. For the main thread.
struct LayerProjectData {
public:
  explicit LayerProjectData(std::vector<std::string> files) : files_(std::move(files)) {}

  const std::vector<std::string>& Files() const { return files_; }
  // Read when it is first asked for. Fails if a drawing is damaged.
  const TRecordedArtwork& Recording() const;

private:
  std::vector<std::string> files_;
  mutable std::optional<TRecordedArtwork> recording_;
};

using TemplateDataRef = std::shared_ptr<const LayerProjectData>;

// Of the first eight.
TemplateDataRef JoinTemplateFiles(std::span<const std::filesystem::path> files);
