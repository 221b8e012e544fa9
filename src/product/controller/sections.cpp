/*
 * Holds the table of sections and decides which of their pages and buttons can be shown. The table
 * is the starting point: a button's number finds its section, the section names its pages, and a
 * page is read from its resource when asked for. Whether a section is offered depends on its
 * pages, and a page on its buttons, so the two tests call each other.
 */
#include "product/controller/sections.h"

#include <algorithm>

#include "codes/product/buttons.h"
#include "codes/product/pages.h"
#include "product/activities/activity_table.h"
#include "product/controller/button_commands.h"

namespace {

// Undo does not count, so a page with nothing else that works is left out. A reading section
// answers before its page is read, which also ends the recursion there.
bool IsWorthShowing(const Section& section, PageNumber page) {
  const auto doesSomething = [](const PageButton& button) {
    return button.number != kButtonUndo && IsOffered(button);
  };
  return section.kind == Section::Kind::kReading ||
         std::ranges::any_of(ReadPage(page).buttons, doesSomething);
}

}  // namespace

std::span<const Section> AllSections() {
  using enum Section::Kind;
  static const Section sections[] = {
      {kButtonGetPhoto, kActivities, {kPageGetPhoto, kPageSources, kPageAfterScanning, kPageSeveralPhotos}},
      {kButtonImprove,
       kActivities,
       {kPageImprove, kPageMend, kPageNewColor, kPageArtActivities, kPageBendActivities, kPageMoods,
        kPageAddAndCombine}},
      {kButtonTools,
       kTools,
       {kPageTools, kPageSelect, kPageCutAndPaste, kPageShape, kPageTurnTools, kPageColorTools, kPagePaint,
        kPageDecorate}},
      {kButtonCards,
       kActivities,
       {kPageCardsAndMore, kPageCards, kPageFrames, kPageParties, kPageGifts, kPageHomeOffice}},
      {kButtonShare, kActivities, {kPageShare, kPagePrint, kPageSave, kPageSend, kPageOnScreen}},
      {kButtonHelp, kReading, {kPageHelp, kPageKeys, kPageYourFiles}},

      {kButtonEffects,
       kTools,
       {kPageArtEffects, kPageBendEffects, kPageBlurEffects, kPageRepairEffects, kPagePlayEffects},
       kButtonTools,
       kButtonTools},
      {kButtonGuideAround, kReading, {kPageGuideAround}, kButtonHelp, kButtonImprove},
      {kButtonGuideSelecting, kReading, {kPageGuideSelecting}, kButtonHelp, kButtonImprove},
      {kButtonGuideLayers, kReading, {kPageGuideLayers}, kButtonHelp, kButtonImprove},
      {kButtonGuideSaving, kReading, {kPageGuideSaving}, kButtonHelp, kButtonImprove},
  };
  return sections;
}

// Points into the static table, so the answer stays valid while the program runs.
const Section* FindSection(ButtonNumber button) {
  const auto found = std::ranges::find(AllSections(), button, &Section::button);
  return found == AllSections().end() ? nullptr : &*found;
}

bool IsOffered(const PageButton& button) {
  if (button.startsActivity) return FindOfferedActivity(button.number) != nullptr;
  const Section* section = FindSection(button.number);
  if (!section) return ButtonWorks(button.number);
  // One page worth showing is enough. Sections whose pages hold each other's buttons must not form
  // a circle, or this could call itself without end.
  return std::ranges::any_of(section->pages, [&](PageNumber page) { return IsWorthShowing(*section, page); });
}

Page OfferedPage(PageNumber number) {
  Page page = ReadPage(number);
  std::erase_if(page.buttons, [](const PageButton& button) { return !IsOffered(button); });
  return page;
}

std::vector<Page> OfferedPages(const Section& section) {
  std::vector<Page> pages;
  for (const PageNumber page : section.pages) {
    if (IsWorthShowing(section, page)) pages.push_back(OfferedPage(page));
  }
  return pages;
}
