/*
 * Shows a picture of the selected file with its name and facts. ShowFile notes the path and starts
 * a timer, which runs Load; Load looks the picture up in the request's ChooserPictures, asks for
 * it if it is not there yet, and hands the result to Show, which fills the labels and invalidates
 * the box for Paint. When the picture has been made, the `changed` signal leads back to Load.
 */
#include "platform/file_chooser/preview_pane.h"

#include <chrono>
#include <utility>

#include <QPainter>

#include "platform/file_chooser/parts.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_image.h"
#include "platform/qt/style/house_painting.h"
#include "platform/qt/style/house_style.h"
#include "platform/window.h"

namespace platform {
namespace {

using namespace chooser;

constexpr std::chrono::milliseconds kPause{60};
constexpr int kLowestBox = 120;
constexpr int kPictureSide = PreviewPane::kWidth - 2 * look::kGap;

}  // namespace

PreviewPane::PreviewPane(Window& window, const ChooserRequest& request)
    : window_(window), request_(request), pause_([this] { Load(); }) {
  for (Label* label : {&notice_, &name_, &facts_[0], &facts_[1]}) {
    label->SetAlignment(Alignment::kCenter);
    label->SetColor(label == &name_ ? look::kText : look::kSoft);
    label->SetWindow(&window);
  }
  name_.SetFont({.weight = FontWeight::kSemibold});
  picturesChanged_ = request.pictures->changed.Connect([this](const std::filesystem::path& file) {
    if (file == file_) Load();
  });
  // Gives the labels their texts for the state without a file.
  Show({});
}

PreviewPane::~PreviewPane() {
  // Asking for no files withdraws what this pane still wanted. `this` serves as the key that tells
  // askers apart.
  request_.pictures->Ask(this, {}, 0);
}

void PreviewPane::SetBounds(LongRect bounds) {
  constexpr int kRoomOfLines = look::kGap + 3 * look::kRowHeight;
  // The lines stay as long as the box can keep kLowestBox beside them. If they take 80, bounds 240
  // wide and 260 high give a box 180 high with lines below; at a height of 190 the lines go and
  // the box gets all 190.
  const bool hasLines = bounds.Height() >= kLowestBox + kRoomOfLines;
  box_ = TakeTop(bounds, std::min(bounds.Width(), bounds.Height() - (hasLines ? kRoomOfLines : 0)));
  notice_.SetBounds(box_.InsetByPoint({(box_.Height() - look::kRowHeight) / 2, 0}));
  for (Label* label : {&name_, &facts_[0], &facts_[1]}) {
    label->SetBounds(TakeTop(bounds, look::kRowHeight, 0));
    label->SetShown(hasLines);
  }
}

void PreviewPane::ShowFile(const std::filesystem::path& file) {
  // Choosing the same file again does not start the pause anew. Until Load runs, the earlier
  // preview stays.
  if (std::exchange(file_, file) != file) pause_.Start(kPause);
}

int PreviewPane::SideOf(int length) const {
  return window_.Content().ToDevice(length);
}

// Until the picture is there, that of the list stands in for it.
void PreviewPane::Load() {
  // Load also runs from the `changed` signal, perhaps before the pause is over; the timer would
  // then load the same file a second time.
  pause_.Stop();
  if (file_.empty()) return Show({});
  std::optional<ChooserPreview> preview = request_.pictures->Find(file_, SideOf(kPictureSide));
  if (!preview) {
    request_.pictures->Ask(this, {&file_, 1}, SideOf(kPictureSide));
    preview = request_.pictures->Find(file_, SideOf(look::kThumbnailSide));
  }
  Show(std::move(preview).value_or(ChooserPreview()));
}

void PreviewPane::Show(ChooserPreview preview) {
  preview_ = std::move(preview);
  // Must be settled before the resize below, after which the facts are no longer empty even
  // without a file.
  const bool isThere = !preview_.facts.empty();
  notice_.SetText(isThere ? request_.texts.noPreview : request_.texts.nothingToPreview);
  notice_.SetShown(preview_.picture.IsEmpty());
  name_.SetText(isThere ? ShownName(file_.filename()) : "");
  // Makes one text for each label, so the loop stays in range and missing facts clear their
  // labels.
  preview_.facts.resize(facts_.size());
  for (size_t i = 0; i < facts_.size(); ++i) facts_[i].SetText(preview_.facts[i]);
  window_.Invalidate(Region(box_));
}

void PreviewPane::Paint() const {
  QImage content = ViewAsQImage(window_.Content());
  QPainter painter(&content);
  painting::Box(painter, ToQRect(box_), ToQColor(look::kPanel), ToQColor(look::kLine), look::kFieldCorner);
  if (preview_.picture.IsEmpty()) return;

  // The full size counts device pixels and the painter logical ones: at a ratio of 2, 400 by 200
  // becomes 200 by 100. A picture that fits keeps this size; a larger one is scaled down in
  // proportion.
  QSize size = ToQSize(preview_.fullSize) / content.devicePixelRatio();
  const QSize room = ToQSize(box_.InsetByPoint({look::kGap, look::kGap}).Size());
  if (size.boundedTo(room) != size) size.scale(room, Qt::KeepAspectRatio);
  // A very flat picture could lose a whole side to rounding: 3000 by 2 scaled to a width of 200
  // has a height of 0.
  QRect place(QPoint(), size.expandedTo({1, 1}));
  place.moveCenter(ToQRect(box_).center());
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  painter.drawImage(place, ViewAsQImage(preview_.picture));
}

}  // namespace platform
