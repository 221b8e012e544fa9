#pragma once

#include <string>

#include "framework/views/view.h"

class TImageView;

// The strip above a photo that tells its magnification and its size in pixels. A click on the
// magnification offers others.
class TTopBar : public TView {
public:
  static constexpr int32_t kHeight = 23;

  void Describe(TImageView& view);
  const std::string& MagnificationText() const { return magnification_; }
  const std::string& SizeText() const { return size_; }

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;

private:
  LongRect MagnificationButton() const;

  TImageView* view_ = nullptr;  // of the same window
  std::string magnification_;
  std::string size_;
};
