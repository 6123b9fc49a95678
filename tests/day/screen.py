"""Eyes and hands: the screen is read as a screen reader does it, and worked with real keys and a real pointer."""
import collections
import re

import dbus
from PIL import Image, ImageChops

import waiting
from desk import SCREEN
from waiting import until, until_equal

ATSPI = "org.a11y.atspi."
ACTIVE, FOCUSED, SHOWING = 1, 12, 25
DIALOGS = {"dialog", "alert message"}
NOT_SEARCHED = {"tree", "table", "list", "tool bar", "menu bar"}


class Widget:
    def __init__(self, bus, program, path):
        self.bus, self.program, self.path = bus, program, path

    def call(self, interface, method, signature="", *arguments, gone=None):
        """Answers "gone" when the widget or its program is there no more."""
        try:
            return self.bus.call_blocking(self.program, self.path, interface, method, signature, arguments,
                                          waiting.LIMIT)
        except dbus.DBusException:
            return gone

    def property(self, interface, name, gone):
        return self.call(dbus.PROPERTIES_IFACE, "Get", "ss", ATSPI + interface, name, gone=gone)

    def name(self):
        return str(self.property("Accessible", "Name", ""))

    def role(self):
        return str(self.call(ATSPI + "Accessible", "GetRoleName", gone=""))

    def text(self):
        return str(self.call(ATSPI + "Text", "GetText", "ii", 0, -1, gone=""))

    def has(self, state):
        return bool(self.call(ATSPI + "Accessible", "GetState", gone=[0])[0] >> state & 1)

    def box(self):
        """Left, top, width and height on the screen."""
        return tuple(map(int, self.call(ATSPI + "Component", "GetExtents", "u", 0, gone=(0, 0, 0, 0))))

    def width_of(self, letter):
        return self.call(ATSPI + "Text", "GetCharacterExtents", "iu", self.text().index(letter), 0)[2]

    def children(self):
        return [Widget(self.bus, *child) for child in self.call(ATSPI + "Accessible", "GetChildren", gone=[])]

    def all(self, role, name=""):
        """What shows inside, has that role (any, if none is given), and a name that begins so."""
        for child in self.children():
            if child.has(SHOWING):
                its_role = child.role()
                if role in (its_role, "") and child.name().startswith(name):
                    yield child
                if its_role not in NOT_SEARCHED:
                    yield from child.all(role, name)

    def find(self, role, name="", that=lambda widget: True):
        return until(f'the {role} "{name}"', lambda: next(filter(that, self.all(role, name)), None))

    def focused(self, role):
        return self.find(role, that=lambda widget: widget.has(FOCUSED))

    def rows(self):
        """Of a list, tree or table: each row as a list of its cells."""
        width = self.property("Table", "NColumns", 1) or 1
        cells = [child for child in self.children() if not child.role().endswith("header")]
        return [cells[start:start + width] for start in range(0, len(cells), width)]

    def headings(self):
        return [child.name() for child in self.children() if child.role() == "column header"]

    def table(self):
        return [[cell.name() for cell in row] for row in self.rows()]

    def describe(self, depth=0):
        role, name = self.role(), self.name()
        text = self.text() if role == "text" else ""
        if name or text or self.has(FOCUSED):
            yield f"{'  ' * depth}{role} {name!r} {text and repr(text)}" + " (focused)" * self.has(FOCUSED)
            depth += 1
        if role in ("tree", "table"):
            yield from (f"{'  ' * depth}{row}" for row in self.table())
        elif role not in ("tool bar", "menu bar"):
            for child in self.children():
                if child.has(SHOWING):
                    yield from child.describe(depth)


