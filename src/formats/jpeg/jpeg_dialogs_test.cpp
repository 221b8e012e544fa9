/*
 * Drives the JPEG save dialogs with scripts of clicks and keys, and checks the options they leave
 * behind. Ask runs a script against OptionsDialog and reports the failure that ended it, so an
 * empty answer means that the user saved. The tests then look at the format's own options and at
 * the remembered ones.
 */
#include <gtest/gtest.h>

#include "document/image/image_document.h"
#include "formats/install.h"
#include "formats/jpeg/jpeg_format.h"
#include "foundation/preferences/preference_section.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/dialog.h"
#include "framework/features/features.h"
#include "framework/testing/application_fixture.h"
#include "testing/expect_failure.h"

namespace {

using platform::Key;
using platform::Script;

class JpegDialogs : public ApplicationFixture {
protected:
  JpegDialogs() { Install({InstallFormats}); }

  // Answers the code of the failure that ends it.
  std::optional<FailureCode> Ask(Script& script) {
    std::optional<FailureCode> code;
    script.Run([&] { code = FailureCodeOf([&] { format.OptionsDialog(TImageDocument()); }); });
    return code;
  }

  static TPopup& Popup(FourCharCode identifier) {
    return CurrentDialog()->RequireSubView<TPopup>(identifier);
  }
  static platform::Spot Over(FourCharCode identifier) {
    // The place is worked out when the script gets there, because the pop-up does not exist yet
    // while the script is being built.
    return platform::Spot([identifier] { return Popup(identifier).LocalToScreenPoint({8, 8}); });
  }

  TJPEGFileFormat format;
};

TEST_F(JpegDialogs, SaveKeepsTheQualityButNotTheProgression) {
  format.SetOptions({.quality = 7, .progressive = true, .scanScript = 3});
  EXPECT_FALSE(Ask(Script().Click("Save")));
  // Progressive has turned into optimised in the proposal, and the scan script has gone back to
  // its default.
  EXPECT_EQ(format.Options(), (JPEGOptions{.quality = 7, .optimised = true}));
  EXPECT_EQ(LastJPEGOptions(), format.Options());
}

TEST_F(JpegDialogs, CancellingEitherIsSilentAndChangesNothing) {
  EXPECT_EQ(Ask(Script().Press(Key::kEscape)), kErrSilent);
  EXPECT_EQ(Ask(Script().Click("Options").ExpectText("JPEG Options").Type("9").Click("Cancel")), kErrSilent);
  EXPECT_EQ(format.Options(), JPEGOptions());
  EXPECT_EQ(LastJPEGOptions(), JPEGOptions());
}

TEST_F(JpegDialogs, NumberAndNameOfTheQualityFollowEachOther) {
  Script script;
  script.Click("Options").ExpectText("JPEG Options");
  for (const auto& [typed, item] : {std::pair{"2", 1}, {"8", 4}, {"5", 2}}) {
    // Backspace removes the digit typed before. Items count from 1, and level 5 is the upper limit
    // of the second name, hence item 2.
    script.Press(Key::kBackspace).Type(typed).Do([item] {
      EXPECT_EQ(Popup("popp"_code).GetCurrentItem(), item);
    });
  }
  // Picking the name sets its typical level of 3, which is quality 4, although the field showed 5.
  EXPECT_FALSE(Ask(script.Click(Over("popp"_code)).Click("High").Click("Save")));
  EXPECT_EQ(format.Options(), JPEGOptions{.quality = 4});
}

TEST_F(JpegDialogs, ChoicesAreRememberedForTheNextRunButForThePaths) {
  Script script;
  script.Click("Options").ExpectText("JPEG Options").Do([] { EXPECT_TRUE(Popup("bsty"_code).IsDimmed()); });
  script.Click("Progressive: appears step by step on web pages").Click(Over("bsty"_code)).Click("5 steps");
  EXPECT_FALSE(Ask(script.Click("Keep outlines (paths) that came with the photo").Click("Save")));
  JPEGOptions chosen{.progressive = true, .optimised = true, .scanScript = 3, .keepFlag = false};
  EXPECT_EQ(format.Options(), chosen);

  std::vector<uint8_t> stored;
  TByteWriter writer(stored);
  GetFeatures().SectionWithCode("JPEG"_code).Write(writer);
  EXPECT_EQ(stored, (std::vector<uint8_t>{0, 2, 1, 1, 0, 0, 0, 3}));
  // The memory is reset first, so that the choices can only come back from the stored bytes.
  // keepFlag is not among them and returns as true.
  RememberJPEGOptions({});
  TByteReader reader(stored);
  GetFeatures().SectionWithCode("JPEG"_code).Read(&reader);
  chosen.keepFlag = true;
  EXPECT_EQ(LastJPEGOptions(), chosen);
}

}  // namespace
