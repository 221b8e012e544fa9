/*
 * Turns a click into a fill of the connected area around that pixel. The tool holds the settings,
 * ties them to the options form and posts the command; NewBucketFillCommand decides what is
 * filled. A click on a fully transparent pixel may fill the see-through area behind the soft
 * edges, and otherwise a wand mask grown from the pixel by colour sets the limits.
 */
#include "tools/fill/bucket_tool.h"

#include "codes/tools/base.h"
#include "codes/tools/fill.h"
#include "commands/base/preconditions.h"
#include "commands/fill/fill_commands.h"
#include "commands/fill/pattern.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "pixels/masks/wand.h"
#include "tools/base/blending_tool.h"
#include "tools/base/sampled_image.h"
#include "tools/base/tool_box.h"

namespace {

constexpr int kMaxBucketTolerance = 255;
constexpr int kPatternItem = 2;

// Also false without an active view, which disables both check boxes.
bool ActivePhotoHasFullColors() {
  const TImageView* view = ActiveImageView();
  return view && view->Document().Mode() != ImageMode::kIndexed;
}

class TBucketTool final : public TBlendingTool {
public:
  TBucketTool()
      : TBlendingTool({.id = ToolId::kBucket,
                       .code = "buck"_code,
                       .version = 3,
                       .name = kTextBucketTool,
                       .hint = kTextBucketHint,
                       .icon = kIconBucketTool,
                       .cursor = kCursorBucket,
                       .preciseCursor = kCursorPrecise,
                       .options = kViewBucketOptions,
                       .controlGivesPointer = true}) {}

  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent&) override {
    WithFailureMessage(kTextFillingWithBucket, [&] {
      // The command tests and samples in image pixels, while the click comes in view coordinates.
      const LongPoint pixel = view.GetZoom().ViewToImagePoint(point);
      PostEvent(NewBucketFillCommand(view, pixel, settings_, GetBlendState(view)));
    });
  }

  void BindOptions(Form& form) override {
    TBlendingTool::BindOptions(form);
    form.Number("tolr"_code, settings_.tolerance, {.range = {0, kMaxBucketTolerance}});
    form.Check("anti"_code, settings_.antiAlias).EnabledIf(ActivePhotoHasFullColors);
    form.Check("merg"_code, settings_.samplesMerged).EnabledIf(ActivePhotoHasFullColors);

    auto& contents = form.Get<TPopup>("cont"_code);
    // This binding only enables or disables the pattern item as a pattern comes or goes. Its
    // setter does nothing and its reader returns no value, so the choice itself is left to the
    // binding below, on the same popup.
    form.Bind<bool>(contents, {[] { return CurrentPattern().has_value(); }, [](bool) {}},
                    {[&contents](bool isThere) { contents.EnableItem(kPatternItem, isThere); },
                     [] { return std::nullopt; }});
    form.Choice("cont"_code, settings_.usesPattern);
  }

  void ResetSettings() override {
    TBlendingTool::ResetSettings();
    settings_ = {};
  }

private:
  // usesPattern is not among the fields, so it is not exchanged with the others.
  void ExchangeSettings(FieldExchange& fields) override {
    TBlendingTool::ExchangeSettings(fields);
    fields.Short(settings_.tolerance, 0, kMaxBucketTolerance);
    fields.Boolean(settings_.antiAlias);
    fields.Boolean(settings_.samplesMerged);
  }

  BucketSettings settings_;
};

FillKind ContentOf(const BucketSettings& settings) {
  return settings.usesPattern ? FillKind::kPattern : FillKind::kForeground;
}

// With the soft edges around it, behind which the paint reaches: beside them it would leave a rim.
MaskSourceRef SeeThroughPart(const PixelBufferRef& coverage, LongPoint clearPixel) {
  // Treats the coverage as a grey image of a single channel. Starting from 0, a tolerance of 254
  // takes in all partly covered pixels and stops at 255.
  SampledImage image = {
      .mode = ImageMode::kGreyscale, .bounds = coverage->Bounds(), .tested = ChannelMaskBit(0)};
  image.channels[0] = coverage;
  return NewWandMask(image, LongRect::At(clearPixel, {1, 1}), {.tolerance = 254});
}

}  // namespace

std::unique_ptr<TImageCommand> NewBucketFillCommand(TImageView& view, LongPoint pixel,
                                                    const BucketSettings& settings, ToolBlendState blend) {
  CheckCanPaint(view);
  // Has to come before GetPixel below, which is asked for this very pixel.
  if (!view.Document().GetBounds().ContainsPoint(pixel)) RaiseFailure(kErrSilent);

  const PixelBufferRef coverage = view.Document().GetChannels()[kTransparencySlot];
  // All conditions must hold: own layer sampled, normal mode, transparency not preserved,
  // composite targeted, and coverage of 0 at the pixel. The test of `coverage` stands before its
  // use because a document may have none.
  const bool fillsClearPart = !settings.samplesMerged && blend.mode == BlendMode::kNormal &&
                              !blend.preserveTransparency && view.TargetsComposite() && coverage &&
                              coverage->GetPixel(pixel) == 0;
  if (fillsClearPart) {
    // Tolerance and anti-aliasing from the settings play no part on this way. `blend` is a copy,
    // so the caller keeps its mode.
    blend.mode = BlendMode::kBehind;
    return NewFillCommand(kCmdBucketFill, view, blend, ContentOf(settings), SeeThroughPart(coverage, pixel));
  }

  // Half way between two indexes lies any colour at all. Dissolving takes one or the other.
  const bool isSoft = MenuStateOf(view).canBlend || blend.mode == BlendMode::kDissolve;
  // The flood starts from a rectangle of one pixel. Merged sampling changes only what is compared;
  // the fill still goes to the view's target.
  const MaskSourceRef flood = NewWandMask(
      SampledImageOf(view, settings.samplesMerged ? SampledLayers::kMerged : SampledLayers::kTarget),
      LongRect::At(pixel, {1, 1}),
      {.tolerance = settings.tolerance,
       .antiAlias = settings.antiAlias && isSoft ? AntiAlias::kYes : AntiAlias::kNo});
  return NewFillCommand(kCmdBucketFill, view, blend, ContentOf(settings), flood);
}

void InstallBucket(Features& features) {
  const auto& bucket = AddTool<TBucketTool>(features);
  // The first function keeps a reference to the tool, so the tool must live as long as the command
  // entry.
  PhotoCommandsOf(features).Add(
      kCmdBucketTool, [&](const ViewMenuState&) { return CommandState(true).Checked(bucket.IsCurrent()); },
      [](const ViewMenuState&) { SetCurrentTool(ToolId::kBucket); });
}
