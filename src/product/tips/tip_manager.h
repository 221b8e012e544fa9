#pragma once

#include <bitset>

#include "codes/product/types.h"
#include "foundation/preferences/preference_section.h"

class Features;

// Shows the tips, and remembers which of them the user has switched off. Others ask for one through
// controller/product_hooks.h.
class TQLTipManager final : public TPreferenceSection {
public:
  TQLTipManager();

  // Returns when it has been closed. False when it is not wanted, or another is being shown.
  bool ShowTip(TipNumber tip);

  bool IsTipWanted(TipNumber tip) const { return !unwanted_.test(tip - 1); }
  void SetTipWanted(TipNumber tip, bool wanted) { unwanted_.set(tip - 1, !wanted); }
  void WantAllTips() { unwanted_.reset(); }
  void WantNoTips() { unwanted_.set(); }

  void Read(TByteReader* reader) override;
  void Write(TByteWriter& writer) override;

private:
  static constexpr int kTipCount = 93;

  std::bitset<kTipCount> unwanted_;
  bool showing_ = false;
};

TQLTipManager& TipManager();

// The window, the two items of the Help menu, and the tips that go with the work of other folders.
void InstallTips(Features& features);
