#pragma once

#include <memory>

#include "platform/qt/windows/window_peer.h"

namespace platform::qt {

class FramePeer;

// A column or strip, which the frame lays out beside its work area.
class DockedPeer final : public WindowPeer {
public:
  DockedPeer(Window& window, const WindowStyle& style, std::shared_ptr<FramePeer> frame);
  ~DockedPeer() override;

  void SetShown(bool shown) override;
  LongRect Bounds() const override;
  void SetBounds(const LongRect& bounds) override;

  // Takes its place at the edge of `room`, which is in the frame, and answers what is left. A hidden one
  // takes the size that it would have, and leaves all the room.
  LongRect LayOutIn(const LongRect& room);

private:
  std::shared_ptr<FramePeer> frame_;
  LongPoint wantedSize_;
};

}  // namespace platform::qt
