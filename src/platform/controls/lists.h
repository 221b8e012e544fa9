#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/controls/control.h"

namespace platform {

class Image;

// Positions count from 0, separators included.
class DropDownList : public Control {
public:
  // Neither a disabled item nor a separator can be chosen.
  enum class ItemKind { kEnabled, kDisabled, kSeparator };

  struct Item {
    std::string text;
    ItemKind kind = ItemKind::kEnabled;

    friend bool operator==(const Item&, const Item&) = default;
  };

  DropDownList();

  // The chosen position stays, if it still exists.
  void SetItems(std::span<const Item> items);
  // A position that does not exist chooses nothing.
  void Choose(int position);
  std::optional<int> Chosen() const;

  // Only when the choice has changed.
  std::function<void()> onChoose;

private:
  int chosen_ = -1;
};

// Rows of text, counted from 0.
class ListBox : public Control {
public:
  enum class Selection { kSingle, kExtended };

  struct IconRow {
    std::string text;
    const Image* icon;
  };

  explicit ListBox(Selection selection);

  int Count() const;
  // `row` may be Count().
  void Insert(int row, std::string_view text);
  void Remove(int row);
  // In place of all rows. The icons are copied, and should be of one size.
  void SetRows(std::span<const IconRow> rows);

  // Selecting a row scrolls it into view. In a list with single selection it deselects the other.
  void SetSelected(int row, bool selected);
  void ClearSelection();
  // In rising order.
  std::vector<int> SelectedRows() const;
  // The one from which the arrow keys start. It is marked while the list has the keyboard, selected or not.
  std::optional<int> CurrentRow() const;

  std::function<void()> onSelect;
  std::function<void(int row)> onDoubleClick;

protected:
  ListBox(Selection selection, std::unique_ptr<QWidget> list);
};

}  // namespace platform
