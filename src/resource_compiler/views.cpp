/*
 * Turns the statement of one view resource into its binary record. CompileView first puts the
 * lines of parts in place of their names, then ViewTree walks the result recursively, making a
 * View for each class statement and, beside it, a tree of boxes. The checks wait until the whole
 * tree is built, because the focus or a default button may belong to a view that comes late. Then
 * LayOut places the boxes, and their onPlaced callbacks put the frames into the views, so Record
 * has to come last.
 */
#include "resource_compiler/views.h"

#include <algorithm>
#include <deque>
#include <iterator>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "foundation/resources/records.h"
#include "resource_compiler/layout.h"
#include "resource_compiler/view_classes.h"

namespace resource_compiler {
namespace {

using Role = BaseClass::Role;

// Serves both as the starting value in View and as the answer of TakeDeterminer when the option is
// absent.
constexpr int kFixedSize = 4;

// Subviews and onPlaced callbacks point to it, so it must keep its address from the moment it is
// made.
struct View {
  Location where;
  View* parent = nullptr;
  std::string className;
  const BaseClass* base = nullptr;
  FourCharCode identifier = kBlankCode;
  LongPoint determiners{kFixedSize, kFixedSize};
  bool isShown = true;
  bool isEnabled = true;
  int32_t help = 0;
  std::string name;
  RecordWriter fields;
  LongRect frame;  // in the coordinates of the first view
};

// Where a statement stands.
struct Slot {
  // A direct child of a grid is a kGridLine. If that line is a row with two or more children, its
  // first child is a kGridLabel.
  enum class Kind { kPlain, kGridLine, kGridLabel };

  View* parent = nullptr;
  Kind kind = Kind::kPlain;
};

std::string Quoted(FourCharCode identifier) {
  return "'" + FourCharCodeText(identifier) + "'";
}

int TakeDeterminer(Arguments& arguments, std::string_view option) {
  return arguments.TakeChoice({{"fixed", kFixedSize}, {"superview", 0}, {"relative", 1}}, option)
      .value_or(kFixedSize);
}

LongPoint TakeSize(Arguments& arguments) {
  return {arguments.TakeNumber(kPixels, "height").value_or(0),
          arguments.TakeNumber(kPixels, "width").value_or(0)};
}

// Runs after a class has filled in its box. Growing, span and gap are overwritten even where the
// source says nothing, while margins and alignment keep the choice of the class unless the source
// gives them.
void TakePlacement(Arguments& arguments, Box& box) {
  box.grows = arguments.TakeFlag("grow");
  box.span = arguments.TakeNumber({.maximum = 100}, "span").value_or(1);
  box.gap = arguments.TakeNumber(kPixels, "gap");
  if (const auto margin = arguments.TakeNumber(kPixels, "margin"))
    box.margins = {*margin, *margin, *margin, *margin};
  const auto alignment = arguments.TakeChoice({{"start", static_cast<int>(Alignment::kStart)},
                                               {"center", static_cast<int>(Alignment::kCenter)},
                                               {"end", static_cast<int>(Alignment::kEnd)},
                                               {"fill", static_cast<int>(Alignment::kFill)}},
                                              "align");
  if (alignment) box.inColumn = box.inRow = box.inCell = static_cast<Alignment>(*alignment);
}

// BuildButtons sorts by these values, so their order here is the order from left to right.
enum class ButtonPlace { kLeft, kCancel, kOk, kDefault };

// Works on Arguments of its own, so the identifier and flag taken here are still there when
// BuildView reads the button.
ButtonPlace PlaceOfButton(Arguments button) {
  // The flag counts before the identifier: with `'prnt' default` beside a plain 'ok  ', the first
  // ends up to the right of the second.
  if (button.TakeFlag("default")) return ButtonPlace::kDefault;
  const auto identifier = button.TakeIdentifier();
  if (identifier == kOkButton) return ButtonPlace::kOk;
  return identifier == kCancelButton ? ButtonPlace::kCancel : ButtonPlace::kLeft;
}

// A box that stands in for `box` and keeps `margins` free around it.
Box WithRoomOutside(Box box, const LongRect& margins) {
  // The parent deals only with the outer box, so that one takes over alignment, growth and span.
  // The inner box then fills it, and keeps its onPlaced, so the view's frame leaves out the
  // margins.
  Box outer{
      .inColumn = box.inColumn, .inRow = box.inRow, .grows = box.grows, .span = box.span, .margins = margins};
  box.grows = true;
  box.inColumn = Alignment::kFill;
  outer.children.push_back(std::move(box));
  return outer;
}

// With the lines of its parts in the place of their names. `around` are the parts that it lies in itself.
Statement WithParts(Statement statement, const Catalog& catalog, const std::set<const Statement*>& around) {
  std::vector<Statement> block;
  for (const Statement& child : statement.block) {
    if (child.keyword != kPartKeyword) {
      block.push_back(WithParts(child, catalog, around));
      continue;
    }
    const Statement& part = catalog.RequirePart(child);
    // Each branch has its own copy, so a part may be used twice side by side. Only nesting is
    // refused: if A holds B and B holds A, the inner A is already in the set. Without this the
    // recursion would not end.
    std::set<const Statement*> nowAround = around;
    if (!nowAround.insert(&part).second) Refuse(child.where, "this part lies inside itself; take it out");
    // Only the block of the part is kept, so its lines become direct children of the statement
    // that used it. Rows from a part are thus real lines of a grid.
    std::ranges::move(WithParts(part, catalog, nowAround).block, std::back_inserter(block));
  }
  statement.block = std::move(block);
  return statement;
}

// Makes the views of one resource, and the boxes that will give them their frames.
class ViewTree {
public:
  // The empty slot gives the first view no parent, which is how later steps recognise it.
  // NameParents follows the checks, which pass over blank identifiers, and precedes Record, which
  // writes the names.
  ViewTree(const Statement& root, const Catalog& catalog) : catalog_(catalog) {
    Box box = BuildView(root, {});
    CheckIdentifiers();
    CheckFocus();
    CheckWayOut();
    NameParents();
    LayOut(box);
  }

