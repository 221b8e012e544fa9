#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/region.h"
#include "core/signal.h"
#include "document/view/channel_state.h"
#include "document/view/zoom.h"
#include "framework/views/view.h"
#include "pixels/image_mode.h"

class ImagePainter;
class SelectionEdges;
class TImageDocument;
class TImageStandIn;
class TImageWindow;
class TPathList;

// Whether a zoom gives the window the size that suits the photo. A maximised window always stays as it is.
enum class WindowSizing { kKeep, kFitToImage };

// Only a view in an image window can be the active one. The other two lie in any window, at actual size at
// first.
enum class ViewRole {
  kWindow,
  kScratch,  // tools work in it, and it always shows the selection's edges
  kPreview,  // only to be looked at: no tools, no edges, and of the shown channels only the targets
};

// Shows a document's image, and is as large as what it shows of it, magnified. In an image window it is the
// window's target: commands and keys go from here to the PhotoCommands. The document outlives it.
//
// When the document gets another image, one that was seen whole still is, and a window that had the size to
// suit the image gets that size again. The choice of channels stays, unless the mode is another.
class TImageView : public TView {
public:
  // Made by its window.
  TImageView(TImageDocument& document, TImageWindow& window);
  TImageView(TImageDocument& document, ViewRole role);
  ~TImageView() override;

  TImageDocument& Document() const { return document_; }
  ViewRole Role() const { return role_; }
  // Nothing may change its image: no tool and no drop.
  virtual bool IsLocked() const { return false; }
  // A program error in the other roles.
  TImageWindow& ImageWindow() const;

  // Coordinates and magnification

  // Maps points and rectangles between the image and this view.
  Zoom GetZoom() const;
  int Magnification() const { return magnification_; }
  // Of the image as it is laid out, in image pixels.
  LongPoint ImageSize() const { return imageSize_; }
  // The size that this view should have.
  LongPoint GetImageExtent() const { return GetZoom().ImageToViewRect(shownPart_).Size(); }
  // All of the image, or one side of a card. The view's extent covers just that, so points keep their
  // meaning.
  const LongRect& ShownPart() const { return shownPart_; }
  void ShowPart(const LongRect& imageRect);
  // The image pixels of which something is seen.
  LongRect VisibleImageRect() const;
  void ScrollToCentre(LongPoint point);
  // The largest at which the whole image is seen: in the room that there is, or with a margin in a window
  // that is sized to fit.
  int GetFitMagnification(WindowSizing sizing) const;
  // For an image that was seen whole while `oldFit` was the largest such magnification: it still is, and one
  // that filled the room fills it again, at no more than its actual size.
  int RefittedMagnification(int oldFit, WindowSizing sizing) const;
  // Brought into the range; 0 and -1 mean 1. The middle of what is seen stays in the middle.
  void SetMagnification(int magnification, WindowSizing sizing);
  // What lies under `point` stays there, as far as the view can be scrolled.
  void MagnifyAround(LongPoint point, int magnification);

  // The view has been laid out anew: its coordinates mean other places in the image.
  Signal<> zoomChanged;

  // Channels. They follow the document's: when one is inserted, removed or moved, and into the quick mask and
  // out of it. Colours as this view sees them are in view_colors.h.

  const ChannelState& GetChannelState() const { return channels_; }
  ChannelMask TargetChannels() const { return channels_.target; }
  // As they are displayed.
  ChannelMask ShownChannels() const;
  bool IsTargetChannel(ChannelCode code) const { return IsChannelInMask(code, channels_.target); }
  bool IsChannelShown(ChannelCode code) const { return IsChannelInMask(code, channels_.shown); }
  bool HasSingleTarget() const { return CountMaskBits(channels_.target) == 1; }
  bool TargetsComposite() const { return channels_.target == CompositeMaskForMode(mode_); }
  // These go through NormalizeChannelState.
  void SetChannelState(const ChannelState& state);
  void SetChannelState(ChannelMask target, ChannelMask shown) {
    SetChannelState({target, shown, channels_.excluded});
  }
  void SetTarget(ChannelMask target) { SetChannelState(target, channels_.shown); }
  void SetShownChannels(ChannelMask shown) { SetChannelState(channels_.target, shown); }
  void ResetChannelState() { SetChannelState(ChannelState{}); }

  // Drawing. To draw over the image see image_overlay.h, to show something in its place stand_in.h.

