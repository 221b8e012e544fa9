#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "codes/types.h"
#include "core/geometry.h"
#include "core/weak_ref.h"
#include "platform/event_loop.h"
#include "platform/input.h"
#include "platform/menu.h"

namespace platform {

class Image;
namespace qt {
class FramePeer;
}

// What the program stores between runs.
struct FramePlacement {
  LongRect bounds;  // on the screen, without the desktop's borders, when it is not maximised
  bool maximized = false;

  friend bool operator==(const FramePlacement&, const FramePlacement&) = default;
};

// On the full screen there is no status line, and each document fills the work area without a caption.
// Mnemonics open the menus also where their bar is not seen.
enum class FrameLayout { kWindow, kFullScreenWithMenus, kFullScreen };

// The main window: menu bar, column and strip, work area, status line. There is one, born hidden.
class Frame : public TWeakTarget {
public:
  Frame();
  virtual ~Frame();
  // Null while there is none.
  static Frame* Current();

  void SetTitle(const std::string& title);
  // The icon of all the program's windows. Draw it large: the desktop scales it down.
  void SetIcon(const Image& icon);
  void Show();
  bool IsShown() const;
  bool IsMinimized() const;
  // Restores it and asks the desktop for the keyboard, for itself or the dialog over it. Many desktops only
  // give it on a user's wish, which the notice of a start proves.
  void BringForward(const std::string& startNotice = {});
  FramePlacement Placement() const;
  void SetPlacement(const FramePlacement& placement);
  // Back in a window, the frame and the documents are where they were. Placement() does not change.
  void SetFrameLayout(FrameLayout layout);
  FrameLayout Layout() const;

  // Both on the screen. They are right before the frame is shown, as far as the desktop has no say.
  LongRect Bounds() const;
  LongRect WorkArea() const;
  // Quiet text in the middle of the work area, while no document is shown. The first line is its heading.
  void SetWorkAreaHint(const std::string& text);

  // Within this part of the work area.
  void CascadeDocuments(const LongRect& area);
  void TileDocuments(const LongRect& area);
  // Lines up the minimised documents along the bottom of the work area.
  void ArrangeMinimizedDocuments();

  // Titles and their enabled flags are read now and after each OnRefreshMenus.
  void SetMenuBar(const std::vector<Menu*>& menus);
  // A key that no item shows. It does nothing while the bar has a greyed item with that command.
  void AddShortcut(Shortcut shortcut, CommandNumber command);

  // The status line. Like all drawing, changes reach the screen at the next poll or turn of the loop.
  void ShowStatusLine(bool shown);
  bool IsStatusLineShown() const;
  // At its left: help for a menu item, a tool's hint.
  void SetStatusText(const std::string& text);
  // At its right: a few words on the active document.
  void SetStatusInfo(const std::string& text);
  // A bar and "Saving 62 %", in place of the info. Without a percentage only the title shows.
  void ShowProgress(const std::string& title, std::optional<int> percent);
  void HideProgress();

  // Called before every press or key that could open a menu or be a shortcut; keep it cheap while nothing
  // has changed.
  virtual void OnRefreshMenus() {}
  // An enabled item of the menu bar was chosen or its shortcut pressed, in the frame or in a dialog.
  virtual void OnCommand(CommandNumber /*command*/, Modifiers /*held*/) {}
  // The item under the pointer or the keyboard's mark; null when the menus close.
  virtual void OnMenuHighlight(const MenuItem* /*item*/) {}
  // A key in the frame that no shortcut, window or text field took.
  virtual Verdict OnKey(const KeyEvent&) { return Verdict::kPass; }
  // Presses, releases and moves on the bare work area; `point` is in the work area.
  virtual void OnWorkAreaMouse(const MouseEvent&) {}
  virtual void OnStatusInfoClick(const LongRect& /*screenBounds*/) {}

  // Once, when the desktop has put the frame on the screen and it has been painted.
  virtual void OnFirstPaint() {}
  // The close box. Nothing closes by itself.
  virtual void OnCloseRequest() {}
  virtual void OnWorkAreaResize() {}
  // The user turned to this program, or to another.
  virtual void OnProgramActivate(bool /*active*/) {}

  // For this folder only.
  qt::FramePeer& Peer() const { return *peer_; }

private:
  std::shared_ptr<qt::FramePeer> peer_;  // shared with the windows in it
};

}  // namespace platform
