/*
 * Poses the page setup for a photo and keeps the answers as one command. PoseImagePageSetup edits
 * copies: a PhotoSetup of the photo's settings and caption, and a PrinterChoice. The fields and
 * the smaller dialogs behind the buttons write into those copies, so a cancelled page setup leaves
 * the document and the chosen printer alone. When something differs at the end,
 * TImagePageSetupCommand swaps the new state with the old, and the command is run before the
 * function returns.
 */
#include "print/dialogs/page_setup.h"

#include <utility>

#include "codes/print/job.h"
#include "codes/product/buttons.h"
#include "commands/base/image_command.h"
#include "document/image/image_document.h"
#include "document/image/paint_colors.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/controls/unit_field.h"
#include "framework/dialogs/form.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "print/caption/caption_dialog.h"
#include "print/dialogs/printer_fields.h"
#include "print/screens/screen_dialogs.h"
#include "shell/preferences_record.h"

namespace {

constexpr FourCharCode kSetupPosition = "psuL"_code;

// The units are those of WidthUnit. Inches have three decimals, the others two.
template <int kMostInches, int kMostMillimeters, int kMostPoints>
class TWidthUnit : public TUnitField {
public:
  using TUnitField::TUnitField;

protected:
  // Gives the decimals and then the limits, which count in units of the last decimal. For the
  // bleed, 125 is 0.125 inches and 318 is 3.18 millimeters, about the same width.
  UnitRange GetUnitRange(int unit) const override {
    switch (static_cast<WidthUnit>(unit)) {
      case WidthUnit::kMillimeters: return {2, {0, kMostMillimeters}};
      case WidthUnit::kPoints: return {2, {0, kMostPoints}};
      default: return {3, {0, kMostInches}};
    }
  }

  // Inches per unit: a millimeter is 0.1 / 2.54, or about 0.0394 inches. Inches themselves need no
  // scale.
  UnitScale GetUnitScale(int unit) const override {
    switch (static_cast<WidthUnit>(unit)) {
      case WidthUnit::kMillimeters: return {0.1 / kCentimetersPerInch};
      case WidthUnit::kPoints: return {1 / GetPointsPerInch()};
      default: return {};
    }
  }
};

using TBorderWidthUnit = TWidthUnit<150, 350, 1000>;
using TBleedWidthUnit = TWidthUnit<125, 318, 901>;

// Writes width and unit straight into the variables it is given, here the settings that the page
// setup is editing. The codes of the field and the position differ for each dialog.
struct WidthDialog {
  void Run(Fixed& width, WidthUnit& unit) const {
    Form form(view);
    form.Measure(field, width, unit);
    form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(position));
  }

  ViewNumber view;
  FourCharCode field;
  FourCharCode position;
};

constexpr WidthDialog kBorderDialog = {kViewBorderWidth, "widU"_code, "borL"_code};
constexpr WidthDialog kBleedDialog = {kViewBleedWidth, "bwdU"_code, "bleL"_code};

// Ties a check box to the setting it changes. BindOptions binds whatever stands here, so a further
// plain flag needs just an entry.
constexpr std::pair<FourCharCode, bool PrintSettings::*> kFlagBoxes[] = {
    {"capt"_code, &PrintSettings::printCaption},      {"labl"_code, &PrintSettings::printLabel},
    {"corn"_code, &PrintSettings::cornerCropMarks},   {"cent"_code, &PrintSettings::centerCropMarks},
    {"regi"_code, &PrintSettings::registrationMarks}, {"cali"_code, &PrintSettings::calibrationBars},
    {"nega"_code, &PrintSettings::negative},          {"emul"_code, &PrintSettings::emulsionDown},
    {"intp"_code, &PrintSettings::interpolate},
};

// What the dialog can change of a photo.
struct PhotoSetup {
  explicit PhotoSetup(const ImageProperties& properties)
      : settings(properties.printSettings), caption(properties.caption) {}

  PrintSettings settings;
  std::optional<TImageCaption> caption;

  friend bool operator==(const PhotoSetup&, const PhotoSetup&) = default;
};

class TImagePageSetupCommand final : public TImageCommand {
public:
  TImagePageSetupCommand(TImageDocument& document, PhotoSetup setup, PrinterChoice choice,
                         const PrinterPage& page)
      : TImageCommand(kCmdChangePageSetup, document),
        setup_(std::move(setup)),
        record_(document.Properties().printRecord.value_or(PrintRecord())),
        choice_(std::move(choice)) {
    page.FillPrintRecord(*record_);
  }

private:
  void Do() override {
    std::swap(Document().Properties().printSettings, setup_.settings);
    std::swap(Document().Properties().caption, setup_.caption);
    std::swap(Document().Properties().printRecord, record_);
    // The chosen printer belongs to the program, not to the photo, but changes along with it, so
    // that reversing the command restores both.
    std::swap(GetPrinters().chosen, choice_);
  }

