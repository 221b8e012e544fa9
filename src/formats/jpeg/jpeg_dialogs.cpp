#include "formats/jpeg/jpeg_dialogs.h"

#include <algorithm>

#include "codes/formats.h"
#include "codes/framework.h"
#include "framework/controls/buttons.h"
#include "framework/controls/edit_slider.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/dialog.h"
#include "framework/dialogs/settings_record.h"
#include "framework/features/features.h"
#include "framework/views/view_registry.h"
#include "jpeg/quality.h"

namespace {

constexpr FourCharCode kOptionsButton = "optn"_code;
constexpr FourCharCode kDialogPosition = "jpgL"_code;

// The slider positions that one item of the pop-up stands for.
struct NamedQuality {
  int last;
  int typical;
};
constexpr NamedQuality kNamedQualities[] = {{2, 1}, {5, 3}, {7, 6}, {10, 8}};

// The quality from 0 to 10, as a slider, a number and a word.
class TJPEGPopupSlider final : public TEditSlider {
public:
  using TEditSlider::TEditSlider;

  int GetQuality() const { return GetValue() + jpeg::kLowestQuality; }

  void SetQuality(int quality) {
    SetValue(quality - jpeg::kLowestQuality);
    Names().SetCurrentItem(ItemOfValue());
  }

  void DoPostCreate() override {
    TEditSlider::DoPostCreate();
    Attach({.range = {0, jpeg::kHighestQuality - jpeg::kLowestQuality}});
  }

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    if (number == kEventPopupHit && Names().GetCurrentItem() != ItemOfValue()) {
      SetValue(kNamedQualities[Names().GetCurrentItem() - 1].typical);
    }
    if (number == kEventSliderMoved && source == this) Names().SetCurrentItem(ItemOfValue());
    TEditSlider::DoEvent(number, source, event);
  }

private:
  TPopup& Names() { return RequireSubView<TPopup>("popp"_code); }

  int ItemOfValue() const {
    const auto named = std::ranges::lower_bound(kNamedQualities, GetValue(), {}, &NamedQuality::last);
    return static_cast<int>(named - kNamedQualities) + 1;
  }
};

class TJPEGFormatDialog final : public TKVDialog {
public:
  using TKVDialog::TKVDialog;

  void SetOptions(const JPEGOptions& options) {
    Quality().SetQuality(options.quality);
    Kinds().SetSelectedRadio(options.progressive ? kProgressive : options.optimised ? kOptimised : kStandard);
    Scans().SetCurrentItem(options.scanScript);
    KeepPaths().SetChecked(options.keepFlag);
    DimScans();
  }

  JPEGOptions GetOptions() {
    const int kind = Kinds().GetSelectedRadio();
    return {.quality = Quality().GetQuality(),
            .progressive = kind == kProgressive,
            .optimised = kind != kStandard,
            .scanScript = kind == kProgressive ? Scans().GetCurrentItem() : 1,
            .keepFlag = KeepPaths().IsChecked()};
  }

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    if (number == kEventRadioHit) DimScans();
    TKVDialog::DoEvent(number, source, event);
  }

private:
  enum KindRadio { kStandard = 1, kOptimised, kProgressive };

  TJPEGPopupSlider& Quality() { return RequireSubView<TJPEGPopupSlider>("eslc"_code); }
  TRadioCluster& Kinds() { return RequireSubView<TRadioCluster>("ocls"_code); }
  TPopup& Scans() { return RequireSubView<TPopup>("bsty"_code); }
  TCheckBox& KeepPaths() { return RequireSubView<TCheckBox>("svps"_code); }

  void DimScans() {
    const bool dimmed = Kinds().GetSelectedRadio() != kProgressive;
    Scans().SetDimmed(dimmed);
    RequireSubView<TControl>("bstL"_code).SetDimmed(dimmed);
  }
};

}  // namespace

JPEGOptions AskJPEGOptions(const JPEGOptions& proposed) {
  const FourCharCode answer = CreateWindowFromResource(kViewJpegSave)->PoseModally();
  if (answer == kOkItem) return proposed;
  if (answer != kOptionsButton) RaiseFailure(kErrSilent);

  const auto dialog = CreateWindowFromResource<TJPEGFormatDialog>(kViewJpegOptions);
  dialog->SetOptions(proposed);
  RunDialogWithSettings(GetFeatures().SectionWithCode<TSettingsRecord>(kDialogPosition), *dialog);
  return dialog->GetOptions();
}

void InstallJPEGDialogs(Features& features) {
  features.Section<TSettingsRecord>(kDialogPosition);
  RegisterClass<TJPEGFormatDialog>("TJPEGFormatDialog");
  RegisterClass<TJPEGPopupSlider>("TJPEGPopupSlider");
}
