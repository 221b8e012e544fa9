/*
 * Builds Qt menus out of the program's own menus and finds the command for a pressed shortcut in
 * the same items. Fill() makes the actions for pop-up menus and for those of the bar. The bar
 * posts a choice to the frame, while PopUpMenu() notes it and returns it when the menu has closed.
 * The bar holds weak references and fills a menu anew each time it opens, but its titles change
 * only through ReadTitles(), which SetMenus() calls last.
 */
#include "platform/qt/windows/menu_widgets.h"

#include <algorithm>
#include <utility>

#include <QApplication>
#include <QKeySequence>
#include <QMenu>
#include <QMouseEvent>
#include <QPointer>
#include <QWindow>

#include "platform/desktop.h"
#include "platform/event_loop.h"
#include "platform/frame.h"
#include "platform/qt/bridge.h"
#include "platform/qt/input/gate.h"
#include "platform/qt/input/keys.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_text.h"

namespace platform {
namespace {

// An item may hold the name of a file, which can be wider than the screen.
constexpr int kWidestItemText = 480;

// Runs inside Qt: it may only note the choice or post it.
using ChoiceSink = std::function<void(const MenuChoice&)>;

void PostHighlight(const MenuChoice& place) {
  // The call runs later, when the menu may have become shorter, so the index is checked at that
  // time. An empty place or an index past the end tells the frame that nothing is highlighted.
  qt::PostToFrame([place](Frame& frame) {
    if (!place.menu || place.index >= std::ssize(place.menu->items)) return frame.OnMenuHighlight(nullptr);
    const MenuItem item = place.menu->items[size_t(place.index)];  // the handler may change the menu
    frame.OnMenuHighlight(&item);
  });
}

// Qt says nothing of a greyed item, though its help may tell why it is grey.
class GreyedItemWatch : public QObject {
public:
  // The menu is the parent and deletes the watch, so callers can create one and forget it.
  explicit GreyedItemWatch(QMenu& menu) : QObject(&menu), menu_(menu) { menu.installEventFilter(this); }

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() != QEvent::MouseMove) return false;
    QAction* pointed = menu_.actionAt(static_cast<QMouseEvent*>(event)->position().toPoint());
    // The exchange lets a greyed item report once when the mouse comes onto it, not at every move
    // within it. The pointer clears itself when Fill() deletes the action, so a new action at the
    // same address is not taken for the old one.
    if (std::exchange(pointed_, pointed) != pointed && pointed && !pointed->isEnabled()) pointed->hover();
    return false;
  }

private:
  QMenu& menu_;
  QPointer<QAction> pointed_;
};

bool HasItems(const Menu& menu);

// Calls HasItems() for submenus, which calls back here for their items. A submenu that holds
// nothing but separators is therefore left out, and so is a menu that holds nothing but such
// submenus.
bool IsShownItem(const MenuItem& item) {
  return !item.isSeparator && (!item.submenu || HasItems(*item.submenu));
}

bool HasItems(const Menu& menu) {
  return std::ranges::any_of(menu.items, IsShownItem);
}

void Fill(QMenu& widget, const Menu& menu, const ChoiceSink& onChoice);

QKeySequence ToQtKeys(Shortcut shortcut) {
  if (shortcut.key == Key::kNone) return {};
  const QKeyCombination keys(qt::ToQtModifiers(shortcut.modifiers), Qt::Key(qt::ToQtKey(shortcut.key)));
  return QKeySequence(keys);
}

QAction* AddItem(QMenu& widget, const MenuItem& item, const ChoiceSink& onChoice) {
  // The mnemonic flag keeps the "&" out of the measured width. The middle is cut, so the start and
  // the end of a file's name stay readable.
  const QString text = widget.fontMetrics().elidedText(ToQString(item.text), Qt::ElideMiddle, kWidestItemText,
                                                       Qt::TextShowMnemonic);
  if (item.submenu) {
    QMenu* submenu = widget.addMenu(text);
    new GreyedItemWatch(*submenu);
    Fill(*submenu, *item.submenu, onChoice);
    // The submenu is already filled, at every depth; the caller treats its action like that of a
    // plain item.
    return submenu->menuAction();
  }
  QAction* action = widget.addAction(text);
  action->setShortcut(ToQtKeys(item.shortcut));
  action->setShortcutVisibleInContextMenu(true);
  action->setShortcutContext(Qt::WidgetShortcut);  // only shown: our own table finds it
  // Qt flips the mark of a checkable action when it is chosen. An unchecked item is not checkable,
  // so it cannot gain a mark by itself; the next Fill() sets the marks from the items again.
  action->setCheckable(item.checked);
  action->setChecked(item.checked);
  return action;
}

