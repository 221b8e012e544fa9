#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "core/failure.h"
#include "core/four_char_code.h"
#include "core/geometry.h"
#include "core/region.h"
#include "framework/events/undo_target.h"
#include "framework/views/adorner.h"
#include "platform/input.h"
#include "platform/named_part.h"

class GraphicsPort;
class TScroller;
class TWindow;
struct TrackStep;
struct ViewRecord;

inline constexpr Orientation kOrientations[] = {Orientation::kVertical, Orientation::kHorizontal};

// How a view's height or width follows its superview's.
enum class SizeDeterminer {
  kSuperView = 0,  // is the same
  kRelative = 1,   // grows and shrinks by the same amount
  kFixed = 4,
};

struct SizeDeterminers {
  SizeDeterminer v = SizeDeterminer::kFixed;
  SizeDeterminer h = SizeDeterminer::kFixed;
};

inline constexpr SizeDeterminers kFillsSuperView = {SizeDeterminer::kSuperView, SizeDeterminer::kSuperView};
inline constexpr SizeDeterminers kGrowsWithSuperView = {SizeDeterminer::kRelative, SizeDeterminer::kRelative};

enum class HoverPhase { kEnter, kInside, kLeave };

// A rectangle of a window that draws itself, takes clicks and owns its subviews. Points and rectangles are
// in the view's own coordinates unless their name says otherwise; a frame is in the superview's.
//
// Drawing is lazy: a change invalidates what it touches, and Draw follows from the loop. A view that is in
// no window does not focus, draw or invalidate.
class TView : public TUndoTarget {
public:
  explicit TView(const LongRect& frame = {}, SizeDeterminers determiners = {});
  // A subclass reads its own fields from `record.fields`, after its base has.
  explicit TView(ViewRecord& record);
  ~TView() override;

  // The tree. Subviews are listed from back to front; a new one is in front, and passes what it does not
  // handle to this view unless it has a next handler already.
  TView* SuperView() const { return superView_; }
  std::span<const std::unique_ptr<TView>> SubViews() const { return subViews_; }
  template <std::derived_from<TView> View>
  View& AddSubView(std::unique_ptr<View> view) {
    return static_cast<View&>(Adopt(std::move(view)));
  }
  std::unique_ptr<TView> RemoveSubView(TView& view);
  // This view or one at any depth below it; null when there is none, or it is of another class.
  template <std::derived_from<TView> View = TView>
  View* FindSubView(FourCharCode identifier) {
    return dynamic_cast<View*>(FindByIdentifier(identifier));
  }
  // For the items that a view's own resource is known to hold.
  template <std::derived_from<TView> View = TView>
  View& RequireSubView(FourCharCode identifier) {
    View* view = FindSubView<View>(identifier);
    if (!view) RaiseFailure(kErrProgramError, {}, FourCharCodeText(identifier));
    return *view;
  }
  // Whether this view is `other` or lies at any depth below it.
  bool IsWithin(const TView& other) const;
  TWindow* GetWindow() const { return window_; }
  // The nearest one above this view.
  TScroller* GetScroller() const;
  // The window's document, else the window.
  TUndoTarget* GetContext() override;
  // The help topic of this view, or of the nearest one above that has one.
  int32_t GetHelpId() const;
  void SetHelpId(int32_t topic) { helpId_ = topic; }

  // What a screen reader says, and a test's script looks for, where a view draws itself.
  const std::string& GetName() const { return name_; }
  void SetName(std::string name) { name_ = std::move(name); }
  // Of this view and all below it that can be seen, in the window's coordinates, from back to front.
  void CollectNamedParts(std::vector<platform::NamedPart>& parts) const;

  // The whole tree of a resource has been made. Subviews hear of it before their superview.
  virtual void DoPostCreate() {}
  // Its window is about to be shown: lays the tree out.
  virtual void Open();
  // Tells the dependants of this view, and of all below it, kChangeClosing.
  virtual void Close();

  // Geometry.
  const LongRect& GetFrame() const { return frame_; }
  LongPoint Size() const { return frame_.Size(); }
  virtual void SetFrame(const LongRect& frame);
  void SetLocation(LongPoint location) { SetFrame(LongRect::At(location, Size())); }
  void Resize(LongPoint size) { SetFrame(LongRect::At(frame_.TopLeft(), size)); }
  // Gives this view and those below it the frames that ComputeFrameFromDeterminers asks for.
  virtual void AdjustFrame();
  // The point that lies at the top left corner of the frame; scrolling moves it.
  LongPoint Translation() const { return translation_; }
  LongRect GetExtent() const { return LongRect::At(translation_, Size()); }
  // The part of the extent that no superview cuts off.
  LongRect GetVisibleRect() const;
  // Has the scroller above, if any, show at least so much of the rectangle.
  virtual void RevealRect(const LongRect& rect, LongPoint minimumToSee);

  LongPoint LocalToSuperPoint(LongPoint point) const { return point + frame_.TopLeft() - translation_; }
  LongPoint SuperToLocalPoint(LongPoint point) const { return point - LocalToSuperPoint({}); }
  LongRect LocalToSuperRect(const LongRect& rect) const { return rect + LocalToSuperPoint({}); }
  LongRect SuperToLocalRect(const LongRect& rect) const { return rect - LocalToSuperPoint({}); }
  LongPoint LocalToWindowPoint(LongPoint point) const;
  LongPoint WindowToLocalPoint(LongPoint point) const { return point - LocalToWindowPoint({}); }
  LongRect LocalToWindowRect(const LongRect& rect) const { return rect + LocalToWindowPoint({}); }
  // Both need a window.
  LongPoint LocalToScreenPoint(LongPoint point) const;
  LongPoint ScreenToLocalPoint(LongPoint point) const { return point - LocalToScreenPoint({}); }

