#pragma once

#include <string>

#include "framework/views/view.h"

class TImageView;

// The strip above a photo that tells its magnification and its size in pixels.
class TTopBar : public TView {
public:
  static constexpr int32_t kHeight = 23;

  void Describe(const TImageView& view);
  const std::string& MagnificationText() const { return magnification_; }
  const std::string& SizeText() const { return size_; }

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;

private:
  std::string magnification_;
  std::string size_;
};
