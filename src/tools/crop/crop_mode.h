#pragma once

#include <optional>

#include "commands/transform/transform_box.h"
#include "framework/views/modal_view_handler.h"
#include "tools/crop/crop_frame.h"
#include "tools/crop/crop_options.h"
#include "tools/crop/crop_shade.h"

// The time during which a view shows a crop frame. The photo stays as it is until the frame is accepted.
class TCropMode final : public TModalViewHandler {
public:
  // Ends the one that runs. The options are the tool's, and may change meanwhile.
  static void Begin(TImageView& view, const LongRect& rect, const CropOptions& options);
  // For the keyboard: around most of the photo, with room to move it.
  static void BeginInMiddle(TImageView& view, const CropOptions& options);
  // There is at most one.
  static TCropMode* Running();
  // The user has dropped a frame instead of trimming to it.
  static Signal<>& FrameGivenUp();

  TImageView& View() const { return view_; }
  const TTransformBox& Box() const { return *box_; }
  bool CanTurn() const;
  double Ratio() const;
  const CropOptions& Options() const { return options_; }

  // As it is shown: in the photo, and in the options' ratio.
  const CropFrame& Frame() const { return shown_; }
  void SetFrame(const CropFrame& frame);
  // With that corner dragged, but not out of the photo.
  CropFrame Resized(const CropFrame& frame, int corner, RealPoint offset) const;
  void FollowOptions();

  // Both put the tool away.
  void Accept() override;
  void Cancel() override;
  void PassSetupMenus() override;
  // Drops the frame and leaves the tool as it is.
  void End();

private:
  TCropMode(TImageView& view, const LongRect& rect, const CropOptions& options);

  // Arrow keys move the frame; with Ctrl, its lower right corner.
  bool TakeKey(const platform::KeyEvent& key) override;
  void CancelledByUser() override;
  // Nothing is trimmed in passing.
  void MakeWay() override { Cancel(); }

  TImageView& view_;
  const CropOptions& options_;
  CropFrame dragged_;  // kept, so that the first digits of a size that is being typed do no harm
  CropFrame shown_;
  std::optional<TCropShade> shade_;
  std::optional<TTransformBox> box_;
  Connection imageWillChange_;
  Connection imageReplaced_;  // Revert, from another window of the photo, gives no warning
};
