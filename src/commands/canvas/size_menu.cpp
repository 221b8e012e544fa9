/*
 * Binds two dialogs to the commands that change a photo's size: one gives it other pixels or
 * another resolution, the other a larger or smaller canvas. Both start from the document's own
 * size, let the fields work on one SizeEntries, and post a command made from its result once the
 * form is accepted. A result that is too large is refused by the form, which is why the code after
 * Run dereferences it without a test. What is remembered between dialogs lives in the features and
 * is reached through references.
 */
#include "commands/canvas/size_menu.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "codes/commands/resize.h"
#include "codes/document/info.h"
#include "codes/product/buttons.h"
#include "commands/base/photo_scale.h"
#include "commands/canvas/link_indicator.h"
#include "commands/canvas/resize_commands.h"
#include "document/image/image_document.h"
#include "document/new_image/size_entries.h"
#include "document/new_image/size_taker.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "foundation/services.h"
#include "foundation/text/names.h"
#include "framework/controls/units.h"
#include "framework/dialogs/form.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "platform/locale.h"
#include "shell/preferences_record.h"

namespace {

using Link = SizeEntries::Link;

// Exchanged as a number between the first and the last value, so the order matters to what has
// been stored.
enum class PrintQuality { kLow, kMedium, kHigh };

struct ResizeMemory {
  bool keepsPixels = true;
  Fixed screenFrequency = IntToFixed(133);  // lines per inch
  DensityUnit frequencyUnit =
      platform::IsMetricMeasure() ? DensityUnit::kPerCentimeter : DensityUnit::kPerInch;
  PrintQuality quality = PrintQuality::kMedium;

