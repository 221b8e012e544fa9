#pragma once

#include <cstdint>

#include "core/four_char_code.h"
#include "core/geometry.h"

class GraphicsPort;
class TView;

// Adorners below the view's own priority draw before it, the others after it; all before its subviews.
using AdornerPriority = int8_t;
inline constexpr AdornerPriority kAdornerPriorityFirst = 0;
inline constexpr AdornerPriority kAdornerPriorityOfDraw = 64;
inline constexpr AdornerPriority kAdornerPriorityLast = 127;

// Adds to what a view draws, whatever the view's class.
class TAdorner {
public:
  explicit TAdorner(FourCharCode identifier) : identifier_(identifier) {}
  virtual ~TAdorner() = default;
  TAdorner(const TAdorner&) = delete;
  TAdorner& operator=(const TAdorner&) = delete;

  FourCharCode Identifier() const { return identifier_; }
  // The port is focused on the view, and the pen in its normal state.
  virtual void DrawAdornment(GraphicsPort& port, TView& view, const LongRect& area) = 0;

private:
  FourCharCode identifier_;
};

// Lines just inside some edges of a view.
class TCompartmentAdorner : public TAdorner {
public:
  static constexpr FourCharCode kIdentifier = "comp"_code;

  // As the records of controls store them.
  enum Edge : uint8_t { kTop = 1, kLeft = 2, kBottom = 4, kRight = 8 };

  explicit TCompartmentAdorner(uint8_t edges) : TAdorner(kIdentifier), edges_(edges) {}

  void DrawAdornment(GraphicsPort& port, TView& view, const LongRect& area) override;

private:
  uint8_t edges_;
};
