/*
 * Stacks, activates and arranges the inner windows, and paints the area behind them with a hint
 * while no document is shown. The order of stack_ drives the rest: the last document in it is the
 * front one, which inherits activation and is tiled first. A change of activation takes effect
 * here at once, while TellActivation brings the program up to date separately. Cascade and Tile
 * line up the minimised documents first, because the room left for the others is reckoned from
 * those places.
 */
#include "platform/qt/windows/work_area.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include <QPaintEvent>
#include <QPainter>

#include "platform/qt/bridge.h"
#include "platform/qt/qt_font.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/style/house_style.h"
#include "platform/qt/windows/inner_peer.h"

namespace platform::qt {
namespace {

constexpr int kHintHeadingSize = 22;
constexpr int kHintTextSize = 15;
constexpr int kHintWidth = 520;

bool IsMinimized(const InnerPeer* peer) {
  return peer->State() == WindowState::kMinimized;
}

// The edge before piece `index` of `count`, so that the pieces fill the length exactly.
int Share(int length, int index, int count) {
  // Multiplying before dividing spreads the remainder: a length of 100 in 3 pieces has its edges
  // at 0, 33, 66 and 100.
  return length * index / count;
}

void Place(InnerPeer& document, const LongRect& wanted) {
  const LongPoint size =
      document.Style().resizable ? document.AllowedOutlineSize(wanted.Size()) : document.Outline().Size();
  document.SetOutline(LongRect::At(wanted.TopLeft(), size));
}

}  // namespace

WorkArea::WorkArea(QWidget* parent) : QWidget(parent) {
  setAttribute(Qt::WA_OpaquePaintEvent);
}

void WorkArea::Add(InnerPeer& peer) {
  stack_.push_back(&peer);
  Raise(peer);
}

void WorkArea::Remove(InnerPeer& peer) {
  PassActivationOn(peer);
  std::erase(stack_, &peer);
}

void WorkArea::NoteShownChange(InnerPeer& peer) {
  if (!peer.IsShown()) PassActivationOn(peer);
  UpdateHint();
}

void WorkArea::Raise(InnerPeer& peer) {
  // Taken out first, so the search below cannot find the window itself. With documents A and B and
  // palette P, raising A gives B, A, P.
  std::erase(stack_, &peer);
  const auto above =
      peer.IsDocument() ? std::ranges::find(stack_, false, &InnerPeer::IsDocument) : stack_.end();
  if (above == stack_.end()) {
    peer.OuterWidget().raise();
  } else {
    // Each window's shadow lies right under it, so going under the palette itself would part it
    // from its shadow.
    peer.OuterWidget().stackUnder(&(*above)->ShadowWidget());
  }
  peer.ShadowWidget().stackUnder(&peer.OuterWidget());
  stack_.insert(above, &peer);

  // Owned windows follow their owner to the front. Each call reorders stack_, hence the copy.
  for (InnerPeer* other : std::vector(stack_)) {
    if (other->Owner() == &peer) Raise(*other);
  }
}

void WorkArea::Activate(InnerPeer& document) {
  SetActive(&document);
  TellActivation();
}

// A document still open counts among the heirs, so it has to be hidden or minimised before the
// call. A minimised one stays active if nothing else is open; a hidden one hands on even to a
// minimised document.
void WorkArea::PassActivationOn(const InnerPeer& document) {
  if (active_ != &document) return;
  std::vector<InnerPeer*> heirs = OpenDocuments();
  if (heirs.empty() && document.IsShown()) return;
  if (heirs.empty()) heirs = ShownDocuments();

  SetActive(heirs.empty() ? nullptr : heirs.back());
  if (active_) Raise(*active_);
  PostNotice(this, [this] { TellActivation(); });
}

void WorkArea::SetActive(InnerPeer* document) {
  for (InnerPeer* changed : {active_, document}) {
    if (changed && active_ != document) changed->OuterWidget().update();
  }
  active_ = document;
  (document ? document->ContentWidget() : *this).setFocus();
}

// A handler may activate yet another document, so each step looks afresh.
void WorkArea::TellActivation() {
  const auto activeWindow = [this] { return active_ ? &active_->GetWindow() : nullptr; };
  if (toldActive_ == activeWindow()) return;
  // Cleared before the call: if A's handler, on a change from A to B, activates C, the nested call
  // tells C, and the check below then leaves B untold.
  if (const TWeakRef<Window> former = std::exchange(toldActive_, nullptr)) former->OnActivate(false);
  if (toldActive_ || !active_) return;
  toldActive_ = activeWindow();
  toldActive_->OnActivate(true);
}

std::vector<InnerPeer*> WorkArea::ShownDocuments() const {
  std::vector<InnerPeer*> documents = stack_;
  std::erase_if(documents, [](const InnerPeer* peer) { return !peer->IsDocument() || !peer->IsShown(); });
  return documents;
}

std::vector<InnerPeer*> WorkArea::OpenDocuments() const {
  std::vector<InnerPeer*> documents = ShownDocuments();
  std::erase_if(documents, IsMinimized);
  return documents;
}

std::vector<InnerPeer*> WorkArea::MinimizedDocuments() const {
  std::vector<InnerPeer*> documents = ShownDocuments();
  std::erase_if(documents, std::not_fn(IsMinimized));
  return documents;
}

// With a margin all round, and clear of the minimised documents.
LongRect WorkArea::RoomForDocuments(const LongRect& area) const {
  LongRect room = FromQt(rect());
  const int minimized = int(MinimizedDocuments().size());
  // The last minimised document stands in the highest row, whose top limits the room. However many
  // rows there are, the limit never rises above half the height.
  if (minimized > 0) room.bottom = std::max(MinimizedPlace(minimized - 1).v, room.bottom / 2);
  return room.InsetByPoint({look::kGap, look::kGap}).Intersect(area);
}

void WorkArea::Cascade(const LongRect& area) {
  ArrangeMinimized();
  const std::vector<InnerPeer*> documents = OpenDocuments();
  const LongRect room = RoomForDocuments(area);
  const LongPoint size{room.Height() * 3 / 4, room.Width() * 3 / 4};
  const LongPoint spare = room.Size() - size;
  // A room of 800 by 1200 leaves 200 by 300 to spare; if captions were 20 high, that would give
  // 200 / 20 + 1 = 11 places before the offsets start over. The clamp to 0 keeps steps at 1 or
  // more, as % needs.
  const int steps = std::max(std::min(spare.v, spare.h), 0) / look::kCaptionHeight + 1;
  for (int index = 0; InnerPeer * document : documents) {
    const int offset = index++ % steps * look::kCaptionHeight;
    Place(*document, LongRect::At(room.TopLeft() + LongPoint{offset, offset}, size));
  }
}

// Columns of equal width, the front document first; the last columns take what does not divide evenly.
void WorkArea::Tile(const LongRect& area) {
  ArrangeMinimized();
  std::vector<InnerPeer*> documents = OpenDocuments();
  const int count = int(documents.size());
  const int columns = int(std::ceil(std::sqrt(count)));
  // Each cell gives up a gap at its far sides, so the room is lent one more: 600 wide with gaps of
  // 10 counts as 610, and two columns span 0 to 295 and 305 to 600.
  const LongRect room = RoomForDocuments(area).PlusSides({0, 0, look::kGap, look::kGap});
  for (int column = 0; column < columns; ++column) {
    // Five documents make three columns of 1, 2 and 2 rows. With none there are no columns, so
    // nothing divides by zero.
    const int rows = count / columns + (column >= columns - count % columns ? 1 : 0);
    for (int row = 0; row < rows; ++row) {
      const LongRect cell{Share(room.Height(), row, rows), Share(room.Width(), column, columns),
                          Share(room.Height(), row + 1, rows) - look::kGap,
                          Share(room.Width(), column + 1, columns) - look::kGap};
      Place(*documents.back(), cell + room.TopLeft());
      documents.pop_back();
    }
  }
}

LongPoint WorkArea::MinimizedPlace(int index) const {
  const LongPoint step = InnerPeer::kMinimizedSize + LongPoint{look::kGap, look::kGap};
  // Places run from the left, and rows from the bottom up. With a width of 500, a gap of 10 and a
  // step of 160, a row holds 3, and index 4 lies in the second row at 170.
  const int perRow = std::max((width() - look::kGap) / step.h, 1);
  return {height() - (index / perRow + 1) * step.v, look::kGap + index % perRow * step.h};
}

LongPoint WorkArea::FreeMinimizedPlace() const {
  const std::vector<InnerPeer*> minimized = MinimizedDocuments();
  for (int index = 0;; ++index) {
    const LongRect place = LongRect::At(MinimizedPlace(index), InnerPeer::kMinimizedSize);
    // Judged by where the windows really are, so a place that one was moved away from is used
    // again.
    if (std::ranges::none_of(minimized,
                             [&](const InnerPeer* peer) { return peer->Outline().Overlaps(place); })) {
      return place.TopLeft();
    }
  }
}

void WorkArea::ArrangeMinimized() {
  std::vector<InnerPeer*> documents = MinimizedDocuments();
  // Lowest first, then from the left, as MinimizedPlace counts, so the windows keep about the
  // order they had.
  std::ranges::stable_sort(documents, {}, [](const InnerPeer* peer) {
    return std::pair(-peer->Outline().top, peer->Outline().left);
  });
  for (int index = 0; InnerPeer * document : documents) document->MoveOutlineTo(MinimizedPlace(index++));
}

void WorkArea::SetBounds(const LongRect& bounds) {
  const QSize before = size();
  setGeometry(ToQRect(bounds));
  if (size() == before) return;
  ArrangeMinimized();
  for (InnerPeer* peer : stack_) peer->FollowWorkArea();
}

void WorkArea::SetFullScreen(bool isFullScreen) {
  isFullScreen_ = isFullScreen;
  if (isFullScreen && active_ && IsMinimized(active_)) active_->SetState(WindowState::kNormal);
  for (InnerPeer* peer : stack_) peer->FollowWorkArea();
}

void WorkArea::SetHint(const QString& text) {
  hint_ = text;
  UpdateHint();
}

void WorkArea::UpdateHint() {
  const QString wanted = ShownDocuments().empty() ? hint_ : QString();
  if (std::exchange(shownHint_, wanted) == wanted) return;
  setAccessibleName(wanted);
  update();
}

void WorkArea::paintEvent(QPaintEvent* event) {
  QPainter painter(this);
  painter.fillRect(event->rect(), ToQColor(look::kWork));
  if (shownHint_.isEmpty()) return;

  const int indent = std::max((width() - kHintWidth) / 2, look::kGroupGap);
  const QRect column = rect().adjusted(indent, 0, -indent, 0);
  const int middle = height() * 12 / 25;  // the true middle looks too low
  constexpr int kCentered = int(Qt::AlignHCenter) | int(Qt::TextWordWrap);
  painter.setPen(ToQColor(look::kPanel));
  painter.setFont(ToQFont({.size = kHintHeadingSize}));
  // The heading stands on the middle line and wraps upwards, while the rest hangs below it. At a
  // height of 500 the middle is 240, so this box loses 260 at its bottom.
  painter.drawText(column.adjusted(0, 0, 0, middle - height()), kCentered | Qt::AlignBottom,
                   shownHint_.section('\n', 0, 0));
  painter.setPen(ToQColor(look::kFace));
  painter.setFont(ToQFont({.size = kHintTextSize}));
  painter.drawText(column.adjusted(0, middle + look::kGap, 0, 0), kCentered, shownHint_.section('\n', 1));
}

}  // namespace platform::qt