class Screen:
    def __init__(self, desk):
        self.desk = desk
        self.aside = 8
        self.root = Widget(dbus.bus.BusConnection(desk.accessibility), ATSPI + "Registry",
                           "/org/a11y/atspi/accessible/root")

    # Eyes

    def windows(self, program=""):
        return [window for application in self.root.children() if application.name().startswith(program)
                for window in application.children() if window.has(SHOWING)]

    def window(self, program, what, that):
        return until(f"{what} of {program}", lambda: next(filter(that, self.windows(program)), None))

    def main_window(self, program):
        """Waits until it has the keys, and no dialog is left."""
        until(f"the end of the dialogs of {program}",
              lambda: not any(window.role() in DIALOGS for window in self.windows(program)))
        return self.window(program, "the active main window", lambda it: it.role() == "frame" and self.has_keys(it))

    def has_keys(self, window):
        """The X server must agree: Qt calls a window active before the window manager has got round to it."""
        if not window.has(ACTIVE):
            return False
        focus = self.desk.run("xdotool", "getwindowfocus", "getwindowgeometry", may_fail=True)
        return "Geometry: {}x{}\n".format(*window.box()[2:]) in focus

    def describe(self):
        return "\n".join(line for window in self.windows() for line in window.describe())

    def picture(self):
        pixels = (self.desk.folder / "Xvfb_screen0").read_bytes()[-SCREEN[0] * SCREEN[1] * 4:]
        return Image.frombytes("RGB", SCREEN, pixels, "raw", "BGRX")

    def calm_picture(self, window=None):
        """When the screen has stopped changing; a window comes with its frame."""
        self.xdotool("mousemove", *SCREEN)
        last = collections.deque(maxlen=8)

        def is_calm():
            last.append(self.picture())
            left, _, right, _ = ImageChops.difference(last[0], last[-1]).getbbox() or (0, 0, 0, 0)
            return len(last) == last.maxlen and right - left < 20  # a caret or a lamp may blink

        until("a calm screen", is_calm)
        if not window:
            return last[0]
        left, top, width, height = window.box()
        return last[0].crop((left - 1, top - 18, left + width + 1, top + height + 5))

    # Hands

    def xdotool(self, *words):
        self.desk.run("xdotool", *map(str, words))

    def press(self, *keys):
        """Function keys go by their codes: with newer keymaps, xdotool holds Alt for their names."""
        self.xdotool("key", "--delay", 0, *(re.sub(r"\bF(\d)$", lambda it: str(66 + int(it[1])), key) for key in keys))

    def type(self, text):
        """As fast as a bar-code reader."""
        self.xdotool("type", "--delay", 0, "--", text.replace("\n", "\r"))

    def click(self, widget):
        """Near its top, and never twice on one spot, which could count as a double click."""
        left, top, width, _ = widget.box()
        self.aside = -self.aside
        self.xdotool("mousemove", left + width // 2 + self.aside, top + 8, "click", "--delay", 0, 1)

    def focus(self, widget):
        if not widget.has(FOCUSED):
            self.click(widget)
            until(f'the focus in the {widget.role()} "{widget.name()}"', lambda: widget.has(FOCUSED))

    def drag(self, start, end):
        self.xdotool("mousemove", *start, "mousedown", 1, "mousemove", *end, "mouseup", 1)

    def enter(self, field, text):
        """The keyboard has no Japanese: that goes in whole, as it does from an input method."""
        if text.isascii():
            self.type(text)
        else:
            caret = field.property("Text", "CaretOffset", 0)
            field.call(ATSPI + "EditableText", "InsertText", "isi", caret, text, len(text))
            field.call(ATSPI + "Text", "SetCaretOffset", "i", caret + len(text))

    def fill(self, field, text):
        self.focus(field)
        if field.text():  # in an empty one, the keys could come after Japanese, which takes another way
            self.press("ctrl+a", "BackSpace")
            until_equal("the emptied field", field.text, "")
        self.enter(field, text)
        until_equal("the field's text", field.text, text)

    def choose(self, view, name):
        """Goes to a row with the arrow keys."""
        place = until(f'the row "{name}"', lambda: [n for n, row in enumerate(view.table()) if name in row])[0]
        self.focus(view)
        step = "Right" if view.role() == "list" else "Down"
        self.press("Home", *[step] * place)
        until(f'the cursor in the row "{name}"', lambda: any(
            cell.has(FOCUSED) for row in view.rows()[place:place + 1] for cell in row))
