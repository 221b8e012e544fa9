#include "scenarios/testing/monkey/save_check.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "codes/foundation/files.h"
#include "codes/pixels.h"
#include "core/failure.h"
#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "formats/formats.h"
#include "formats/testing/photo_files.h"

namespace {

// Tiles of a single value are merged by a shorter way, which rounds otherwise, and a file doesn't say which
// those were.
constexpr int kShadeOfMerging = 2;

}  // namespace

bool LooksEqual(const TImageDocument& a, const TImageDocument& b, int shade) {
  const ChannelSet mergedA = a.GetFlattenedChannels(), mergedB = b.GetFlattenedChannels();
  for (const int slot : SlotsInMask(mergedA.PresenceMask())) {
    int64_t difference = 0;
    for (int32_t v = a.GetBounds().top; v < a.GetBounds().bottom; ++v) {
      for (int32_t h = a.GetBounds().left; h < a.GetBounds().right; ++h)
        difference += std::abs(int(mergedA[slot]->GetPixel({v, h})) - int(mergedB[slot]->GetPixel({v, h})));
    }
    if (difference > int64_t{shade} * a.GetBounds().Height() * a.GetBounds().Width()) return false;
  }
  return true;
}

std::string CheckSavedCopy(TImageDocument& photo, const std::filesystem::path& file) {
  try {
    photo.GetFileHandler().SaveTo(file, GetFileFormatAt(kNativeFormatId)->CloneFormat(), SaveKind::kCopy);
    const auto copy = OpenPhoto(file);
    std::filesystem::remove(file);  // the user could choose it else
    if (copy->GetBounds() != photo.GetBounds() ||
        copy->ImageData()->Layout() != photo.ImageData()->Layout() ||
        copy->ImageData()->CountLayers() != photo.ImageData()->CountLayers())
      return "A saved copy has another size, mode or number of layers.";
    if (photo.IsFlat() ? !AreChannelsEqual(copy->GetChannels(), photo.GetChannels())
                       : !LooksEqual(*copy, photo, kShadeOfMerging))
      return "A saved copy shows something else.";
  } catch (const Failure& failure) {
    // The user may press Escape meanwhile, and a poor machine have no room for it.
    constexpr FailureCode kPlausible[] = {kErrScratchFull, kErrDiskFull, kErrOutOfMemory};
    if (!failure.IsSilent() && std::ranges::find(kPlausible, failure.code) == std::end(kPlausible))
      return "A copy can't be saved and opened: " + std::to_string(failure.code);
  }
  return {};
}
