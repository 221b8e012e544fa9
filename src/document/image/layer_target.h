#pragma once

#include <functional>
#include <memory>

#include "core/geometry.h"
#include "core/weak_ref.h"
#include "platform/input.h"

class TImageView;
class TLayer;

// What the commands of the Edit menu and the arrange buttons act on while a whole layer, or a piece of text,
// is picked rather than pixels. It is active while it has a view.
class TLayerTarget {
public:
  enum class Timing { kNow, kPosted };
  enum class Notify { kNo, kYes };

  virtual ~TLayerTarget() = default;

  // Null also once that view has gone.
  TImageView* ActiveView() const;
  // Does nothing when it is not active. Else the default tool becomes current.
  void Deactivate(Notify notify);

  virtual void Activate(TImageView& view) = 0;
  virtual void TrackMouse(TImageView& view, LongPoint point, const platform::MouseEvent& event) = 0;

  virtual bool CanBringForward() const = 0;
  virtual bool CanSendBackward() const = 0;
  virtual void BringForward() = 0;
  virtual void BringToFront() = 0;
  virtual void SendBackward() = 0;
  virtual void SendToBack() = 0;

  virtual void Copy(Timing timing) = 0;
  virtual void Cut(Timing timing) = 0;
  virtual void Clear(Timing timing) = 0;
  virtual void Paste(const LongRect& rect, Timing timing) = 0;
  virtual void Duplicate() = 0;

protected:
  void ActivateIn(const TWeakRef<TImageView>& view);
  virtual void WillDeactivate() = 0;

private:
  TWeakRef<TImageView> activeView_;
};

// One of the features' shared objects, for those who have the commands that a layer's target performs.
struct LayerHooks {
  std::function<std::unique_ptr<TLayerTarget>(TLayer&)> makeTarget = [](TLayer&) { return nullptr; };
};

// It lives as long as the layer. Null while nobody makes any.
TLayerTarget* EditTargetOf(TLayer& layer);
