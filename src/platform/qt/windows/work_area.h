#pragma once

#include <vector>

#include <QWidget>

#include "core/geometry.h"
#include "core/weak_ref.h"
#include "platform/window.h"

namespace platform::qt {

class InnerPeer;

// The grey area of the frame: it stacks, activates and arranges the inner windows. Activation is our own
// variable; Qt only knows the keyboard focus.
class WorkArea : public QWidget {
public:
  explicit WorkArea(QWidget* parent);

  void Add(InnerPeer& peer);
  void Remove(InnerPeer& peer);
  void NoteShownChange(InnerPeer& peer);
  // From back to front, hidden ones included: documents, then palettes.
  const std::vector<InnerPeer*>& Stack() const { return stack_; }
  void Raise(InnerPeer& peer);

  InnerPeer* Active() const { return active_; }
  // Calls the program.
  void Activate(InnerPeer& document);
  // If this document is active, another one takes its turn. The program hears of it from the loop.
  void PassActivationOn(const InnerPeer& document);

  void Cascade(const LongRect& area);
  void Tile(const LongRect& area);
  void ArrangeMinimized();
  LongPoint FreeMinimizedPlace() const;
  void SetBounds(const LongRect& bounds);

  void SetFullScreen(bool isFullScreen);
  bool IsFullScreen() const { return isFullScreen_; }
  void SetHint(const QString& text);

protected:
  void paintEvent(QPaintEvent* event) override;

private:
  void SetActive(InnerPeer* document);
  void TellActivation();
  std::vector<InnerPeer*> ShownDocuments() const;
  std::vector<InnerPeer*> OpenDocuments() const;
  std::vector<InnerPeer*> MinimizedDocuments() const;
  LongPoint MinimizedPlace(int index) const;
  LongRect RoomForDocuments(const LongRect& area) const;
  void UpdateHint();

  std::vector<InnerPeer*> stack_;
  InnerPeer* active_ = nullptr;
  TWeakRef<Window> toldActive_;
  bool isFullScreen_ = false;
  QString hint_;
  QString shownHint_;
};

}  // namespace platform::qt
