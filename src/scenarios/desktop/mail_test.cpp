/*
 * Follows a photo from the open document to the attachment that a mail program receives.
 * WriteAttachment puts a file into a folder of its own below the mail folder, either as a copy of
 * the untouched original or as a newly written JPEG. The mail program here is a script on a bare
 * desktop, which lets the tests read its arguments, let it fail or leave it out. Old attachment
 * folders are cleared at the next start of the program, so one test ends the program and starts it
 * again.
 */
#include "codes/exchange/mail.h"

#include <fstream>

#include "app/testing/editor_fixture.h"
#include "codes/product/buttons.h"
#include "document/image/project_pages.h"
#include "exchange/mail/attachments.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/paths.h"
#include "framework/menus/menu_commands.h"
#include "platform/desktop/tool_process.h"
#include "product/activities/activity_table.h"
#include "product/controller/product_app.h"
#include "product/controls/strip.h"
#include "scenarios/testing/bare_desktop.h"
#include "text/items/real_text_item.h"

namespace {

namespace fs = std::filesystem;

// The desktop's real tools, on a desktop without any program.
class Mail : public EditorFixture {
protected:
  // Gives format, width and height, for example "JPEG 40 30" for a photo 40 wide and 30 high.
  static std::string Describe(const fs::path& file) {
    return platform::RunTool({{"gm", "identify", "-format", "%m %w %h", file}}).output;
  }

