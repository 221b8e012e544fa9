/*
 * Answers questions about layers that commands and menus share: whether an image can take one
 * more, whether the user must agree to losing some, and what a new one is called. Nothing here
 * changes the document; callers ask first and then act. The names are read from the image at each
 * call, so a name is only unique until the next layer is added or renamed.
 */
#include "commands/layers/layer_rules.h"

#include <algorithm>
#include <vector>

#include "codes/commands/layers.h"
#include "codes/document/image.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/failure_report.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"

namespace {

std::vector<std::string> LayerNames(const TImageData& image) {
  std::vector<std::string> names;
  for (int index = 0; index < image.CountLayers(); ++index) names.push_back(image.GetLayerName(index));
  return names;
}

}  // namespace

bool ModeAllowsLayers(ImageMode mode, int depth) {
  return depth == 8 && mode != ImageMode::kIndexed && mode != ImageMode::kMultichannel;
}

// Without a view the answer is no, so callers need not check. With kAny it does not matter which
// channels the view targets.
bool CanAddLayer(const TImageView* view, TargetNeeded needed) {
  if (!view) return false;
  const TImageDocument& document = view->Document();
  return ModeAllowsLayers(document.Mode(), document.Depth()) &&
         (needed == TargetNeeded::kAny || view->TargetsComposite()) &&
         document.ImageData()->CountLayers() < kMaxLayerCount;
}

void ConfirmDiscardLayers(const TImageDocument& document, DiscardReason reason) {
  if (document.IsFlat()) return;
  // Flattening asks only if hidden layers would be lost, while converting asks for every image
  // with layers and merely changes the wording.
  const bool losesHidden = std::ranges::any_of(document.ImageData()->Layers(),
                                               [](const LayerEntry& entry) { return !entry.layer->visible; });
  if (reason == DiscardReason::kConvert) {
    ConfirmOrCancel(losesHidden ? kAlertConvertDiscardsHidden : kAlertConvertFlattens);
  } else if (losesHidden) {
    ConfirmOrCancel(kAlertFlattenDiscardsHidden);
  }
}

std::string MakeDefaultLayerName(const TImageData& image, int firstNumber) {
  const std::string pattern = GetIndexedString(kTextNumberedLayer);
  const std::vector<std::string> names = LayerNames(image);
  // Number 0 is that of a former background, whatever lies above it.
  if (const std::string zeroth = InsertNumberInTemplate(pattern, 0);
      firstNumber == 0 && std::ranges::find(names, zeroth) == names.end()) {
    return zeroth;
  }
  // Number 0 also ends up here when its name is taken. Counting goes on after the highest number
  // in use, so gaps left by deleted layers are not filled.
  return MakeUniqueFromTemplate(pattern, names, firstNumber, Numbering::kAfterHighest);
}

// Starts from a given name, where MakeDefaultLayerName starts from the numbered pattern.
std::string MakeUniqueLayerName(const std::string& name, const TImageData& image) {
  return MakeUniqueNumberedName(name, LayerNames(image));
}
