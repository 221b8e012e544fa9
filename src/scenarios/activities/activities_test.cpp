// Every activity, played as its pages say; and left at every step, in every way.

#include <algorithm>
#include <fstream>
#include <set>

#include "app/testing/editor_fixture.h"
#include "codes/commands/canvas.h"
#include "codes/exchange/mail.h"
#include "codes/product/buttons.h"
#include "codes/product/galleries.h"
#include "codes/product/pages.h"
#include "codes/product/tips.h"
#include "commands/fill/fill_dialogs.h"
#include "commands/fill/pattern.h"
#include "commands/layers/layer_commands.h"
#include "commands/selection/selection_masks.h"
#include "document/formats/format_list.h"
#include "document/image/paint_colors.h"
#include "document/shapes/path_list.h"
#include "document/testing/layered_documents.h"
#include "document/testing/test_documents.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "exchange/transfer/drops.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/settings/user_folders.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/window_list.h"
#include "pixels/flat_buffer.h"
#include "pixels/testing/test_pixels.h"
#include "platform/transfer/drag_and_drop.h"
#include "product/activities/activity_table.h"
#include "product/activities/put_away.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_app.h"
#include "product/controller/product_hooks.h"
#include "product/controls/strip.h"
#include "product/galleries/gallery_places.h"
#include "product/galleries/photo_gallery.h"
#include "product/hold/hold_folder.h"
#include "product/hold/hold_tray.h"
#include "product/sources/acquired_photo.h"
#include "scenarios/testing/bare_desktop.h"
#include "scenarios/testing/print_server.h"
#include "scenarios/testing/printed_sheet.h"
#include "testing/printers.h"
#include "tools/base/tool_box.h"

namespace {

namespace fs = std::filesystem;
using platform::Script;
using platform::Spot;
using testing::ElementsAre;

// The photo: a red subject on a dull, yellowish wall, with a white speck and a dark post.
constexpr LongPoint kPhotoSize = {90, 120};
// Points are row and column, and rectangles top, left, bottom, right. This one is 30 by 30 pixels,
// and its bottom and right are the first row and column beyond it.
constexpr LongRect kSubject = {30, 45, 60, 75};
// Six pixels wider than the subject on each side, so 42 by 42. Trimmed photos, cut-outs and tiles
// of a pattern take their size from it.
constexpr LongRect kAroundSubject = {24, 39, 66, 81};
constexpr LongRect kPost = {0, 100, 90, 110};
constexpr LongPoint kInSubject = {45, 60};
constexpr LongPoint kOnWall = {12, 20};
constexpr LongPoint kOnPost = {45, 105};
// A single pixel, so that removing dust or softening must change it.
constexpr LongPoint kSpeck = {75, 20};
constexpr LongPoint kSceneSize = {100, 150};
constexpr RGB8 kSceneGreen = {40, 160, 60};

// The wall is lighter towards the right and the bottom, and its blue is 26 below its red wherever
// it is: at row 12 and column 20 the level is 108, which gives 120, 116, 94. The subject's red
// rises with the row, from 180 to 209, so that a comparison of one pixel also shows a shift up or
// down.
RGB8 PhotoPixel(LongPoint point) {
  if (point == kSpeck) return {255, 255, 255};
  if (kSubject.ContainsPoint(point)) return {uint8_t(150 + point.v), 40, 45};
  if (kPost.ContainsPoint(point)) return {40, 38, 30};
  const int level = 100 + point.h / 3 + point.v / 6;
  return {uint8_t(level + 12), uint8_t(level + 8), uint8_t(level - 14)};
}

// A pale print that lies askew on a dark lid.
RGB8 ScanPixel(LongPoint point) {
  // Turns the point around the middle of the scan by about 6 degrees. The print that this leaves
  // is 260 pixels wide and 160 high.
  const double v = point.v - 150, h = point.h - 200, sine = 0.1, cosine = 0.995;
  const bool isOnPrint = std::abs(h * cosine + v * sine) < 130 && std::abs(v * cosine - h * sine) < 80;
  return isOnPrint ? RGB8{220, 200, 170} : RGB8{20, 20, 20};
}

// A photo as it looks on white.
class Look {
public:
  // Flattens all layers and weaves the three planes into pixels: slot 0, 1 or 2 is the first byte
  // to fill, and the next one for that plane is 3 bytes on.
  explicit Look(const TImageDocument& photo) : size(photo.GetBounds().Size()), pixels_(size.v * size.h) {
    const ChannelSet flat = photo.GetFlattenedChannels(photo.GetBounds(), Progress::kSilent);
    for (const int slot : {0, 1, 2})
      LoadPlaneFromPixelBuffer(*flat[slot], photo.GetBounds(), Plane{&pixels_[0][slot], size.h * 3, 3});
  }

  // The column must be below the width, or this answers a pixel of the next row.
  RGB8 At(LongPoint point) const { return pixels_.at(point.v * size.h + point.h); }
  int Light(LongPoint point) const { return RGBLuminance(At(point)[0], At(point)[1], At(point)[2]); }
  int Blueness(LongPoint point) const { return At(point)[2] - At(point)[0]; }
  int Colorfulness(LongPoint point) const {
    return std::ranges::max(At(point)) - std::ranges::min(At(point));
  }
  bool IsGrey(LongPoint point) const { return Colorfulness(point) == 0; }
  // Columns 99 and 100 lie on the two sides of the post's left edge. Sharpening widens the
  // difference between them, and streaks or blur narrow it.
  int Contrast() const { return Light({45, 99}) - Light({45, 100}); }
  // A measure of how many tones are left. One channel is enough for that.
  size_t CountReds() const {
    std::set<uint8_t> levels;
    for (const RGB8& pixel : pixels_) levels.insert(pixel[0]);
    return levels.size();
  }
  // Around all pixels that are not as they were in the photo.
  LongRect Changes() const {
    // Compares with PhotoPixel at the same place, so it means something only for a photo that
    // still lies where photo.png had it. It is empty when nothing has changed.
    LongRect changes;
    for (int32_t index = 0; index < std::ssize(pixels_); ++index) {
      const LongRect pixel = LongRect::At({index / size.h, index % size.h}, {1, 1});
      if (pixels_[index] != PhotoPixel(pixel.TopLeft()))
        changes = changes.IsEmpty() ? pixel : changes.Union(pixel);
    }
    return changes;
  }

  // Compares the size and all pixels. Checks use it to compare with before, too, which is an
  // optional Look.
  friend bool operator==(const Look&, const Look&) = default;

  // Must stay declared above pixels_, because the constructor computes the length of that from it.
  LongPoint size;

private:
  std::vector<RGB8> pixels_;
};

// What a person does, within one step.
using Deed = std::function<void(Script&)>;
using Deeds = std::vector<Deed>;

// The first of the steps is played on the second tab, since an activity begins on a page that asks
// for nothing. An empty step only visits its page. The check sees the photo after Done.
struct Scenario {
  std::string page;  // the tab of its section
  ButtonNumber button;
  std::vector<Deeds> steps;
  std::function<void(const Look& now)> check;
  const char* photo = "photo.png";
};

// LeaveAtEveryStep makes these from a running number modulo 3, so a fourth way needs a change
// there as well.
enum class WayOut { kDone, kSection, kClose };

// Each scenario is a test of its own, and is known by its place in its family. What a family has beyond its
// places is shared out among them.
struct ScenarioPlace {
  std::string family;
  int index;
  int count;
};

// The sizes are written down because the tests are named before any page can be read. If a family
// has 18 scenarios and 16 places, the first place plays numbers 0 and 16. A place beyond the end
// of its family plays none.
std::vector<ScenarioPlace> AllScenarioPlaces() {
  const std::pair<const char*, int> sizes[] = {{"Mending", 10}, {"Coloring", 7},  {"Effects", 16},
                                               {"Moods", 7},    {"Combining", 8}, {"NewPages", 3},
                                               {"Sharing", 12}};
  std::vector<ScenarioPlace> places;
  for (const auto& [family, size] : sizes) {
    for (int index = 0; index < size; ++index) places.push_back({family, index, size});
  }
  return places;
}

// Starts the program with three photos on disk and with hooks in place of the questions that a
// person would answer. Prepare, Begin, PlayStep and ClickDone play one activity, in this order.
// Deeds append to a Script, and nothing happens until Play runs it.
class Activities : public EditorFixture, public testing::WithParamInterface<ScenarioPlace> {
protected:
  // The mail program must be there before Start. DISPLAY changes only after the program has
  // settled, so it starts with the display that it was given.
  void SetUp() override {
    desktop.SetUpMailProgram();
    Start();
    Settle();
    display.emplace("DISPLAY", ":none");
    WritePhoto("photo.png", kPhotoSize, PhotoPixel);
    WritePhoto("scene.png", kSceneSize, [](LongPoint) { return kSceneGreen; });
    WritePhoto("scan.png", {300, 400}, ScanPixel);
    // Read back from the file rather than computed, as the photos that it is compared with come
    // from there too.
    before.emplace(*::OpenPhoto(home.Path() / "photo.png"));
    // Stands in for the question whether to keep changes. It records how the photo looked when it
    // was given up and notes a copy, as if it had been kept. The checks then count on held.
    GetProductHooks().keepChanges = [this](TImageDocument& photo, PhotoFate) {
      held.emplace_back(photo);
      photo.Safety().NoteFile(FileTrace(home.Path() / "photo.png"), DocumentSafety::Role::kCopy);
      return true;
    };
    // Every choice of a colour answers this blue, without a dialog. That is why so many checks
    // below ask for blueness.
    GetFeatures().Shared<ColorPickerHooks>().pickColor = [](auto&&...) {
      return ColorSpec::FromRGB8(30, 60, 200);
    };
  }

  void WritePhoto(const std::string& name, LongPoint size, RGB8 (*pixel)(LongPoint)) {
    TImageDocument photo;
    photo.SetFormat(size, {ImageMode::kRGB, 8, 3}, kErrProgramError);
    photo.AllocateChannels();
    // Twice the 72 pixels per inch of a screen, so the button Screen size halves the photo: 90 by
    // 120 becomes 45 by 60.
    photo.SetResolution(IntToFixed(144));
    for (const int slot : {0, 1, 2})
      Paint(*photo.GetChannels()[slot], [=](LongPoint point) { return pixel(point)[slot]; });
    photo.GetFileHandler().SaveTo(home.Path() / name, FileFormatForName(name)->CloneFormat(),
                                  SaveKind::kCopy);
    // ExpectOriginalsUntouched compares the files with these bytes after the activities.
    originals_[name] = ReadFileContents(home.Path() / name);
  }

  void OpenFile(const std::string& name) {
    program->TakeOver({home.Path(), {name}});
    Settle();
  }