  BareDesktop desktop{home.Path()};
};

TEST_F(Mail, APhotoOfAnyNameArrivesAsOneHarmlessAttachment) {
  desktop.SetUpMailProgram();
  // The name holds characters that a shell would act on, so it shows whether a command line is put
  // together from it.
  PutFile(home.Path() / "a&b; rm -rf.jpg", jpeg::Encode(jpeg::MakePhoto(40, 30)));
  Start({"a&b; rm -rf.jpg"});
  Settle();
  const std::string title = Photo().GetTitle();
  const ScopedEnvironment display("DISPLAY", ":none");
  const fs::path log = home.Path() / "mailer.log";
  // The dialog names the attachment first, and the mail program may start only after Open It. The
  // log it writes is the sign that it has run.
  Play(Script()
           .WaitUntil([] { return IsCommandEnabled(kCmdSendByMail); })
           .ChooseMenu({"File", "Send by E-mail"})
           .ExpectText("a_b_rm_rf.jpg")
           .Do([&] { EXPECT_FALSE(fs::exists(log)) << "its window would cover ours"; })
           .Click("Open It")
           .WaitUntil([&] { return fs::exists(log); }));
  EXPECT_EQ(Photo().GetTitle(), title);
  End();

  const fs::path attachment = ListFolder(BareDesktop::MailFolder()).at(0) / "a_b_rm_rf.jpg";
  const std::vector<uint8_t> arguments = BytesOfFile(log);
  // The whole log is compared, so a second argument or a split name would fail. The underscores of
  // the file name arrive as %5F, while the folder is passed as it is.
  EXPECT_EQ(std::string(arguments.begin(), arguments.end()),
            "mailto:?attach=" + attachment.parent_path().string() + "/a%5Fb%5Frm%5Frf.jpg\n");

  EXPECT_EQ(BytesOfFile(attachment), BytesOfFile(home.Path() / "a&b; rm -rf.jpg"));
  // Somebody else's folder stays, and so does ours with something of theirs.
  const fs::path shared = WriteAttachment(*::OpenPhoto(attachment)).parent_path();
  // Letters is not one of our folders, and shared is ours but now holds a file that we did not
  // write.
  for (const fs::path& folder : {BareDesktop::MailFolder() / "Letters", shared}) {
    fs::create_directories(folder);
    PutFile(folder / "mine.jpg", BytesOfFile(attachment));
  }
  // The times are set after the files are in place, since adding a file renews the time of its
  // folder. Eight days is old enough for clearing, so the folder of the first attachment, with
  // nothing foreign in it, is gone after Start.
  for (const fs::path& folder : ListFolder(BareDesktop::MailFolder()))
    fs::last_write_time(folder, fs::file_time_type::clock::now() - std::chrono::days(8));
  Start();
  EXPECT_THAT(ListFolder(BareDesktop::MailFolder()),
              testing::ElementsAre(BareDesktop::MailFolder() / "Letters", shared));
  EXPECT_TRUE(fs::exists(BareDesktop::MailFolder() / "Letters/mine.jpg"));
  EXPECT_TRUE(fs::exists(shared / "mine.jpg"));
}

TEST_F(Mail, OnlyAnUntouchedPhotoGoesAsItsFile) {
  PutFile(home.Path() / "a.jpg", jpeg::Encode(jpeg::MakePhoto(40, 30)));
  Start({"a.jpg"});
  Settle();
  // Equal bytes mean that the file itself was sent, as encoding the photo anew would change them.
  const auto isFileSent = [&] {
    return BytesOfFile(WriteAttachment(Photo())) == BytesOfFile(home.Path() / "a.jpg");
  };
  EXPECT_TRUE(isFileSent());
  const DocumentState untouched = Photo().Safety().State();
  Photo().Safety().Change();
  EXPECT_FALSE(isFileSent());
  // Going back to the noted state, as an undo would, makes the photo count as untouched again.
  Photo().Safety().CountAs(untouched);
  EXPECT_TRUE(isFileSent());
  // Now the file has changed and not the photo. What is sent must be the photo that is open, not
  // whatever lies under its name.
  PutFile(home.Path() / "a.jpg", jpeg::Encode(jpeg::MakePhoto(20, 20)));
  EXPECT_FALSE(isFileSent());
}

TEST_F(Mail, WithoutAMailProgramTheItemIsGreyAndTheButtonTellsWhy) {
  OpenPhoto({"r.", ".."});
  // The command is posted so that the script can go on and answer the dialog, which does not
  // return before it is closed.
  Play(Script()
           .Do([] { platform::Post([] { Application().DispatchMenuCommand(kCmdAttachToMail); }); })
           .ExpectText("No mail program")
           .Click("OK")
           .ExpectGreyed({"File", "Send by E-mail"}));
  EXPECT_THAT(ListFolder(BareDesktop::MailFolder()), testing::IsEmpty());

  ProductApp().StartActivity(*FindOfferedActivity(kButtonMailAsItIs));
  ProductApp().Strip().Tabs().pressed.Emit(1);
  const auto attach = platform::Named("Attach to e-mail…", "Guide");
  Play(Script().Click(attach).ExpectText("No mail program").Click("OK"));
  // A step that failed for want of a mail program must not be ticked off in the guide.
  EXPECT_FALSE(ProductApp().CurrentActivity()->IsDone(kButtonAttach));
}

TEST_F(Mail, AMailProgramThatFailsIsReported) {
  desktop.SetUpMailProgram();
  // The script runs until mailer.go appears and then fails, so the failure comes well after a
  // successful start. It also stops when its own file is gone, and so does not outlive the test's
  // folder.
  std::ofstream(home.Path() / "mailer")
      << "#!/bin/sh\nuntil [ -e $0.go ] || [ ! -e $0 ]; do sleep 0.1; done; exit 1\n";
  OpenPhoto({"r.", ".."});
  const ScopedEnvironment display("DISPLAY", ":none");
  Play(Script()
           .WaitUntil([] { return IsCommandEnabled(kCmdSendByMail); })
           .Do([] { platform::Post([] { Application().DispatchMenuCommand(kCmdAttachToMail); }); })
           .ExpectText("opens next")
           .Click("Open It")
           .Do([&] { PutFile(home.Path() / "mailer.go", {}); })
           .ExpectText("did not start")
           .Click("OK"));
}

TEST_F(Mail, NamesArePlain) {
  Start();
  // An ending like .kqd is dropped, but the one in "1.5 m" is part of the name. Each run of other
  // signs becomes one underscore, as " & " does, and disappears at either end. Letters such as ü
  // and ß stay, and a name with nothing left becomes "photo".
  const std::pair<const char*, const char*> cases[] = {{"Tom & Ann.kqd", "Tom_Ann.jpg"},
                                                       {"Grüße, 1.5 m", "Grüße_1_5_m.jpg"},
                                                       {"../'$(x)'", "x.jpg"},
                                                       {"?", "photo.jpg"}};
  for (const auto& [title, name] : cases) EXPECT_EQ(AttachmentNameFor(title), name);
}

TEST_F(Mail, PhotosOfEveryModeGoWithTheirWords) {
  Start();
  for (const ChannelLayout& layout : {ChannelLayout{ImageMode::kRGB, 8, 3},
                                      {ImageMode::kGreyscale, 16, 1},
                                      {ImageMode::kRGB, 16, 3},
                                      {ImageMode::kBitmap, 1, 1},
                                      {ImageMode::kIndexed, 8, 1},
                                      {ImageMode::kCMYK, 8, 4}}) {
    SCOPED_TRACE(static_cast<int>(layout.mode));
    TImageDocument photo;
    // Sizes and points are given with the vertical part first, so {30, 40} is the "40 30" that
    // Describe reports.
    photo.SetFormat({30, 40}, layout, kErrGeneral);
    IndexedColorTable& table = photo.Properties().colorTable;
    table.red[0] = table.green[0] = table.blue[0] = 255;
    photo.AllocateChannels();
    photo.FillChannels();
    // The letter stands at row 15, column 10. In the attachment that place must be dark and column
    // 30 of the same row light, which shows that the text was drawn into the picture.
    const TRealTextItem letter({.wording = {"I"}, .size = 100});
    photo.Properties().paths = SharePathList({{letter.CentredOn({15, 10}, photo.Resolution())}});

    const fs::path attachment = WriteAttachment(photo);
    EXPECT_THAT(Describe(attachment), testing::StartsWith("JPEG 40 30"));
    const PixelBufferRef arrived = ::OpenPhoto(attachment)->GetChannelRef(0);
    EXPECT_LT(arrived->GetPixel({15, 10}), 60);
    EXPECT_GT(arrived->GetPixel({15, 30}), 200);
  }
}

TEST_F(Mail, ACardOfAnyColoursGoesAsTheSideThatIsSeen) {
  Start();
  for (const ChannelLayout& layout : {ChannelLayout{ImageMode::kRGB, 8, 3}, {ImageMode::kCMYK, 8, 4}}) {
    TImageDocument card;
    card.SetFormat({30, 40}, layout, kErrGeneral);
    // At this resolution one unit of a side is one pixel. The second side runs from column 25 to
    // 40 and is the current one, so the attachment is 15 wide and 30 high.
    card.SetResolution(IntToFixed(72));
    card.AllocateChannels();
    card.FillChannels();
    const auto sides = std::make_shared<TProjectPageList>();
    sides->AddPanel({.rect = {0, 0, IntToFixed(30), IntToFixed(25)}});
    sides->AddPanel({.rect = {0, IntToFixed(25), IntToFixed(30), IntToFixed(40)}});
    sides->SetCurrentPanel(1);
    card.Properties().projectPages = sides;
    EXPECT_THAT(Describe(WriteAttachment(card)), testing::StartsWith("JPEG 15 30"));
  }
}

}  // namespace