  void Exchange(FieldExchange& fields) {
    fields.Boolean(keepsPixels);
    // The limits are 1 and 1016 lines per inch, in 16.16. They hold for the stored value,
    // whichever unit is chosen to show it.
    fields.Long(screenFrequency, kFixedOne, IntToFixed(1016));
    fields.Short(frequencyUnit, DensityUnit::kPerInch, DensityUnit::kPerCentimeter);
    fields.Short(quality, PrintQuality::kLow, PrintQuality::kHigh);
  }
};

// Copies of this still refer to the same records, so an action can hold one by value and yet write
// to what is remembered.
struct ResizeSections {
  ResizeMemory& memory;
  TSettingsRecord& position;
  TSettingsRecord& autoPosition;
};

SizeEntries EntriesFor(const TImageDocument& document, Link link) {
  // The ruler unit is taken over by its number, so the preference and LengthUnit have to count
  // alike.
  return {ImageSize::Of(document), SizeEntries::LeadingUnits::kPercentAndPixels,
          static_cast<LengthUnit>(GetPreferences().rulerUnit), link};
}

// "6000 × 4000 pixels, 68.7 MB in memory"; files are much smaller.
std::string SizeInWords(const TImageDocument& document, const std::optional<ImageSize>& size) {
  if (!size) return GetIndexedString(kTextSizeTooLarge);
  // Rows are filled up to whole bytes: 10 pixels at a depth of 1 take 2 bytes. The 64 bits come in
  // before the first product, so that large sizes don't overflow.
  const int64_t rowBytes = (int64_t{size->pixels.h} * document.Depth() + 7) / 8;
  // Counts the channels of the colour mode, without layers or extra channels. 6000 × 4000 pixels
  // in three channels of 8 bits are 72,000,000 bytes, the 68.7 MB of the example.
  const int64_t bytes = rowBytes * size->pixels.v * CountMaskBits(CompositeMaskForMode(document.Mode()));
  return std::to_string(size->pixels.h) + " × " + std::to_string(size->pixels.v) + " " +
         GetIndexedString(kTextPixelsOfSize) + ", " +
         ExpandParamText(GetIndexedString(kTextStatusDocumentSize), {FormatMemorySize(bytes)});
}

// "50.8 cm × 33.87 cm", in the units of the fields as far as these are lengths.
std::string SizeOnPaperInWords(const ImageSize& size, const SizeEntries& entries) {
  const auto side = [&](Orientation along) {
    const LengthUnit unit = entries.UnitOf(along).value_or(LengthUnit::kPixels);
    const LengthUnit usual = platform::IsMetricMeasure() ? LengthUnit::kCentimeters : LengthUnit::kInches;
    // A side without a unit of its own, or in pixels, is given in the usual unit of the platform's
    // measure. The two sides may therefore differ in their units.
    return FormatMeasure(size.pixels.Coordinate(along), unit == LengthUnit::kPixels ? usual : unit,
                         size.resolution);
  };
  return side(Orientation::kHorizontal) + " × " + side(Orientation::kVertical);
}

// What both dialogs have.
void BindSizeEntries(Form& form, const TImageDocument& document, SizeEntries& entries) {
  entries.BindTo(form);
  form.Label("csiz"_code, [&] { return SizeInWords(document, ImageSize::Of(document)); });
  form.Label("size"_code, [&] { return SizeInWords(document, entries.Result()); });
  // Tells the user why the size is refused. Both dialogs rely on this when they use the result
  // after Run.
  form.AllowReset().AcceptIf([&] {
    if (!entries.Result()) ShowAlert(kAlertSizeTooLarge);
    return entries.Result().has_value();
  });
}

// In pixels per inch. Cancel fails silently.
double RunAutoResolution(ResizeMemory& memory, TSettingsRecord& position) {
  Form form(kViewAutoResolution);
  form.Measure("scrn"_code, memory.screenFrequency, memory.frequencyUnit);
  form.Choice("qual"_code, memory.quality);
  form.Run(position);
  const double frequency = FixedToReal(memory.screenFrequency);
  // The low quality takes the frequency itself, but at most 72: 133 gives 72, and 60 stays 60. For
  // 133 the medium quality gives 199.5 and the high one 266.
  if (memory.quality == PrintQuality::kLow) return std::min(frequency, 72.0);
  return frequency * (memory.quality == PrintQuality::kMedium ? 1.5 : 2);
}

void BindProportions(Form& form, SizeEntries& entries, const bool& keepsPixels) {
  // Reads keepsPixels at the time of the click, through the reference. Turning the proportions off
  // and on again therefore brings back the linked pixels if their box was last left on.
  const auto setProportional = [&](bool isOn) {
    entries.SetLink(!isOn ? Link::kNone : keepsPixels ? Link::kPixels : Link::kProportions);
  };
  form.Check("prop"_code, {entries, [&] { return entries.GetLink() != Link::kNone; }, setProportional});
  const auto showLink = [&] {
    // The number of rows is the link's value plus one, so the order of the Link values matters
    // here.
    form.Get<TLinkIndicator>("link"_code).SetLinkedRows(static_cast<int>(entries.GetLink()) + 1);
  };
  form.OnChange(showLink);
  // Called once by hand, so that the indicator is right before the first change.
  showLink();
}

// `keepsPixels` follows only the clicks on its box: typing pixels turns that off for this once.
void BindFullDialog(Form& form, SizeEntries& entries, bool& keepsPixels, const ResizeSections& sections) {
  form.Check("fsiz"_code, {entries, [&] { return entries.GetLink() == Link::kPixels; },
                           [&](bool isOn) {
                             keepsPixels = isOn;
                             // Turning the box off keeps the proportions linked. Without those the
                             // box is disabled, so it can't jump from no link to linked pixels.
                             entries.SetLink(isOn ? Link::kPixels : Link::kProportions);
                           }})
      .EnabledIf([&] { return entries.GetLink() != Link::kNone; });
  form.Button("auto"_code, [&] {
    // If the inner dialog is cancelled, the failure leaves this action before any entry has
    // changed.
    const double resolution = RunAutoResolution(sections.memory, sections.autoPosition);
    // Lets go of linked pixels but leaves a looser link as it is. As keepsPixels isn't touched,
    // the remembered choice survives this button.
    entries.SetLink(std::min(entries.GetLink(), Link::kProportions));
    // Rounded just where the user sees it per inch: 199.5 becomes 200. Per centimeter, a whole
    // number per inch would look no rounder.
    entries.SetResolution(entries.resolutionUnit == DensityUnit::kPerInch ? std::round(resolution)
                                                                          : resolution);
  });
}

// Enters the proposed length for the longer side, or leaves the entries alone if there is no
// proposal or the photo is small enough. With 1000 proposed, a photo 6000 wide and 4000 high gets
// 1000 as its width, and the height is to follow in proportion. Unit and link are therefore set
// before the entry. A square photo counts as wide.
void ProposeSide(SizeEntries& entries, LongPoint size) {
  const int side = GetFeatures().Shared<SizeHooks>().proposedSide();
  if (side == 0 || std::max(size.v, size.h) <= side) return;
  entries.SetUnits(LengthUnit::kPixels);
  entries.SetLink(Link::kProportions);
  entries.SetEntry(size.h >= size.v ? Orientation::kHorizontal : Orientation::kVertical, side);
}

void DoImageSize(TImageDocument& document, const ResizeSections& sections) {
  const bool isFull = GetFeatures().Shared<SizeHooks>().offersFullDialog();
  // A camera's photo is a poster at its 72 pixels per inch: scaled to 15 cm, next to nothing would be left.
  bool keepsPixels = isFull ? sections.memory.keepsPixels : PhotoScale(document.GetBounds().Size()) > 1;
  SizeEntries entries = EntriesFor(document, keepsPixels ? Link::kPixels : Link::kProportions);
  if (GetFeatures().Shared<SizeHooks>().startsInPixels()) entries.SetUnits(LengthUnit::kPixels);
  ProposeSide(entries, document.GetBounds().Size());
  // The bindings refer to keepsPixels and the entries, so both are declared before the form and
  // outlive it.
  Form form(isFull ? kViewImageSize : kViewSimpleImageSize);
  BindSizeEntries(form, document, entries);
  form.Label("cpap"_code, [&] {
    const ImageSize size = ImageSize::Of(document);
    return SizeOnPaperInWords(size, entries) + ", " +
           FormatResolution(size.resolution, static_cast<ResolutionUnit>(entries.resolutionUnit));
  });
  BindProportions(form, entries, keepsPixels);
  if (isFull) BindFullDialog(form, entries, keepsPixels, sections);
  const SizeTaker taker(form, [&](const TImageDocument& other) {
    const ImageSize size = ImageSize::Of(other);
    // The pixels are set last, so that nothing the new resolution does to the entries can change
    // them.
    entries.SetResolution(FixedToReal(size.resolution));
    entries.resolutionUnit = size.resolutionUnit;
    entries.SetPixels(size.pixels);
  });
  // A cancelled dialog leaves by a failure, so nothing below runs and no command is posted.
  form.Run(sections.position);

  sections.memory.keepsPixels = keepsPixels;
  if (auto command = NewResizeCommand(document, *entries.Result())) PostEvent(std::move(command));
}

void DoCanvasSize(TImageDocument& document, TSettingsRecord& position) {
  // Without a link the two sides are free, as a margin may be wanted along one of them alone.
  SizeEntries entries = EntriesFor(document, Link::kNone);
  Anchor anchor = Anchor::kMiddle;
  Form form(kViewCanvasSize);
  BindSizeEntries(form, document, entries);
  form.Label("cpap"_code, [&] { return SizeOnPaperInWords(ImageSize::Of(document), entries); });
  form.Choice("plac"_code, anchor);
  form.AcceptIf([&] {
    // An empty result is refused before it is used. Otherwise the alert comes up just when the new
    // canvas can't hold the photo: 4000 × 3200 for a photo of 4000 × 3000 passes silently, 3900 ×
    // 3200 asks. Any button but the first refuses.
    const std::optional<ImageSize> size = entries.Result();
    return size && (LongRect::OfSize(size->pixels).ContainsRect(document.GetBounds()) ||
                    ShowAlert(kAlertCanvasCutsPhoto) == kFirstButton);
  });
  // Takes over the other photo's pixels without its resolution, which the canvas command isn't
  // given either.
  const SizeTaker taker(form,
                        [&](const TImageDocument& other) { entries.SetPixels(other.GetBounds().Size()); });
  form.Run(position);
  if (auto command = NewCanvasSizeCommand(document, entries.Result()->pixels, anchor)) {
    PostEvent(std::move(command));
  }
}

bool CanResize(const ViewMenuState& state) {
  return state.depth != 16;
}

}  // namespace

void InstallResize(Features& features) {
  // The form looks this view up by its class, so the name is registered before a dialog can be
  // opened.
  RegisterClass<TLinkIndicator>("TLinkIndicator");
  const ResizeSections sections = {features.Remember<ResizeMemory>("resz"_code, 5),
                                   features.Section<TSettingsRecord>("iszL"_code),
                                   features.Section<TSettingsRecord>("arsL"_code)};
  auto& canvasPosition = features.Section<TSettingsRecord>("cszL"_code);

  PhotoCommands& commands = PhotoCommandsOf(features);
  // The sections are a local and have to be copied into the action. The canvas position below is
  // itself a reference into the features, so capturing it by reference is enough.
  commands.Add(kCmdImageSize, CanResize,
               [=](const ViewMenuState& state) { DoImageSize(state.document, sections); });
  commands.Add(kCmdCanvasSize, CanResize,
               [&](const ViewMenuState& state) { DoCanvasSize(state.document, canvasPosition); });
  commands.Alias(kButtonChangeSize, kCmdImageSize);
  commands.Alias(kButtonAddMargin, kCmdCanvasSize);
}