  // With nothing but its photo open.
  void Prepare(const Scenario& scenario) {
    // The activity ends first, while its photos are still open, and closes nothing by surprise
    // afterwards.
    ProductApp().EndCurrentActivity();
    for (TImageDocument* photo : PhotosOtherThan(nullptr)) photo->CloseUnasked();
    // A file left by an earlier scenario would satisfy the wait in SaveWith before anything was
    // written, and an old attachment would be taken for the new one.
    for (const char* extension : {".jpg", ".png", ".pdf", ".tif"}) fs::remove(Written(extension));
    fs::remove_all(BareDesktop::MailFolder());
    fs::remove(Background());
    fs::remove_all(SlidesFolder());
    // After the closing above, so that what the last scenario handed over isn't counted for this
    // one.
    held.clear();
    PaintColors().SetPaintColors({ColorSpec::FromRGB8(30, 60, 200)});
    OpenFile(scenario.photo);
  }

  // Looks for the activity as a person would: by the section that has a tab with this title, and
  // by the button on that tab. It uses only the page and the button of the scenario, so the cases
  // below pass the rest empty.
  static void Begin(const Scenario& scenario) {
    for (const Section& section : AllSections()) {
      const std::vector<Page> pages = OfferedPages(section);
      const auto page = std::ranges::find(pages, scenario.page, &Page::title);
      // Other sections may have a page with the same title, so the search goes on until the button
      // is found as well.
      if (section.kind != Section::Kind::kActivities || page == pages.end()) continue;
      const auto button = std::ranges::find(page->buttons, scenario.button, &PageButton::number);
      if (button == page->buttons.end()) continue;
      ProductApp().ShowSection(&section);
      return Play(Script().Click(Tab(int(page - pages.begin()))).Click(Button(button->title)));
    }
    // Fails fatally, which ends only this function. Callers that must not go on wrap it in
    // ASSERT_NO_FATAL_FAILURE.
    FAIL() << "It is not offered";
  }

  // Tabs count from 0 and steps from 1, so index 0 clicks tab 1 and waits for step 2. Without the
  // wait, the deeds could look for their buttons in the panel of the page before.
  static void PlayStep(const Scenario& scenario, int index) {
    SCOPED_TRACE(testing::Message() << "step " << index + 1);
    Script script;
    script.Click(Tab(index + 1)).WaitUntil([=] {
      return ProductApp().CurrentActivity()->Step() == index + 2;
    });
    for (const Deed& deed : scenario.steps[index]) deed(script);
    Play(script);
    // A dialog or a key that went astray may have closed the program, and no later step would make
    // sense then.
    ASSERT_FALSE(platform::IsQuitting());
  }

  // Done is the last tab. Its index is computed here, before the script runs, so the strip must
  // already show the activity.
  static void ClickDone() {
    Play(Script().Click(Tab(int(ProductApp().Strip().Tabs().Buttons().size()) - 1)));
  }

  void ExpectOriginalsUntouched() const {
    for (const auto& [name, bytes] : originals_)
      EXPECT_EQ(ReadFileContents(home.Path() / name), bytes) << name;
  }

  // Spots

  static LongPoint MiddleOf(const TQLButtonBar& bar, size_t index) {
    // Buttons know their place within the bar, while the script clicks on the screen.
    const LongRect box = bar.Buttons().at(index).part.bounds;
    return bar.LocalToScreenPoint(box.TopLeft() + LongPoint{box.Height() / 2, box.Width() / 2});
  }

  static Spot Tab(int index) {
    // The place is worked out when the script gets to it, since the strip may have been laid out
    // anew by then.
    return Spot([=] { return MiddleOf(ProductApp().Strip().Tabs(), index); });
  }

  // A tab may have the same name.
  static Spot Button(const std::string& title) {
    // Passes over disabled buttons and answers nothing while there is none to click. A title
    // matches with or without the ellipsis that announces a dialog.
    return {title, [=]() -> std::optional<LongPoint> {
              const TQLButtonBar& panel = ProductApp().Strip().Panel();
              for (size_t index = 0; const auto& [part, help] : panel.Buttons()) {
                if (part.enabled && (part.name == title || part.name == title + "…"))
                  return MiddleOf(panel, index);
                ++index;
              }
              return std::nullopt;
            }};
  }

  // Deeds

  static Deed Press(std::string button) {
    // Press takes a button of the activity's panel. Click, below, takes anything that bears the
    // name, such as a button in a dialog.
    return [=](Script& script) { script.Click(Button(button)); };
  }
  // Presses the button, types this into its dialog, and accepts that.
  static Deed Set(std::string button, std::string typed = "") {
    // With nothing typed, the dialog is accepted as it opens. A tab in the text moves on to the
    // next control, so 0, two tabs and 30 sets the first and, two stops further, another.
    return [=](Script& script) {
      // The keys would go to the photo if they were sent before the dialog is up.
      script.Click(Button(button)).WaitUntil([] { return Application().Modal().InModalState(); }, "a dialog");
      script.Type(typed + "\n");
    };
  }
  static Deed Click(std::string name) {
    return [=](Script& script) { script.Click(name); };
  }
  // With the same point twice, it is a click or a single dab of the brush.
  static Deed Drag(LongPoint from, LongPoint to) {
    return [=](Script& script) { script.Drag(InPhoto(from), InPhoto(to)); };
  }
  static Deed Type(std::string text) {
    return [=](Script& script) { script.Type(text); };
  }
  static Deed Both(Deed first, Deed second) {
    return [=](Script& script) { first(script), second(script); };
  }
  // The end of the drag is the last pixel inside, hence the 1 that is taken off: from 24, 39 to
  // 65, 80 the selection is 42 by 42.
  static Deed SelectSubject(const std::string& way = "Rectangle") {
    return Both(Press(way),
                Drag(kAroundSubject.TopLeft(), {kAroundSubject.bottom - 1, kAroundSubject.right - 1}));
  }
  static Deeds TrimToSubject() { return {SelectSubject("Draw frame"), Press("Trim")}; }
  static Deed AddWords(const std::string& button = "Add words") {
    return Both(Press(button), Both(Type("HH"), Click("OK")));
  }
  // Types a width alone; the height follows because the proportions are kept.
  static Deed ChangeWidth(int pixels, const std::string& button = "Make it smaller") {
    return [=](Script& script) {
      script.Click(Button(button)).ExpectText("Keep the proportions");
      script.Type(std::to_string(pixels) + "\n");
    };
  }
  Deed Open(const std::string& name) const { return Set("Open", (home.Path() / name).string()); }
  fs::path Written(const std::string& extension) const { return home.Path() / ("written" + extension); }
  Deed SaveWith(const std::string& button, const std::string& extension) const {
    // A JPEG asks for its quality in a second dialog, which the others don't have.
    const bool hasOptions = extension == ".jpg";
    return [=, path = Written(extension)](Script& script) {
      // Control and A selects the proposed name, so that the path replaces it.
      script.Click(Button(button)).Press(platform::KeyFor('A'), kControl).Type(path.string() + "\n");
      if (hasOptions) script.ExpectText("A JPEG file is small").Press(Key::kReturn);
      script.WaitUntil([=] { return fs::exists(path); }, "the file");
    };
  }
  static Deed Mail() {
    return [](Script& script) {
      // The search for a mail program may still be going on when the page opens, and the button
      // would be disabled until it ends.
      script.WaitUntil([] { return IsCommandEnabled(kCmdSendByMail); }, "the mail program");
      script.Click(Button("Attach to e-mail")).ExpectText(".jpg").Click("Open It");
      // Until then the attachment must stay where it is.
      script.WaitUntil([] { return fs::remove(platform::HomeFolder() / "mailer.log"); }, "the mail");
    };
  }
  // Of so many pixels to the inch.
  static Deed NewPage(int resolution) {
    // The new page is A4, which at 300 pixels per inch has the size expected here. At 40 it
    // becomes 331 wide and 468 high.
    return [=](Script& script) {
      script.Click(Button("New page")).ExpectText("2480 × 3508 pixels");
      script.Press(platform::KeyFor('r'), kAlt).Type(std::to_string(resolution) + "\n");
    };
  }

  // Results

  static std::vector<std::string> LayerNames() {
    // Begins at 1, as layer 0 is the photo itself. An empty answer means that everything was
    // merged into it or that nothing was added.
    std::vector<std::string> names;
    for (int index = 1; index < Photo().ImageData()->CountLayers(); ++index)
      names.push_back(Photo().ImageData()->GetLayerName(index));
    return names;
  }
  // Works on a copy, so that a check can ask for it without changing the photo.
  static Look BottomLayer() {
    const auto copy = Photo().Duplicate(TImageDocument::Duplication::kKeepLayers);
    while (copy->ImageData()->CountLayers() > 1) copy->ImageData()->RemoveLayerAt(1);
    return Look(*copy);
  }
  static void ExpectOnlySubjectChanged(const Look& now) {
    // Without this, a filter that did nothing would pass, as an empty rectangle lies within any
    // other.
    EXPECT_FALSE(now.Changes().IsEmpty());
    EXPECT_TRUE(kAroundSubject.ContainsRect(now.Changes())) << testing::PrintToString(now.Changes());
  }
  static void ExpectChangedAllOver(const Look& now) {
    EXPECT_EQ(now.size, kPhotoSize);
    // The subject with its surroundings is 42 wide, so more than 60 can't come from a change there
    // alone.
    EXPECT_GT(now.Changes().Width(), kPhotoSize.h / 2);
  }
  static Look Attachment() {
    // Takes the first file in the first folder, which is the right one because Prepare empties the
    // mail folder. If nothing was mailed, at throws.
    const fs::path file = ListFolder(ListFolder(BareDesktop::MailFolder()).at(0)).at(0);
    EXPECT_EQ(file.extension(), ".jpg");
    return Look(*::OpenPhoto(file));
  }
  static fs::path Background() { return UserDataFolder() / "Desktop background.bmp"; }
  Look WrittenLook(const std::string& extension) const { return Look(*::OpenPhoto(Written(extension))); }

  std::vector<Scenario> Mending();
  std::vector<Scenario> Coloring();
  std::vector<Scenario> Effects();
  std::vector<Scenario> Moods();
  std::vector<Scenario> Combining();
  std::vector<Scenario> NewPages();
  std::vector<Scenario> Sharing();
  // A name that isn't listed gives the family Sharing.
  std::vector<Scenario> Family(const std::string& name) {
    return name == "Mending"     ? Mending()
           : name == "Coloring"  ? Coloring()
           : name == "Effects"   ? Effects()
           : name == "Moods"     ? Moods()
           : name == "Combining" ? Combining()
           : name == "NewPages"  ? NewPages()
                                 : Sharing();
  }

  void KeepPromise(const Scenario& scenario);
  void LeaveAtEveryStep(const std::vector<Scenario>& family, size_t index);
  void Leave(WayOut way);

