#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/fixed_point.h"
#include "core/geometry.h"

class TImageDocument;

// Files store these numbers.
enum class PanelKind : int16_t {
  kFront = 1,
  kSideFoldFront,
  kTopFoldFront,
  kInsideLeft,
  kInsideRight,
  kInsideTop,
  kInsideBottom,
  kSideFoldInsideSpread,
  kTopFoldInsideSpread,
  kBack,
  kSideFoldBack,
  kTopFoldBack,
  kInsideCenter = 14,
};

// One face of a card.
struct ProjectPanel {
  LongRect rect;  // in 16.16 points
  bool rotateAtPrint = false;
  int pageNumber = 1;
  PanelKind kind = PanelKind::kFront;
  std::string customName = {};

  friend bool operator==(const ProjectPanel&, const ProjectPanel&) = default;
};

struct ProjectSettings {
  bool madeFromTemplate = false;
  bool landscape = false;     // of the sheet that it is printed on
  int16_t justification = 0;  // 1 to 9, from the top left of the sheet in rows; 0 is none
  std::string vendor = {};    // the group and the name of its sheet of labels
  std::string sku = {};

  friend bool operator==(const ProjectSettings&, const ProjectSettings&) = default;
};

// What a card, calendar or label has beyond a photo. Only cards have panels. To change a document's, give it
// a changed copy.
class TProjectPageList {
public:
  static constexpr int kMostPanels = 8;

  // Answers its index; nothing when the list is full.
  std::optional<int> AddPanel(ProjectPanel panel);
  std::span<const ProjectPanel> Panels() const { return panels_; }
  int GetCurrentPanel() const { return current_; }
  // An index without a panel is ignored.
  void SetCurrentPanel(int index);
  // For as many others.
  void ExchangePanels(std::vector<ProjectPanel>& others) { panels_.swap(others); }

  // At least 1.
  int LastPageNumber() const;
  std::vector<ProjectPanel> PanelsOnPage(int pageNumber) const;
  // In pixels, around its panels. Without any panels, the whole image.
  LongRect GetPageBounds(int pageNumber, const TImageDocument& document) const;

  friend bool operator==(const TProjectPageList&, const TProjectPageList&) = default;

  ProjectSettings settings;

private:
  std::vector<ProjectPanel> panels_;
  int current_ = 0;
};

// An empty one for a plain photo. Good until the document gets another.
const TProjectPageList& ProjectOf(const TImageDocument& document);
bool IsTemplateProject(const TImageDocument& document);
bool HasProjectPages(const TImageDocument& document);

// The side on which that pixel lies, seen or not.
std::optional<int> SideAt(const TImageDocument& card, LongPoint pixel);
// Makes it the current one. The card's windows follow with the next menus.
void ShowSide(TImageDocument& card, int index);

// From 16.16 points; cut to the image.
LongRect ConvertPointRectToPixels(const LongRect& rect, const TImageDocument& document);

// Of a card, the side that is seen; all of any other photo.
LongRect ShownSide(const TImageDocument& document);
// That side alone, as a flat photo without words.
std::unique_ptr<TImageDocument> CopyOfShownSide(const TImageDocument& card);
