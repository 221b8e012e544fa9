#pragma once

// What sections and activities do to whole photos. Each has finished when it returns, and most can be undone.

#include <optional>
#include <string>

class Features;
class TImageDocument;
class TImageView;

// Brings a photo that has been read into the form that the guided pages work on: RGB with 8 bits, and room
// for layers. Unless it came from a file of ours in that form, it no longer has a file, so that the first
// Save asks for a name and offers the old one. It counts as unchanged.
void NormalizeOpenedDocument(TImageDocument& document);
// Its two parts. Each answers whether there was anything to do; the second then also takes the file away.
bool ConvertToWorkingColors(TImageDocument& document);
bool LeaveRoomForLayers(TImageDocument& document);

// Its next Save asks for a name. One that had a file gets a new title, so that the name of that file is not
// even offered.
void DetachDocumentFromFile(TImageDocument& document);

// Says so before it answers true.
bool RefuseUnfinishedActivity(const TImageDocument& document);
// Makes one layer of those that are shown, and detaches the photo from its file, which goes on to keep the
// layers. Nothing for a single layer.
void MergeLayersAndDetach(TImageView& view);

// In any case of letters; the lowest of several.
std::optional<int> FindLayerByName(const TImageDocument& document, const std::string& name);
// Makes it the target. If there is none, it is added above the target; if that can't be, the user is told and
// the answer is false.
bool EnsureWorkingLayer(TImageView& view, const std::string& name);
// As far as it is not see-through.
void SelectContentOfTargetLayer(TImageView& view);
// The options of the target layer; what is selected first becomes a layer of its own.
void AskForOpacity(TImageView& view);

// To 72 pixels per inch at the same size on paper, and a large photo to about a megapixel at most. If it
// is so already, this says so and fails silently.
void ResizeForScreen(TImageView& view);

// The commands Grey Copy and 256-Colour Copy, and the buttons "See-through" and "Screen size".
void InstallPhotoOperations(Features& features);
