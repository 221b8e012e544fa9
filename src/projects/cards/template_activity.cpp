/*
 * Turns a table of design folders into activity rows, one row for each entry. An activity looks up
 * its folder by the button of its row; its show-designs button then offers the templates of that
 * folder and opens the picked one as a project. Buttons it does not know go on to the base class.
 * The shadowed frame takes the same path, but first merges layers or picks a layer, so that the
 * base class finds the right target when it carries out the command.
 */
#include "projects/cards/template_activity.h"

#include <algorithm>
#include <string_view>

#include "codes/product/buttons.h"
#include "codes/product/tips.h"
#include "codes/projects/cards.h"
#include "commands/layers/select_layer.h"
#include "document/image/image_document.h"
#include "document/image/paint_colors.h"
#include "document/view/image_view.h"
#include "framework/application/application_base.h"
#include "product/controller/photo_operations.h"
#include "projects/cards/project_activity.h"

namespace {

struct DesignFolder {
  ButtonNumber activity;
  std::string_view name;
};

// Several buttons may share a folder, as the three frames share Borders. A button itself should
// stand here once, because the search by button stops at its first entry.
constexpr DesignFolder kDesignFolders[] = {
    {kButtonPhotoFrame, "Borders"},  {kButtonFrameWithTitle, "Borders"}, {kButtonFrameWithShadow, "Borders"},
    {kButtonFrontCover, "Covers"},   {kButtonFlyer, "Flyers"},           {kButtonVisitingCards, "BusCards"},
    {kButtonAlbumPage, "Album"},     {kButtonCertificate, "Cert"},       {kButtonLetterPaper, "Letterhd"},
    {kButtonLabels, "Labels"},       {kButtonTickets, "Tickets"},        {kButtonThankYouSlip, "CompSlip"},
    {kButtonTShirt, "TShirt"},       {kButtonStickers, "SealPrnt"},      {kButtonEnvelope, "Envelope"},
    {kButtonBanner, "Banners"},      {kButtonBadges, "Buttons"},         {kButtonVouchers, "Coupons"},
    {kButtonShelfSigns, "ShlfTalk"},
};

class TQLTemplateActivity : public TQLProjectActivity {
public:
  // row.button must stand in kDesignFolders, since the result of the search is used at once.
  // TemplateActivities keeps to this by making its rows from the same table.
  explicit TQLTemplateActivity(const ActivityRow& row)
      : TQLProjectActivity(row),
        folder_(std::ranges::find(kDesignFolders, row.button, &DesignFolder::activity)->name) {}

  bool DoCommand(ButtonNumber button) override {
    if (button != kButtonShowDesigns) return TQLProjectActivity::DoCommand(button);
    PickForNewProject(ListTemplates(TemplateFolder() / folder_), [](const std::filesystem::path& file) {
      OpenTemplateAsProject(file, kTipRetypeWords);
    });
    return true;
  }

private:
  // Points at a literal of the constant table, so it stays valid as long as the program runs.
  std::string_view folder_;
};

// The frame and its photo become one layer, which casts the shadow.
class TQLShadowedFrameActivity : public TQLTemplateActivity {
public:
  using TQLTemplateActivity::TQLTemplateActivity;

  // Only prepares the target; the base class still gets the button in each case and does the work.
  bool DoCommand(ButtonNumber button) override {
    TImageView* view = ActiveImageView();
    if (view && button == kButtonShadow) {
      // Merging comes before selecting, so that the content selected next is the frame together
      // with its photo.
      if (FrontProject()) MergeLayersAndDetach(*view);
      SelectContentOfTargetLayer(*view);
      // The page grows to make room for the shadow, in this colour.
      PaintColors().SetPaintColor(PaintColor::kBackground, ColorSpec::FromRGB8(255, 255, 255));
    }
    if (view && button == kButtonBlur) TargetShadow(*view);
    return TQLTemplateActivity::DoCommand(button);
  }

  void End() override {
    TQLTemplateActivity::End();
    if (Step() > 1 && FrontProject()) MergeLayersAndDetach(*ActiveImageView());
  }

private:
  TipNumber TipWhenDone(const TImageDocument&) const override { return kTipFinished; }

  static void TargetShadow(TImageView& view) {
    const int layers = view.Document().ImageData()->CountLayers();
    // With 2 layers the target is number 0, with 3 it is number 1. Below 2 the number would be
    // negative.
    if (layers < 2) return;
    PostSelectLayerCommand(view, layers - 2);
    // A posted command waits its turn. Flushing carries out the selection now, before the base
    // class handles the blur button.
    Application().FlushPostedCommands();
  }
};

}  // namespace

std::vector<ActivityRow> TemplateActivities() {
  std::vector<ActivityRow> rows;
  for (const DesignFolder& folder : kDesignFolders) {
    const bool castsShadow = folder.activity == kButtonFrameWithShadow;
    rows.push_back(TQLProjectActivity::Row(
        folder.activity,
        castsShadow ? MakeActivity<TQLShadowedFrameActivity> : MakeActivity<TQLTemplateActivity>,
        {kButtonShowDesigns}));
  }
  return rows;
}
