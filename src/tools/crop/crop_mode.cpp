#include "tools/crop/crop_mode.h"

#include <algorithm>
#include <cmath>

#include "commands/base/whole_image_command.h"
#include "commands/canvas/crop_command.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "framework/menus/menu_commands.h"
#include "tools/base/tool_box.h"

namespace {

struct RunningCrop {
  TWeakRef<TCropMode> mode;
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
  TCropMode& mode = *owned;
  InstallModalViewHandler(view, std::move(owned));
  SetRunningCrop(&mode);
}

TCropMode* TCropMode::Running() {
  return GetFeatures().Shared<RunningCrop>().mode.Get();
}

TCropMode::TCropMode(TImageView& view, const LongRect& rect, const CropOptions& options)
    : view_(view),
      options_(options),
      shade_(std::in_place, view, RoundQuad(QuadFromRect(rect))),
      box_(std::in_place, view, QuadFromRect(rect), BoxHandles{.corners = true, .rotation = CanTurn()}),
      imageWillChange_(TWholeImageCommand::ImageWillChange().Connect([this](TImageDocument& document) {
        if (&document == &view_.Document()) End();
      })),
      imageReplaced_(view.Document().Signals().imageReplaced.Connect([this](const LongRect&) { End(); })) {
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

void TCropMode::FollowOptions() {
  // A side that has been rounded to whole pixels is near enough.
  const CropFrame inRatio = dragged_.InRatio(Ratio());
  const double slack = Ratio() == 0 ? 0 : std::max(Ratio(), 1 / Ratio());
  const bool fits = Length(inRatio.size - dragged_.size) <= slack;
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
  if (Tools().Current().Id() == ToolId::kCrop) SetCurrentTool(ToolId::kDefault);
}

Signal<>& TCropMode::FrameGivenUp() {
  static Signal<> signal;
  return signal;
}

void TCropMode::CancelledByUser() {
  Cancel();
  FrameGivenUp().Emit();
}

void TCropMode::End() {
  if (Running() != this) return;
  box_.reset();
  shade_.reset();
  Remove();
  SetRunningCrop(nullptr);
}
