#pragma once

// Puts the photo of a file into the one in front. It is there when these return, as one step for Undo; after
// a failure nothing has changed. If no photo is open, the file is opened instead.

#include <filesystem>
#include <optional>

#include "core/signal.h"

class Features;
class TImageDocument;
class TImageView;

// As a new layer, no larger than the photo that it lies on.
void PlacePhoto(const std::filesystem::path& file);
// Into the place that this layer keeps for a photo, or else into the next free one of the page. Where all
// are taken, the user is asked. Without such a place it becomes a new layer in the middle half. The side of a
// card that it fills is shown.
void PlacePhotoInProject(const std::filesystem::path& file, std::optional<int> layer = {});

// After PlacePhotoInProject, and after a file has been dropped on a photo.
Signal<TImageView&>& PhotoPlaced();

// The lowest layer with a free place on the side that is shown, or else on any other. If all are taken, the
// lowest of the side that is shown.
std::optional<int> FindPlaceholderLayer(const TImageDocument& document);

// A click on an empty place asks for its photo.
void InstallPlacing(Features& features);