  // The members are made in this order, before SetUp runs: the buttons are looked up by their
  // British names, and the desktop and the program must see the home folder of the test.
  ScopedEnvironment locale{"LC_ALL", "en_GB.UTF-8"};
  ScopedEnvironment user{"HOME", home.Path()};
  BareDesktop desktop{home.Path()};
  std::optional<ScopedEnvironment> display;
  PrintServer server;
  std::optional<Look> before;
  std::vector<Look> held;

private:
  std::map<std::string, std::vector<uint8_t>> originals_;
};

std::vector<Scenario> Activities::Mending() {
  return {
      {"Improve",
       kButtonTurnTrimFix,
       {{Press("Turn right")},
        {Press("Draw frame"), Drag({20, 10}, {99, 69}), Press("Trim")},
        {Press("Fix automatically")},
        {Set("Balance", "-40")},
        {ChangeWidth(30, "Change size")}},
       [](const Look& now) {
         // Turned, the photo has 120 rows of 90 columns. The frame keeps 80 by 60 of them, and the
         // width of 30 halves both.
         EXPECT_EQ(now.size, (LongPoint{40, 30}));
         // The middle of the subject, followed through the steps: row 45 and column 60 turn into
         // 60 and 44, lie at 40 and 34 within the frame, and at 20 and 17 after halving.
         EXPECT_LT(now.Blueness({20, 17}), -50);
         // The wall was at -26 in the photo, so anything above means that its yellow cast has
         // shrunk.
         EXPECT_GT(now.Blueness({2, 2}), -26);
       }},
      {"Improve",
       kButtonRedEyes,
       {{SelectSubject("Oval")}, {Set("Remove red")}},
       [](const Look& now) {
         ExpectOnlySubjectChanged(now);
         // The red there was 195.
         EXPECT_LT(now.At(kInSubject)[0], 100);
       }},
      {"Mend",
       kButtonLightAndShade,
       {{Press("Fix automatically"), Set("Light and shade")},
        {Set("Remove cast")},
        {Set("Reduce noise"), Set("Crisp edges")}},
       [this](const Look& now) {
         EXPECT_GT(now.Light(kOnWall), before->Light(kOnWall));
         EXPECT_LT(now.Colorfulness(kOnWall), before->Colorfulness(kOnWall));
       }},
      {"Mend",
       kButtonLightAndColor,
       {{Set("Brightness", "40")}, {Set("Balance", "-60")}, {Set("Sharpen")}},
       [this](const Look& now) {
         ExpectChangedAllOver(now);
         EXPECT_GT(now.Light(kOnWall), before->Light(kOnWall));
         EXPECT_GT(now.Blueness(kOnWall), before->Blueness(kOnWall));
       }},
      {"Mend",
       kButtonVariations,
       {{Press("Show variations"), Click("More blue"), Click("OK")}},
       [this](const Look& now) { EXPECT_GT(now.Blueness(kOnWall), before->Blueness(kOnWall)); }},
      {"Mend",
       kButtonSharper,
       {{Set("Reduce noise")}, {Set("Sharpen")}},
       [this](const Look& now) { EXPECT_GT(now.Contrast(), before->Contrast()); }},
      {"Mend",
       kButtonSpots,
       {{Set("Remove dust")}, {Press("Copy stamp"), Drag(kOnPost, kOnPost)}},
       [this](const Look& now) {
         // The wall around the speck has a level of 118, so a white pixel that is still there
         // would stand out far above this.
         EXPECT_LT(now.Light(kSpeck), 150);
         EXPECT_NE(now.At(kOnPost), before->At(kOnPost));
       }},
      {"Mend",
       kButtonLightenPart,
       {{SelectSubject()}, {Set("Brightness", "40")}},
       [this](const Look& now) {
         // A negative inset enlarges the rectangle, here by 10 on each side. The change must reach
         // beyond the selection, but no further than that.
         EXPECT_TRUE(kAroundSubject.InsetByPoint({-10, -10}).ContainsRect(now.Changes()));
         EXPECT_FALSE(kAroundSubject.ContainsRect(now.Changes())) << "the edge is soft";
         EXPECT_GT(now.Light(kInSubject), before->Light(kInSubject));
       }},
      {"Mend", kButtonHideFace, {{SelectSubject()}, {Set("Mosaic", "80")}}, ExpectOnlySubjectChanged},
      {"Mend",
       kButtonTidyScan,
       {{Press("Straighten")}, {}, {}, {}},
       [](const Look& now) {
         // The size of the print in ScanPixel. Straightening finds its edges only to within a few
         // pixels.
         EXPECT_NEAR(now.size.h, 260, 8);
         EXPECT_NEAR(now.size.v, 160, 8);
         // Close to the corner there must be print, of about 200, and not the lid, which has 20.
         EXPECT_GT(now.Light({3, 3}), 180);
       },
       "scan.png"},
  };
}

std::vector<Scenario> Activities::Coloring() {
  // Steps that several scenarios share. Both end up in the photo or on a layer, depending on
  // whether a clear sheet was laid before.
  const Deeds grey = {Press("Black and white")};
  const Deeds patch = {Press("Clear sheet"), SelectSubject(), Set("Fill")};
  return {
      {"Colour",
       kButtonTakeColorOut,
       {{Press("By colour"), Drag(kInSubject, kInSubject), Press("Swap"), Press("Black and white")},
        {Set("Brightness and contrast", "0\t\t30")}},
       [this](const Look& now) {
         // By colour selects the red subject and Swap turns that around, so both changes leave the
         // subject exactly as it was.
         EXPECT_TRUE(now.IsGrey(kOnWall));
         EXPECT_EQ(now.At(kInSubject), before->At(kInSubject));
       }},
      {"Colour",
       kButtonOneColor,
       {grey, {Press("Colour")}, {Set("Brightness", "10")}},
       [](const Look& now) {
         // The subject was red and the wall yellowish, so both were far below 0 before the tone
         // was laid over them.
         EXPECT_GT(now.Blueness(kOnWall), 20);
         EXPECT_GT(now.Blueness(kInSubject), 20);
       }},
      {"Colour",
       kButtonChangeColor,
       {{SelectSubject()},
        {Press("Oval"), Press("Take away"), Drag({20, 35}, {40, 55})},
        {Press("Colour")},
        {Press("Brush"), Drag(kOnWall, kOnWall)}},
       [this](const Look& now) {
         // One point was coloured through the selection, the other by the brush. Colouring must
         // keep the lightness, up to rounding.
         for (const LongPoint point : {kInSubject, kOnWall}) {
           EXPECT_GT(now.Blueness(point), 50);
           EXPECT_NEAR(now.Light(point), before->Light(point), 2);
         }
         // This point lies in the subject, but also in the oval that was taken away from the
         // selection: that is centred on 30, 45 and reaches 10 pixels.
         EXPECT_EQ(now.At({32, 47}), before->At({32, 47}));
         // The layer that was painted on is merged when the activity is done.
         EXPECT_THAT(LayerNames(), ElementsAre());
       }},
      {"Colour",
       kButtonPaintOver,
       {{SelectSubject()}, {Set("Fill"), Press("Eraser"), Drag({26, 41}, {26, 41})}},
       [this](const Look& now) {
         // A corner of the selection that lies on the wall, so the fill must cover more than the
         // subject. The fill's own blueness is 170.
         EXPECT_GT(now.Blueness({64, 79}), 100);
         // The eraser takes away paint, and the photo shows through again.
         EXPECT_EQ(now.At({26, 41}), before->At({26, 41}));
         // All paint lies on a layer of its own.
         EXPECT_EQ(BottomLayer(), before);
       }},
      {"Colour",
       kButtonColorPatches,
       {grey, patch},
       [](const Look& now) {
         EXPECT_THAT(LayerNames(), ElementsAre("Colour patches"));
         EXPECT_GT(now.Blueness(kInSubject), 100);
         // The patch is blue above a photo that has stayed grey, so the fill went to the sheet.
         EXPECT_TRUE(BottomLayer().IsGrey(kInSubject));
       }},
      {"Colour",
       kButtonColorByHand,
       {grey,
        patch,
        {Press("Select nothing"), Press("Brush"), Drag(kOnWall, kOnWall), Press("See-through"),
         Click("Blending"), Click("Colour"), Click("OK")}},
       [this](const Look& now) {
         EXPECT_THAT(LayerNames(), ElementsAre("Hand colouring"));
         EXPECT_GT(now.Blueness(kOnWall), 50);
         // With the blending set to Colour, the stroke lends its tint and leaves the light of the
         // photo beneath.
         EXPECT_NEAR(now.Light(kOnWall), before->Light(kOnWall), 2);
         EXPECT_TRUE(BottomLayer().IsGrey(kOnWall));
       }},
      {"Colour",
       kButtonPosterColors,
       {{Set("Posterize")}},
       [](const Look& now) { EXPECT_LE(now.CountReds(), 4u); }},
  };
}

// Two scenarios are written out, because they don't follow the pattern. The others are made from
// the pages, so an effect that is added there is tested without a change here, apart from the
// count in AllScenarioPlaces.
std::vector<Scenario> Activities::Effects() {
  std::vector<Scenario> scenarios = {
      {"Art",
       kButtonNegative,
       {{Press("Try it")}},
       [](const Look& now) {
         EXPECT_EQ(now.At(kSpeck), (RGB8{0, 0, 0}));
       }},
      {"Bend", kButtonRipples, {{SelectSubject()}, {Set("Pond")}}, ExpectOnlySubjectChanged},
  };
  // All others have a filter to try, and perhaps a step before it for selecting a part.
  for (const PageNumber number : {kPageArtActivities, kPageBendActivities}) {
    const Page page = ReadPage(number);
    for (const PageButton& button : page.buttons) {
      // None means that the button is no activity, such as the one that skips the steps.
      const size_t steps = ReadSteps(button.number).size();
      if (steps == 0 || std::ranges::count(scenarios, button.number, &Scenario::button) > 0) continue;
      // An activity of two steps is taken to select first. If one had more, KeepPromise would fail
      // on the number of its pages.
      scenarios.push_back(steps == 1
                              ? Scenario{page.title, button.number, {{Set("Try it")}}, ExpectChangedAllOver}
                              : Scenario{page.title,
                                         button.number,
                                         {{SelectSubject()}, {Set("Try it")}},
                                         ExpectOnlySubjectChanged});
    }
  }
  return scenarios;
}

std::vector<Scenario> Activities::Moods() {
  // The post has one colour from top to bottom, so its first 40 rows show a single level unless
  // there is grain on it.
  const auto isGrainy = [](const Look& now) {
    std::set<int> levels;
    for (int v = 0; v < 40; ++v) levels.insert(now.Light({v, kOnPost.h}));
    return levels.size() > 2;
  };
  const Deeds grain = {Set("Add grain")};
  return {
      {"Moods",
       kButtonAntique,
       {{Press("Black and white")},
        {Press("Colour")},
        {Press("Oval"), Drag({10, 20}, {80, 100}), Set("Fade")},
        {Press("Select nothing"), Press("Brush"), Drag(kOnWall, kOnWall)}},
       [](const Look& now) {
         // The corner lies outside the oval, which ends at row 80 and column 100, so it shows what
         // Fade puts around the portrait.
         EXPECT_EQ(now.At({89, 119}), (RGB8{53, 64, 127})) << "a grey in the photo's tone";
         EXPECT_THAT(now.Blueness(kInSubject), testing::AllOf(testing::Gt(20), testing::Lt(120)));
         // This layer stays because it was painted on. One that is empty is removed, as a case
         // below shows.
         EXPECT_THAT(LayerNames(), ElementsAre("Touch-ups"));
       }},
      {"Moods",
       kButtonFadedSnapshot,
       {{Set("Colours", "0\t\t-50")}, {Set("Brightness and contrast", "0\t\t-60")}, grain},
       [=, this](const Look& now) {
         // With less colour the subject fades, with less contrast the dark post gets lighter.
         EXPECT_LT(now.Colorfulness(kInSubject), before->Colorfulness(kInSubject) / 2);
         EXPECT_GT(now.Light(kOnPost), before->Light(kOnPost));
         EXPECT_TRUE(isGrainy(now));
       }},
      {"Moods",
       kButtonSoftFocus,
       {{Press("Soften"), Set("Glow")}, grain},
       [=](const Look& now) {
         // The single white pixel has been mixed with the wall around it.
         EXPECT_LT(now.Light(kSpeck), 240);
         EXPECT_TRUE(isGrainy(now));
       }},
      {"Moods",
       kButtonGritty,
       {grain, {Set("Brightness and contrast", "0\t\t60")}},
       [=, this](const Look& now) {
         EXPECT_LT(now.Light(kOnPost), before->Light(kOnPost));
         EXPECT_TRUE(isGrainy(now));
       }},
      {"Moods",
       kButtonSpeed,
       {{SelectSubject("Oval"), Press("Swap"), Set("Streaks")}},
       [this](const Look& now) {
         // The streaks run over the post's edge and wash it out.
         EXPECT_LT(now.Contrast(), before->Contrast());
         // One column inside the subject's left edge, and within the oval: the streaks must stop
         // at the selection.
         EXPECT_EQ(now.At({45, 46}), before->At({45, 46}));
       }},
      {"Moods",
       kButtonLineDrawing,
       {{Set("Find edges"), Press("Black and white")}},
       [](const Look& now) {
         // Where the colour is even, nothing is found and the paper stays white. This point is 5
         // pixels from the nearest edge of the post.
         EXPECT_GT(now.Light(kOnPost), 240);
         // The left edge of the subject is drawn as a dark line.
         EXPECT_LT(now.Light({45, kSubject.left}), 200);
         EXPECT_TRUE(now.IsGrey({45, kSubject.left}));
       }},
      {"Moods", kButtonContourMap, {{Set("Trace")}}, ExpectChangedAllOver},
  };
}

std::vector<Scenario> Activities::Combining() {
  const Deeds cutOut = {SelectSubject(), Press("Cut out")};
  // What holds for each cut-out that has moved to the scene: the scene gives the size and the
  // background, the cut-out lies on it as a layer, and the first photo has closed without a
  // question.
  const auto isInScene = [this](const Look& now) {
    EXPECT_EQ(now.size, kSceneSize);
    EXPECT_EQ(now.At({2, 2}), kSceneGreen);
    EXPECT_THAT(LayerNames(), ElementsAre("Cut-out"));
    EXPECT_EQ(DocumentWindows().size(), 1u);
    EXPECT_TRUE(held.empty()) << "the first photo had no changes";
  };
  return {
      {"Add and combine",
       kButtonWriteOnIt,
       {{AddWords()}},
       [](const Look&) { EXPECT_EQ(PathsOf(Photo()).size(), 1u); }},
      {"Add and combine",
       kButtonRainbowWords,
       {{AddWords()}, {Set("Colour blend")}, {Set("Posterize")}, {Set("Shadow")}},
       [this](const Look& now) {
         // A colour blend needs pixels, so the words turn from a path into a layer, and no path is
         // left.
         EXPECT_THAT(LayerNames(), ElementsAre("Words"));
         EXPECT_TRUE(PathsOf(Photo()).empty());
         EXPECT_EQ(BottomLayer(), before);
         // The bottom layer equals the photo, so all that differs is the words and their shadow.
         const LongRect words = now.Changes();
         // Two columns in from the left is the upright of the first H, where the blend starts.
         // Posterizing makes its red pure, so the comparison can be exact.
         EXPECT_EQ(now.At({words.top + words.Height() / 2, words.left + 2}), (RGB8{255, 0, 0}));
       }},
      {"Add and combine",
       kButtonDrawOnIt,
       {{Press("Clear sheet"), Press("Brush"), Drag(kOnWall, kInSubject)},
        {Press("Smudge"), Drag(kInSubject, kOnPost)}},
       [this](const Look& now) {
         EXPECT_THAT(LayerNames(), ElementsAre("Drawing"));
         // The stroke began there, and the smudging began at its other end.
         EXPECT_GT(now.Blueness(kOnWall), 100);
         EXPECT_EQ(BottomLayer(), before);
       }},
      {"Add and combine",
       kButtonStandOut,
       {cutOut, {Set("Blur"), Press("Black and white")}},
       [this](const Look& now) {
         EXPECT_TRUE(now.IsGrey(kOnWall));
         // Grey but not white: the rest of the photo is visible again after it was hidden for the
         // cutting.
         EXPECT_LT(now.Light(kOnWall), 200);
         // The cut-out reaches 6 pixels beyond the subject, so the blur behind it can't touch the
         // subject's corner.
         EXPECT_EQ(now.At(kSubject.TopLeft()), before->At(kSubject.TopLeft()));
       }},
      {"Add and combine",
       kButtonLiftOff,
       {{SelectSubject()}, {Set("Shadow"), Press("Eraser")}, {Set("Blur shadow")}},
       [this](const Look& now) {
         // The first column to the right of the selection. The shadow falls there, on a wall that
         // was not selected.
         const LongPoint beside = {45, kAroundSubject.right};
         EXPECT_THAT(LayerNames(), ElementsAre());
         EXPECT_LT(now.Light(beside), before->Light(beside) - 20);
         EXPECT_EQ(now.At(kSubject.TopLeft()), before->At(kSubject.TopLeft()));
       }},
      {"Add and combine",
       kButtonShadowBehind,
       {{Set("Shadow")}, {Set("Blur shadow")}},
       [this](const Look& now) {
         EXPECT_THAT(LayerNames(), ElementsAre());
         // Fatal, since the next line reads columns beyond the old width of 120.
         ASSERT_GT(now.size.h, kPhotoSize.h);
         // Column 122 is just past the photo and must be in shadow, while at the new margin the
         // shadow has run out.
         EXPECT_LT(now.Light({45, kPhotoSize.h + 2}), now.Light({45, now.size.h - 1}) - 50);
         EXPECT_EQ(now.At(kSpeck), before->At(kSpeck));
       }},
      {"Add and combine",
       kButtonSomewhereElse,
       {cutOut, {Open("scene.png")}, {Drag({50, 75}, {50, 115}), Press("Leave it there")}},
       [=, this](const Look& now) {
         isInScene(now);
         // The cut-out arrived in the middle of the scene, 50 and 75, and was dragged 40 columns
         // to the right. Nothing of it may stay behind.
         EXPECT_EQ(now.At({50, 75}), kSceneGreen);
         // Red changes with the row, so this also shows that the cut-out was not moved up or down.
         EXPECT_EQ(now.At({50, 115}), before->At(kInSubject));
       }},
      {"Add and combine",
       kButtonGhostPicture,
       {cutOut, {Open("scene.png")}, {Set("See-through", "\t\t50")}},
       [=](const Look& now) {
         isInScene(now);
         // Half way between the 160 of the scene's green and the 40 of the subject's.
         EXPECT_NEAR(now.At({50, 75})[1], 100, 3);
       }},
  };
}

std::vector<Scenario> Activities::NewPages() {
  // As the last fill may have been.
  const Deed fillPalely = [](Script& script) {
    // Leaves settings behind that would spoil the fill if the activity used them: the check below
    // wants the pattern in full strength.
    script.Do([] {
      auto& fill = GetFeatures().Shared<FillMemory>();
      fill.fillBlend.opacityPercent = 30;
      fill.fillsOutside = true;
    });
  };
  return {
      {"Several photos",
       kButtonCollage,
       {{NewPage(40)},
        {Open("photo.png"), Drag({234, 165}, {100, 100}), Open("scene.png")},
        {Drag({100, 100}, {100, 100}), Set("Shadow"), Drag({100, 100}, {380, 100})},
        {AddWords()}},
       [this](const Look& now) {
         // A4 at 40 pixels per inch, upright.
         EXPECT_EQ(now.size, (LongPoint{468, 331}));
         // The two photos. The words are a path and don't count.
         EXPECT_EQ(LayerNames().size(), 2u);
         // A photo that is opened comes to lie in the middle of the page. The first was dragged
         // away from there before the scene arrived.
         EXPECT_EQ(now.At({234, 165}), kSceneGreen);
         // The first photo went from the middle to row 100 and then to row 380, with its own
         // middle under the pointer.
         EXPECT_EQ(now.At({380, 100}), before->At(kInSubject));
         // The photo is 120 wide, so around column 100 it ends at 160, and column 162 is just
         // beside it.
         EXPECT_LT(now.Light({380, 162}), 200) << "its shadow has come along";
         // The place that it left is white paper again.
         EXPECT_EQ(now.Light({100, 100}), 255);
       }},
      {"Several photos",
       kButtonStartAfresh,
       {{}, {Open("scene.png")}},
       [](const Look& now) {
         // The first photo had no changes, so opening another replaces it.
         EXPECT_EQ(DocumentWindows().size(), 1u);
         EXPECT_EQ(now.size, kSceneSize);
       }},
      {"Gifts",
       kButtonWrappingPaper,
       {{SelectSubject()}, {NewPage(20)}, {fillPalely, Press("Whole page"), Set("Fill")}, {}},
       [this](const Look& now) {
         EXPECT_EQ(DocumentWindows().size(), 1u);
         // Tiles of 42 pixels are laid from the page's corner, so this is the middle of one in the
         // third row and second column. It must match the middle of the subject exactly.
         EXPECT_EQ(now.At({42 * 2 + 21, 42 + 21}), before->At(kInSubject));
         // The first pixel of another tile, which shows that the pattern doesn't drift.
         EXPECT_EQ(now.At({42 * 4, 42 * 3}), before->At(kAroundSubject.TopLeft()));
       }},
  };
}

std::vector<Scenario> Activities::Sharing() {
  const Deeds screen = {Press("Screen size")};
  const Deed print = [this](Script& script) {
    // The number of the next job is taken while the script is being put together, before Print is
    // clicked, so the wait can't mistake an older job for this one.
    const fs::path job = server.JobFile(server.CountJobs() + 1);
    script.Click(Button("Print mirrored"))
        .Click("Print")
        .WaitUntil([=] { return fs::exists(job); }, "the job");
  };
  return {
      {"Print",
       kButtonIronOn,
       {{print}},
       [this](const Look& now) {
         // Mirrored on paper, but not in the photo. The post is at column 105 and the photo's
         // middle at 60; 45 pixels at 144 per inch are 7.9 mm, and on the sheet they must lie on
         // the left of its middle.
         EXPECT_EQ(now, before);
         // The post stands 8 mm right of the photo's middle.
         EXPECT_LT(PrintedSheet(server.JobFile(1)).At(148, 105 - 8)[0], 60);
       }},
      {"Save",
       kButtonSaveCopy,
       {{SaveWith("PNG", ".png")}},
       [this](const Look& now) {
         EXPECT_EQ(now, before);
         EXPECT_EQ(WrittenLook(".png"), before);
       }},
      {"Send",
       kButtonMailSmaller,
       {TrimToSubject(), {ChangeWidth(21)}, {Mail()}},
       [](const Look& now) {
         // The trimmed photo is 42 pixels square, and half of that was typed as the width.
         EXPECT_EQ(Attachment().size, (LongPoint{21, 21}));
         EXPECT_EQ(now.size, (LongPoint{42, 42})) << "the photo is as large as before";
       }},
      {"Send", kButtonMailAsItIs, {{Mail()}}, [](const Look&) { EXPECT_EQ(Attachment().size, kPhotoSize); }},
      {"Send",
       kButtonMailGreeting,
       {{Press("Fix automatically")}, {}, {AddWords()}, screen, {Mail()}},
       [](const Look& now) {
         const Look sent = Attachment();
         // The screen's 72 pixels per inch are half of the photo's, so each side is halved. Fatal,
         // since the loop reads along the whole width.
         ASSERT_EQ(sent.size, (LongPoint{45, 60}));
         int mostChange = 0;
         // Walks along one row of the sent picture and the same row of the photo, at twice the
         // coordinates. The words are drawn into the first, but are still a path in the second, so
         // they show as a difference.
         for (int h = 0; h < 60; ++h)
           mostChange = std::max(mostChange, std::abs(sent.Light({18, h}) - now.Light({36, 2 * h})));
         EXPECT_GT(mostChange, 40) << "the words";
       }},
      {"On screen",
       kButtonWebPicture,
       {TrimToSubject(), {}, screen, {SaveWith("Save as PNG", ".png")}},
       [this](const Look&) {
         // Trimmed to 42 pixels, then halved for the screen.
         EXPECT_EQ(WrittenLook(".png").size, (LongPoint{21, 21}));
         EXPECT_NEAR(FixedToReal(::OpenPhoto(Written(".png"))->Resolution()), 72, 0.1);
       }},
      {"On screen",
       kButtonProfilePicture,
       {TrimToSubject(), {ChangeWidth(30)}, {}, {SaveWith("Save as JPEG", ".jpg")}},
       [this](const Look&) {
         EXPECT_EQ(WrittenLook(".jpg").size, (LongPoint{30, 30}));
       }},
      {"On screen",
       kButtonSignedPicture,
       {{}, {}, {}, {AddWords("Add name"), SaveWith("Save as JPEG", ".jpg")}},
       [this](const Look& now) {
         // The steps before left the size alone, so both have 120 columns and can be compared at
         // the same points.
         const Look saved = WrittenLook(".jpg");
         int mostChange = 0;
         for (int h = 0; h < 120; ++h)
           mostChange = std::max(mostChange, std::abs(saved.Light({36, h}) - now.Light({36, h})));
         EXPECT_GT(mostChange, 40) << "the name";
       }},
      {"On screen",
       kButtonSaveAsPdf,
       {{}, {}, screen, {SaveWith("Save as PDF", ".pdf")}},
       [this](const Look&) {
         // The tool lists the width before the height, and at the end the pixels per inch in both
         // directions. Half of 120 by 90 is 60 by 45.
         const std::string images = platform::RunTool({{"pdfimages", "-list", Written(".pdf")}}).output;
         EXPECT_THAT(images, testing::ContainsRegex("image +60 +45 .* 72 +72"));
       }},
      {"Save",
       kButtonKeepFavorite,
       {TrimToSubject(), {}, {Press("Add to Favourites")}},
       [](const Look& now) {
         // The copy in the gallery is the photo as it was trimmed, not as it was opened.
         EXPECT_EQ(Look(*::OpenPhoto(UserGalleries().ListPhotos("Favourites").at(0).file)), now);
       }},
      {"On screen",
       kButtonBackground,
       {{Press("Use as background"), Click("OK")}},
       [this](const Look&) { EXPECT_EQ(Look(*::OpenPhoto(Background())), before); }},
      {"On screen",
       kButtonSlideShow,
       {{Open("photo.png")},
        {Press("Fix automatically")},
        {Press("Add")},
        {Press("Make folder"), Click("OK")}},
       [](const Look& now) {
         EXPECT_EQ(Look(*::OpenPhoto(ListFolder(platform::PicturesFolder() / "Slide show").at(0))), now);
       }},
  };
}

// Plays an activity from its beginning to Done and then looks at the result. The promise from its
// first page goes into the trace, so that a failure tells what was promised.
void Activities::KeepPromise(const Scenario& scenario) {
  SCOPED_TRACE(ReadFirstPage(scenario.button, kPageBegin).promise);
  Prepare(scenario);
  ASSERT_NO_FATAL_FAILURE(Begin(scenario));
  // One page more than steps, for the page at the beginning. A scenario that lags behind a changed
  // activity fails here and not somewhere in its clicks.
  ASSERT_EQ(scenario.steps.size() + 1, ProductApp().CurrentActivity()->Pages().size());
  for (int step = 0; step < std::ssize(scenario.steps); ++step)
    ASSERT_NO_FATAL_FAILURE(PlayStep(scenario, step));
  // Done comes before the look at the photo, because it merges layers, shows what was hidden and
  // gives a reduced photo its size back.
  ClickDone();
  scenario.check(Look(Photo()));
  ExpectOriginalsUntouched();
}

TEST_P(Activities, EachKeepsItsPromise) {
  const std::vector<Scenario> family = Family(GetParam().family);
  // Stops at the first failure, since the scenarios share one running program and the next would
  // start from what this one left.
  for (size_t index = GetParam().index; index < family.size() && !HasFailure(); index += GetParam().count)
    KeepPromise(family[index]);
}

void ExpectNoLayerHidden(const TImageDocument& photo) {
  for (const LayerEntry& entry : photo.ImageData()->Layers()) EXPECT_TRUE(entry.layer->visible);
}

// Each way begins with quitting, which is called off at its question, so that the program need not start
// again. What that question would save must be whole.
void Activities::Leave(WayOut way) {
  // There may be no photo open at this step, so that is asked first.
  const bool hasChanges = ActiveImageView() && Photo().NeedsSaving();
  if (hasChanges) Play(Script().ChooseMenu({"File", "Exit"}).ExpectText("before leaving").Click("Cancel"));
  if (way == WayOut::kSection) {
    Script script;
    // Help is a section without the activity. From the second step on, the program asks whether to
    // finish before it leaves.
    script.Click(platform::Named("Help", "Sections"));
    return Play(ProductApp().CurrentActivity()->Step() > 1 ? script.Click("Finish") : script);
  }
  if (way == WayOut::kClose && hasChanges) {
    // Saves a copy as the question would, in the program's own format, which keeps layers and
    // whether they are visible. A layer that the activity has hidden must not be hidden in the
    // file.
    const fs::path saved = home.Path() / "saved.kqd";
    Photo().GetFileHandler().SaveTo(saved, GetFileFormatAt(kNativeFormatId)->CloneFormat(), SaveKind::kCopy);
    ExpectNoLayerHidden(*::OpenPhoto(saved));
    fs::remove(saved);
    Play(Script().ChooseMenu({"File", "Close"}).ExpectText("before closing").Click("Don’t Save"));
  } else if (way == WayOut::kClose && ActiveImageView()) {
    Play(Script().ChooseMenu({"File", "Close"}));
  }
  // Closing the photo leaves the activity running, so Done follows in that case as well.
  ClickDone();
}

// The photo begins with a change of the user's, which must stay within their reach.
void Activities::LeaveAtEveryStep(const std::vector<Scenario>& family, size_t index) {
  // Counts what is open besides photos, such as a palette or the rulers' window. An activity must
  // put away all that it has brought out.
  const auto countWindows = [] { return platform::ShownWindows().size() - DocumentWindows().size(); };
  const size_t windows = countWindows();
  const Scenario& scenario = family[index];
  SCOPED_TRACE(ReadFirstPage(scenario.button, kPageBegin).promise);
  // Those of one class leave alike, so after the first they share the ways among their steps.
  const auto classOf = [](const Scenario& each) { return FindOfferedActivity(each.button)->make; };
  // Known if an earlier scenario of the family has the same function to make its activity. The
  // search finds the first with it, and that is this one only if there is none before.
  const bool isKnown = &*std::ranges::find(family, classOf(scenario), classOf) != &scenario;
  // The gallery shows what has been added to it, and stays.
  const bool showsGallery = scenario.button == kButtonKeepFavorite || scenario.button == kButtonSlideShow;
  // Starting from the index shifts the ways between scenarios. A known one at index 4 leaves in
  // way 1 at first, then in 2, then in 0.
  int turn = int(index);
  // Includes 0, leaving from the first page, and the full number, leaving when all is done but
  // Done isn't clicked.
  for (int steps = 0; steps <= std::ssize(scenario.steps); ++steps) {
    // Before the first step one way is enough. After that, the first of a class tries all three at
    // each step.
    for (int each = 0; each < (isKnown || steps == 0 ? 1 : 3); ++each) {
      const WayOut way{turn++ % 3};
      SCOPED_TRACE(testing::Message() << "left after " << steps << " steps in way " << int(way));
      Prepare(scenario);
      Photo().Safety().Change();
      // Weak, because opening another photo may close this one.
      const TWeakRef<TImageDocument> first = &Photo();
      Begin(scenario);
      for (int step = 0; step < steps; ++step) PlayStep(scenario, step);
      // Either the photo is still open with its change, or it was handed over once, looking as it
      // did before the activity touched it.
      EXPECT_TRUE(first ? first->IsChanged() : held.size() == 1 && held.front() == before);

      Leave(way);
      ASSERT_FALSE(ProductApp().CurrentActivity());
      EXPECT_EQ(Tools().Current().Id(), ToolId::kDefault);
      // Closed here so that the count of windows below is that of the beginning.
      if (showsGallery) CloseAllGalleries();
      EXPECT_EQ(countWindows(), windows);
      for (const TImageDocument* photo : PhotosOtherThan(nullptr)) {
        ExpectNoLayerHidden(*photo);
        EXPECT_FALSE(photo->Selection().HasSelection());
        EXPECT_FALSE(photo->Views().front()->ImageWindow().AreRulersShown());
      }
      // Closing answered the question with Don’t Save, so there the change may be gone. In the
      // other ways it must have been kept or still be in the open photo.
      EXPECT_TRUE(way == WayOut::kClose || !held.empty() || (first && first->IsChanged()));
      ExpectOriginalsUntouched();
      // The next round would start from a broken state and hide the first cause.
      if (HasFailure()) return;
    }
  }
}

TEST_P(Activities, EachCanBeLeftAtEveryStep) {
  const std::vector<Scenario> family = Family(GetParam().family);
  for (size_t index = GetParam().index; index < family.size() && !HasFailure(); index += GetParam().count)
    LeaveAtEveryStep(family, index);
}

INSTANTIATE_TEST_SUITE_P(Of, Activities, testing::ValuesIn(AllScenarioPlaces()), [](const auto& place) {
  // Counts from 1, so the first test of a family is called Mending1.
  return place.param.family + std::to_string(place.param.index + 1);
});

// For cases that don't follow a scenario. The base takes a parameter, but TEST_F gives none, so
// nothing here may call GetParam.
class ActivityCases : public Activities {
protected:
  // Puts all deeds into one script and runs that, without waiting for a step as PlayStep does.
  static void Do(const Deeds& deeds) {
    Script script;
    for (const Deed& deed : deeds) deed(script);
    Play(script);
  }
  static Deed GoTo(int tab) {
    return [=](Script& script) { script.Click(Tab(tab)); };
  }
  static void BeginCuttingOut(ButtonNumber activity) {
    Begin({"Add and combine", activity, {}, {}});
    Do({GoTo(1), SelectSubject(), Press("Cut out")});
  }
  // Marks the photo as changed without touching a pixel, so it can still be compared with before.
  static void ChangeSomething() { Photo().Safety().Change(); }
};

// Fails when an activity is added without a scenario, and names its button.
TEST_F(ActivityCases, NoneIsWithoutAScenario) {
  // These need a scanner, a stitcher or a sheet, or have no steps, and are played in tests of their own.
  std::set<ButtonNumber> played = {kButtonScanPrint, kButtonPanorama, kButtonPhotoLabels, kButtonSkipSteps};
  for (const ScenarioPlace& place : AllScenarioPlaces()) {
    for (const Scenario& scenario : Family(place.family)) played.insert(scenario.button);
  }
  for (const ActivityRow& row : AllActivities()) {
    // Activities that close all photos first and keep layers are projects, which are left out
    // here.
    const bool isProject =
        row.firstStepCheck == FirstStepCheck::kCloseAll && row.flattening == FirstStepFlattening::kKeepLayers;
    EXPECT_TRUE(isProject || played.contains(row.button)) << row.button;
  }
}

TEST_F(ActivityCases, AChannelThatWasMadeBeforeIsNotTakenForThePhoto) {
  const std::pair<const char*, ButtonNumber> activities[] = {{"Add and combine", kButtonStandOut},
                                                             {"Add and combine", kButtonSomewhereElse},
                                                             {"Colour", kButtonPaintOver}};
  for (const auto& [page, button] : activities) {
    SCOPED_TRACE(button);
    Prepare({"", 0, {}, {}});
    // Adds a channel beyond the three of the photo and leaves it chosen, which is the state that
    // could mislead the cutting.
    Play(Script().ChooseMenu({"Layers", "Channels", "New Channel"}).Press(Key::kReturn));
    Begin({page, button, {}, {}});
    // Going to the second step makes the layer by itself, without a press of Cut out.
    Do({GoTo(1), SelectSubject(), GoTo(2)});
    ASSERT_EQ(LayerNames().size(), 1u);
    for (const int slot : {0, 1, 2}) {
      // The new layer must hold the photo's colour in every slot and not the content of the added
      // channel.
      EXPECT_EQ(Photo().ImageData()->GetLayerChannelRef(1, slot)->GetPixel(kInSubject),
                PhotoPixel(kInSubject)[slot]);
    }
  }
}

TEST_F(ActivityCases, OneUndoAfterDoneTakesBackTheLastChangeWithTheTidying) {
  // The last change of each case is one that Done tidies up after: a layer to merge, a hidden rest
  // to show or a selection to drop.
  const std::pair<Scenario, Deeds> cases[] = {
      {{"Colour", kButtonChangeColor, {}, {}},
       {GoTo(1), GoTo(2), GoTo(3), GoTo(4), Press("Brush"), Drag(kOnWall, kOnWall)}},
      {{"Add and combine", kButtonStandOut, {}, {}}, {GoTo(1), SelectSubject(), Press("Cut out")}},
      {{"Mend", kButtonLightenPart, {}, {}}, {GoTo(1), SelectSubject(), GoTo(2), Set("Brightness", "40")}}};
  for (const auto& [scenario, deeds] : cases) {
    SCOPED_TRACE(scenario.button);
    Prepare(scenario);
    Begin(scenario);
    Do(deeds);
    ClickDone();
    const auto done = CopyOfDocument(Photo());
    // The same key takes back and brings back, so the second press must restore exactly what Done
    // had left.
    const auto toggle = [] { Play(Script().Press(platform::KeyFor('z'), kControl)); };
    toggle();
    // Both the whole and its bottom layer, since a leftover layer could cover a photo that wasn't
    // restored.
    EXPECT_EQ(Look(Photo()), before);
    EXPECT_EQ(BottomLayer(), before);
    toggle();
    EXPECT_TRUE(AreDocumentsEqual(Photo(), *done));
    ExpectNoLayerHidden(Photo());
  }
}

TEST_F(ActivityCases, AChangeAfterTheCutOutIsHeldAlsoWhenItIsCountedLikeThat) {
  // Two ways to a photo that has nothing to save after the cutting: a scene from which the arrival
  // of the cut-out is undone, and the cut photo itself after it is saved. The next change is the
  // user's own and must not be taken for the activity's.
  const std::function<void()> waysBack[] = {
      [this] {
        Photo().CloseUnasked();
        Do({Open("scene.png")});
        Play(Script().Press(platform::KeyFor('Z'), kControl));
        EXPECT_THAT(LayerNames(), ElementsAre());
      },
      [this] {
        Photo().GetFileHandler().SaveTo(Written(".kqd"), GetFileFormatAt(kNativeFormatId)->CloneFormat(),
                                        SaveKind::kSaveAs);
      }};
  for (const auto& wayBack : waysBack) {
    Prepare({"", 0, {}, {}});
    BeginCuttingOut(kButtonSomewhereElse);
    Do({GoTo(2)});
    wayBack();
    ChangeSomething();
    Do({Open("scan.png")});
    // The scan replaces the photo, and the change that was made to it just before has to be handed
    // over.
    EXPECT_EQ(held.size(), 1u);
  }
}

TEST_F(ActivityCases, APhotoStaysOpenAndWholeWhenTheQuestionWhetherToKeepItIsCancelled) {
  // The real question instead of the fixture's answer, since this is about what Cancel does.
  GetProductHooks().keepChanges = AskToKeepChanges;
  const std::pair<Scenario, Deeds> cases[] = {
      {{"Add and combine", kButtonSomewhereElse, {}, {}},
       {GoTo(1), SelectSubject(), GoTo(2), Open("scene.png")}},
      {{"Moods", kButtonGritty, {}, {}},
       {GoTo(1), GoTo(2),
        [](Script& script) {
          script.ChooseMenu({"File", "Open"});
        },
        Type((home.Path() / "scene.png").string() + "\n")}},
      {{"Gifts", kButtonWrappingPaper, {}, {}}, {GoTo(1), SelectSubject(), GoTo(2)}},
      {{"Several photos", kButtonCollage, {}, {}}, {GoTo(1)}}};
  // Copied rather than referred to, because a deed is added to the list below.
  for (auto [scenario, deeds] : cases) {
    SCOPED_TRACE(scenario.page);
    Prepare(scenario);
    ChangeSomething();
    const TWeakRef<TImageDocument> first = &Photo();
    Begin(scenario);
    // The last deed of each case makes the activity give up the photo, and that brings up the
    // question.
    deeds.push_back([](Script& script) { script.ExpectText("Keep your changes to").Click("Cancel"); });
    Do(deeds);
    ClickDone();
    // Cancelling must leave the photo open, with its change still unsaved.
    ASSERT_TRUE(first && first->NeedsSaving());
    EXPECT_EQ(Look(*first), before);
  }
}

TEST_F(ActivityCases, QuittingWhileTheRestIsHiddenSavesTheWholePhoto) {
  OpenFile("photo.png");
  BeginCuttingOut(kButtonStandOut);
  Script script;
  // At this moment the rest around the cut-out is hidden, and the file must have it all the same.
  script.ChooseMenu({"File", "Exit"}).ExpectText("before leaving").Click("Save");
  Play(script.Press(platform::KeyFor('A'), kControl).Type(Written(".kqd").string() + "\n"));
  EXPECT_TRUE(platform::IsQuitting());
  EXPECT_EQ(WrittenLook(".kqd"), before);
  ExpectOriginalsUntouched();
}

TEST_F(ActivityCases, APhotoMadeSmallForAMailIsAsLargeAsBeforeWhenItClosesOrReplacesItsFile) {
  // The changed photo is reduced, saved over its file and closed with Cancel. The unchanged one
  // closes without a question, and as no photo is left then, the round ends there.
  for (const bool wasChanged : {true, false}) {
    Prepare({"", 0, {}, {}});
    if (wasChanged) ChangeSomething();
    Begin({"Send", kButtonMailSmaller, {}, {}});
    // Reduced twice, so the size to return to must be the first one and not that of the step
    // between.
    Do({GoTo(1), GoTo(2), ChangeWidth(40), ChangeWidth(30)});
    EXPECT_EQ(Photo().GetBounds().Width(), 30);
    if (wasChanged) {
      Photo().GetFileHandler().SaveTo(home.Path() / "photo.png", FileFormatForName("a.png")->CloneFormat(),
                                      SaveKind::kCopy);
      // The file gets the large photo, though the small one is on the screen.
      EXPECT_EQ(Look(*::OpenPhoto(home.Path() / "photo.png")), before);
      ChangeSomething();
      Do({ChangeWidth(30)});
    }
    Script script;
    script.ChooseMenu({"File", "Close"});
    if (wasChanged) script.ExpectText("before closing it").Click("Cancel");
    Play(script);
    ASSERT_EQ(DocumentWindows().size(), wasChanged ? 1u : 0u);
    if (!wasChanged) break;
    EXPECT_EQ(Look(Photo()), before);
    // With a command left, Undo or Redo could bring the small size back.
    EXPECT_FALSE(Photo().GetLastCommand()) << "that would make it small again";
  }
}

TEST_F(ActivityCases, WhatIsAddedToASmallPictureGrowsWithThePhotoAndOtherChangesAreAskedAbout) {
  const auto makeSmall = [this] {
    Prepare({"", 0, {}, {}});
    Begin({"Send", kButtonMailSmaller, {}, {}});
    Do({GoTo(1), GoTo(2), ChangeWidth(30)});
  };
  makeSmall();
  TImageView& view = *ActiveImageView();
  const auto layer = MakeCounted<TLayer>();
  // A layer with the three colours and transparency. Filled with 0 it is black and clear
  // throughout, and the next lines make its corner opaque.
  layer->channels = ChannelSet::Allocate(0b111 | ChannelMaskBit(kTransparencySlot), Photo().GetBounds());
  for (const int slot : SlotsInMask(layer->channels.PresenceMask())) layer->channels[slot]->Fill(0);
  const LongRect corner = {0, 0, 10, 10};
  layer->channels[kTransparencySlot]->FillRect(corner, 255);
  DispatchEvent(NewAddLayerCommandWithLayer(view, layer));
  ClickDone();
  const Look grown(Photo());
  EXPECT_EQ(grown.size, kPhotoSize);
  // From 30 to 120 columns the photo grows fourfold, and the corner of 10 pixels with it, so this
  // point is well inside the black.
  EXPECT_EQ(grown.Light({5, 5}), 0);
  // The opposite corner has its first pixels back. Enlarging the small picture could not have
  // restored them.
  EXPECT_EQ(grown.At({grown.size.v - 5, grown.size.h - 5}), before->At({grown.size.v - 5, grown.size.h - 5}));

  // A mirrored small picture can't be carried over to the large photo, so Done asks which of the
  // two shall stay. The large one is as it was opened and needs no saving; the small one does.
  for (const bool keepsLarge : {true, false}) {
    makeSmall();
    Application().DispatchMenuCommand(kCmdFlipHorizontal);
    Script script;
    script.Click(Tab(int(ProductApp().Strip().Tabs().Buttons().size()) - 1))
        .ExpectText("do you want to keep");
    Play(script.Click(keepsLarge ? "The Large Photo" : "The Small Picture"));
    EXPECT_EQ(Photo().GetBounds().Width(), keepsLarge ? kPhotoSize.h : 30);
    EXPECT_EQ(Photo().NeedsSaving(), !keepsLarge);
  }

  makeSmall();
  Application().DispatchMenuCommand(kCmdFlipHorizontal);
  // Reverting takes the change back, so Done has nothing to ask and the large photo returns.
  Play(Script().ChooseMenu({"File", "Revert"}).Click("Revert"));
  ClickDone();
  EXPECT_EQ(Look(Photo()), before);
  EXPECT_FALSE(Photo().NeedsSaving());
}

TEST_F(ActivityCases, EachOfSeveralPhotosThatWereMadeSmallGetsItsSizeBack) {
  GetProductOptions().severalDocuments = true;
  OpenFile("scene.png");
  const LongPoint sceneSize = Photo().GetBounds().Size();
  OpenFile("photo.png");
  Begin({"On screen", kButtonSignedPicture, {}, {}});
  Do({GoTo(1), GoTo(2), ChangeWidth(30)});
  // Brings the other photo to the front while the activity goes on, so that both are reduced in
  // one run.
  TImageDocument& scene = *PhotosOtherThan(&Photo()).front();
  scene.Windows().front()->Select();
  Do({ChangeWidth(30)});
  // Checks that the front window really changed, as otherwise the same photo would have been
  // reduced twice.
  ASSERT_EQ(&Photo(), &scene);
  ClickDone();
  EXPECT_EQ(scene.GetBounds().Size(), sceneSize);
  EXPECT_EQ(PhotosOtherThan(&scene).front()->GetBounds().Size(), kPhotoSize);
}

TEST_F(ActivityCases, ASmallCopyDoesNotCountAsThePhotoThatItWasMadeFrom) {
  // The photo must still ask before it closes, whether the activity has ended or not: saving a
  // reduced JPEG doesn't save the photo.
  for (const bool endsFirst : {true, false}) {
    OpenFile("photo.png");
    ChangeSomething();
    Begin({"On screen", kButtonProfilePicture, {}, {}});
    Do({GoTo(1), GoTo(2), ChangeWidth(30), GoTo(3), GoTo(4), SaveWith("Save as JPEG", ".jpg")});
    if (endsFirst) ClickDone();
    Play(Script().ChooseMenu({"File", "Close"}).ExpectText("before closing it").Click("Don’t Save"));
    // Otherwise the second round would find the file at once and not wait for its own.
    std::filesystem::remove(Written(".jpg"));
  }
}

TEST_F(ActivityCases, GrittyLaysItsPhotoOnOneThatIsOpenedAtTheLastStep) {
  OpenFile("photo.png");
  ChangeSomething();
  Begin({"Moods", kButtonGritty, {}, {}});
  Do({GoTo(1), GoTo(2)});
  OpenFile("scene.png");
  // The first photo goes to the tray as it was, since opening the scene takes its place.
  EXPECT_THAT(held, ElementsAre(*before));
  EXPECT_EQ(DocumentWindows().size(), 1u);
  // The photo of 90 by 120 lies in the middle of the scene and so begins at row 5 and column 15.
  // This point is outside it.
  EXPECT_EQ(Look(Photo()).At({2, 2}), kSceneGreen);
  // The middle of the subject, 45 and 60, moved by those 5 rows and 15 columns.
  EXPECT_EQ(Look(Photo()).At({50, 75}), before->At(kInSubject));
}

TEST_F(ActivityCases, AHiddenLayerIsNotTakenForThePhotoAndIsKeptInTheTray) {
  // Writes real files in place of the fixture's record, because the layers in them are what counts
  // here.
  GetProductHooks().keepChanges = [](TImageDocument& photo, PhotoFate) {
    WriteHeldCopy(photo, "Held");
    return true;
  };
  OpenFile("photo.png");
  // An even grey covers the photo, which is then hidden. What is seen, and so what must be cut
  // out, is the grey.
  AddSolidLayer(Photo(), 90, Photo().GetBounds());
  Photo().ImageData()->GetLayerRef(0)->visible = false;
  ChangeSomething();
  BeginCuttingOut(kButtonStandOut);
  EXPECT_EQ(Look(Photo()).Light(kOnWall), 255) << "the rest has vanished";
  ClickDone();
  EXPECT_THAT(LayerNames(), ElementsAre("Cut-out"));
  // Done shows the rest of the grey layer again. The hidden photo has been dropped from the
  // document.
  EXPECT_EQ(Look(Photo()).Light(kOnWall), 90);
  // The held copy was written before that and has both layers.
  EXPECT_EQ(::OpenPhoto(ListFolder(HoldFolder()).at(0))->ImageData()->CountLayers(), 2);
}

TEST_F(ActivityCases, TheFileOfAPhotoThatWasMergedStillOpensWithItsLayers) {
  OpenFile("photo.png");
  AddSolidLayer(Photo(), 90, Photo().GetBounds());
  Photo().GetFileHandler().SaveTo(Written(".kqd"), GetFileFormatAt(kNativeFormatId)->CloneFormat(),
                                  SaveKind::kSaveAs);
  Begin({"Art", kButtonNegative, {}, {}});
  Do({GoTo(1)});
  ClickDone();
  // The activity works on a single layer and has merged the two, in the open document only.
  ASSERT_EQ(Photo().ImageData()->CountLayers(), 1);
  OpenFile(Written(".kqd"));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 2);
}

