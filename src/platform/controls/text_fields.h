#pragma once

#include <functional>
#include <limits>
#include <string>
#include <string_view>

#include "platform/controls/control.h"

namespace platform {

// Lengths and positions count characters, not bytes.
class TextEntry : public Control {
public:
  virtual void SetText(std::string_view text) = 0;
  virtual std::string Text() const = 0;
  // Limits what the user can type or paste; SetText is free.
  virtual void SetMaxLength(int length) = 0;
  // Positions beyond the text mean its end.
  virtual void Select(int start, int end) = 0;
  void SelectAll();

  std::function<void()> onEdit;

protected:
  using Control::Control;
};

// One line. Tab and mnemonics select all of it when they arrive.
class TextField : public TextEntry {
public:
  TextField();

  void SetText(std::string_view text) override;
  std::string Text() const override;
  void SetMaxLength(int length) override;
  void Select(int start, int end) override;
  void SetAlignment(Alignment alignment);

private:
  int maxLength_ = std::numeric_limits<int>::max();
};

// Wraps its lines and scrolls them. Enter starts a new line; Tab leaves it.
class TextArea : public TextEntry {
public:
  TextArea();

  void SetText(std::string_view text) override;
  std::string Text() const override;
  void SetMaxLength(int length) override;
  void Select(int start, int end) override;
  void SetColors(Pixel text, Pixel ground);

private:
  bool KeepsKey(const KeyEvent& key) const override;
  void DropExcess();

  int maxLength_ = std::numeric_limits<int>::max();
  int length_ = 0;  // before the edit that is under way
};

}  // namespace platform
