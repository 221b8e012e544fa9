/*
 * Builds the help book from the file resources and searches it. The constructor loads the contents
 * page, then the pages that its links name; after that pages_ stays as it is, and the pointers
 * that PageNamed and Search return lead into it. A search brings page and words into one spelling,
 * rates the pages by how often the words occur and sorts them by that rating.
 */
#include "shell/help/help_book.h"

#include <algorithm>
#include <functional>
#include <map>

#include "codes/shell/help.h"
#include "foundation/resources/file_resources.h"
#include "foundation/text/text.h"

namespace {

constexpr std::string_view kTitleMark = "# ";
constexpr std::string_view kLinkMark = "](";
constexpr int kWeightOfTitle = 100;

HelpPage LoadHelpPage(ResourceNumber topic) {
  return {topic, RequireResource(kFileResource, topic).name, GetFileResource(topic)};
}

std::string WithoutLinkTargets(const HelpPage& page) {
  std::string text = page.markdown;
  // Takes the links in the order of the text, so that the first match is the link whose turn it
  // is. Without this, a search would also find words that stand only in link targets.
  for (const std::string& target : page.Links())
    text.erase(text.find(std::string(kLinkMark) + target), kLinkMark.size() + target.size());
  return text;
}

struct Spelling {
  std::string_view ours, plain;
};

// In upper case, as people type them: "email", "color", "10x15".
constexpr Spelling kSpellings[] = {{"-", ""},
                                   {" × ", "X"},
                                   {"×", "X"},
                                   {"COLOUR", "COLOR"},
                                   {"GREY", "GRAY"},
                                   {"CENTRE", "CENTER"},
                                   {"FAVOURITE", "FAVORITE"}};

std::string InPlainSpelling(std::string_view text) {
  std::string plain = UpperCase(text);
  // The order of the table counts: " × " comes before "×", so that "10 × 15" becomes "10X15" and
  // not "10 X 15".
  for (const auto& [ours, theirs] : kSpellings) {
    for (size_t at = plain.find(ours); at != plain.npos; at = plain.find(ours, at + theirs.size()))
      plain.replace(at, ours.size(), theirs);
  }
  return plain;
}

int CountPlaces(std::string_view text, std::string_view word) {
  int count = 0;
  for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1)) ++count;
  return count;
}

// 0 if a word is missing.
int RatePage(const HelpPage& page, std::span<const std::string> words) {
  const std::string title = InPlainSpelling(page.Title());
  const std::string text = InPlainSpelling(WithoutLinkTargets(page));
  // Starts at 1, so that without words a page still rates above 0. The title is part of the text
  // too: a word found twice, one of them in the title, gives 1 + 2 + 100 = 103.
  int rating = 1;
  for (const std::string& word : words) {
    const std::string sought = InPlainSpelling(word);
    const int places = CountPlaces(text, sought);
    if (places == 0) return 0;
    rating += places + kWeightOfTitle * CountPlaces(title, sought);
  }
  return rating;
}

}  // namespace

std::string HelpPage::Title() const {
  const std::string line = markdown.substr(0, markdown.find('\n'));
  return line.starts_with(kTitleMark) ? line.substr(kTitleMark.size()) : "";
}

std::vector<std::string> HelpPage::Links() const {
  std::vector<std::string> targets;
  for (size_t at = markdown.find(kLinkMark); at != markdown.npos; at = markdown.find(kLinkMark, at)) {
    at += kLinkMark.size();
    targets.push_back(markdown.substr(at, markdown.find(')', at) - at));
  }
  return targets;
}

HelpBook::HelpBook() : pages_{LoadHelpPage(kHelpContents)} {
  std::map<std::string, ResourceNumber> topics;
  for (const ResourceNumber number : ResourceNumbersOfType(kFileResource))
    topics[RequireResource(kFileResource, number).name] = number;
  // Links() returns a list of its own, so pages_ may grow meanwhile. Targets that name no file
  // resource are passed over, as are pages already in the book.
  for (const std::string& name : pages_.front().Links()) {
    if (topics.contains(name) && !PageNamed(name)) pages_.push_back(LoadHelpPage(topics[name]));
  }
}

const HelpPage& HelpBook::PageOf(int32_t topic) const {
  const auto page = std::ranges::find(pages_, topic, &HelpPage::topic);
  return page == pages_.end() ? pages_.front() : *page;
}

const HelpPage* HelpBook::PageNamed(std::string_view fileName) const {
  const auto page = std::ranges::find(pages_, fileName, &HelpPage::fileName);
  return page == pages_.end() ? nullptr : &*page;
}

std::vector<const HelpPage*> HelpBook::Search(std::span<const std::string> words) const {
  // Pages of equal rating stay in the order in which they were added, that of pages_.
  std::multimap<int, const HelpPage*, std::greater<>> rated;
  for (const HelpPage& page : pages_) {
    if (page.topic == kHelpContents && !words.empty()) continue;
    if (const int rating = RatePage(page, words)) rated.emplace(rating, &page);
  }
  std::vector<const HelpPage*> found;
  for (const auto& [rating, page] : rated) found.push_back(page);
  return found;
}