TEST_F(ActivityCases, ACutOutIsHeldWhereItWasDraggedAlsoWhenAnotherPhotoArrivesBeforeEnter) {
  OpenFile("photo.png");
  BeginCuttingOut(kButtonSomewhereElse);
  // The cut-out is still being moved: no Enter has fixed it at its new place.
  Do({GoTo(2), Open("scene.png"), Drag({50, 75}, {50, 115})});
  OpenFile("scan.png");
  ASSERT_EQ(held.size(), 1u);
  // The move must be finished before the scene is handed over, or the cut-out would be lost or
  // back in the middle.
  EXPECT_EQ(held.front().At({50, 115}), before->At(kInSubject));
  EXPECT_EQ(held.front().At({50, 75}), kSceneGreen);
}

TEST_F(ActivityCases, ARefusedTrimIsNoStepThatWasDone) {
  OpenFile("photo.png");
  Begin({"Improve", kButtonTurnTrimFix, {}, {}});
  Do({GoTo(1), GoTo(2)});
  // Closes the photo during the step, so the button has nothing to work on.
  Photo().CloseUnasked();
  Play(Script().Click(Button("Draw frame")).ExpectText("No photo is open").Click("OK"));
  // A refusal must not tick off the step.
  EXPECT_FALSE(ProductApp().CurrentActivity()->IsDone(kButtonTrim));
}

