/*
 * Keeps a crop frame on a view from Begin until it is accepted, cancelled or ended. Every change
 * of the frame goes through SetFrame to FollowOptions, which derives shown_ from dragged_ and
 * updates the shade and the box. The running mode is held in a shared RunningCrop, and End, Cancel
 * and Accept do nothing for a mode that is not the one there. Accept posts the crop command and
 * then leaves by way of Cancel.
 */
#include "tools/crop/crop_mode.h"

#include <algorithm>
#include <cmath>

#include "codes/tools/crop.h"
#include "commands/base/image_command.h"
#include "commands/canvas/crop_command.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "tools/base/tool_box.h"
#include "tools/move/move_tool.h"

namespace {

struct RunningCrop {
  TWeakRef<TCropMode> mode;
  // Kept here and not in the mode, so that listeners stay connected from one frame to the next.
  Signal<> frameGivenUp;
};

void SetRunningCrop(TCropMode* mode) {
  GetFeatures().Shared<RunningCrop>().mode = mode;
  InvalidateMenuState();
  Tools().toolChanged.Emit(Tools().Current());
}

}  // namespace

void TCropMode::Begin(TImageView& view, const LongRect& rect, const CropOptions& options) {
  if (Running()) Running()->End();
  std::unique_ptr<TCropMode> owned(new TCropMode(view, rect, options));
  // The reference is taken before the pointer is moved away, for SetRunningCrop below.
  TCropMode& mode = *owned;
  InstallModalViewHandler(view, std::move(owned));
  SetRunningCrop(&mode);
}

void TCropMode::BeginInMiddle(TImageView& view, const CropOptions& options) {
  const LongRect photo = view.Document().GetBounds();
  // A tenth goes from each edge: a photo of 1000 by 800 gets a frame of 800 by 640.
  Begin(view, photo.InsetByPoint({photo.Height() / 10, photo.Width() / 10}), options);
}

TCropMode* TCropMode::Running() {
  return GetFeatures().Shared<RunningCrop>().mode.Get();
}

TCropMode::TCropMode(TImageView& view, const LongRect& rect, const CropOptions& options)
    : view_(view),
      options_(options),
      shade_(std::in_place, view, RoundQuad(QuadFromRect(rect))),
      box_(std::in_place, view, QuadFromRect(rect), BoxHandles{.corners = true, .rotation = CanTurn()}),
      imageWillChange_(TImageCommand::ImageWillChange().Connect([this](TImageDocument& document) {
        // The signal tells of every document, so changes to others must be passed over.
        if (&document == &view_.Document()) End();
      })),
      imageReplaced_(view.Document().Signals().imageReplaced.Connect([this](const LongRect&) { End(); })) {
  // Needs shade_ and box_, which FollowOptions updates, so it cannot come before they are built.
  SetFrame(CropFrame::Of(rect));
}

bool TCropMode::CanTurn() const {
  return view_.Document().Depth() == 8;
}

double TCropMode::Ratio() const {
  return options_.CropRatio(ImageSize::Of(view_.Document()));
}

void TCropMode::SetFrame(const CropFrame& frame) {
  dragged_ = frame;
  FollowOptions();
}

CropFrame TCropMode::Resized(const CropFrame& frame, int corner, RealPoint offset) const {
  const RealPoint from = ToRealPoint(frame.Corners()[corner]);
  // The corner's target is pinned, not the offset: in a photo 100 wide, a corner at 90 dragged by
  // 30 moves by 10.
  const RealPoint to = ToRealRect(view_.Document().GetBounds()).Pin(from + offset);
  return frame.Resized(corner, to - from, Ratio());
}

bool TCropMode::TakeKey(const platform::KeyEvent& key) {
  constexpr int kLargeStep = 10;
  constexpr int kLowerRight = 2;
  platform::KeyEvent plainKey = key;
  // Shift only makes the step ten times as large, so NudgeOf is asked without it.
  plainKey.modifiers.shift = false;
  const auto step = NudgeOf(plainKey, view_);
  if (!step) return false;

  RealPoint offset = ToRealPoint(*step) * (key.modifiers.shift ? kLargeStep : 1);
  if (!key.modifiers.control) {
    // Starts from the frame as shown, so the nudge moves what the user sees.
    SetFrame(shown_.Moved(offset));
    return true;
  }
  // In a fixed ratio the shorter side decides, so the other one must not hold a growing frame back.
  if (Ratio() != 0 && offset.h > 0) offset.v = kMaxImageSide;
  // The test for h keeps this from following the line above; it serves a step straight down.
  // Resized pins the huge offset to the photo's edge.
  if (Ratio() != 0 && offset.v > 0 && offset.h == 0) offset.h = kMaxImageSide;
  const CropFrame frame = Resized(shown_, kLowerRight, offset);
  // A frame less than a pixel wide or high is refused, but the key still counts as taken.
  if (frame.size.h >= 1 && frame.size.v >= 1) SetFrame(frame);
  return true;
}

void TCropMode::FollowOptions() {
  // A side that has been rounded to whole pixels is near enough.
  const CropFrame inRatio = dragged_.InRatio(Ratio());
  // Rounding one side shifts the other by up to the ratio times as much, so ratios of 2 and 0.5
  // both allow 2 pixels. Without a ratio, inRatio equals dragged_ and fits with no slack.
  const double slack = Ratio() == 0 ? 0 : std::max(Ratio(), 1 / Ratio());
  const bool fits = Length(inRatio.size - dragged_.size) <= slack;
  // dragged_ itself is left alone, so the next change of the options starts from the frame as it
  // was set.
  shown_ = (fits ? dragged_ : inRatio).Inside(view_.Document().GetBounds());

  const Quad corners = shown_.Corners();
  RealQuad real;
  std::ranges::transform(corners, real.begin(), ToRealPoint);
  shade_->SetCorners(corners);
  box_->TrySetCorners(real);
}

void TCropMode::Accept() {
  if (Running() != this) return;
  const Quad corners = shown_.Corners();
  // If the top side spans no columns or the left side no rows, no command is posted, but the mode
  // still ends.
  if (corners[1].h != corners[0].h && corners[3].v != corners[0].v) {
    TImageDocument& document = view_.Document();
    PostEvent(
        NewCropCommand(document, corners, options_.ComputeCropOutput(shown_.size, ImageSize::Of(document))));
  }
  Cancel();
}

void TCropMode::Cancel() {
  if (Running() != this) return;
  End();
  // Asked only after End; a different tool that is already in hand is kept.
  if (Tools().Current().Id() == ToolId::kCrop) SetCurrentTool(ToolId::kDefault);
}

void TCropMode::PassSetupMenus() {
  TModalViewHandler::PassSetupMenus();
  SetCommandState(kCmdCropTool, false, true);  // the tool in hand
}

Signal<>& TCropMode::FrameGivenUp() {
  return GetFeatures().Shared<RunningCrop>().frameGivenUp;
}

void TCropMode::CancelledByUser() {
  Cancel();
  // Needs no member, as the signal is shared and Cancel has already removed this mode.
  FrameGivenUp().Emit();
}

void TCropMode::End() {
  if (Running() != this) return;
  // Box and shade go while the handler is still installed; from Remove on, no member is used.
  box_.reset();
  shade_.reset();
  Remove();
  SetRunningCrop(nullptr);
}
