#include "framework/windows/alert.h"

#include <gmock/gmock.h>

#include "framework/testing/application_fixture.h"
#include "framework/windows/alert_content.h"
#include "platform/desktop.h"
#include "platform/testing/screen.h"
#include "platform/window.h"
#include "resource_compiler/testing/test_resources.h"
#include "testing/printers.h"

namespace {

using platform::Key;
using platform::Script;
using testing::ElementsAre;
using testing::Field;

class AlertTest : public ApplicationFixture {
protected:
  static int Answer(Script& script, const ParamText& params = {"Beach"}) {
    int answer = 0;
    script.Run([&] { answer = ShowAlert(9000, params, -43); });
    return answer;
  }

  const TestResources resources{R"(
      alert 9000 question {
        headline "Save the changes to “^0”?"
        text "^1"
        value "Number "
        button 4 "Save all"
        button 3 "Skip ^2"
        button 2 "Cancel"
        button 1 "&Save" default
      })"};
};

TEST(ExpandParamText, NeverLooksIntoAParameter) {
  EXPECT_EQ(ExpandParamText("^0, ^1^3 ^4 ^^2 ^", {"a^0^1", "b", "c", ""}), "a^0^1, b ^4 ^c ^");
}

TEST_F(AlertTest, ShowsParametersAsTheyAreAndDropsEmptyParagraphs) {
  std::vector<std::string> texts;
  Answer(Script().ExpectText("Save").Do([&] { texts = platform::DialogTexts(); }).Close(),
         {"<b>^1 & co", "", "R&D"});

  texts.erase(texts.begin());  // the title
  EXPECT_THAT(texts, ElementsAre("Save the changes to “<b>^1 & co”?", "Number -43", "Save all", "Skip R&D",
                                 "Cancel", "Save"));
}

TEST_F(AlertTest, ButtonsGetMnemonicsOfTheirOwn) {
  const auto caption = [](const char* text) { return Field(&AlertContent::Button::caption, text); };
  EXPECT_THAT(ReadAlert(9000, {}, 0).buttons,
              ElementsAre(caption("S&ave all"), caption("S&kip "), caption("Cancel"), caption("&Save")));
}

TEST_F(AlertTest, WhatWasTypedBeforeItCameIsNoAnswer) {
  int answer = 0;
  Script().PressDuringWork(Key::kReturn).ExpectText("Save the changes").Click("Cancel").Run([&] {
    platform::PollInput();
    answer = ShowAlert(9000, {"Beach"}, -43);
  });
  EXPECT_EQ(answer, 2);
}

TEST_F(AlertTest, IsAnsweredByMouseOrKeyboard) {
  EXPECT_EQ(Answer(Script().Click("Save all")), 4);
  EXPECT_EQ(Answer(Script().Press(Key::kReturn)), kAnswerYes);
  EXPECT_EQ(Answer(Script().Press(Key::kEscape)), kAnswerCancel);
  EXPECT_EQ(Answer(Script().Press(platform::KeyFor('k'), {.alt = true})), 3);
  EXPECT_EQ(Answer(Script().Press(Key::kTab).Press(Key::kSpace)), 4);
  EXPECT_EQ(Answer(Script().Do(platform::Quit)), kAnswerCancel);
}

TEST_F(AlertTest, GrowsWithItsTextButStaysOnTheScreen) {
  const auto sizeWith = [](size_t nameLength) {
    LongPoint size;
    Answer(Script().Do([&] { size = platform::ShownWindows().front()->Size(); }).Close(),
           {std::string(nameLength, 'x')});
    return size;
  };

  const LongPoint screen = platform::MainScreen().usable.Size();
  EXPECT_GT(sizeWith(200).v, sizeWith(5).v);
  EXPECT_TRUE(screen.IsBeyond(sizeWith(4000)));
}

TEST_F(AlertTest, AMissingAlertIsNeverTakenForYes) {
  std::optional<Failure> failure;
  Script().ExpectText("Could not load alert resource!").Press(Key::kReturn).Run([&] {
    failure = Protect([] { AlertWithAnswer(9999); });
  });

  ASSERT_TRUE(failure);
  EXPECT_EQ(failure->code, kErrProgramError);
}

}  // namespace
