/*
 * Connects an add-on collection with the program, in both directions. The first group of methods
 * opens, closes, moves and sizes the collection's window beside the strip, and does nothing if the
 * collection can't run. The Request methods carry out wishes by way of Post, so the work is done
 * after the request has returned. While the window is open, a special activity is current, and
 * section_ remembers where the user was when it opened.
 */
#include "product/sources/add_on/brackenfolds_link.h"

#include <algorithm>

#include "codes/commands/selection.h"
#include "codes/product/sources.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "filters/base/filter_list.h"
#include "framework/application/application_base.h"
#include "framework/application/browser.h"
#include "framework/windows/alert.h"
#include "platform/frame.h"
#include "product/activities/activity.h"
#include "product/controller/product_app.h"
#include "product/controls/strip.h"
#include "product/galleries/design_picker.h"
#include "product/galleries/photo_gallery.h"
#include "product/sources/photo_sources.h"

namespace {

// Height before width, as in all points here.
constexpr LongPoint kLeastAddOnSize = {98, 497};
constexpr LongPoint kAddOnOffset = {7, 0};

class TQLAddOnActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool AllowsAnotherDocument() const override { return true; }
  // The section stays in the strip, and its buttons keep their meaning.
  bool DoCommand(ButtonNumber) override { return false; }
};

const ActivityRow kAddOnRow = {
    .button = 0, .make = MakeActivity<TQLAddOnActivity>, .flattening = FirstStepFlattening::kKeepLayers};

LongPoint CornerOfStrip() {
  return ProductApp().Strip().PlatformWindow().ToScreen({});
}

std::optional<std::string> TitleOfTab(int page) {
  const auto& tabs = ProductApp().Strip().Tabs().Buttons();
  // Pages count from 1: page 3 is tabs[2], while 0 or a page past the last has no title.
  if (page < 1 || page > std::ssize(tabs)) return std::nullopt;
  return tabs[page - 1].part.name;
}

}  // namespace

void BrackenfoldsLink::OpenBrackenfolds(std::optional<int> page) {
  if (!collection_.CanRun()) return;
  collection_.OpenWindow(kLeastAddOnSize);
  if (page) collection_.ShowTopic(TitleOfTab(*page));
  ProductApp().StartActivity(kAddOnRow);
  // Read after the activity has started, so CloseBrackenfolds compares with the section that was
  // shown once the add-on was running.
  section_ = ProductApp().ShownSection();
}

void BrackenfoldsLink::CloseBrackenfolds(Tidying tidying) {
  if (!collection_.CanRun()) return;
  collection_.CloseWindow();
  ProductApp().EndCurrentActivity();
  const bool sectionChanged = ProductApp().ShownSection() != section_;
  if (sectionChanged) collection_.SectionChanged();
  // In the same section the size and the galleries are left alone, unless the caller wants tidying
  // in any case.
  if (!sectionChanged && tidying != Tidying::kAlways) return;
  ResetBrackenfoldsSize();
  CloseAllGalleries();
}

void BrackenfoldsLink::PlaceBrackenfolds() {
  if (collection_.CanRun()) collection_.MoveWindow(CornerOfStrip() + kAddOnOffset);
}

void BrackenfoldsLink::SizeBrackenfolds(LongPoint size) {
  if (!collection_.CanRun()) return;
  const LongRect frame = Application().Frame().Bounds();
  const LongPoint room = LongPoint{frame.bottom, frame.right} - CornerOfStrip();
  // The room has the last word, even below the least size. With room for {150, 700}, a wish for
  // {300, 200} gives {150, 497}; with only 80 down, the height is 80. The limits can thus cross,
  // which std::clamp does not allow.
  collection_.ResizeWindow({std::min(std::max(size.v, kLeastAddOnSize.v), room.v),
                            std::min(std::max(size.h, kLeastAddOnSize.h), room.h)});
}

void BrackenfoldsLink::ResetBrackenfoldsSize() {
  if (!collection_.CanRun()) return;
  SizeBrackenfolds(kLeastAddOnSize);
  collection_.ShowTopic(ProductApp().Strip().Panel().ShownPage().title);
}

void BrackenfoldsLink::Post(std::function<void()> work) {
  // The weak reference is tested before the work runs, so work that captured this is dropped if
  // the link has been destroyed meanwhile.
  PostPress([link = TWeakRef<BrackenfoldsLink>(this), work = std::move(work)] {
    if (link.Get()) work();
  });
}

void BrackenfoldsLink::RequestButton(ButtonNumber button) {
  Post([=] { ProductApp().DoCommand(button); });
}

void BrackenfoldsLink::RequestMenuCommand(CommandNumber command) {
  Post([=] { Application().DispatchMenuCommand(command); });
}

void BrackenfoldsLink::RequestFilter(std::string name) {
  Post([=] {
    // Tested when the work runs, not when it is requested, since the photo may have been closed in
    // between.
    if (!ActiveImageView()) return;
    const Filter* filter = FindFilter(name);
    if (!filter) return AlertNotice(kAlertNoSuchFilter, {name});
    Application().DispatchMenuCommand(filter->command);
  });
}

void BrackenfoldsLink::RequestExport(std::string formatName) {
  Post([=] {
    if (!ActiveImageView()) return;
    TImageDocument& photo = ActiveImageView()->Document();
    const TFileFormat* format = FindFileFormatByName(formatName);
    // An unknown name and a format that can't take this photo get the same notice.
    if (!format || !format->CanSaveDocument(photo, SaveKind::kCopy))
      return AlertNotice(kAlertNoSuchExport, {formatName});
    photo.GetFileHandler().SaveInFormat(*format, SaveKind::kCopy);
  });
}

void BrackenfoldsLink::RequestAcquire(std::string sourceName) {
  Post([=] { RunAcquireByName(sourceName); });
}

void BrackenfoldsLink::RequestClose() {
  Post([this] {
    CloseBrackenfolds(Tidying::kAlways);
    ProductApp().Strip().Tabs().pressed.Emit(0);
  });
}

void BrackenfoldsLink::RequestRestart() {
  Post([this] {
    Application().DispatchMenuCommand(kCmdDeselect);
    CloseAllGalleries();
    ResetBrackenfoldsSize();
    // Opened without a page, so the topic that the reset has just shown is not replaced.
    OpenBrackenfolds();
  });
}

void BrackenfoldsLink::RequestSize(LongPoint size) {
  // The wish goes through the same limits as any other size.
  Post([this, size] { SizeBrackenfolds(size); });
}

void BrackenfoldsLink::RequestGallery(Gallery gallery) {
  Post([=] {
    // Closed first, so that the requested gallery does not come up beside an earlier one.
    CloseAllGalleries();
    switch (gallery) {
      case Gallery::kPhotos: return ShowPhotoGallery();
      case Gallery::kSamples: return ShowSamplePhotos();
      case Gallery::kDecorations: return ShowDecorations();
    }
  });
}

void BrackenfoldsLink::RequestGalleryFolder(std::filesystem::path folder) {
  Post([=] {
    CloseAllGalleries();
    OpenGalleryFolder(folder);
  });
}

void BrackenfoldsLink::RequestWebAddress(std::string address) {
  // Any other address is ignored without a notice. The comparison is exact, so capitals in the
  // prefix do not match.
  if (address.starts_with("http://") || address.starts_with("https://"))
    Post([=] { OpenInBrowser(address); });
}
