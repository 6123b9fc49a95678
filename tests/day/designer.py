"""The moves that one makes in the designer. Its texts go by their names in lang/designer, so any language will do."""
import re
import time
from pathlib import Path

from screen import ATSPI, DIALOGS, FOCUSED, SHOWING
from waiting import until

SOURCES = Path(__file__).resolve().parents[2]
PROGRAM = "yoxdesigner"


class Texts:
    def __init__(self, language):
        rows = (line.split("\t") for table in (SOURCES / "lang/designer").glob("*.tsv")
                for line in table.read_text("utf-8").splitlines())
        self.texts = {row[0]: row[1 if language == "ja" else 2] for row in rows if len(row) == 3}

    def __call__(self, name):
        """Without its mnemonic, and without the colon or dots at its end."""
        return re.sub(r"\(&.\)|&|[:.]+$", "", self.texts[name])

    def mnemonic(self, name):
        return re.search("&(.)", self.texts[name])[1].lower()


class Designer:
    def __init__(self, desk, screen, texts):
        self.desk, self.screen, self.texts = desk, screen, texts

    def start(self, *files):
        self.process = self.desk.start_ours(PROGRAM, *files)

    def has_the_keys(self):
        self.window = self.screen.main_window(PROGRAM)

    def come_forward(self):
        """As from a task bar."""
        self.screen.xdotool("search", "--onlyvisible", "--name", f" - {PROGRAM}$", "windowactivate")
        self.has_the_keys()

    # Menus and dialogs

    def command(self, menu, item):
        self.screen.press("alt+" + self.texts.mnemonic(menu), self.texts.mnemonic(item))

    def dialog(self, title=None):
        name = self.texts(title) if title else ""
        return self.screen.window(PROGRAM, f'the dialog "{name}"', lambda it: it.role() in DIALOGS
                                  and it.name().startswith(name) and self.screen.has_keys(it))

    def fill(self, dialog, label, text):
        self.screen.press("alt+" + self.texts.mnemonic(label))
        field = dialog.find("", self.texts(label), that=lambda it: it.role() != "label" and it.has(FOCUSED))
        self.screen.fill(next(field.all("text"), field), text)

    def answer(self, question, key):
        """Such a question protects the user: it takes no key before a pause, in which somebody reads it."""
        time.sleep(0.6)
        return self.confirm(question, key)

    def confirm(self, dialog, key="Return", then=None):
        self.screen.press(key)
        until(f'the end of the dialog "{dialog.name()}"', lambda: not dialog.has(SHOWING))
        return self.has_the_keys() if then is None else self.dialog(then)

    def name_file(self, name, then=None):
        dialog = self.dialog()
        self.screen.fill(dialog.focused("text"), name)
        return self.confirm(dialog, then=then)

    def choose_kind(self, dialog, kind):
        self.screen.choose(dialog.find("list"), self.texts(kind))

    # Panes

    def pane(self, name):
        """Qt 6.11 calls it a panel."""
        return self.window.find("", self.texts(name), that=lambda it: it.role() in ("frame", "panel"))

    def turn_to(self, place, tab):
        page = place.find("page tab", self.texts(tab))
        page.call(ATSPI + "Action", "DoAction", "i", 0)
        until(f'the tab "{page.name()}"', lambda: page.has(FOCUSED))
        return place

    def list_with(self, column):
        return self.window.find("tree", that=lambda it: self.texts(column) in it.headings())

    def output(self):
        return self.turn_to(self.pane("pane.output"), "output.result").find("text").text()

    def wait_for_output(self, text):
        until(f'"{text}" in the output', lambda: text in self.output())

    def wait_for_cvs(self, line):
        ended = self.texts("program.ended").replace("%1", "0").replace("%2", "0")
        until(f'cvs to say "{line}" and end well', lambda: ended in self.output().partition(line)[2])
        self.has_the_keys()

    def select_file(self, name):
        self.screen.choose(self.pane("pane.project").find("tree"), name)

    def open_form(self, name):
        self.select_file(self.texts("project.formFolder"))
        self.screen.press("Right")
        self.select_file(name)
        self.screen.press("Return")
        self.pane("pane.property").find("tree")

    def close_project(self, name):
        self.select_file(name)
        self.command("menu.file", "project.releaseProject")
        until(f"the end of the project {name}", lambda: name not in self.pane("pane.project").name())

    def select_object(self, name):
        self.screen.choose(self.pane("pane.object").find("tree"), name)
        self.wait_for_selection(name)

    def unfold(self, name):
        self.select_object(name)
        self.screen.press("Right")

    def wait_for_selection(self, name):
        until(f"the properties of {name}", lambda: f"[{name}" in self.pane("pane.property").name())

    # The drawing

    def draw(self, kind, name, left, top, width, height, **properties):
        self.screen.choose(self.pane("pane.classes").find("tree"), kind)
        x, y, _, _ = self.window.find("panel", "Form").box()
        self.screen.drag((x + left, y + top), (x + left + width - 1, y + top + height - 1))
        self.wait_for_selection(kind)
        self.rename(name)
        self.set(**properties)

    def insert_child(self, parent, kind, name, **properties):
        self.select_object(parent)
        self.screen.press("Menu", self.texts.mnemonic("design.insertChild"))
        dialog = self.dialog("design.insertChildTitle")
        self.screen.choose(dialog.find("tree"), kind)
        self.confirm(dialog)
        self.wait_for_selection(kind)
        self.rename(name)
        self.set(**properties)

    def rename(self, name):
        self.set(**{"(Name)": name})
        self.wait_for_selection(name + "]")

    def properties(self, tab="design.byName"):
        return self.turn_to(self.pane("pane.property"), tab).find("tree")

    def set(self, **properties):
        for name, value in properties.items():
            grid = self.properties()
            self.screen.choose(grid, name)
            self.screen.type(f"{value}\n")
            until(f"{name} = {value}", lambda: grid.has(FOCUSED) and [name, str(value)] in
                  [row[1:] for row in grid.table()])

    def bind(self, name, expression):
        self.set(**{name: expression})
        self.screen.press("space")

    # The script

    def editor(self):
        """Its upper half, which is folded away, has no height."""
        return self.window.find("text", that=lambda it: it.text().startswith("Form ") and it.box()[3] > 0)

    def script(self):
        """Its lines, without their indentation."""
        return [line.strip() for line in self.editor().text().splitlines()]

    def wait_for_lines(self, *lines):
        until("these lines in the script:\n" + "\n".join(lines), lambda: "\n".join(lines) in "\n".join(self.script()))

    def write(self, *lines):
        self.screen.type("\n".join(lines))
        self.wait_for_lines(*lines)

    def enter(self, text):
        self.screen.enter(self.editor(), text)
        self.wait_for_lines(text)

    def go_to(self, text, below=0):
        """To the first line with that text, or one below it."""
        place = until(f'"{text}" in the script', lambda: [n for n, line in enumerate(self.script()) if text in line])[0]
        self.screen.focus(self.editor())
        # In one go: the dialog gets the number that is typed while it opens.
        self.screen.xdotool("key", "--delay", 10, "ctrl+g", *str(place + below + 1), "Return")
        self.has_the_keys()

    def begin_handler(self, name, event):
        """Leaves the comments of the new function selected, to be typed over."""
        self.screen.press("alt+1")
        self.pane("pane.property").find("tree")
        self.select_object(name)
        self.screen.choose(self.properties("design.events"), event)
        self.screen.press("Return")
        self.go_to(f"On{event}(", below=1)
        self.screen.press("Home", "shift+Down", "shift+End")

    def offers(self):
        """What the completion's list has chosen."""
        lists = [it for it in self.screen.windows(PROGRAM) if it.role() == "list"]
        return [item.name() for it in lists for item in it.children() if item.has(FOCUSED)]

    # Test runs

    def wait_for_end_of_run(self):
        until("the end of the run", lambda: not self.screen.windows("yoxbrowser"))
        self.has_the_keys()
        self.pane("pane.classes")

    def add_to_watch(self, symbol):
        self.screen.choose(self.list_with("watch.symbol"), "")
        self.screen.type(symbol + "\n")

    def watched(self, symbol):
        """Opens the symbol's row, and reads its Value."""
        watch = self.list_with("watch.symbol")
        if len(watch.rows()) == 1:
            self.screen.choose(watch, symbol)
            self.screen.press("Right")
        return dict(row for row in watch.table() if len(row) == 2).get("Value")

    def traffic(self):
        self.turn_to(self.pane("pane.output"), "output.accessLog")
        return self.list_with("traffic.request")