  PhotoSetup setup_;
  std::optional<PrintRecord> record_;
  PrinterChoice choice_;
};

void BindOptions(Form& form, ImageMode mode, PhotoSetup& setup) {
  PrintSettings& settings = setup.settings;
  // Takes the mode by copy, because the form calls this after BindOptions has returned. The other
  // lambdas refer to `setup`, which the caller must keep alive while the form runs.
  const auto hasGreys = [mode] { return mode != ImageMode::kBitmap; };
  for (const auto& [box, flag] : kFlagBoxes) form.Check(box, settings.*flag);
  form.Item("intp"_code).EnabledIf(hasGreys);

  form.Button("scre"_code, [&settings, mode] { EditScreens(settings, mode); }).EnabledIf(hasGreys);
  form.Button("back"_code, [&] {
    // Without an answer the old color stays.
    if (const auto color = PickColor(GetIndexedString(kTextPageBackground), settings.backgroundColor))
      settings.backgroundColor = *color;
  });
  form.Button("bord"_code, [&] { kBorderDialog.Run(settings.borderWidth, settings.borderUnit); });
  form.Button("blee"_code, [&] { kBleedDialog.Run(settings.bleedWidth, settings.bleedUnit); });
  form.Button("desc"_code, [&] {
    // Set before the dialog opens, so it stays on even if the description is then cancelled.
    settings.printCaption = true;
    AskForDescription(setup.caption);
  });
}

}  // namespace

void PoseImagePageSetup(TImageDocument& document, PrinterChoice& choice, const LayoutOptions& layout) {
  Printers& printers = GetPrinters();
  PrinterChoice answered = choice;
  const bool isPostScript = printers.PageOf(choice).isPostScript;
  PhotoSetup setup(document.Properties());
  PrintSettings& settings = setup.settings;
  // Clears what does not apply in the copy, so a flag found on after the dialog was ticked by the
  // user there. As the copy is compared with the document below, clearing a flag that was on
  // counts as a change, too.
  if (!isPostScript) settings.calibrationBars = settings.emulsionDown = settings.interpolate = false;
  if (document.Mode() == ImageMode::kBitmap) settings.interpolate = false;

  Form form(kViewPageSetup);
  BindPrinterFields(form, answered);
  BindOptions(form, document.Mode(), setup);
  form.OnChange([&] { printers.SuitOrientation(answered, document, layout); });
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(kSetupPosition));

  if (!isPostScript && (settings.calibrationBars || settings.emulsionDown || settings.interpolate))
    AlertNotice(kAlertOnlyForPostScript);
  // `choice` may hold settings meant for one command, such as a turned paper. What goes into
  // `kept` is therefore the chosen printer with the user's changes from `choice` to `answered`,
  // and it must be worked out before `choice` is overwritten.
  PrinterChoice kept = printers.chosen;
  kept.TakeChanges(choice, answered);
  choice = std::move(answered);
  if (setup == PhotoSetup(document.Properties()) && kept == printers.chosen) return;
  PostEvent(std::make_unique<TImagePageSetupCommand>(document, std::move(setup), std::move(kept),
                                                     printers.PageOf(choice)));
  // The print dialog reads the document's settings again as soon as this returns, so the command
  // must not wait in the queue.
  Application().FlushPostedCommands();
}

void InstallPageSetup(Features& features) {
  RegisterClass<TBorderWidthUnit>("TBorderWidthUnit");
  RegisterClass<TBleedWidthUnit>("TBleedWidthUnit");
  // The sections that the three dialogs in this file look up by code to find their window
  // positions.
  for (const FourCharCode position : {kSetupPosition, kBorderDialog.position, kBleedDialog.position})
    features.Section<TSettingsRecord>(position);

  PhotoCommandsOf(features).Add(kCmdPageSetup, kAlways, [](const ViewMenuState& state) {
    Printers& printers = GetPrinters();
    printers.Refresh();
    PrinterChoice choice = printers.chosen;
    // Turns a copy: a paper turned to suit the photo is not by itself a change to the chosen
    // printer.
    printers.SuitOrientation(choice, state.document);
    PoseImagePageSetup(state.document, choice);
  });
  PhotoCommandsOf(features).Alias(kButtonPageSetup, kCmdPageSetup);
}
