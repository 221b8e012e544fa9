#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/controls/control.h"

class TCheckBox;
class TPopup;
class TRadio;

// The direct ones, in their order.
template <std::derived_from<TView> View>
std::vector<View*> SubViewsOfClass(const TView& superView) {
  std::vector<View*> found;
  for (const auto& subView : superView.SubViews()) {
    if (auto* view = dynamic_cast<View*>(subView.get())) found.push_back(view);
  }
  return found;
}

// The first of them, of a control that is known to have one.
template <std::derived_from<TView> View>
View& RequirePart(const TView& superView) {
  const std::vector<View*> parts = SubViewsOfClass<View>(superView);
  if (parts.empty()) FailProgramError();
  return *parts.front();
}

// A group of controls under a heading, or under none. Of the radio buttons among its direct subviews only
// one is on.
class TCluster : public TControl {
public:
  explicit TCluster(ViewRecord& record);

  const std::string& GetCaption() const { return caption_; }
  void SetCaption(std::string caption);

  // The identifier of the radio button that is on.
  FourCharCode GetChosenID() const { return chosen_; }
  // One that no radio button has turns all off.
  void SetChosenID(FourCharCode identifier);

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;

  virtual std::string Heading() const { return caption_; }
  // Turns this subview on and all others off; null for none.
  void Choose(const TView* chosen);
  // The thin line that runs from a heading to the right edge.
  void DrawRule(GraphicsPort& port, LongPoint from) const;

private:
  std::string caption_;
  FourCharCode chosen_ = 0;
};

// The caption of the nearest cluster around the view that has one.
std::string CaptionAround(const TView& view);

// Knows its radio buttons by number, from 1.
class TRadioCluster : public TCluster {
public:
  using TCluster::TCluster;

  // 0 for none.
  int GetSelectedRadio() const;
  void SetSelectedRadio(int number);
  // Null when there is no such one.
  TRadio* GetRadio(int number) const;
};

// A click on its picture 'pic1' chooses the second radio button, on 'pic2' the third, and so on.
class TPictRadioCluster : public TRadioCluster {
public:
  using TRadioCluster::TRadioCluster;

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
};

// Shows a number of bytes after its caption.
class TSizeCluster : public TCluster {
public:
  using TCluster::TCluster;

  // Nothing shows that the size is not known.
  void SetSize(std::optional<int64_t> bytes);

protected:
  std::string Heading() const override;

private:
  std::optional<int64_t> bytes_;
};

// Without a caption, its heading is its first pop-up. A check box before that pop-up folds the rest of the
// cluster away.
class TPopupCluster : public TCluster {
public:
  using TCluster::TCluster;

  void SetExpanded(bool expanded);
  void DoPostCreate() override;

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
  void Draw(GraphicsPort& port, const LongRect& area) override;

private:
  TCheckBox* checkBox_ = nullptr;
  TPopup* popup_ = nullptr;
  int32_t expandedHeight_ = 0;
  bool expanded_ = true;
};