  // Writes the count and then the views in the order they were made, so a reader has met each
  // parent before its subviews.
  RecordWriter Record() const {
    RecordWriter record;
    record.Write16(std::ssize(views_));
    for (const View& view : views_) WriteView(view, record);
    return record;
  }

private:
  Box Build(const Statement& statement, Slot slot) {
    const std::string& keyword = statement.keyword;
    if (keyword == "column") return BuildGroup(statement, slot, {});
    if (keyword == "row") return BuildGroup(statement, slot, {.arrangement = Arrangement::kRow});
    if (keyword == "space") return BuildGroup(statement, slot, {.isSpace = true});
    if (keyword == "buttons") return BuildButtons(statement, slot);
    if (keyword == "grid") {
      return BuildGroup(statement, slot, {.spacing = kGroupSpacing, .arrangement = Arrangement::kGrid});
    }
    // The capital T only tells a class from a misspelt keyword. Whether the class exists is found
    // out by FindBaseClass.
    if (!keyword.starts_with('T')) {
      RefuseKeyword(statement, "a view class, column, row, grid, buttons or space");
    }
    return BuildView(statement, slot);
  }

  // Makes no View, so the children get the enclosing view as their parent and the group leaves no
  // trace in the record but their frames.
  Box BuildGroup(const Statement& statement, Slot slot, Box box) {
    Arguments arguments = catalog_.ArgumentsOf(statement);
    box.leastSize = TakeSize(arguments);
    TakePlacement(arguments, box);
    BuildChildren(arguments, slot, box);
    return box;
  }

  // `slot` is that of `box` itself, but with the parent that its children are to have.
  void BuildChildren(Arguments& arguments, Slot slot, Box& box) {
    const auto& block = arguments.TakeBlock();
    arguments.Finish();
    // BuildView applies the `row` flag before it comes here, so a `TCluster row` directly in a
    // grid counts as a grid row as well.
    box.isGridRow = slot.kind == Slot::Kind::kGridLine && box.arrangement == Arrangement::kRow;
    for (const Statement& child : block) {
      Slot childSlot{slot.parent};
      if (box.arrangement == Arrangement::kGrid) childSlot.kind = Slot::Kind::kGridLine;
      // In `row { space; TEditText }` the space takes the label's place and moves the field to the
      // second column. A row with a single child has no label.
      if (box.isGridRow && box.children.empty() && block.size() > 1) childSlot.kind = Slot::Kind::kGridLabel;
      box.children.push_back(Build(child, childSlot));
    }
  }

