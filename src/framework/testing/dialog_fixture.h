#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/dialogs/dialog.h"
#include "framework/testing/application_fixture.h"
#include "resource_compiler/testing/test_resources.h"

// Notes what its items send, as "1001 angl": the event number and the source's identifier.
class TRecordingDialog : public TLoadSaveDialog {
public:
  using TLoadSaveDialog::TLoadSaveDialog;

  std::vector<std::string> events;

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
  void LoadSettings(SettingsPlace place) override;
  void SaveSettings(SettingsPlace place) override;
};

// One dialog, made from a description in the test.
class DialogFixture : public ApplicationFixture {
protected:
  static constexpr ViewNumber kViewUnderTest = 30000;

  DialogFixture();

  // `items` are the lines of its block. `others` may define menus and drawings for them.
  void Build(std::string_view items, std::string_view others = {});
  // The script must end the dialog.
  FourCharCode Pose(platform::Script& script);

  template <typename View>
  View& Item(FourCharCode identifier) {
    return dialog->RequireSubView<View>(identifier);
  }
  platform::Spot In(FourCharCode identifier, LongPoint point = {5, 5});

  std::optional<TestResources> resources;
  std::unique_ptr<TRecordingDialog> dialog;
};
