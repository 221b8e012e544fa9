#pragma once

// A file with a preview begins with a binary header, which says where the PostScript and the TIFF picture
// lie.

#include <cstdint>
#include <functional>
#include <memory>

#include "core/geometry.h"
#include "document/formats/resource_blocks.h"
#include "formats/eps/eps_options.h"

class TByteWriter;
class TDiskFile;
class TImageDocument;

struct EPSSection {
  int64_t start = 0;
  int64_t length = 0;
};

struct EPSSections {
  EPSSection postScript;
  EPSSection preview;

  bool HasPreview() const { return preview.start != 0 && preview.length != 0; }
};

bool HasBinaryEPSHeader(const TDiskFile& file);
EPSSections FindEPSSections(TDiskFile& file);

// Gives a new document the picture. Fails with kErrNoEpsPreview if there is none.
ImageResourceBlocks ReadTiffPreview(TImageDocument& document, TDiskFile& file);
// Writes the header and the preview, if one is wanted, and lets the caller write the rest.
void WriteWithPreview(TByteWriter& writer, const TImageDocument& document, EPSPreviewKind kind,
                      const std::function<void()>& writePostScript);

// The document as it looks on white, at another size.
std::unique_ptr<TImageDocument> NewCoarseCopy(const TImageDocument& document, LongPoint size, ImageMode mode);
