#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/signal.h"
#include "framework/views/view.h"

// Buttons that draw themselves, with all that they share: the pointer over them, the press, the help line,
// the keyboard's ring and their names for a screen reader.
class TQLButtonBar : public TView {
public:
  struct Button {
    platform::NamedPart part;
    std::string help;
  };

  using TView::TView;

  const std::vector<Button>& Buttons() const { return buttons_; }
  // Told with the button's index, from inside the handling of the click: a listener posts its work.
  Signal<int> pressed;

  std::optional<int> FocusedButton() const { return focused_; }
  void FocusButton(std::optional<int> index);

  void SetFrame(const LongRect& frame) override;
  bool WantsHover() const override { return true; }
  void DoMouseOver(LongPoint point, HoverPhase phase) override;

protected:
  enum class Touch { kNone, kHovered, kPressed };

  // For the view's present size.
  virtual std::vector<Button> LayOutButtons() = 0;
  virtual void DrawButton(GraphicsPort& port, int index, Touch touch) const = 0;
  // What LayOutButtons answers has changed.
  void Rearrange();

  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& press) override;

private:
  std::optional<int> ButtonAt(LongPoint point) const;
  bool RepeatsOnDoubleClick(int index) const;
  Touch TouchOf(int index) const;
  void Explain(std::optional<int> index) const;

  std::vector<Button> buttons_;
  std::string lastClicked_;
  std::optional<int> hovered_;
  std::optional<int> held_;
  std::optional<int> focused_;
};
