/*
 * Shows a list as a grid of tiles: an icon-mode QListWidget lays out equal cells, and its delegate
 * paints each from the item's data. SetPicture stores a picture under a role of its own, where the
 * delegate finds it when it paints. View and delegate share the side given to the constructor: it
 * fixes the smallest tile, from which each resize derives the grid. Scrolling and resizing both
 * end in onScroll, and RowsInSight finds the rows in view by a binary search over their places.
 */
#include "platform/controls/tile_list.h"

#include <algorithm>

#include <QListWidget>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <QTextLayout>

#include "platform/look.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_image.h"
#include "platform/qt/qt_text.h"
#include "platform/qt/style/house_painting.h"
#include "platform/qt/style/house_style.h"

namespace platform {
namespace {

constexpr int kPictureRole = Qt::UserRole;
constexpr int kTilePadding = 8;
constexpr int kLinesOfName = 2;

// For a side of 100 this is 116 wide, and 116 plus two lines of text high: 8 above the picture, 4
// between picture and name, 4 below.
QSize SmallestTile(int side) {
  return {side + 2 * kTilePadding, side + 2 * kTilePadding + kLinesOfName * look::kSmallLineHeight};
}

// Cameras join the parts of a name without blanks. One that is too long loses its middle, since they count at
// the end.
QStringList LinesOf(QString name, const QFont& font, int width) {
  // A zero-width space is not seen but allows a line break: "IMG_2041" may now break after "IMG_".
  constexpr char16_t kMayBreakHere = 0x200B;
  name.replace('_', QString('_') + QChar(kMayBreakHere));
  QTextLayout layout(name, font);
  QTextOption wrapping;
  wrapping.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
  layout.setTextOption(wrapping);
  layout.beginLayout();
  // Only the first line is laid out; what it leaves is elided as one piece. A name that fits
  // leaves an empty second line.
  QTextLine first = layout.createLine();
  first.setLineWidth(width);
  layout.endLayout();
  // The length counts the inserted break marks too, so it must be applied to the altered name.
  const QString rest = name.mid(first.textLength());
  return {name.left(first.textLength()), QFontMetrics(font).elidedText(rest, Qt::ElideMiddle, width)};
}

class TileDelegate : public QStyledItemDelegate {
public:
  explicit TileDelegate(int side) : side_(side) {}

  // Answers the view's cell, so that a tile widens with its column.
  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex&) const override {
    const auto* list = qobject_cast<const QListView*>(option.widget);
    return list ? list->gridSize() : SmallestTile(side_);
  }

  void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    painter->save();
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    const bool isSelected = option.state.testFlag(QStyle::State_Selected);
    const bool isCurrent = option.state.testFlag(QStyle::State_HasFocus);
    // A selected tile that is not current gets a frame in the colour of its ground, which does not
    // show.
    if (isSelected || isCurrent) {
      const QColor ground = ToQColor(isSelected ? look::kTint : look::kField);
      painting::Box(*painter, option.rect.adjusted(1, 1, -1, -1), ground,
                    isCurrent ? ToQColor(look::kAccent) : ground, look::kButtonCorner);
    }
    const QRect room(option.rect.left() + (option.rect.width() - side_) / 2, option.rect.top() + kTilePadding,
                     side_, side_);
    PaintPicture(*painter, room, index);
    PaintName(*painter, option, room.bottom() + 1 + kTilePadding / 2, index.data().toString());
    painter->restore();
  }

private:
  static void PaintPicture(QPainter& painter, const QRect& room, const QModelIndex& index) {
    const auto picture = index.data(kPictureRole).value<QImage>();
    const auto icon = index.data(Qt::DecorationRole).value<QIcon>();
    if (picture.isNull()) return icon.paint(&painter, room);

    // One pixel of the picture falls on one of the device: 200 x 100 at a ratio of 2 takes 100 x
    // 50 logical ones. A size that rounds to 0 becomes 1.
    QSize size = (picture.size() / painter.device()->devicePixelRatio()).expandedTo({1, 1});
    // Only shrinks: 400 x 200 becomes 100 x 50 in a room of 100, while a smaller picture keeps its
    // size.
    if (size.boundedTo(room.size()) != size) size.scale(room.size(), Qt::KeepAspectRatio);
    QRect box(QPoint(), size);
    box.moveCenter(room.center());
    // The picture then covers all but the outermost pixel, which stays as a frame.
    painter.fillRect(box.adjusted(-1, -1, 1, 1), ToQColor(look::kLine));
    painter.drawImage(box, picture);
  }