TEST_F(ActivityCases, ASceneIsAnnouncedByWhatHasArrivedOnIt) {
  OpenFile("photo.png");
  BeginCuttingOut(kButtonSomewhereElse);
  Do({GoTo(2)});
  std::vector<TipNumber> tips;
  // Records the tip and answers true, as if it had been shown.
  GetProductHooks().showTip = [&](TipNumber tip) { return tips.push_back(tip), true; };
  Do({Open("scene.png")});
  // Replaced before tips goes out of scope, since the hook refers to it.
  GetProductHooks().showTip = [](TipNumber) { return false; };
  // One tip, about the cut-out, and none about the scene as a newly opened photo.
  EXPECT_THAT(tips, ElementsAre(kTipCutOutArrived));
}

TEST_F(ActivityCases, ASceneThatIsDroppedComesToLieBehindTheCutOut) {
  OpenFile("photo.png");
  BeginCuttingOut(kButtonSomewhereElse);
  Do({GoTo(2)});
  // The drop falls on the subject, which has already been cut out.
  const platform::Drop drop = {InPhoto(kInSubject).OnScreen(), {home.Path() / "scene.png"}};
  // Posted, so that it runs from the program's own loop as a real drop would.
  platform::Post([=] { TakeDrop(drop); });
  Settle();
  ClickDone();
  const Look now(Photo());
  EXPECT_EQ(now.At(kInSubject), before->At(kInSubject));
  // Three columns to the left of the cut-out the scene can be seen.
  EXPECT_EQ(now.At({45, kAroundSubject.left - 3}), kSceneGreen);
  // The scene doesn't cover everything: the post still shows the photo.
  EXPECT_EQ(now.At(kOnPost), before->At(kOnPost));
}

