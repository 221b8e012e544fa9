#!/usr/bin/python3
"""The other program in the tests of the clipboard, of drag and drop and of file managers, written with GTK.

  save FILE | describe FILE | paste     do that and end
  copy | drag-image | drag-file URI... | give-away | drop | keep-clipboard | launch COMMAND
                                        show a window of 200 pixels square at 1100,100, print "ready" and stay

Its own picture has three squares: red, see-through and blue. Of a picture that it gets, it prints the size and the
colours along the middle row, as RRGGBBAA, one for each square.

"give-away" is a drag that only lets its picture be moved, and prints what it is told in the end. "keep-clipboard"
is asked to take over the picture of a program that ends, and prints what it gets.

A click in "launch" runs the command as a file manager does, which tells the desktop of it.

When the other program has twice asked about the same place during a drag, so that it has the first answer, a file
"welcome" appears in the current folder.
"""
import pathlib
import sys

import gi

gi.require_version("Gdk", "3.0")
gi.require_version("Gtk", "3.0")
from gi.repository import Gdk, GdkPixbuf, Gio, Gtk

SQUARE = 20
role, *arguments = sys.argv[1:]
asked_at = -9, -9


def tell(*words):
    print(*words, flush=True)


def own_picture():
    picture = GdkPixbuf.Pixbuf.new(GdkPixbuf.Colorspace.RGB, True, 8, 3 * SQUARE, SQUARE)
    for index, color in enumerate((0xFF0000FF, 0xFFFFFF00, 0x0000FFFF)):
        picture.new_subpixbuf(index * SQUARE, 0, SQUARE, SQUARE).fill(color)
    return picture


def describe(picture):
    if not picture:
        return tell("nothing")
    picture = picture.add_alpha(False, 0, 0, 0)
    width, height = picture.get_width(), picture.get_height()
    row = picture.get_pixels()[height // 2 * picture.get_rowstride():]
    tell(f"{width}x{height}", *(row[4 * x:4 * x + 4].hex() for x in range(SQUARE // 2, width, SQUARE)))


def give(_widget, _context, data, *_rest):
    if role == "drag-file":
        data.set_uris(arguments)
    else:
        data.set_pixbuf(own_picture())


def hover(_widget, _context, x, y, _time):
    global asked_at
    if abs(x - asked_at[0]) + abs(y - asked_at[1]) <= 1:
        pathlib.Path("welcome").touch()
    asked_at = x, y


def take(_widget, _context, _x, _y, data, *_rest):
    if data.get_uris():
        tell(*data.get_uris())
    elif data.get_text():
        tell(data.get_text())
    else:
        describe(data.get_pixbuf())


def told(_widget, context):
    tell(*context.get_selected_action().value_nicks)


def keep(_widget, request):
    picture = clipboard.wait_for_image()
    describe(picture)
    clipboard.set_image(picture)
    Gdk.selection_send_notify(
        request.requestor, request.selection, request.target, request.property, request.time)
    return True


def launch(box, press):
    context = box.get_display().get_app_launch_context()
    context.set_timestamp(press.time)
    flags = Gio.AppInfoCreateFlags.SUPPORTS_STARTUP_NOTIFICATION
    Gio.AppInfo.create_from_commandline(arguments[0], None, flags).launch([], context)


def show_window():
    window, box = Gtk.Window(default_width=200, default_height=200), Gtk.EventBox()
    window.add(box)
    if role == "copy":
        clipboard.set_image(own_picture())
    elif role == "keep-clipboard":
        window.realize()
        Gtk.selection_owner_set(window, Gdk.Atom.intern("CLIPBOARD_MANAGER", False), Gdk.CURRENT_TIME)
        window.connect("selection-request-event", keep)
    elif role == "launch":
        box.connect("button-press-event", launch)
    elif role == "drop":
        box.drag_dest_set(Gtk.DestDefaults.ALL, [], Gdk.DragAction.COPY)
        box.drag_dest_add_uri_targets()
        box.drag_dest_add_image_targets()
        box.drag_dest_add_text_targets()
        box.connect("drag-motion", hover)
        box.connect("drag-data-received", take)
    else:
        actions = Gdk.DragAction.MOVE if role == "give-away" else Gdk.DragAction.COPY | Gdk.DragAction.MOVE
        box.drag_source_set(Gdk.ModifierType.BUTTON1_MASK, [], actions)
        if role == "give-away":
            box.connect("drag-end", told)
        if role == "drag-file":
            box.drag_source_add_uri_targets()
        else:
            box.drag_source_add_image_targets()
        box.connect("drag-data-get", give)
    window.move(1100, 100)
    window.connect("map-event", lambda *_rest: tell("ready"))
    window.show_all()
    Gtk.main()


clipboard = Gtk.Clipboard.get(Gdk.SELECTION_CLIPBOARD)
if role == "save":
    own_picture().savev(arguments[0], arguments[0].rsplit(".", 1)[1], [], [])
elif role == "describe":
    describe(GdkPixbuf.Pixbuf.new_from_file(arguments[0]))
elif role == "paste":
    describe(clipboard.wait_for_image())
else:
    show_window()
