/*
 * Scans and delivers the sheets as new photos, either with settings from a dialog or guided by a
 * preview. In the guided way FindPrintOnGlass finds the corners of the print in a coarse scan,
 * GlassAround makes them the area of the real scan, and CutOutPrint straightens and crops its
 * result. In between, the corners are kept in micrometres on the glass, because the two scans
 * differ in resolution and origin; GlassMapping converts them for each sheet.
 */
#include "product/sources/scanning/acquire_scan.h"

#include "codes/foundation/files.h"
#include "codes/product/sources.h"
#include "codes/product/tips.h"
#include "document/image/image_document.h"
#include "framework/features/features.h"
#include "framework/windows/window_list.h"
#include "product/controller/product_app.h"
#include "product/controller/product_hooks.h"
#include "product/sources/acquired_photo.h"
#include "product/sources/scanning/scan_dialog.h"
#include "product/sources/scanning/straighten.h"

namespace {

const ScanSettings kPreviewSettings = {.colors = scan::Colors::kGrey, .resolution = 72};
// Around the print, in micrometres: a driver may round the area inwards.
constexpr int kSpareGlass = 1000;

// The most sheets that one job may bring: as many as there are free windows if the activity takes
// more documents, otherwise one.
int RoomForSheets() {
  if (!HasRoomForDocumentWindow()) RaiseFailure(kErrTooManyFiles);
  return ProductApp().CurrentActivityAllowsDocument() ? int(kMaxDocumentWindows - DocumentWindows().size())
                                                      : 1;
}

void DeliverSheets(std::vector<ScannedSheet>& sheets) {
  std::optional<Failure> failure;
  for (ScannedSheet& sheet : sheets) {
    // A sheet that can't be delivered doesn't hold up those after it. The last failure is kept and
    // thrown once all have had their turn.
    if (const auto trouble = Protect([&] { DeliverAcquiredPhoto(std::move(sheet.photo)); }))
      failure = trouble;
  }
  if (std::ranges::any_of(sheets, &ScannedSheet::lengthWasUnknown)) PostTip(kTipScanSizeUnknown);
  if (failure) throw *failure;
}

// Between a sheet's pixels and micrometres on the glass.
struct GlassMapping {
  // Places refer to the centers of pixels, hence the half. At 100 dpi a pixel measures 254
  // micrometres, so pixel 10 of a sheet whose corner is at 0 lies at 127 + 2540 = 2667.
  explicit GlassMapping(const ScannedSheet& sheet)
      : pixel(scan::kMicrometresPerInch / sheet.resolution),
        first(PlaceOf(sheet.corner) + Place(0.5, 0.5) * pixel) {}

  Place ToGlass(Place place) const { return first + place * pixel; }
  Place ToPixels(Place place) const { return (place - first) / pixel; }

  double pixel;
  Place first;
};

std::optional<PrintCorners> FindPrintOnGlass(const Scanner& scanner) {
  std::vector<ScannedSheet> previews;
  RunScanJob({scanner, kPreviewSettings}, previews);
  std::optional<PrintCorners> corners = FindPrintIn(*previews.front().photo);
  if (!corners) return std::nullopt;
  for (Place& corner : *corners) corner = GlassMapping(previews.front()).ToGlass(corner);
  return corners;
}

LongRect GlassAround(const PrintCorners& corners) {
  const auto [left, right] =
      std::minmax({corners[0].real(), corners[1].real(), corners[2].real(), corners[3].real()});
  const auto [top, bottom] =
      std::minmax({corners[0].imag(), corners[1].imag(), corners[2].imag(), corners[3].imag()});
  const LongRect around =
      LongRect::FromPoints(PixelAtOrBefore({left, top}), PixelAtOrBefore({right, bottom}));
  // A negative inset widens the area: a print from 20000 to 120000 is scanned from 19000 to
  // 121000, which is 1 mm more on either side.
  return around.InsetByPoint({-kSpareGlass, -kSpareGlass});
}

// The scan has a little glass around the print, also when that lies level.
void CutOutPrint(ScannedSheet& sheet, PrintCorners corners) {
  for (Place& corner : corners) corner = GlassMapping(sheet).ToPixels(corner);
  if (const auto command = NewStraightenAndCropCommand(*sheet.photo, corners, 0)) {
    command->DoIt();
    command->Commit();
  }
}

}  // namespace

void AcquireWithDialog(const std::string& name) {
  WithFailureMessage(kTextScanOperation, name, [&] {
    const int room = RoomForSheets();
    const Scanner scanner = RequireScanner(name);
    ScanSettings& settings = GetFeatures().Shared<ScanSettings>();
    settings = RunScanDialog(scanner, QueryScanner(scanner), settings);

    std::vector<ScannedSheet> sheets;
    // The failure is held back so that sheets scanned before it, say from a feeder that stops
    // halfway, still reach the user.
    const std::optional<Failure> failure = Protect([&] { RunScanJob({scanner, settings, room}, sheets); });
    DeliverSheets(sheets);
    if (failure) throw *failure;
  });
}

void AcquireStraightened(const std::string& name, const ScanSettings& settings) {
  WithFailureMessage(kTextScanOperation, name, [&] {
    if (!HasRoomForDocumentWindow()) RaiseFailure(kErrTooManyFiles);
    ScanJob job = {RequireScanner(name), settings};
    const std::optional<PrintCorners> corners = FindPrintOnGlass(job.scanner);
    if (corners) job.area = GlassAround(*corners);

    std::vector<ScannedSheet> sheets;
    RunScanJob(job, sheets);
    // Has to precede DeliverSheets, which moves the photo out of the sheet.
    if (corners) CutOutPrint(sheets.front(), *corners);
    DeliverSheets(sheets);
  });
}
