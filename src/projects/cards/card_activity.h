#pragma once

#include <optional>
#include <vector>

#include "projects/cards/project_activity.h"

// Greeting cards, invitations and postcards: the fold or the shape comes before the design.
class TQLCardActivity : public TQLProjectActivity {
public:
  explicit TQLCardActivity(const ActivityRow& row);

  static std::vector<ActivityRow> Rows();

  bool DoCommand(ButtonNumber button) override;
  void AdjustButton(PageButton& button) const override;
  bool IsDone(ButtonNumber button) const override;

private:
  TipNumber TipOnArrival() const override;
  void ShowCardDesigns() const;

  CardPurpose purpose_;
  std::optional<CardKind> kind_;
};