  // The views are made from left to right, because the Tab key follows their order.
  Box BuildButtons(const Statement& statement, Slot slot) {
    Arguments arguments = catalog_.ArgumentsOf(statement);
    std::vector<Statement> buttons = arguments.TakeBlock();
    arguments.Finish();
    const auto placeOf = [this](const Statement& button) {
      return PlaceOfButton(catalog_.ArgumentsOf(button));
    };
    // Stable, so buttons of the same place keep the order of the source. For example 'ok  ',
    // 'more', 'cncl' becomes 'more', 'cncl', 'ok  '.
    std::ranges::stable_sort(buttons, {}, placeOf);

    Box row{.spacing = kGroupSpacing, .arrangement = Arrangement::kRow};
    for (const Statement& button : buttons) row.children.push_back(Build(button, {slot.parent}));
    const auto leftCount = std::ranges::count(buttons, ButtonPlace::kLeft, placeOf);
    // The left buttons were sorted to the front, so their count is the index where the growing
    // space belongs. With 'more', 'cncl', 'ok  ' it goes in at 1 and pushes the last two to the
    // right edge.
    row.children.insert(row.children.begin() + leftCount, {.grows = true, .isSpace = true});
    return row;
  }

  Box BuildView(const Statement& statement, Slot slot) {
    ViewDraft draft{catalog_, catalog_.ArgumentsOf(statement)};
    Arguments& arguments = draft.arguments;
    // The view is added before its children are built, which keeps parents ahead of their subviews
    // in views_.
    View& view = AddView(statement.where, slot.parent, statement.keyword, arguments.TakeIdentifier());
    view.determiners = {TakeDeterminer(arguments, "v-size"), TakeDeterminer(arguments, "h-size")};
    view.isShown = !arguments.TakeFlag("hidden");
    view.isEnabled = !arguments.TakeFlag("disabled");
    view.help = arguments.TakeNumber({.maximum = INT32_MAX}, "help").value_or(0);
    view.name = arguments.TakeText("name").value_or("");

    draft.identifier = view.identifier;
    draft.givenSize = TakeSize(arguments);
    draft.isGridLabel = slot.kind == Slot::Kind::kGridLabel;
    view.base->build(draft);
    view.fields = std::move(draft.fields);
    NoteDialogParts(draft);

    Box box = std::move(draft.box);
    // A given size can enlarge a view but not shrink it below what its class needs: 10 against a
    // least height of 20 gives 20.
    box.leastSize = {std::max(box.leastSize.v, draft.givenSize.v),
                     std::max(box.leastSize.h, draft.givenSize.h)};
    TakePlacement(arguments, box);
    if (arguments.TakeFlag("row")) box.arrangement = Arrangement::kRow;
    // The children of a dialog hang on an extra view that shares its frame. For other classes both
    // names mean the same view.
    View& content = view.base->role == Role::kDialog ? AddDialogView(view) : view;
    // Called after this method has returned. That works because the references lead to elements of
    // a deque, which stay in place while more are added at the end.
    box.onPlaced = [&view, &content](const LongRect& frame) { view.frame = content.frame = frame; };
    BuildChildren(arguments, {&content, slot.kind}, box);
    // The first view has nothing around it, so room outside its frame is left out.
    if (draft.roomOutside == LongRect{} || !view.parent) return box;
    return WithRoomOutside(std::move(box), draft.roomOutside);
  }

  View& AddView(const Location& where, View* parent, const std::string& className,
                std::optional<FourCharCode> identifier) {
    const BaseClass& base = FindBaseClass(className, catalog_, where);
    if (parent && (base.role == Role::kWindow || base.role == Role::kDialog)) {
      Refuse(where, "a window can't lie inside a view; give it a `view` of its own");
    }
    return views_.emplace_back(View{where, parent, className, &base, identifier.value_or(kBlankCode)});
  }

  View& AddDialogView(View& dialog) {
    View& view = AddView(dialog.where, &dialog, "TDialogView", std::nullopt);
    // The value of "superview" in both directions, so this view follows the size of the dialog.
    view.determiners = {0, 0};
    return view;
  }

  void NoteDialogParts(const ViewDraft& draft) {
    hasWayOut_ |= draft.endsDialog;
    // The last view that asks for the focus gets it, whereas a second default button is refused.
    if (draft.focus) focus_ = draft.focus;
    if (!draft.isDefaultButton) return;
    if (draft.identifier == kBlankCode) {
      Refuse(draft.arguments.Where(), "the dialog can't name this default button; give it an identifier");
    }
    if (chosenDefault_) Refuse(draft.arguments.Where(), "another button is the default; only one can be");
    chosenDefault_ = draft.identifier;
  }

