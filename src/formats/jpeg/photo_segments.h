#pragma once

// The segments in which cameras and other programs keep what they know of a photo. They are carried as
// bytes: all that is changed here is changed in place, so that offsets inside them stay right. Damaged ones
// say nothing and are carried as they are.

#include <optional>
#include <vector>

#include "formats/jpeg/uprighting.h"
#include "foundation/core/fixed_point.h"
#include "jpeg/header.h"

// Without those that only describe how this file is coded or laid out, and without the program's own.
std::vector<jpeg::Segment> SegmentsToCarry(std::vector<jpeg::Segment> segments);

// Answers what the Exif orientation mark asks for, and makes it, and its twin in the XMP, say "upright".
Uprighting TakeOrientationMark(std::vector<jpeg::Segment>& segments);

// Pixels per inch.
std::optional<Fixed> FindExifResolution(const std::vector<jpeg::Segment>& segments);

// File managers show that thumbnail in place of the photo, so it has to go when it no longer looks like it.
void UnlinkExifThumbnail(std::vector<jpeg::Segment>& segments);