TEST_F(ActivityCases, AScanForACollageWaitsInTheGallery) {
  Begin({"Several photos", kButtonCollage, {}, {}});
  Do({GoTo(1), NewPage(20), GoTo(2)});
  DeliverAcquiredPhoto(
      ::OpenPhoto(home.Path() / "photo.png")->Duplicate(TImageDocument::Duplication::kKeepLayers));
  Settle();
  // The page stays the only open document, so the scan hasn't replaced it or landed on it.
  EXPECT_EQ(DocumentWindows().size(), 1u);
  EXPECT_EQ(Look(*::OpenPhoto(UserGalleries().ListPhotos("Scans").at(0).file)), before);

  // One that can't be saved there opens, so that it need not be scanned again.
  std::filesystem::remove_all(KeptPhotosFolder());
  // A file with the name of the folder, so that the folder can't be made and the saving fails.
  std::ofstream(KeptPhotosFolder()) << "in the way";
  // The failure is still reported, and the scan is open and unsaved afterwards.
  EXPECT_THROW(
      DeliverAcquiredPhoto(
          ::OpenPhoto(home.Path() / "photo.png")->Duplicate(TImageDocument::Duplication::kKeepLayers)),
      Failure);
  Settle();
  EXPECT_EQ(Look(Photo()), before);
  EXPECT_TRUE(Photo().NeedsSaving());
}

