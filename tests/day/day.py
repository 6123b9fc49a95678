"""One working day, as docs/tutorial.md tells it. Whoever changes one of the two changes the other."""
import shutil
from xml.etree import ElementTree

from designer import SOURCES, Designer, Texts
from screen import FOCUSED
from waiting import expect, until, until_equal

WORDS = {
    "en": {"stock": "Green tea,12\r\nRoasted tea,30\r\nTea cup,8\r\n", "comment": "Give the window a title",
           "remark": "/* Adds up the pieces. */", "thought": "/* Tomorrow: beep at an unknown code. */"},
    "ja": {"stock": "煎茶,12\r\nほうじ茶,30\r\n湯のみ,8\r\n", "comment": "ウィンドウに題名を付ける",
           "remark": "/* 個数を合計して表示する。 */", "thought": "/* 明日：不明なコードでは音を鳴らす予定。 */"},
}
CODES = [f"49{number * 1100110011 % 10**11:011}" for number in range(1, 21)]
TITLE = '//.Title = "Goods in";'


class Day:
    def __init__(self, desk, screen, language, takes_pictures):
        self.desk, self.screen, self.language = desk, screen, language
        self.words, self.texts = WORDS[language], Texts(language)
        self.designer = Designer(desk, screen, self.texts)
        self.takes_pictures, self.pictures = takes_pictures, {}
        self.working_copy = desk.home / "work/Stock"

    def steps(self):
        return [self.run_the_example, self.draw_a_form, self.write_the_handlers, self.find_the_fault,
                self.mend_the_fault, self.put_under_version_control, self.commit_a_change, self.pack,
                self.scan_twenty_codes, self.survive_a_crash]

    def run_the_example(self):
        """1. The designer opens with the example, and F5 runs it."""
        designer, screen = self.designer, self.screen
        shutil.copytree(SOURCES / "examples/shop", self.desk.home / "shop", copy_function=shutil.copyfile)
        designer.start(self.desk.home / "shop/Shop.ypm")
        designer.has_the_keys()
        designer.select_file("Shop")

        # Somebody else may have the usual port.
        designer.command("menu.run", "run.network")
        dialog = designer.dialog("network.title")
        designer.fill(dialog, "network.port", str(self.desk.reserve_port()))
        designer.confirm(dialog)

        screen.press("F5")
        shop = screen.main_window("yoxbrowser")
        shop.focused("text")
        screen.type("1001\n")
        shop.find("push button", "F1", that=lambda it: it.has(FOCUSED))
        title = ElementTree.parse(SOURCES / f"examples/shop/resource.{self.language}.xml").find("title").text
        until_equal("the shop's title", shop.name, title)
        self.picture("example")
        screen.press("alt+F4")
        designer.wait_for_end_of_run()
        designer.close_project("Shop")

    def draw_a_form(self):
        """2. A new project, and a form with fields, a list, a grid and a bound total."""
        designer, screen = self.designer, self.screen
        screen.press("ctrl+shift+n")
        dialog = designer.confirm(designer.dialog("project.newProjectTitle"), then="project.emptyWizardTitle")
        designer.fill(dialog, "project.wizardName", "Stock")
        designer.confirm(dialog)
        designer.select_file("Stock")
        screen.press("ctrl+n")
        dialog = designer.dialog("project.newFileTitle")
        designer.choose_kind(dialog, "project.newFormItem")
        designer.confirm(dialog)

        designer.wait_for_selection("Form")
        designer.rename("stock")
        designer.set(Width=480, Height=400)
        designer.draw("Button", "load", 16, 16, 280, 32, Title='"Load the stock"')
        designer.draw("TextBox", "code", 312, 16, 152, 32, InputMode="$ALPHA + $NUMERIC")
        designer.draw("FlexView", "articles", 16, 64, 280, 272, BgColor="$WHITE", CursorColor="$CCFFCC")
        designer.draw("ListBox", "scanned", 312, 64, 152, 272)
        designer.draw("NumberEdit", "stored", 16, 352, 136, 24)
        designer.draw("NumberEdit", "arrived", 172, 352, 136, 24)
        designer.draw("NumberEdit", "total", 328, 352, 136, 24)
        designer.unfold("articles")
        designer.insert_child("FlexRecord1", "FlexLabel", "article", Title='"Article"', Width=200)
        designer.insert_child("FlexRecord1", "FlexLabel", "pieces", Title='"Pieces"', Width=80)
        designer.unfold("scanned")
        designer.select_object("ListItem1")
        designer.rename("item")
        designer.select_object("total")
        designer.bind("Value", "^.stored.Value + ^.arrived.Value")
        self.picture("form")

        screen.press("ctrl+s")
        designer.name_file("menu.ozr")
        screen.press("alt+2")
        designer.wait_for_lines("NumberEdit total {", "X = 328;", "Y = 352;", "Width = 136;", "Height = 24;",
                                "Value &= ^.stored.Value + ^.arrived.Value;", "}")

    def write_the_handlers(self):
        """   Handlers, written with completion: one loads rows from the web server, one sends codes to it."""
        designer, screen = self.designer, self.screen
        (self.desk.www / "stock.csv").write_bytes(self.words["stock"].encode("cp932"))
        (self.desk.www / "arrived").touch()

        designer.begin_handler("code", "Touch")
        designer.write('if (Value != "") {',
                       f'^.server.get(^.arrived.Value, "{self.desk.server}/arrived?code=" + Value);',
                       "^.scanned.item.insert();",
                       "^.scanned.item[^.arrived.Value].Title = Value;",
                       "^.arrived.Value += 1;",
                       'Value = "";',
                       "}")
        designer.go_to("Form stock {", below=1)
        screen.press("Home")
        designer.write("httpAsyncSession server { }", "")

        designer.begin_handler("load", "Touch")
        designer.write("var list = new CSVDocument();", f'list.get("{self.desk.server}/stock.csv");')
        screen.type("\n^.art")
        until_equal("the completion", designer.offers, ["articles"])
        self.picture("completion")
        widths = {designer.editor().width_of(letter) for letter in "iW"}
        expect(max(widths) - min(widths) <= 1, "the script's font is proportional")
        screen.type("\n << list;\n")
        designer.wait_for_lines("^.articles << list;", "")
        designer.enter(self.words["remark"])
        screen.type("\n")
        designer.write("var sum = 0;",
                       "for (var i = 0; i < list.rows; i++) {",
                       "sum = Val(list.getCell(i, 1));",
                       "}",
                       "^.stored.Value = sum;",
                       "^.code.SetFocus();")

    def find_the_fault(self):
        """3. It stops at a breakpoint, and the watch shows a wrong sum."""
        designer, screen = self.designer, self.screen
        designer.go_to("^.stored.Value = sum;")
        screen.press("F9")
        self.run_to_the_breakpoint()
        designer.add_to_watch("sum")
        until_equal("the watched sum", lambda: designer.watched("sum"), "8")
        self.picture("breakpoint")
        screen.press("shift+F5")
        designer.wait_for_end_of_run()
        expect(designer.editor().has(FOCUSED), "after the run the keys do not go to the script")

    def mend_the_fault(self):
        """   Mended, it gives the right one. The traffic shows where the rows came from."""
        designer, screen = self.designer, self.screen
        designer.go_to("sum = Val(")
        screen.press("Home", *["Right"] * len("sum "), "plus")
        designer.wait_for_lines("sum += Val(list.getCell(i, 1));")
        runtime = self.run_to_the_breakpoint()
        until_equal("the watched sum", lambda: designer.watched("sum"), "50")
        screen.press("F5")
        self.wait_for_fields(runtime, "", "50", "0", "50")
        screen.main_window("yoxbrowser")
        designer.come_forward()

        request = f"GET {self.desk.server}/stock.csv"
        until(f'"{request}" in the traffic', lambda: any(
            request in row and "200 : OK" in row for row in designer.traffic().table()))
        screen.choose(designer.traffic(), request)
        screen.press("Return")
        first_row = self.words["stock"].split()[0]
        designer.window.find("text", that=lambda it: first_row in it.text())
        self.picture("traffic")
        screen.press("ctrl+w", "shift+F5")
        designer.wait_for_end_of_run()
        expect("stock (Form)" not in designer.output(), "the runs have left objects behind")

    def run_to_the_breakpoint(self):
        self.screen.press("F5")
        runtime = self.screen.main_window("yoxbrowser")
        self.wait_for_fields(runtime, "", "0", "0", "0")
        self.screen.click(runtime.find("push button", "Load the stock"))
        self.designer.has_the_keys()
        return runtime

    def wait_for_fields(self, runtime, *texts):
        """Of the fields code, stored, arrived and total."""
        until_equal("the form's fields", lambda: tuple(field.text() for field in runtime.all("text")), texts)

    def put_under_version_control(self):
        """4. The project goes into a repository, and comes back as a working copy."""
        designer, screen = self.designer, self.screen
        repository = self.desk.home / "repository"
        repository.mkdir()
        self.working_copy.parent.mkdir()

        designer.command("menu.vcs", "vcs.init")
        dialog = designer.dialog("cvs.initTitle")
        designer.fill(dialog, "cvs.initFolder", str(repository))
        designer.confirm(dialog)
        designer.wait_for_output(self.texts("cvs.created").replace("%1", str(repository)))

        designer.select_file("Stock")
        designer.command("menu.vcs", "vcs.upload")
        dialog = designer.confirm(designer.dialog("cvs.filterTitle"), then="cvs.uploadTitle")
        designer.confirm(dialog)
        designer.wait_for_cvs("N Stock/menu.ozr")
        designer.close_project("Stock")

        screen.press("ctrl+shift+n")
        dialog = designer.dialog("project.newProjectTitle")
        designer.choose_kind(dialog, "cvs.wizard")
        dialog = designer.confirm(dialog, then="cvs.downloadTitle")
        designer.fill(dialog, "cvs.module", "Stock")
        designer.fill(dialog, "cvs.downloadFolder", str(self.working_copy.parent))
        designer.answer(designer.confirm(dialog, then=""), "alt+" + self.texts.mnemonic("consent.allow"))
        designer.wait_for_cvs("U Stock/menu.ozr")

    def commit_a_change(self):
        """   A change is committed, and its difference read."""
        designer, screen = self.designer, self.screen
        designer.open_form("stock(menu.ozr)")
        screen.press("alt+2")
        designer.go_to("$DESIGNTIME", below=1)
        screen.press("Home", "shift+End")
        designer.write(TITLE)

        designer.command("menu.vcs", "vcs.commit")
        dialog = designer.dialog("cvs.commitTitle")
        designer.fill(dialog, "cvs.comment", self.words["comment"])
        designer.confirm(dialog, "ctrl+Return")
        designer.wait_for_cvs("new revision: 1.2")

        screen.press("alt+3")
        revisions = designer.list_with("cvs.revision")
        until_equal("the revisions", lambda: [(row[0], row[-1]) for row in revisions.table()],
                    [("1.1", "Initial revision"), ("1.2", self.words["comment"])])
        designer.has_the_keys()
        screen.choose(revisions, "1.1")
        screen.press("shift+Down", "alt+" + self.texts.mnemonic("cvs.diff"))
        difference = designer.window.find("text", that=lambda it: "diff -r1.1 -r1.2" in it.text()).text()
        changes = [line.expandtabs(0) for line in difference.splitlines() if line.startswith(("<", ">"))]
        expect(changes == [f"< /* {self.texts('design.writeInitialCode')} */", f"> {TITLE}"], difference)
        designer.has_the_keys()
        self.picture("difference")

    def pack(self):
        """5. It is packed, and the archive put on the web server."""
        designer = self.designer
        designer.select_file("Stock")
        designer.command("menu.project", "project.editSettings")
        dialog = designer.dialog("project.projectSettingsTitle")
        designer.fill(dialog, "project.startupScript", "menu.ozr")
        designer.confirm(dialog)

        designer.command("menu.project", "project.pack")
        dialog = designer.name_file("Stock.oza", then="project.packTitle")
        designer.confirm(dialog)
        designer.wait_for_output(self.texts("project.packed"))
        shutil.copy(self.working_copy / "Stock.oza", self.desk.www)

    def scan_twenty_codes(self):
        """   The runtime starts by that URL, and loses none of twenty codes."""
        screen = self.screen
        process = self.desk.start_ours("yoxbrowser", f"{self.desk.server}/Stock.oza")
        runtime = screen.main_window("yoxbrowser")
        until_equal("the window's title", runtime.name, "Goods in")
        screen.click(runtime.find("push button", "Load the stock"))
        self.wait_for_fields(runtime, "", "50", "0", "50")
        runtime.focused("text")

        # The clerk waits for the count: what comes while a handler has long been busy is dropped on purpose.
        for count, code in enumerate(CODES, 1):
            screen.type(code + "\n")
            self.wait_for_fields(runtime, "", "50", str(count), str(50 + count))
        until_equal("the codes at the server",
                    lambda: sorted(line for line in self.desk.requests() if "/arrived" in line),
                    sorted(f"200 GET /arrived?code={code}" for code in CODES))
        self.picture("scanning", runtime)
        process.ends_well(lambda: screen.press("alt+F4"))
        self.designer.has_the_keys()

    def survive_a_crash(self):
        """6. The designer is killed, and what was typed comes back from the backup."""
        designer, screen = self.designer, self.screen
        designer.command("menu.tools", "tools.options")
        dialog = designer.dialog("options.title")
        screen.focus(dialog.find("spin box", self.texts("options.autoBackup")))
        screen.press("ctrl+a", "5")
        designer.confirm(dialog)

        screen.press("alt+2")
        designer.go_to(TITLE)
        screen.press("End", "Return")
        designer.wait_for_lines(TITLE, "")
        thought = self.words["thought"]
        designer.enter(thought)
        script, lock = self.working_copy / "menu.ozr", self.working_copy / "menu_ozr.lck"
        until("the backup", lambda: thought.encode() in lock.read_bytes())
        designer.process.kill()
        expect(thought not in script.read_text("cp932"), "the thought was saved, so there is nothing to recover")

        designer.start(self.working_copy / "Stock.ypm")
        question = designer.dialog()
        question.find("push button", self.texts("project.recover"))
        self.picture("recovery", question)
        designer.answer(question, "alt+" + self.texts.mnemonic("project.recover"))
        designer.wait_for_selection("stock")
        screen.press("alt+2")
        designer.wait_for_lines(TITLE, thought)
        designer.process.ends_well(lambda: screen.press("ctrl+q"))
        expect(thought in script.read_text("cp932"), "the file lacks what was recovered")
        expect(not lock.exists(), "the lock is still there")

    def picture(self, name, window=None):
        if self.takes_pictures:
            self.pictures[name] = self.screen.calm_picture(window)
