#pragma once

// The details of a photo as any file may have them. Damaged ones say nothing and are carried as they are.

#include <optional>

#include "core/fixed_point.h"
#include "document/formats/foreign_resources.h"
#include "pixels/transform/flip.h"

class TImageDocument;
struct ImageProperties;

// What the Exif orientation mark asks for.
Flips FindOrientationMark(PhotoDetails details);
// Pixels per inch.
std::optional<Fixed> FindExifResolution(PhotoDetails details);

// Gives a document what its file says, and makes the IPTC its caption. What would be wrong in the next file
// goes: the thumbnail, and the word of a film behind the photo.
void TakeDetails(PhotoDetails details, ImageProperties& properties);

// Of a photo that lies upright now: the orientation marks and the dimensions in the Exif and the XMP.
void MatchDetailsToSize(PhotoDetails& details, LongPoint size);

// Those of the document, true for the photo as it is now. Without a colour profile that is for another kind
// of colours: who uses profiles would refuse it.
PhotoDetails DetailsToSave(const TImageDocument& document);

// For a format that keeps all that came with a photo, also what no other program finds there.
void AddForeignBlocks(const TImageDocument& document, ImageResourceBlocks& blocks);
void TakeForeignBlocks(ImageResourceBlocks& blocks, ForeignResources& foreign);
