#pragma once

#include "product/activities/activity.h"

// Asks for an empty page, and proposes the printer's paper, fine enough for a print.
void AskForNewPage();

// Makes a pattern of a piece of the photo, which it then closes, and fills a new page with it.
class TQLPatternActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
  bool AllowsAnotherDocument() const override { return true; }

private:
  void PrepareStep(int step) override;
};

// Lays each photo that is opened on its page.
class TQLCollageActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
  bool AllowsAnotherDocument() const override { return true; }
  bool TakeOpenedFile(const std::filesystem::path& file) override;
  bool TakeAcquiredPhoto(TImageDocument& scan) override;

private:
  void StepChanged(int from) override;
};
