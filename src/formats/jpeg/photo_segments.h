#pragma once

// The segments in which cameras and other programs keep what they know of a photo. They are carried as
// bytes, and only what would be wrong is changed. Damaged ones say nothing and are carried as they are.

#include <optional>
#include <vector>

#include "core/fixed_point.h"
#include "jpeg/header.h"
#include "pixels/channel_set.h"
#include "pixels/transform/flip.h"

// Without those that only describe how this file is coded or laid out, and without the program's own.
std::vector<jpeg::Segment> SegmentsToCarry(std::vector<jpeg::Segment> segments);

// What the Exif orientation mark asks for.
Flips FindOrientationMark(std::vector<jpeg::Segment> segments);
// Pixels per inch.
std::optional<Fixed> FindExifResolution(std::vector<jpeg::Segment> segments);

// For a photo that no longer lies as it did in its file. Whichever of these the Exif and the XMP have then
// agree with its colour channels: the orientation marks, the dimensions, and the thumbnail, which file
// managers show in place of the photo.
void MatchSegmentsToImage(std::vector<jpeg::Segment>& segments, const ChannelSet& colors);