void Fill(QMenu& widget, const Menu& menu, const ChoiceSink& onChoice) {
  // clear() deletes the menu's own actions but not the submenus, which are child widgets and would
  // pile up with every filling.
  qDeleteAll(widget.findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
  widget.clear();
  bool startsGroup = false;
  for (int index = 0; const MenuItem& item : menu.items) {
    // The index counts separators and items left out too, because PostHighlight() uses it on the
    // program's list and not on the widget's.
    const MenuChoice choice{&menu, index++, item.command};
    startsGroup |= item.isSeparator;
    if (!IsShownItem(item)) continue;
    // A separator is held back until an item follows it, and dropped if nothing stands above.
    // Separator, A, separator, empty submenu, separator, B thus becomes A, separator, B, with no
    // line at an end and none doubled.
    if (std::exchange(startsGroup, false) && !widget.isEmpty()) widget.addSeparator();
    QAction* action = AddItem(widget, item, onChoice);
    action->setEnabled(item.enabled);
    QObject::connect(action, &QAction::hovered, [choice] { PostHighlight(choice); });
    if (!item.submenu)
      QObject::connect(action, &QAction::triggered, [choice, onChoice] { onChoice(choice); });
  }
}

void FollowClosing(QMenu& widget) {
  QObject::connect(&widget, &QMenu::aboutToHide, [&widget] {
    PostHighlight({});
    // Qt connects a window to the application whenever it gets the keyboard, but forgets to take that back
    // when a menu closes: a menu that is kept would gather connections for as long as the program runs.
    QObject::disconnect(widget.windowHandle(), &QWindow::focusObjectChanged, qApp, nullptr);
  });
}

void PostCommand(const MenuChoice& choice) {
  // The modifiers are read now, at the choice; when the frame runs the call, the keys may have
  // been let go.
  qt::PostToFrame([command = choice.command, held = qt::Gate::Current()->ModifiersHandedOn()](Frame& frame) {
    frame.OnCommand(command, held);
  });
}

// An item in a greyed menu is greyed, whatever it says itself. Of several, an enabled one wins.
void Search(const Menu& menu, bool reachable, const std::function<bool(const MenuItem&)>& matches,
            std::optional<qt::MenuBar::Hit>& best) {
  for (const MenuItem& item : menu.items) {
    const bool enabled = reachable && item.enabled;
    if (item.submenu) {
      Search(*item.submenu, enabled, matches, best);
    } else if (!item.isSeparator && matches(item) && (!best || (enabled && !best->enabled))) {
      // The first match stays unless it is greyed and this one is enabled. If all are greyed, the
      // first is still reported, so the caller can tell a greyed shortcut from an unknown one.
      best = {item.command, enabled};
    }
  }
}

// Digits count as symbols here: "+" and "5" pass, "A" and the space do not.
bool IsSymbol(Key key) {
  return IsCharacterKey(key) && key != Key::kSpace && !QChar::isLetter(static_cast<char32_t>(key));
}

}  // namespace

std::string ShortcutText(Shortcut shortcut) {
  return ToQtKeys(shortcut).toString(QKeySequence::PortableText).toStdString();
}

// Returns when the menu has closed, with nothing if it was left without a choice or had no item to
// show. The choice is written into the local variable while RunUntil() runs, so that variable must
// outlive the widget.
std::optional<MenuChoice> PopUpMenu(const Menu& menu, const LongRect& anchor) {
  if (!HasItems(menu)) return std::nullopt;
  std::optional<MenuChoice> chosen;
  QMenu widget;
  Fill(widget, menu, [&chosen](const MenuChoice& choice) { chosen = choice; });
  FollowClosing(widget);
  new GreyedItemWatch(widget);

  const int height = widget.sizeHint().height();
  // The anchor is widened by a pixel each way, so that a mere point still covers something on the
  // screen.
  const LongRect usable = ScreenOf(anchor.InsetByPoint({-1, -1})).usable;
  // It opens above only if it does not fit below and does fit above. With a usable height from 0
  // to 1000, an anchor from 900 to 920 and a menu 200 high, 1120 is too low, so the menu starts at
  // 700.
  const bool above = anchor.bottom + height > usable.bottom && anchor.top - height >= usable.top;
  widget.popup({anchor.left, above ? anchor.top - height : anchor.bottom});
  RunUntil([&] { return !widget.isVisible(); });
  return chosen;
}

