#pragma once

#include <optional>
#include <string>
#include <vector>

#include "framework/views/view.h"

class TImageView;

// The strip above a photo that tells its magnification and the size in pixels of what it shows. A click on
// the magnification offers others. Over several layers it also has the buttons that move one back and forth.
class TTopBar : public TView {
public:
  static constexpr int32_t kHeight = 23;

  void Describe(TImageView& view);
  const std::string& MagnificationText() const { return magnification_; }
  const std::string& SizeText() const { return size_; }
  // After the menus have been set up.
  void FollowCommands();

  bool WantsHover() const override { return true; }
  void DoMouseOver(LongPoint point, HoverPhase phase) override;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;

private:
  LongRect MagnificationButton() const;
  LongRect ArrangeButtonRect(size_t button) const;
  std::optional<size_t> ArrangeButtonAt(LongPoint point) const;
  void OfferMagnifications();

  TImageView* view_ = nullptr;  // of the same window
  std::string magnification_;
  std::string size_;
  std::vector<bool> canArrange_;  // for each button that is shown
  std::optional<size_t> hovered_;
};
