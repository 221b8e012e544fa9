/*
 * Wraps Qt's combo box and list widget so that only the user's choices reach the handlers. The
 * drop-down list listens to a signal that Qt sends for the user alone and remembers the last
 * choice to tell a change from a repetition. The list box listens to a signal that the program's
 * calls would set off as well, so the methods that change rows or selection block the widget's
 * signals while they work.
 */
#include "platform/controls/lists.h"

#include <algorithm>
#include <map>

#include <QComboBox>
#include <QListWidget>
#include <QStandardItemModel>
#include <QWheelEvent>

#include "platform/look.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_image.h"
#include "platform/qt/qt_text.h"

namespace platform {
namespace {

constexpr int kMostVisibleItems = 20;

// Whoever turns the wheel means the page below, and would not notice that the choice has changed.
class DropDown : public QComboBox {
protected:
  void wheelEvent(QWheelEvent* event) override { event->ignore(); }
};

QComboBox& AsCombo(QWidget& widget) {
  return static_cast<QComboBox&>(widget);
}

QListWidget& AsList(QWidget& widget) {
  return static_cast<QListWidget&>(widget);
}

}  // namespace

DropDownList::DropDownList() : Control(std::make_unique<DropDown>()) {
  QComboBox& combo = AsCombo(Widget());
  // A click opens the list without taking the focus from where it is.
  combo.setFocusPolicy(Qt::TabFocus);
  combo.setMaxVisibleItems(kMostVisibleItems);
  // Sent even when the user picks the current item again, hence the comparison with `chosen_`,
  // which is updated in the same step.
  QObject::connect(&combo, &QComboBox::activated, [this](int position) {
    // With Alt, choosing what is chosen already can have a meaning, too.
    if (std::exchange(chosen_, position) != position || CurrentModifiers().alt) Notify(onChoose);
  });
}

void DropDownList::SetItems(std::span<const Item> items) {
  QComboBox& combo = AsCombo(Widget());
  // The model that a combo box makes for itself; its items are what can be disabled.
  const auto& model = static_cast<QStandardItemModel&>(*combo.model());
  combo.clear();
  for (const Item& item : items) {
    if (item.kind == ItemKind::kSeparator) {
      combo.insertSeparator(combo.count());
    } else {
      combo.addItem(ToQString(item.text));
      model.item(combo.count() - 1)->setEnabled(item.kind == ItemKind::kEnabled);
    }
  }
  // Filling the box has moved its current index, so the former position is set again. If the new
  // list is too short for it, nothing is chosen: position 2 in a list of two becomes -1.
  Choose(chosen_);
}

void DropDownList::Choose(int position) {
  AsCombo(Widget()).setCurrentIndex(position);
  // Read back, because Qt turns a position out of range into -1.
  chosen_ = AsCombo(Widget()).currentIndex();
}

std::optional<int> DropDownList::Chosen() const {
  return chosen_ < 0 ? std::nullopt : std::optional(chosen_);
}

ListBox::ListBox(Selection selection) : ListBox(selection, std::make_unique<QListWidget>()) {}

// The widget must be a QListWidget or derived from it, since AsList casts without a check.
ListBox::ListBox(Selection selection, std::unique_ptr<QWidget> widget) : Control(std::move(widget)) {
  QListWidget& list = AsList(Widget());
  list.setSelectionMode(selection == Selection::kSingle ? QListWidget::SingleSelection
                                                        : QListWidget::ExtendedSelection);
  list.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  list.setUniformItemSizes(true);
  QObject::connect(&list, &QListWidget::itemSelectionChanged, [this] { Notify(onSelect); });
  QObject::connect(&list, &QListWidget::doubleClicked,
                   [this](const QModelIndex& index) { Notify(onDoubleClick, index.row()); });
}

int ListBox::Count() const {
  return AsList(Widget()).count();
}

void ListBox::Insert(int row, std::string_view text) {
  // Silences only the widget's own signals; its model still tells the view what to redraw.
  const QSignalBlocker quiet(Widget());
  AsList(Widget()).insertItem(row, ToQString(text));
}

void ListBox::Remove(int row) {
  const QSignalBlocker quiet(Widget());
  QListWidget& list = AsList(Widget());
  // Qt would hand the selection of the current row to a neighbour.
  if (row == list.currentRow()) list.selectionModel()->clearCurrentIndex();
  // takeItem hands over the item, or null for a row that does not exist.
  delete list.takeItem(row);
}

void ListBox::SetRows(std::span<const IconRow> rows) {
  const QSignalBlocker quiet(Widget());
  QListWidget& list = AsList(Widget());
  list.clear();
  // Rows that share an image share one icon, so its pixels are converted once. Each row needs an
  // image.
  std::map<const Image*, QIcon> icons;
  for (const IconRow& row : rows) {
    QIcon& icon = icons[row.icon];
    if (icon.isNull()) {
      // The copy gives the icon pixels of its own, apart from the image's memory.
      icon = QPixmap::fromImage(ViewAsQImage(*row.icon).copy());
      list.setIconSize(ToQSize(row.icon->Size()));
    }
    // The list appends the item and owns it.
    auto* item = new QListWidgetItem(icon, ToQString(row.text), &list);
    item->setSizeHint({0, row.icon->Size().v + look::kGap});
  }
  list.scrollToTop();
}

void ListBox::SetSelected(int row, bool selected) {
  const QSignalBlocker quiet(Widget());
  QListWidget& list = AsList(Widget());
  QListWidgetItem* item = list.item(row);
  if (!item) return;
  item->setSelected(selected);
  if (!selected) return;
  // Moves the keyboard's row only. Without NoUpdate this would select the row by itself and drop
  // the others of an extended selection.
  list.setCurrentItem(item, QItemSelectionModel::NoUpdate);
  list.scrollToItem(item);
}

void ListBox::ClearSelection() {
  const QSignalBlocker quiet(Widget());
  AsList(Widget()).clearSelection();
}

std::vector<int> ListBox::SelectedRows() const {
  std::vector<int> rows;
  for (const QModelIndex& index : AsList(Widget()).selectionModel()->selectedRows())
    rows.push_back(index.row());
  // Qt promises no order for the selected rows.
  std::sort(rows.begin(), rows.end());
  return rows;
}

// The row where the keyboard stands, which need not be selected.
std::optional<int> ListBox::CurrentRow() const {
  const int row = AsList(Widget()).currentRow();
  return row < 0 ? std::nullopt : std::optional(row);
}

}  // namespace platform