  // Where the image lies in the window, in the screen's real pixels. At a broken ratio the view's last row
  // and column can reach a little further.
  LongRect ImageRectOnDevice() const;
  LongRect ShownPartOnDevice() const;
  // The old pixels stay on the screen until the new ones replace them.
  void InvalidateImageRect(const LongRect& imageRect);
  // Unlike Invalidate, this reaches beyond the image.
  void InvalidateWithPasteboard(const Region& area);
  // What is seen of the view and its pasteboard.
  LongRect VisibleRectWithPasteboard() const;
  // The one that is asked; null without any.
  TImageStandIn* ActiveStandIn() const { return standIns_.empty() ? nullptr : standIns_.back(); }
  // Whether a paint ran out of time and left a part of the image for idle time.
  bool HasPendingArea() const { return !pendingRegion_.IsEmpty(); }

  // Hidden edges come back with the next selection; moving what floats leaves them hidden.
  bool AreEdgesShown() const { return !edgesHidden_; }
  // Answers how it was.
  bool SetEdgesShown(bool shown);

  void SetActiveState(bool active) override;
  void SetCursor(LongPoint point) override;
  // The photo commands that also work under a dialog.
  void SetupViewMenus() override;
  bool DoViewCommand(CommandNumber number) override;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void HighlightHook(GraphicsPort& port, const LongRect& area) override;
  LongRect ComputeFrameFromDeterminers(LongRect frame) const override;
  void DoIdle(IdlePhase phase) override;
  void DoSetupMenus() override;
  void DoCommand(CommandNumber number) override;
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;

private:
  friend class TImageOverlay;
  friend class TImageStandIn;
  friend class TContourOverlay;
  friend class TPasteboardView;

  // The place in the image that the last MagnifyAround has kept, and the point that it left under the
  // pointer.
  struct ZoomAnchor {
    RealPoint inImage;
    LongPoint inView;
  };

  TImageView(TImageDocument& document, ViewRole role, TImageWindow* window);
  void ListenToDocument();
  void ImageReplaced(const LongRect& oldBounds);
  void FollowChannels(const ChannelMove& move);
  void SelectionChanged();

  // In window coordinates: the hole through which the image is seen.
  LongRect Viewport() const;
  RealPoint ImagePointInMiddle() const;
  void LayOutAnew(WindowSizing sizing);
  void ScrollToMiddle(RealPoint imagePoint);
  void ScrollTo(RealPoint imagePoint, RealPoint windowPoint);

  // Answers the part of the area that there was no time for.
  Region DrawForAWhile(GraphicsPort& port, const LongRect& area);
  // All that lies over the image: words, overlays, then the edges.
  void DrawOverImage(GraphicsPort& port, const LongRect& area);
  void DrawRealTextInView(GraphicsPort& port, const LongRect& area);
  void PathsChanged();
  // `area` counts pixels of the magnified image.
  void InvalidateMagnified(const Region& area);
  bool WantsEdges() const;
  void UpdateEdges();
  void AdvanceAnts();

  TImageDocument& document_;
  ViewRole role_;
  TImageWindow* imageWindow_;
  std::vector<Connection> connections_;

  LongPoint imageSize_;
  LongRect shownPart_ = LongRect::OfSize(imageSize_);
  int magnification_ = 1;
  std::optional<ZoomAnchor> anchor_;

  ImageMode mode_;  // that the channels were chosen for
  ChannelState channels_;
  ChannelMask quickMask_ = 0;
  ChannelMask targetBeforeQuickMask_ = 0;

  std::unique_ptr<ImagePainter> painter_;
  std::vector<TImageStandIn*> standIns_;
  Region pendingRegion_;
  // There was no room to merge its layers, and the user knows. It is tried again, without a word, when the
  // view is active again: another photo may have been closed.
  Region undrawnRegion_;
  bool drawsAgain_ = false;
  std::shared_ptr<const TPathList> shownPaths_;
  Signal<GraphicsPort&, const LongRect&> drawOverImage_;
  std::unique_ptr<SelectionEdges> edges_;
  bool edgesHidden_ = false;
  bool edgesWanted_ = false;
  int64_t nextAntsTick_ = 0;
};

// That of the active document window, also under a dialog; null when there is none.
TImageView* ActiveImageView();
// Of all image windows, the oldest first. A document lists its own.
std::vector<TImageView*> AllImageViews();
// Where a photo has several of these views, only its first.
std::vector<TImageView*> OneViewOfEachPhoto(std::vector<TImageView*> views = AllImageViews());
// Whether any window has yet to draw a part of its image.
bool IsImageDrawingPending();