TEST_F(ActivityCases, SigningLeavesOtherPhotosOpenAndSaysSo) {
  // With this option, opening the second file leaves the first one open.
  GetProductOptions().severalDocuments = true;
  OpenFile("scene.png");
  OpenFile("photo.png");
  std::vector<TipNumber> tips;
  Begin({"On screen", kButtonSignedPicture, {}, {}});
  GetProductHooks().showTip = [&](TipNumber tip) { return tips.push_back(tip), true; };
  Do({GoTo(1)});
  GetProductHooks().showTip = [](TipNumber) { return false; };
  EXPECT_THAT(tips, ElementsAre(kTipSeveralPhotos));
  EXPECT_EQ(DocumentWindows().size(), 2u);
}

TEST_F(ActivityCases, TheColourButtonShowsTheTone) {
  OpenFile("photo.png");
  Begin({"Colour", kButtonOneColor, {}, {}});
  Do({GoTo(1), GoTo(2)});
  const auto patch = [] {
    const TQLButtonBar& panel = ProductApp().Strip().Panel();
    const LongPoint corner = panel.Buttons().front().part.bounds.TopLeft();
    // Reads the screen a little inside the first button, where its patch of colour is. The mask
    // leaves the three colour bytes.
    return platform::ScreenColorAt(panel.LocalToScreenPoint(corner + LongPoint{20, 22})) & 0xffffff;
  };
  EXPECT_EQ(patch(), 0x704214u);
  Do({Press("Colour")});
  // In decimal 30, 60 and 200, which is what the fixture's colour picker answers.
  EXPECT_EQ(patch(), 0x1e3cc8u);
}

