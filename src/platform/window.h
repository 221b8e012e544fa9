#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/geometry.h"
#include "core/region.h"
#include "core/weak_ref.h"
#include "platform/event_loop.h"
#include "platform/input.h"
#include "platform/named_part.h"

namespace platform {

class Image;
namespace qt {
class WindowPeer;
}

enum class WindowKind {
  kDocument,  // in the work area; one of them is active
  kPalette,   // in the work area, above all documents; never active
  kColumn,    // fills the frame's left side; only its width is the program's to choose
  kStrip,     // lies across the top of the work area; only its height is the program's to choose
  kDialog,    // a desktop window; the frame still gets input, so a modal loop needs an InputFilter
  kAlert,     // a desktop window that keeps input from all others while it is shown
};

struct WindowStyle {
  WindowKind kind = WindowKind::kDocument;
  bool hasCaption = true;
  bool closable = true;
  bool resizable = false;  // a document also gets buttons to minimise and maximise it
  // A palette stays above the palette that owns it, a dialog above its dialog. Without one, a dialog or
  // alert belongs to the top dialog at the time it is shown, or else to the frame.
  Window* owner = nullptr;
};

enum class WindowState { kNormal, kMinimized, kMaximized };
enum class Activation { kActivate, kStayBehind };

// A window shows an image that the program draws, and controls above it. It is born hidden. All but dialogs
// and alerts can only be made while there is a Frame.
class Window : public TWeakTarget {
public:
  explicit Window(const WindowStyle& style);
  virtual ~Window();

  WindowKind Kind() const;
  std::string Title() const;
  void SetTitle(const std::string& title);
  // Shown when the pointer rests on the caption of a document or palette.
  void SetCaptionTip(const std::string& text);
  // The same for the content; change it as the pointer moves. Empty for none.
  void SetContentTip(const std::string& text);

  // A dialog or alert takes the keyboard; a document is not activated by this.
  void Show();
  void Hide();
  bool IsShown() const;
  // A disabled window and its controls get no input.
  void SetEnabled(bool enabled);
  bool IsEnabled() const;

  // Where the content lies: on the screen for dialogs and alerts, in the work area for all others. Setting it
  // calls no handler, neither activates nor restacks, restores a minimised or maximised window and ignores
  // the size limits. A dialog that was only ever given a size is centred on the frame when it is shown.
  LongRect Bounds() const;
  void SetBounds(const LongRect& bounds);
  LongPoint Size() const { return Bounds().Size(); }
  void SetSize(LongPoint size);
  // Where a document was put. It lies elsewhere while it is minimised or maximised, on the full screen, and
  // when the work area has shrunk so much that its caption would be out of reach.
  LongRect ChosenBounds() const;
  // How thick caption and borders are on each side of the content.
  LongRect BorderWidths() const;
  // Of the content, when the user resizes it.
  void SetSizeLimits(LongPoint minimum, LongPoint maximum);
  // Documents and palettes only.
  void SetResizable(bool resizable);
  LongPoint ToScreen(LongPoint contentPoint) const;
  LongPoint FromScreen(LongPoint screenPoint) const;

  // Documents only. OnResize follows from the loop.
  WindowState State() const;
  void SetState(WindowState state);

  // To the front of the windows of its kind.
  void Raise();
  // Raises it. A document becomes the active one, and OnActivate is called before this returns.
  void Activate();
  bool IsActive() const;
  // Takes the keyboard focus from whichever control has it.
  void FocusContent();
  // As Tab does from the content. Answers whether any control takes the keyboard.
  bool FocusFirstControl();
  // Whether a push button has the focus, which Enter then presses.
  bool IsPushButtonFocused() const;

  // All mouse events of the frame, or of this dialog, come here. A drag needs no capture: the window that got
  // a press gets everything up to the release, unless an alert or a menu opens meanwhile.
  void CaptureMouse();
  void ReleaseMouse();

  // Always the same object, as large as the content, in device pixels. It may be drawn into at any time;
  // its pixels move in memory only when a handler is dispatched or the program sets the size.
  Image& Content();
  // Has this part of the image copied to the screen, at the next poll or turn of the loop.
  void ContentChanged(const LongRect& area);
  // 0xRRGGBB: what new parts of the content hold until they are painted.
  void SetBackground(uint32_t color);

  // Invalid areas add up until OnPaint. Showing and resizing invalidate everything.
  void Invalidate(const Region& area);
  void Validate(const Region& area);
  const Region& UpdateRegion() const;
  // Calls OnPaint, if anything is invalid, and shows the result before it returns.
  void UpdateNow();
  // Moves the pixels inside `area`, and what is invalid of them; invalidates what this uncovers. Controls
  // stay where they are.
  void ScrollContent(const LongRect& area, LongPoint distance);

  // `update` is valid again by now, and goes to the screen without a call of ContentChanged.
  virtual void OnPaint(const Region& /*update*/) {}
  // The user, the frame or a change of state changed Bounds(). OnResize also tells of a new screen ratio.
  virtual void OnMove() {}
  virtual void OnResize() {}
  // When the active document is hidden or destroyed, the next one hears of its turn from the loop.
  virtual void OnActivate(bool /*active*/) {}
  // Asked before a press anywhere in an inactive document, or in a palette, brings it forward. The press is
  // delivered either way.
  virtual Activation OnMouseActivate(const MouseEvent&) { return Activation::kActivate; }
  // The close box, or Escape in a dialog. Nothing closes by itself.
  virtual void OnCloseRequest() {}

  virtual void OnMouseDown(const MouseEvent&) {}
  virtual void OnMouseUp(const MouseEvent&) {}
  virtual void OnMouseMove(const MouseEvent&) {}
  virtual void OnMouseLeave() {}
  // A dialog that is larger than the screen scrolls when this passes.
  virtual Verdict OnWheel(const WheelEvent&) { return Verdict::kPass; }
  // Every key that is no shortcut, while the content or a control of this window has the focus. What it
  // passes goes on to the control, then to the dialog (Tab, Return, Escape, mnemonics) or the frame.
  virtual Verdict OnKey(const KeyEvent&) { return Verdict::kPass; }

  // What the content shows, in its coordinates, from back to front. Asked at any time: it changes nothing.
  virtual std::vector<NamedPart> NamedParts() const { return {}; }

  // For this folder only.
  qt::WindowPeer& Peer() const { return *peer_; }

private:
  std::unique_ptr<qt::WindowPeer> peer_;
};

Window* ActiveDocument();
// The shown windows from front to back: alerts and dialogs, palettes, documents, then strip and column.
std::vector<Window*> ShownWindows();
InputTarget TargetAt(LongPoint screenPoint);

}  // namespace platform
