#pragma once

// The segments in which cameras and other programs keep what they know of a photo. They are carried as
// bytes, and only what would be wrong is changed. Damaged ones say nothing and are carried as they are.

#include <optional>
#include <vector>

#include "core/fixed_point.h"
#include "jpeg/header.h"
#include "pixels/channel_set.h"
#include "pixels/transform/flip.h"

// Without those that only describe how this file is coded or laid out, without the program's own, and without
// the thumbnails of other programs, which nobody would keep up to date.
std::vector<jpeg::Segment> SegmentsToCarry(std::vector<jpeg::Segment> segments);

// What the Exif orientation mark asks for.
Flips FindOrientationMark(std::vector<jpeg::Segment> segments);
// Pixels per inch.
std::optional<Fixed> FindExifResolution(std::vector<jpeg::Segment> segments);

// These change only what the segments have.

// For a photo that no longer lies as it did in its file: the orientation marks and the dimensions in the Exif
// and the XMP.
void MatchSegmentsToSize(std::vector<jpeg::Segment>& segments, LongPoint size);
// File managers show it in place of the photo. The old one may show what was painted over or blurred.
void RenewExifThumbnail(std::vector<jpeg::Segment>& segments, const ChannelSet& colors);
// For a photo that became grey, say: who uses colour profiles refuses one for another kind of colour.
void RemoveUnfitColorProfile(std::vector<jpeg::Segment>& segments, int colorCount);
// Some programs believe the Exif more than the file itself.
void SetExifResolution(std::vector<jpeg::Segment>& segments, Fixed pixelsPerInch);
