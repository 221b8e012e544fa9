#pragma once

#include "document/formats/resource_blocks.h"

class TDiskFile;
class TImageDocument;

namespace native {

// What stands for the merged image of a document with layers, which no reader of ours looks at.
enum class MergedImage { kBlank, kFlattened, kFlattenedWithTransparency };

void WriteImage(const TImageDocument& document, ImageResourceBlocks blocks, MergedImage merged,
                TDiskFile& file);

}  // namespace native
