/*
 * Asks how to save a JPEG, in one window or two. AskJPEGOptions returns the proposal on OK, and
 * goes on to RunOptionsDialog if the options button is pressed. That dialog edits a copy, which
 * reaches the caller only if no failure ends it. InstallJPEGDialogs must run first, since it
 * registers the section that the options dialog looks up.
 */
#include "formats/jpeg/jpeg_dialogs.h"

#include <algorithm>

#include "codes/formats.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "jpeg/quality.h"

namespace {

constexpr FourCharCode kOptionsButton = "optn"_code;
constexpr FourCharCode kDialogPosition = "jpgL"_code;

// The slider positions that one item of the pop-up stands for.
struct NamedQuality {
  int last;
  int typical;
};
// The limits are inclusive and must rise, and the last must reach the slider's top, or the search
// runs off the table. Level 4 has the second name, and choosing that name sets level 3.
constexpr NamedQuality kNamedQualities[] = {{2, 1}, {5, 3}, {7, 6}, {10, 8}};

enum class FileKind { kStandard, kOptimised, kProgressive };

JPEGOptions RunOptionsDialog(const JPEGOptions& proposed) {
  using enum FileKind;
  JPEGOptions options = proposed;
  int level = options.quality - jpeg::kLowestQuality;
  FileKind kind = options.progressive ? kProgressive : options.optimised ? kOptimised : kStandard;
  const auto nameOfLevel = [&] {
    return int(std::ranges::lower_bound(kNamedQualities, level, {}, &NamedQuality::last) - kNamedQualities);
  };

  Form form(kViewJpegOptions);
  form.Number("eslc"_code, level, {.range = {0, jpeg::kHighestQuality - jpeg::kLowestQuality}});
  form.Choice("popp"_code, {nameOfLevel, [&](int name) { level = kNamedQualities[name].typical; }});
  form.Choice("ocls"_code, kind);
  form.Choice("bsty"_code, options.scanScript, {1, 2, 3}).EnabledIf([&] { return kind == kProgressive; });
  form.Check("svps"_code, options.keepFlag);
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(kDialogPosition));

  options.quality = level + jpeg::kLowestQuality;
  options.progressive = kind == kProgressive;
  // Progressive implies optimised, whatever was proposed.
  options.optimised = kind != kStandard;
  if (!options.progressive) options.scanScript = 1;
  return options;
}

}  // namespace

JPEGOptions AskJPEGOptions(const JPEGOptions& proposed) {
  const FourCharCode answer = CreateWindowFromResource(kViewJpegSave)->PoseModally();
  if (answer == kOkItem) return proposed;
  if (answer != kOptionsButton) RaiseFailure(kErrSilent);
  return RunOptionsDialog(proposed);
}

void InstallJPEGDialogs(Features& features) {
  features.Section<TSettingsRecord>(kDialogPosition);
}
