#pragma once

// Closing photos to make room for an activity. No change is lost unless the user says so; when they cancel,
// these fail silently and leave that photo open.

#include <vector>

class TImageDocument;

enum class OthersClosed { kNone, kUnchanged, kAfterAsking };

// If it has changes, it goes into the tray first.
void HoldAndClose(TImageDocument& photo);

// `kept` may be null.
std::vector<TImageDocument*> PhotosOtherThan(const TImageDocument* kept);
OthersClosed PutAwayOtherPhotos(const TImageDocument* kept);
// A single photo that has changes goes into the tray without a question.
void PutAwayAllPhotos();