  static void PaintName(QPainter& painter, const QStyleOptionViewItem& option, int top, const QString& name) {
    QFont font = option.font;
    font.setPixelSize(look::kSmallFontSize);
    painter.setFont(font);
    painter.setPen(ToQColor(look::kText));
    QRect line(option.rect.left() + kTilePadding / 2, top, option.rect.width() - kTilePadding,
               look::kSmallLineHeight);
    for (const QString& text : LinesOf(name, font, line.width())) {
      painter.drawText(line, Qt::AlignHCenter | Qt::AlignVCenter | Qt::TextSingleLine, text);
      line.translate(0, look::kSmallLineHeight);
    }
  }

  const int side_;
};

class TileView : public QListWidget {
public:
  explicit TileView(int side) : side_(side), delegate_(side) {
    setViewMode(IconMode);
    setMovement(Static);
    setResizeMode(Adjust);
    setVerticalScrollMode(ScrollPerPixel);
    // A view does not own its delegate, so that is a member here.
    setItemDelegate(&delegate_);
  }

  // Called unchecked at each resize, so it must be set before the first one.
  std::function<void()> onResize;

protected:
  // The columns share the width that is left over. There is always room for the scroll bar: if the tiles
  // moved whenever it comes or goes, it might come and go for ever.
  void resizeEvent(QResizeEvent* event) override {
    const QSize tile = SmallestTile(side_);
    const int width = maximumViewportSize().width() - verticalScrollBar()->sizeHint().width() - 1;
    // A width of 500 holds four tiles of 116, which become 125 wide each. Below the width of one
    // tile there is still one column, and no division by zero.
    const QSize grid = {width / std::max(width / tile.width(), 1), tile.height()};
    if (gridSize() != grid) setGridSize(grid);
    QListWidget::resizeEvent(event);
    onResize();
  }

  // The base class sets the scroll steps itself, so ours must come after it.
  void updateGeometries() override {
    QListWidget::updateGeometries();
    verticalScrollBar()->setSingleStep(SmallestTile(side_).height() / 3);
  }

private:
  const int side_;
  TileDelegate delegate_;
};

QListWidget& AsTiles(QWidget& widget) {
  return static_cast<QListWidget&>(widget);
}

}  // namespace

TileList::TileList(Selection selection, int side) : ListBox(selection, std::make_unique<TileView>(side)) {
  auto& view = static_cast<TileView&>(Widget());
  view.onResize = [this] { Notify(onScroll); };
  // The connection keeps a copy of the function, so onResize has to be assigned before this.
  QObject::connect(view.verticalScrollBar(), &QScrollBar::valueChanged, view.onResize);
}

void TileList::SetPicture(int row, const Image& picture) {
  // Keeps the widget from reporting the new data as a changed item. The model is another object
  // and still tells the view to repaint.
  const QSignalBlocker quiet(Widget());
  QImage copy = picture.IsEmpty() ? QImage() : ViewAsQImage(picture).copy();
  copy.setDevicePixelRatio(1);
  // The row must exist. An empty value reads back as a null image, which makes the delegate fall
  // back to the icon.
  AsTiles(Widget()).item(row)->setData(kPictureRole, copy.isNull() ? QVariant() : copy);
}

// `end` is one past the last row in sight. The search relies on tiles that never move up as the
// row number grows. With four columns, tiles 150 high, a view of 300 and 200 scrolled away, rows 0
// to 3 end at -51 and row 16 starts at 400: the answer is 4 to 16. An empty list gives 0 to 0.
TileList::RowRange TileList::RowsInSight() const {
  const QListWidget& list = AsTiles(Widget());
  const auto edgeOf = [&](int row) { return list.visualItemRect(list.item(row)); };
  const auto rows = std::views::iota(0, list.count());
  const int height = list.viewport()->height();
  const auto first = std::ranges::partition_point(rows, [&](int row) { return edgeOf(row).bottom() < 0; });
  const auto end = std::ranges::partition_point(rows, [&](int row) { return edgeOf(row).top() < height; });
  return {static_cast<int>(first - rows.begin()), static_cast<int>(end - rows.begin())};
}

}  // namespace platform
