/*
 * Builds one dialog from resource text, runs it under a script and keeps a list of what its items
 * sent and which settings it was asked to load or save. Build has to come before Pose, In and
 * Item, which all use the dialog that it makes.
 */
#include "framework/testing/dialog_fixture.h"

#include "framework/views/view_registry.h"

namespace {

bool IsAboutFocusOrKeys(EventNumber number) {
  return number >= kEventBecameWindowTarget && number <= kEventCommandKey;
}

}  // namespace

void TRecordingDialog::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  // Focus and key events are left out of the list, but still go on to the base class below.
  if (source && !IsAboutFocusOrKeys(number)) {
    events.push_back(std::to_string(number) + " " + FourCharCodeText(source->Identifier()));
  }
  TLoadSaveDialog::DoEvent(number, source, event);
}

void TRecordingDialog::LoadSettings(SettingsPlace place) {
  events.push_back(place == SettingsPlace::kFile ? "load file" : "load defaults");
}

void TRecordingDialog::SaveSettings(SettingsPlace place) {
  events.push_back(place == SettingsPlace::kFile ? "save file" : "save defaults");
}

DialogFixture::DialogFixture() {
  RegisterClass<TRecordingDialog>("TRecordingDialog");
}

void DialogFixture::Build(std::string_view items, std::string_view others) {
  // The text needs the class name that the constructor registered.
  resources.emplace(std::string(others) + "\nclass TRecordingDialog : TKVDialog\nview " +
                    std::to_string(kViewUnderTest) + " TRecordingDialog \"Test\" {\n" + std::string(items) +
                    "\n}\n");
  dialog = CreateWindowFromResource<TRecordingDialog>(kViewUnderTest);
}

FourCharCode DialogFixture::Pose(platform::Script& script) {
  FourCharCode answer = kBlankCode;
  // Drops what was noted before, so that the list covers this run alone.
  dialog->events.clear();
  script.Run([&] { answer = dialog->PoseModally(); });
  return answer;
}

platform::Spot DialogFixture::In(FourCharCode identifier, LongPoint point) {
  return {dialog->PlatformWindow(), Item<TView>(identifier).LocalToWindowPoint(point)};
}
