/*
 * Runs the EPS options dialog with scripted clicks, for three modes in turn, and checks what the
 * format, the last options and the stored preferences hold afterwards.
 */
#include <gtest/gtest.h>

#include "formats/eps/eps_format.h"
#include "formats/install.h"
#include "formats/testing/rendered_pages.h"
#include "foundation/preferences/preference_section.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"
#include "framework/testing/application_fixture.h"
#include "testing/expect_failure.h"

namespace {

class EpsDialog : public ApplicationFixture {
protected:
  EpsDialog() { Install({InstallFormats}); }

  // Gives the code of the failure that ended the dialog, or nothing if it was saved.
  std::optional<FailureCode> Ask(ImageMode mode, platform::Script& script) {
    std::optional<FailureCode> code;
    script.Run([&] { code = FailureCodeOf([&] { format.OptionsDialog(*NewPhotoInMode(mode)); }); });
    return code;
  }

  TEPSFormat format;
};

TEST_F(EpsDialog, ChoicesAreRememberedAndOutlastAnImageThatCannotHaveThem) {
  platform::Script script;
  script.Click("Store as").Click("JPEG, high quality").Click("Files").Click("DCS, with a grey proof");
  // The JPEG and DCS choices are made for CMYK. The bitmap saved next can have neither, and must
  // not reset them.
  EXPECT_FALSE(Ask(ImageMode::kCMYK, script.Click("Include the halftone screens").Click("Save")));
  EXPECT_FALSE(Ask(ImageMode::kBitmap, script.Click("White is see-through").Click("Save")));
  // Cancelled, so the click on the transfer function must leave no trace in the bytes compared
  // below.
  EXPECT_EQ(Ask(ImageMode::kRGB, script.Click("Include the transfer function").Click("Cancel")), kErrSilent);
  EXPECT_EQ(format.Options(), LastEPSOptions());
  EXPECT_EQ(format.Options().ToBlock(), (std::vector<uint8_t>{1, 0, 1, 0, 1, 2}));

  std::vector<uint8_t> stored;
  TByteWriter writer(stored);
  GetFeatures().SectionWithCode("epsf"_code).Write(writer);
  EXPECT_EQ(stored, (std::vector<uint8_t>{4, 0, 1, 1, 2}));
}

}  // namespace
