#pragma once

// Closing photos to make room for an activity. No change is lost unless the user says so; when they cancel
// one of the questions, these fail silently and close nothing.

#include <vector>

class TImageDocument;

enum class OthersClosed { kNone, kUnchanged, kAfterAsking };

// Asks first whether to keep its changes, if there are any.
void AskAndClose(TImageDocument& photo);

// `kept` may be null.
std::vector<TImageDocument*> PhotosOtherThan(const TImageDocument* kept);
OthersClosed PutAwayOtherPhotos(const TImageDocument* kept);
void PutAwayAllPhotos();
