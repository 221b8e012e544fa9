#pragma once

#include <optional>

#include "core/region.h"
#include "document/image/image_signals.h"
#include "document/view/zoom.h"
#include "framework/views/view.h"
#include "pixels/channel_mask.h"
#include "pixels/image_mode.h"

class TImageDocument;
class TImageWindow;
struct ViewMenuState;

// Whether a zoom gives the window the size that suits the photo. A maximised window always stays as it is.
enum class WindowSizing { kKeep, kFitToImage };

// Shows a document's image, and is the target of its window: commands and keys go from here to the
// PhotoCommands. It is as large as the magnified image.
//
// When the document gets another image, one that was seen whole still is, and a window that had the size to
// suit the image gets that size again. The choice of channels stays, unless the mode is another.
class TImageView : public TView {
public:
  // Made by its window. The document outlives both.
  TImageView(TImageDocument& document, TImageWindow& window);
  ~TImageView() override;

  TImageDocument& Document() const { return document_; }
  TImageWindow& ImageWindow() const { return imageWindow_; }

  // Coordinates and magnification

  // Maps points and rectangles between the image and this view.
  Zoom GetZoom() const;
  int Magnification() const { return magnification_; }
  // Of the image as it is laid out, in image pixels.
  LongPoint ImageSize() const { return imageSize_; }
  // The size that this view should have.
  LongPoint GetImageExtent() const { return GetZoom().ImageToViewPoint(imageSize_); }
  // The largest at which the whole image is seen in the window: as it is, or with room for a margin once it
  // is sized to fit.
  int GetFitMagnification(WindowSizing sizing) const;
  // Brought into the range; 0 and -1 mean 1. The middle of what is seen stays in the middle.
  void SetMagnification(int magnification, WindowSizing sizing);
  // What lies under `point` stays there, as far as the view can be scrolled.
  void MagnifyAround(LongPoint point, int magnification);

  // Channels

  // Edits act on the target channels, whether they are shown or not.
  ChannelMask TargetChannels() const { return targetChannels_; }
  ChannelMask ShownChannels() const { return shownChannels_; }
  // Channels that the image does not have are dropped; if that leaves none, its colour channels stand in.
  void SetChannelState(ChannelMask target, ChannelMask shown);
  void ResetChannelState() { SetChannelState(0, 0); }

  // Drawing

  // Where the image lies in the window, in the screen's real pixels. At a broken ratio the view's last row
  // and column can reach a little further.
  LongRect ImageRectOnDevice() const;
  // The old pixels stay on the screen until the new ones replace them.
  void InvalidateImageRect(const LongRect& imageRect);
  // Whether a paint ran out of time and left a part of the image for idle time.
  bool HasPendingArea() const { return !pendingRegion_.IsEmpty(); }

  void SetActiveState(bool active) override;
  void SetCursor(LongPoint point) override;
  // The photo commands that also work under a dialog.
  void SetupViewMenus() override;
  bool DoViewCommand(CommandNumber number) override;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void Changed(ChangeNumber change, TRootObject& sender, TCommand* cause) override;
  void DoIdle(IdlePhase phase) override;
  void DoSetupMenus() override;
  void DoCommand(CommandNumber number) override;
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;

private:
  // The place in the image that the last MagnifyAround has kept, and the point that it left under the
  // pointer.
  struct ZoomAnchor {
    RealPoint inImage;
    LongPoint inView;
  };

  void ListenToDocument();
  void ImageReplaced(const LongRect& oldBounds);

  ViewMenuState MenuState();
  RealPoint ImagePointInMiddle() const;
  void LayOutAnew(WindowSizing sizing);
  void ScrollToMiddle(RealPoint imagePoint);
  void ScrollTo(RealPoint imagePoint, RealPoint windowPoint);
  // Answers the part of the area that there was no time for.
  Region DrawForAWhile(GraphicsPort& port, const LongRect& area);

  TImageDocument& document_;
  TImageWindow& imageWindow_;
  ImageMode mode_;  // that the channel masks were chosen for
  LongPoint imageSize_;
  int magnification_ = 1;
  std::optional<ZoomAnchor> anchor_;
  ChannelMask targetChannels_ = 0;
  ChannelMask shownChannels_ = 0;
  Region pendingRegion_;
  std::vector<Connection> connections_;
};

// That of the active document window, also under a dialog; null when there is none.
TImageView* ActiveImageView();
// Whether any window has yet to draw a part of its image.
bool IsImageDrawingPending();