  // This view and all above it, the window included.
  bool IsShown() const;
  // The same without the window: whether the view is seen once the window is.
  bool IsShownInWindow() const;
  virtual void SetShown(bool shown);
  void SetEnabled(bool enabled) override;
  // Whether its window is.
  bool IsActive() const;
  // Goes down the tree when the window is activated or deactivated.
  virtual void SetActiveState(bool active);

  // For drawing outside Draw: the window's port, with this view's coordinates and clipped to what is visible
  // of it (during a paint: of what is being painted), until another view is focused. Null without a window.
  virtual GraphicsPort* Focus();
  // Draws this view and those below it at once.
  void DrawRect(const LongRect& area);
  void InvalidateAll() { Invalidate(GetExtent()); }
  void Invalidate(const Region& area);
  // Paints all that is invalid in the window, and shows it, before it returns.
  void UpdateNow();

  // Adorners draw in the order of their priorities, before or after Draw (see kAdornerPriorityOfDraw).
  void AddAdorner(std::unique_ptr<TAdorner> adorner, AdornerPriority priority);
  void RemoveAdornerById(FourCharCode identifier);

  virtual bool ContainsPoint(LongPoint point) const;
  // The front-most, innermost view that contains the point; this one if no subview does.
  TView& ViewAt(LongPoint point);
  // Finds the view that takes a press. A disabled one lets it fall through to what lies behind.
  virtual bool HandleMouseDown(LongPoint point, const platform::MouseEvent& event);
  // Offered to the view under the pointer, then to each one above it, until one answers true.
  virtual bool DoWheel(LongPoint /*point*/, const platform::WheelEvent&) { return false; }
  // Asked of the view under the pointer. The default is the arrow.
  virtual void SetCursor(LongPoint point);
  // One view at a time is hot: the innermost under the pointer that wants hover.
  virtual bool WantsHover() const { return false; }
  virtual void DoMouseOver(LongPoint /*point*/, HoverPhase) {}

  // The steps of the drag that the inherited DoMouseCommand starts; see TTrackCommand.
  virtual void DoTrackConstrain(TrackStep&) {}
  virtual void DoTrackFeedback(GraphicsPort&, const TrackStep&) {}
  virtual void TrackMousePhase(const TrackStep&) {}

  // Gives the keyboard to the window's content; a view with a platform control gives it to that.
  virtual void TakeKeyboardFocus();
  // Whether all entries in and below this view are acceptable. The first that is not tells the user why.
  virtual bool Validate();

  // The commands that only change how the view shows its document, as zooming does. They stay available
  // under a dialog that works on it, and under a TModalViewHandler. True means handled.
  virtual void SetupViewMenus() {}
  virtual bool DoViewCommand(CommandNumber) { return false; }

protected:
  // `area` is visible and not empty. The pen is in its normal state.
  virtual void Draw(GraphicsPort&, const LongRect& /*area*/) {}
  // Draws over the subviews.
  virtual void HighlightHook(GraphicsPort&, const LongRect& /*area*/) {}
  // Adds what Draw shows, in the view's coordinates: each row or cell, or the whole view with its state. The
  // default adds a picture of the view's name. Parts without a name are dropped.
  virtual void DescribeParts(std::vector<platform::NamedPart>& parts) const;
  // A press of any button. The default tracks a drag of the left one.
  virtual void DoMouseCommand(LongPoint point, const platform::MouseEvent& event);

  virtual LongRect ComputeFrameFromDeterminers(LongRect frame) const;
  virtual void SuperViewResized(LongPoint oldSize, LongPoint newSize);
  // Also when a subview has been added or removed.
  virtual void SubViewChangedFrame() {}

  // GetWindow() has changed: the time to make platform controls, or to drop them if it is null now.
  virtual void AttachToWindow() {}
  // The view's place in the window, IsShownInWindow or IsEnabled may have changed. Follows AttachToWindow,
  // and is only called in a window.
  virtual void SyncPlatformControls() {}

  // Moves the subviews without invalidating anything.
  void StoreTranslation(LongPoint translation);
  // For a destructor that takes away something which the subviews need.
  void FreeSubViews();

private:
  friend class TWindow;

  struct Adornment {
    AdornerPriority priority;
    std::unique_ptr<TAdorner> adorner;
  };

  TView& Adopt(std::unique_ptr<TView> view);
  TView* FindByIdentifier(FourCharCode identifier);
  void SetWindow(TWindow* window);
  void SyncTree();
  void DrawAdorned(GraphicsPort& port, const LongRect& area);

  TView* superView_ = nullptr;
  TWindow* window_ = nullptr;
  std::vector<std::unique_ptr<TView>> subViews_;
  std::vector<Adornment> adornments_;
  std::string name_;
  LongRect frame_;
  LongPoint translation_;
  SizeDeterminers determiners_;
  int32_t helpId_ = 0;
  bool shown_ = true;
};
