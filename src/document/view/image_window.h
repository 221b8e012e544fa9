#pragma once

#include <optional>

#include "document/view/image_view.h"
#include "framework/windows/window.h"

class TImageScroller;
class TPasteboardView;
class TRulerControl;
class TRulerOriginBox;
class TTopBar;

// The window of a photo: a top bar, perhaps rulers, and the image view on its pasteboard, in a scroller. A
// scroll bar takes up room only while the image is too large in its direction.
class TImageWindow : public TWindow {
public:
  // Still hidden, with its title and its place in the work area. The whole image is seen in it, at no more
  // than its actual size.
  explicit TImageWindow(TImageDocument& document);

  TImageView& ImageView() const;
  TImageScroller& Scroller() const { return scroller_; }
  TTopBar& TopBar() const { return topBar_; }
  // It keeps its width, and fills the right edge. There is room for one.
  void SetSideBar(std::unique_ptr<TView> bar);
  // Whether the image or its pasteboard is seen at this point.
  bool IsInViewport(LongPoint point) const;

  const TRulerControl& Ruler(Orientation along) const;
  bool AreRulersShown() const { return rulersShown_; }
  // A window at its ideal size makes room for them.
  void SetRulersShown(bool shown);
  void RefreshRulers();
  // Where the rulers mark the pointer, if anywhere.
  void SetMouseMarks(std::optional<LongPoint> point);

  // How large an image can be and still lie clear of the window's edges.
  LongPoint RoomForImage(WindowSizing sizing) const;
  // The ideal size shows the image with its margin, as far as the work area allows.
  bool IsAtIdealSize() const;
  // A window at its ideal size follows its image; one that the user has sized or tiled keeps its size.
  WindowSizing SizingToRefit() const {
    return IsAtIdealSize() ? WindowSizing::kFitToImage : WindowSizing::kKeep;
  }
  // The window moves if it would reach out of the work area. One that is maximised or minimised stays so.
  void ZoomToIdealSize();

  // A photo that was seen whole still is when its window has been maximised or restored.
  void SetFrame(const LongRect& frame) override;
  // Lays the window out for the image's size and magnification.
  void AdjustFrame() override;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;

private:
  bool CanBeResized() const;
  // Where the content of a window may lie.
  LongRect UsableArea() const;
  LongPoint ComputeStandardSize() const;
  void PlaceNewWindow();
  // Below the top bar, and inside the rulers.
  LongPoint CornerOfViewport() const;
  // What those and the side bar take.
  LongPoint RoomOfBars() const;
  void LayOutRulers();

  TTopBar& topBar_;
  TImageScroller& scroller_;
  TPasteboardView& pasteboard_;
  TRulerOriginBox& originBox_;
  TRulerControl& topRuler_;
  TRulerControl& leftRuler_;
  TView* sideBar_ = nullptr;
  bool rulersShown_;
  bool wasMaximized_ = false;
  Connection scrolling_;
};

void RefreshAllRulers();

// Gives the document one more window, still hidden, and answers its view. Fails when too many are open.
TImageView& MakeViews(TImageDocument& document);
