#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "platform/controls/slider_scale.h"

namespace platform {

// The rules of a slider's thumbs, without drawing or input.
class SliderThumbs {
public:
  SliderThumbs() { Add(); }

  const SliderScale& Scale() const { return scale_; }
  void SetScale(SliderScale scale);

  int Count() const { return static_cast<int>(thumbs_.size()); }
  void Add();
  void Pair(int lower, int upper);

  int32_t Value(int thumb) const { return thumbs_.at(thumb).value; }
  int32_t Position(int thumb) const { return scale_.PositionOf(Value(thumb)); }
  // A pair is joined or split by what its values then are.
  void SetValue(int thumb, int32_t value);
  bool IsSplit(int thumb) const { return thumbs_.at(thumb).isSplit; }
  void Split(int thumb) { SetSplit(thumb, true); }

  // Of a pair in one place, it is the upper thumb beyond that place and else the lower.
  int Nearest(int32_t position) const;
  // The user's move. It takes the partner along when they are joined or meet. Answers the thumbs whose
  // values changed, the partner first.
  std::vector<int> Move(int thumb, int32_t value);

private:
  struct Thumb {
    int32_t value = 0;
    std::optional<int> partner = {};
    bool isLower = false;
    bool isSplit = false;
  };

  void SetSplit(int thumb, bool isSplit);

  SliderScale scale_{.maximum = 100};
  std::vector<Thumb> thumbs_;
};

}  // namespace platform
