/*
 * Offers the check box only while an image view is active, its image isn't indexed, and the tool's
 * own condition holds.
 */
#include "paint/tools/merged_option.h"

#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "framework/dialogs/form.h"

void BindSampleMerged(Form& form, bool& samplesMerged, std::function<bool()> applies) {
  form.Check("merg"_code, samplesMerged).EnabledIf([applies] {
    return ActiveImageView() && ActiveImageView()->Document().Mode() != ImageMode::kIndexed && applies();
  });
}