TEST_F(ActivityCases, APhotoOfAnotherKindIsRefusedAToneAndStaysWhole) {
  OpenFile("photo.png");
  Begin({"Colour", kButtonOneColor, {}, {}});
  Do({GoTo(1), GoTo(2)});
  // A photo with 16 bits to a channel, opened while the step is waiting for one.
  OpenPhoto(NewNoiseDocument({30, 40}, 1, {ImageMode::kRGB, 16, 3})->ImageData());
  const ImageDataRef image = Photo().ImageData();
  Play(Script().Click(Button("Colour")).ExpectText("an ordinary colour photo").Click("OK"));
  // The very same image data, so the refusal came before anything was replaced, and there is no
  // command to undo.
  EXPECT_EQ(Photo().ImageData(), image);
  EXPECT_EQ(Photo().GetLastCommand(), nullptr);
}

TEST_F(ActivityCases, SkippingTheStepsMakesAButtonActAtOnceUntilAnotherPageIsShown) {
  OpenFile("photo.png");
  Begin({"Art", kButtonSkipSteps, {}, {}});
  // New Layer and Open are enabled as well, so without steps the menus aren't held back.
  Play(Script()
           .ExpectChecked("Skip the steps")
           .ExpectEnabled({"Layers", "New Layer"})
           .ExpectEnabled({"File", "Open"})
           .Click(Button("Negative")));
  EXPECT_EQ(Look(Photo()).At(kSpeck), (RGB8{0, 0, 0}));
  // Another section brings the steps back.
  Play(Script().Click(platform::Named("Improve", "Sections")).ExpectUnchecked("Skip the steps"));

  // Skipping again and turning to another page must not leave an activity running.
  Play(Script().Click("Skip the steps").Click(platform::Named("Bend", "Guide")));
  EXPECT_FALSE(ProductApp().CurrentActivity());
}

TEST_F(ActivityCases, ByColourAddsWhatIsClickedNext) {
  OpenFile("photo.png");
  Begin({"Colour", kButtonPaintOver, {}, {}});
  // The second click adds to the selection, although no key is held down.
  Play(Script().Click(Tab(1)).Click(Button("By colour")).Click(InPhoto(kInSubject)).Click(InPhoto(kOnPost)));
  const PixelBufferRef selected = ClippedSelectionMask(Photo());
  EXPECT_EQ(selected->GetPixel(kInSubject), 255);
  EXPECT_EQ(selected->GetPixel(kOnPost), 255);
}

TEST_F(ActivityCases, PaintingOverAPartNeedsOne) {
  OpenFile("photo.png");
  Begin({"Colour", kButtonPaintOver, {}, {}});
  Do({GoTo(1), GoTo(2)});
  Play(Script().Click(Button("Fill")).ExpectText("Select a part of the photo first").Click("OK"));
  // The refused fill doesn't count as done, so the step still waits for it.
  EXPECT_FALSE(ProductApp().CurrentActivity()->IsDone(kButtonFill));
}

TEST_F(ActivityCases, TheAntiquePortraitWantsItsOvalBeforeItFades) {
  OpenFile("photo.png");
  Begin({"Moods", kButtonAntique, {}, {}});
  Do({GoTo(1), GoTo(2), GoTo(3)});
  // The message points to the page, since the oval is drawn there and without it Fade has nothing
  // to go by.
  Play(Script().Click(Button("Fade")).ExpectText("on this page").Click("OK"));
  EXPECT_FALSE(ProductApp().CurrentActivity()->IsDone(kButtonSoftEdge));
}

TEST_F(ActivityCases, TheAntiquePortraitRubsOnlyInPaintAndLeavesNoEmptyLayer) {
  OpenFile("photo.png");
  Begin({"Moods", kButtonAntique, {}, {}});
  Do({GoTo(1), GoTo(2), GoTo(3), GoTo(4)});
  for (const char* button : {"Smudge", "Eraser"})
    Play(Script().Click(Button(button)).ExpectText("There is no paint yet").Click("OK"));
  // Neither refused tool may have made the layer for the paint.
  EXPECT_THAT(LayerNames(), ElementsAre());
  Do({Press("Brush")});
  // Choosing the brush makes the layer, before the first stroke.
  EXPECT_THAT(LayerNames(), ElementsAre("Touch-ups"));
  ClickDone();
  // Nothing was painted, so Done removes the layer again.
  EXPECT_THAT(LayerNames(), ElementsAre());
}

TEST_F(ActivityCases, TheStepTrimHasAFrameAfterATurnByHand) {
  // Once straight after the turn by hand, and once with a quarter turn on top. The frame must fit
  // in both.
  for (const Deeds& then : {Deeds(), Deeds{Press("Turn right")}}) {
    OpenPhoto({"rr"}, 100);
    Begin({"Improve", kButtonTurnTrimFix, {}, {}});
    Do({GoTo(1), Press("Turn by hand"), Drag({50, 180}, {70, 180})});
    Do(then);
    Do({GoTo(2), Press("Trim")});
    const LongPoint size = Photo().GetBounds().Size();
    EXPECT_LT(std::max(size.v, size.h), 190);
    // Still wider than high, unless the quarter turn has stood it upright.
    EXPECT_EQ(size.h > size.v, then.empty());
    // One even colour means that the frame lies within the tilted photo and takes in none of the
    // empty corners.
    ExpectPhoto({"r"});
    ClickDone();
  }
}

TEST_F(ActivityCases, EachPhotoOfASlideShowWaitsToBeAdded) {
  OpenFile("photo.png");
  Begin({"On screen", kButtonSlideShow, {}, {}});
  Do({GoTo(1), Open("photo.png"), GoTo(2), GoTo(3)});
  for (const char* next : {"scene.png", "scan.png"}) {
    Do({Press("Add"), Open(next)});
    // Opening the next photo makes the step open again, although the one before was added.
    EXPECT_FALSE(ProductApp().CurrentActivity()->IsDone(kButtonAddSlide));
  }
  Do({Press("Add"), GoTo(4), Press("Make folder"), Click("OK")});
  // The first photo, the scene and the scan, none of them twice.
  EXPECT_EQ(ListFolder(platform::PicturesFolder() / "Slide show").size(), 3u);
}

TEST_F(ActivityCases, ThePieceOfALargePhotoIsReducedForWrappingPaper) {
  OpenPhoto({"rg", "b."}, 1000);
  Begin({"Gifts", kButtonWrappingPaper, {}, {}});
  Play(Script().Click(Tab(1)).Click(Button("Whole photo")).Click(Tab(2)));
  // Going to the second step has made the pattern from the selected piece, and no side of it
  // exceeds this.
  EXPECT_EQ(CurrentPattern()->Period(), (LongPoint{1000, 1000}));
}

TEST_F(ActivityCases, ACutOutIsMadeToFitItsSceneAndTakesWordsAlong) {
  OpenPhoto({"r"}, 300);
  Play(Script().ChooseMenu({"Tools", "Add Words"}).Type("HH").Click("OK"));
  Begin({"Add and combine", kButtonSomewhereElse, {}, {}});
  Script script;
  // Selects the whole photo, so the cut-out is larger than the scene that follows.
  script.Click(Tab(1)).ChooseMenu({"Edit", "Select All"}).Click(Tab(2));
  Open("scene.png")(script);
  Play(script);
  // The scene is 100 high, and the square cut-out of 300 is reduced to that.
  EXPECT_EQ(Photo().ImageData()->GetLayerRef(1)->GetBounds().Size(), (LongPoint{100, 100}));
  ASSERT_EQ(held.size(), 1u) << "once, with its words";
  // The even cut-out and the even scene would give two levels of red, so a third must come from
  // the words.
  EXPECT_GT(Look(Photo()).CountReds(), 2u);
}

TEST_F(ActivityCases, TheRedEyeFilterOfTheMenuWantsASmallSelection) {
  OpenPhoto({"r"}, 201);
  const std::vector<std::string> item = {"Effects", "All Filters", "Remove Red Eye"};
  // Without a selection the filter refuses and the photo stays as it is.
  ExpectNoChange(Script().ChooseMenu(item).ExpectText("Select a part").Click("OK"));
  Script script;
  script.ChooseMenu({"Edit", "Select All"}).ChooseMenu(item).ExpectText("large part").Click("Cancel");
  // A large selection brings a warning. Cancel stops there, and Go on leads to the filter's own
  // dialog.
  Play(script.ChooseMenu(item).Click("Go on").ExpectText("Sensitivity").Click("Cancel"));
}

}  // namespace