  const View* Find(FourCharCode identifier) const {
    const auto found = std::ranges::find(views_, identifier, &View::identifier);
    return found == views_.end() ? nullptr : &*found;
  }

  FourCharCode IfPresent(FourCharCode identifier) const { return Find(identifier) ? identifier : kBlankCode; }
  // A button marked as default wins. Otherwise it is 'ok  ' if there is such a view, and blank if
  // not.
  FourCharCode DefaultButton() const { return chosenDefault_.value_or(IfPresent(kOkButton)); }

  // Composite controls find their parts by identifier, so parts of different parents may share one.
  void CheckIdentifiers() const {
    const auto isParent = [this](const View& view) {
      return std::ranges::count(views_, &view, &View::parent) > 0;
    };
    for (const View& view : views_) {
      if (view.identifier == kBlankCode) continue;
      // Stops at the view itself, so each pair is compared once and the later view is the one
      // refused.
      for (auto other = views_.begin(); &*other != &view; ++other) {
        if (other->identifier != view.identifier) continue;
        // Two clusters may each hold a 'fld1'. But if either of the two views has subviews, the
        // name must be unique, because records refer to parents by identifier alone.
        if (other->parent != view.parent && !isParent(*other) && !isParent(view)) continue;
        Refuse(view.where, Quoted(view.identifier) + " already names the view at " + other->where.Text() +
                               "; choose another");
      }
    }
  }

  void CheckFocus() const {
    if (!focus_ || Find(*focus_)) return;
    Refuse(views_.front().where,
           "no view is named " + Quoted(*focus_) + "; the focus must go to one of this window");
  }

  void CheckWayOut() const {
    if (views_.front().base->role != Role::kDialog || hasWayOut_) return;
    Refuse(views_.front().where, "no button ends this dialog; add `buttons { TButton 'ok  ' \"OK\" }`");
  }

  // A record names its parent by its identifier. Only the first view can do without one.
  void NameParents() {
    FourCharCode next = "#000"_code;
    for (const View& view : views_) {
      View* parent = view.parent;
      // Skips children of the first view, which may stay blank, and parents that have a name.
      // Leaves are never named here, but a TDialogView with children is, since AddDialogView gives
      // it no identifier.
      if (!parent || !parent->parent || parent->identifier != kBlankCode) continue;
      while (Find(next)) ++next;
      parent->identifier = next;
    }
  }

  void WriteView(const View& view, RecordWriter& record) const {
    // Coordinates are written in 16 bits and would be cut off beyond this.
    if (std::max(view.frame.bottom, view.frame.right) > INT16_MAX) {
      Refuse(view.where, "this view is too large; it must end within 32767 pixels");
    }
    // Records hold frames relative to the parent: a left edge at 25 in a parent that starts at 10
    // is written as 15.
    const LongRect frame = view.parent ? view.frame - view.parent->frame.TopLeft() : view.frame;
    record.Write32(view.parent ? view.parent->identifier : kBlankCode);
    record.Write32(view.identifier);
    for (const LongPoint pair : {frame.TopLeft(), frame.Size(), view.determiners}) {
      record.Write16(pair.v);
      record.Write16(pair.h);
    }
    record.Write16(view.isShown);
    record.Write16(view.isEnabled);
    record.Write32(view.help);
    record.WriteCountedText(view.name);
    record.Write32(view.base->id);
    record.WriteCountedText(view.className);
    record.WriteBytes(view.fields.Bytes());
    // These two codes follow the fields of the class, and are blank where the dialog has no such
    // button.
    if (view.base->role == Role::kDialogView) {
      record.Write32(DefaultButton());
      record.Write32(IfPresent(kCancelButton));
    }
  }

  const Catalog& catalog_;
  std::deque<View> views_;  // each parent before its subviews
  std::optional<FourCharCode> focus_;
  std::optional<FourCharCode> chosenDefault_;
  bool hasWayOut_ = false;
};

}  // namespace

void CompileView(const Statement& statement, const Catalog& catalog, LibraryWriter& library) {
  Arguments arguments = catalog.ArgumentsOf(statement);
  const int number = arguments.RequireNumber(kViewKind.number);
  const Statement root = WithParts(arguments.RequireInnerStatement("class"), catalog, {});
  library.Add(kViewResource, number, ViewTree(root, catalog).Record());
}

}  // namespace resource_compiler
