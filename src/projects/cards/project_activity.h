#pragma once

#include <functional>
#include <vector>

#include "product/activities/activity.h"
#include "projects/templates/template_files.h"

// What all activities share that make something from a design: the picker, and photos that go into the
// project instead of a window of their own.
class TQLProjectActivity : public TQLActivity {
public:
  explicit TQLProjectActivity(const ActivityRow& row);

  void AdjustButton(PageButton& button) const override;
  bool IsDone(ButtonNumber button) const override;
  void End() override;
  bool AllowsAnotherDocument() const override { return TakesPhotos(); }
  // What opens is a design: photos go into it.
  bool AwaitsPhoto() const override { return false; }
  bool TakeOpenedFile(const std::filesystem::path& file) override;
  bool TakeAcquiredPhoto(TImageDocument& photo) override;

  // With the settings that every such activity has.
  static ActivityRow Row(ButtonNumber button, decltype(ActivityRow::make) make,
                         std::vector<ButtonNumber> ownButtons);

protected:
  using Chooser = std::function<void(const std::filesystem::path&)>;

  void StepChanged(int from) override;
  // For the step that has just been reached from the one before; 0 for none.
  virtual TipNumber TipOnArrival() const;
  virtual TipNumber TipWhenDone(const TImageDocument& project) const;

  // 0 on the first page.
  PageNumber ShownStep() const;
  void LeaveOutStep(PageNumber page);

  // Both tell the user why, if they show nothing. The picker closes with the choice, or with the step.
  static void ShowTemplatePicker(const std::vector<TemplateEntry>& designs, Chooser choose);
  static void PickForNewProject(const std::vector<TemplateEntry>& designs, Chooser choose);
  static void OpenTemplateAsProject(const std::filesystem::path& file, TipNumber tip);
  // Null unless a project is in front.
  static TImageDocument* FrontProject();

private:
  bool TakesPhotos() const;
  void ShowDesignsOfStep();

  std::vector<PageNumber> steps_;
};
