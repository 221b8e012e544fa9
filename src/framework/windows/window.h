#pragma once

#include <concepts>
#include <memory>
#include <optional>
#include <string>

#include "codes/types.h"
#include "core/weak_ref.h"
#include "framework/views/view.h"
#include "platform/window.h"

class WindowLink;

inline constexpr FourCharCode kOkItem = "ok  "_code;
inline constexpr FourCharCode kCancelItem = "cncl"_code;

// The document of a window: its next handler, and the context of its commands.
class TWindowOwner : public TUndoTarget {
public:
  using TUndoTarget::TUndoTarget;

  // The Close command has reached one of its windows.
  virtual void WindowWantsToClose(TWindow& window) = 0;
};

// The root of a view tree, on a window of the platform. It is born hidden. Its frame is where the content
// lies: on the screen for a dialog, in the work area for all others.
//
// A window belongs to whoever holds its pointer; closing does not free it. One that may be running a handler
// is closed and then given to FreeLater, by itself or with its document.
class TWindow : public TView {
public:
  TWindow(const platform::WindowStyle& style, LongPoint size, TWindowOwner* owner = nullptr);
  explicit TWindow(ViewRecord& record, platform::WindowKind kind = platform::WindowKind::kDialog);
  ~TWindow() override;

  // For platform controls, size limits, the maximised state and the screen's ratio. Place, show and
  // activate the window through this class.
  platform::Window& PlatformWindow() const;
  GraphicsPort& Port() const { return *port_; }
  TWindowOwner* Owner() const { return owner_.Get(); }
  TUndoTarget* GetContext() override;

  const std::string& GetTitle() const { return title_; }
  // The caption shortens a very long one; its tip has all of it.
  void SetTitle(std::string title);

  void SetFrame(const LongRect& frame) override;
  // A document that is shown also comes forward and becomes the active one.
  void SetShown(bool shown) override;
  void Show() { SetShown(true); }
  // Brings it forward, restores it if it is minimised, and activates it.
  virtual void Select();
  // Hides it, and takes it off the list of open windows until it is shown again.
  void Close() override;
  void CommitAndClose();
  bool IsClosed() const { return closed_; }
  // Activating makes the window target the current target, unless the window floats.
  void SetActiveState(bool active) override;

  // The view that gets keys and commands while the window is active.
  TView& GetWindowTarget();
  // Null means the window itself.
  void SetWindowTarget(TView* view);

  // Shows the window and runs the loop until a control sends kEventDismiss; answers that control's
  // identifier. Every control but kCancelItem needs Validate to agree. Escape, the close box and the end of
  // the program answer kCancelItem. The window is hidden again afterwards.
  virtual FourCharCode PoseModally();
  // Ends the pose when the running handler has returned.
  void EndModal(FourCharCode result);
  bool IsPosed() const { return posed_; }
  // False while a dialog keeps the mouse from this window.
  bool GetsMouse() const;

  void DoPostCreate() override;

protected:
  // Fills the area with the background colour. A window whose views cover it may leave that out.
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
  void DoCommand(CommandNumber number) override;
  void DoSetupMenus() override;

  // The close box, or Escape in a dialog: cancels a pose, sends Close in a document, closes any other.
  virtual void CloseRequested();
  // Whether a press may bring this window forward; a tool that works on windows behind refuses.
  bool ComesForwardOnClick(const platform::MouseEvent& event);
  // Whether the mouse works at this point whatever dialog is posed, as on the title of a palette.
  virtual bool TakesMouseUnderDialog(LongPoint) const { return false; }
  // While this window is posed: whether the mouse may work on the content of another one.
  virtual bool LetsMouseThroughTo(const TWindow&) const { return false; }

private:
  friend class TView;
  friend class WindowLink;

  void Connect(const platform::WindowStyle& style, TWindowOwner* owner);
  bool Floats() const;
  void ForgetTargetsIn(const TView& view);
  void AdoptPlatformBounds();
  GraphicsPort& FocusPort(const TView& view);
  void Paint(const Region& update);
  void RunModalLoop();
  platform::Verdict JudgeModalInput(const platform::InputEvent& event, const platform::InputTarget& target);

  std::unique_ptr<WindowLink> link_;
  std::unique_ptr<GraphicsPort> port_;
  TWeakRef<TWindowOwner> owner_;
  TWeakRef<TView> windowTarget_;
  FourCharCode firstTarget_ = kBlankCode;
  std::string title_;
  std::optional<Region> painting_;
  std::optional<FourCharCode> modalResult_;
  bool closable_ = true;
  bool closesWithoutDocument_ = false;
  bool closed_ = false;
  bool active_ = false;
  bool posed_ = false;
};

// A palette: it stays above the documents, counts as active while it is shown, and leaves the current target
// where it is.
class TFloatWindow : public TWindow {
public:
  explicit TFloatWindow(LongPoint size) : TWindow({.kind = platform::WindowKind::kPalette}, size) {}
  explicit TFloatWindow(ViewRecord& record) : TWindow(record, platform::WindowKind::kPalette) {}
};

// The window of a view resource, laid out and still hidden.
std::unique_ptr<TWindow> CreateWindowFromResource(ViewNumber id, TWindowOwner* owner = nullptr);

// The same, for code that knows which class the resource names.
template <std::derived_from<TWindow> Window>
std::unique_ptr<Window> CreateWindowFromResource(ViewNumber id, TWindowOwner* owner = nullptr) {
  std::unique_ptr<TWindow> window = CreateWindowFromResource(id, owner);
  if (!dynamic_cast<Window*>(window.get())) FailProgramError();
  return std::unique_ptr<Window>(static_cast<Window*>(window.release()));
}
