#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct HelpPage {
  int32_t topic = 0;
  std::string fileName;  // what links call it
  std::string markdown;

  std::string Title() const;
  // Their targets, in the order of the text.
  std::vector<std::string> Links() const;
};

// The contents page, and the pages that it links to.
class HelpBook {
public:
  HelpBook();

  // The contents first, then in their order.
  const std::vector<HelpPage>& Pages() const { return pages_; }
  // The contents, for a topic without a page.
  const HelpPage& PageOf(int32_t topic) const;
  // Null if there is none.
  const HelpPage* PageNamed(std::string_view fileName) const;
  // Those that hold all of the words, in any case; the best first. Without words, all.
  std::vector<const HelpPage*> Search(std::span<const std::string> words) const;

private:
  std::vector<HelpPage> pages_;
};
