#!/usr/bin/python3
"""Works a program by nothing but what it tells a screen reader, and prints what that would say.

  press ROLE NAME | set ROLE NAME NUMBER | write ROLE NAME TEXT     any number of them, one after the other

Each waits until the screen shows an enabled control of that role and name. While a dialog is open, only that is looked at:
it keeps the other windows from the user.
"""
import sys
import time

import gi

gi.require_version("Atspi", "2.0")
from gi.repository import Atspi, GLib

PATIENCE = 60
NEEDED = Atspi.StateType.SHOWING, Atspi.StateType.ENABLED


def children(node):
    found = [node.get_child_at_index(index) for index in range(node.get_child_count())]
    return [child for child in found if child]


def windows_in_reach():
    windows = [window for program in children(Atspi.get_desktop(0)) for window in children(program)]
    dialogs = [window for window in windows if window.get_role_name() == "dialog" and is_usable(window)]
    return dialogs[-1:] or windows


def is_usable(control):
    return all(control.get_state_set().contains(state) for state in NEEDED)


def parts(node):
    for child in children(node):
        yield child
        yield from parts(child)


def find(role, name):
    end = time.monotonic() + PATIENCE
    while time.monotonic() < end:
        try:
            for control in (part for window in windows_in_reach() for part in parts(window)):
                if (control.get_role_name(), control.get_name()) == (role, name) and is_usable(control):
                    return control
        except GLib.Error:
            pass  # it went while we looked
        time.sleep(0.1)
    sys.exit(f"There is no {role} “{name}”.")


def say(control):
    owner = control
    while owner and owner.get_role_name() not in ("dialog", "frame"):
        owner = owner.get_parent()
    print(f"{control.get_role_name()} “{control.get_name()}” in “{owner.get_name() if owner else ''}”", flush=True)


steps = iter(sys.argv[1:])
for step in steps:
    control = find(next(steps), next(steps))
    say(control)
    if step == "press":
        control.do_action(0)
    elif step == "set":
        control.set_current_value(float(next(steps)))
    else:
        control.set_text_contents(next(steps))
