#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "platform/controls/control.h"

namespace platform {

// Shows a text to be read and scrolled: headings, paragraphs, lists, tables and links.
class ReadingPane : public Control {
public:
  ReadingPane();

  // From its top. Markup in angle brackets is shown as it is.
  void SetMarkdown(std::string_view markdown);
  // Marks these words wherever they stand, in any case, and scrolls to the first place.
  void Highlight(std::span<const std::string> words);
  // Without markup.
  std::string Text() const;

  // The pane follows no link by itself.
  std::function<void(std::string target)> onLink;
};

}  // namespace platform