bool IsMenuOpen() {
  // Any pop-up of Qt counts here, not menus alone.
  return qt::Gate::Current() && QApplication::activePopupWidget();
}

namespace qt {

MenuBar::MenuBar(QWidget* parent) : QMenuBar(parent) {
  setNativeMenuBar(false);  // the desktop's would open without passing the gate
}

void MenuBar::SetMenus(const std::vector<Menu*>& menus) {
  // The same menus in the same order keep their widgets, and only their titles are read again.
  if (!std::equal(menus_.begin(), menus_.end(), menus.begin(), menus.end())) {
    menus_.assign(menus.begin(), menus.end());
    clear();
    qDeleteAll(findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
    for (const TWeakRef<Menu>& menu : menus_) {
      QMenu* widget = addMenu(QString());
      // Filling at the moment of opening shows marks and greyed items as they are then. The
      // reference is weak and held by value, so a menu that has gone leaves the widget unfilled.
      connect(widget, &QMenu::aboutToShow, [widget, menu] {
        if (menu) Fill(*widget, *menu, PostCommand);
      });
      FollowClosing(*widget);
      new GreyedItemWatch(*widget);
    }
  }
  ReadTitles();
}

void MenuBar::ReadTitles() {
  const QList<QAction*> titles = actions();
  for (qsizetype index = 0; const TWeakRef<Menu>& menu : menus_) {
    // Titles and menus are matched by position, which holds because SetMenus() adds exactly one
    // action for each menu, even for one that is hidden.
    QAction* title = titles[index++];
    const bool isShown = menu && HasItems(*menu);
    title->setText(isShown ? ToQString(menu->title) : QString());  // its mnemonic must go too
    title->setVisible(isShown);
    title->setEnabled(menu && menu->enabled);
  }
}

void MenuBar::AddShortcut(Shortcut shortcut, CommandNumber command) {
  unshownShortcuts_.emplace_back(shortcut, command);
}

// The exact keys come first, so an item that asks for Shift itself wins. Ctrl+Shift++ then falls
// back to Ctrl++, but Ctrl+Shift+S never to Ctrl+S, since letters are no symbols.
std::optional<MenuBar::Hit> MenuBar::FindShortcut(Shortcut pressed) const {
  if (pressed.key == Key::kNone) return std::nullopt;
  const std::optional<Hit> hit = FindExactly(pressed);
  if (hit || !pressed.modifiers.shift || !IsSymbol(pressed.key)) return hit;
  pressed.modifiers.shift = false;  // many keyboards need it to type the "+" of Ctrl++
  return FindExactly(pressed);
}

std::optional<MenuBar::Hit> MenuBar::FindExactly(Shortcut shortcut) const {
  if (const auto hit = FindItem([&](const MenuItem& item) { return item.shortcut == shortcut; })) return hit;
  const auto unshown =
      std::ranges::find(unshownShortcuts_, shortcut, &std::pair<Shortcut, CommandNumber>::first);
  if (unshown == unshownShortcuts_.end()) return std::nullopt;
  const CommandNumber command = unshown->second;
  // An unshown shortcut whose command also stands in a menu is greyed along with that item; a
  // command in no menu counts as enabled.
  return FindItem([&](const MenuItem& item) { return item.command == command; }).value_or(Hit{command, true});
}

std::optional<MenuBar::Hit> MenuBar::FindItem(const std::function<bool(const MenuItem&)>& matches) const {
  std::optional<Hit> best;
  for (const TWeakRef<Menu>& menu : menus_) {
    // A greyed menu is searched too: its items are found, but as greyed.
    if (menu) Search(*menu, menu->enabled, matches, best);
  }
  return best;
}

}  // namespace qt
}  // namespace platform
