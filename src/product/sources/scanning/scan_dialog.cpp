/*
 * Lets the user choose a scan's source, colours and resolution in a form with three popups. The
 * settings are first fitted to the scanner; then one helper fills each popup, moves the value onto
 * something offered and ties the two together. The form works on this function's own copy of the
 * settings, which is returned once the form has run.
 */
#include "product/sources/scanning/scan_dialog.h"

#include "codes/product/sources.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/windows/alert.h"

namespace {

std::string NameOfScanColors(scan::Colors colors) {
  if (colors == scan::Colors::kColor) return GetIndexedString(kTextScanColor);
  return GetIndexedString(colors == scan::Colors::kGrey ? kTextScanGrey : kTextScanBlackAndWhite);
}

std::string NameOfScanResolution(int resolution) {
  return ExpandParamText(GetIndexedString(kTextScanResolution), {std::to_string(resolution)});
}

template <typename Value>
void OfferScanChoices(Form& form, FourCharCode item, Value& value, std::vector<Value> offered, auto nameOf) {
  auto& popup = form.Get<TPopup>(item);
  for (const Value& each : offered) popup.AppendItem(nameOf(each));
  // Without a choice the list becomes the value itself, so the value stays as it came, and a count
  // of 1 leaves the popup disabled.
  if (offered.empty()) {
    popup.AppendItem(GetIndexedString(kTextScanAutomatic));
    offered = {value};
  }
  if (std::ranges::count(offered, value) == 0) value = offered.front();
  form.Choice(item, value, offered).EnabledIf([count = offered.size()] { return count > 1; });
}

}  // namespace

ScanSettings RunScanDialog(const Scanner& scanner, const ScannerAbilities& can, ScanSettings settings) {
  if (!can.resolutions.empty()) {
    // With 150, 300 and 600 on offer, 400 becomes 300, as the distances are 250, 100 and 200. Of
    // two equally near the first wins.
    settings.resolution = std::ranges::min(can.resolutions, {},
                                           [&](int64_t own) { return std::abs(own - settings.resolution); });
  }
  // The helper keeps a value when nothing is offered, so a source from another scanner would stay
  // in the settings.
  if (can.sources.empty()) settings.source.clear();
  Form form(kViewScan);
  form.Label("name"_code, [&] { return scanner.title; });
  OfferScanChoices(form, "from"_code, settings.source, can.sources,
                   [](const std::string& source) { return MakeValidUtf8(source); });
  OfferScanChoices(form, "colr"_code, settings.colors, can.colors, NameOfScanColors);
  OfferScanChoices(form, "reso"_code, settings.resolution, can.resolutions, NameOfScanResolution);
  form.Run();
  return settings;
}
