// Forms with random bindings between a record, fields, ticks, lists and the columns of a grid. What the user
// enters stays until something that the expression reads has another value, whatever methods run meanwhile.
// ENTERED_STEPS makes it longer, and each time another one.
#include "platform/base/text/codepage.h"
#include "tests/flexview/grid_fixture.h"

#include <random>
#include <set>
#include <thread>

namespace {

// None of them changes what a binding reads. F and L are the names of a field and a list.
constexpr const char* calls[] = {
    "//.MessageBox(\"?\")", "m.MessageBox(\"?\")",       "m.SetTimer(5000)",     "m.RemoveTimer()",
    "//.SetCursor(1)",      "//.ResetCursor()",          "//.DecideValue()",     "m.grid.SetScrollPos(0)",
    "m.F.SetFocus()",       "m.F.MoveFocus()",           "//.rec.b = //.rec.b",  "m.L.lines.Insert()",
    "//.rec.c.concat()",    "//.rec.Append(new String)", "m.F.SetMargins(1, 1)", "//.Eval(\"var x = 1;\")"};

struct Bound {
    enum Kind { Plain, Field, Tick, List, Column } kind;
    std::string name;
    std::vector<size_t> sources; // that stand before it
    std::string value;
    int place = 0; // among those of its kind

    std::string Path() const {
        switch (kind) {
        case Plain: return "//.rec." + name;
        case Tick: return "//.main." + name + ".tick.Selected";
        case Column: return "//.main.grid.GetRow(0)." + name + ".Value";
        default: return "//.main." + name + ".Value";
        }
    }
};

class EnteredValues : public GridTest {
protected:
    int Below(size_t limit) { return static_cast<int>(random_() % limit); }

    // The model

    std::string Computed(const Bound& bound) const {
        std::string value;
        for (const size_t source : bound.sources) value += all_[source].value;
        return bound.kind != Bound::Tick ? value : std::atof(value.c_str()) > 4 ? "1" : "0";
    }
    void Change(size_t changed, const std::string& value) {
        if (std::exchange(all_[changed].value, value) == value) return;
        std::set<size_t> hits{changed};
        for (size_t each = changed + 1; each < all_.size(); each++) {
            Bound& bound = all_[each];
            const bool isHit =
                std::ranges::any_of(bound.sources, [&](size_t at) { return hits.contains(at); });
            const std::string next = isHit ? Computed(bound) : bound.value;
            if (std::exchange(bound.value, next) != next) hits.insert(each);
        }
    }

    // The form

    std::string ExpressionOf(const Bound& bound) {
        std::string expression;
        for (const size_t source : bound.sources) {
            const bool isText = all_[source].kind == Bound::Plain || all_[source].kind == Bound::Field;
            const char* function = isText && Below(2) ? (Below(2) ? "Trim" : "") : "Str";
            expression += (expression.empty() ? "" : " + ") + (function + ("(" + all_[source].Path())) + ")";
        }
        if (bound.kind == Bound::Tick) return "Val(" + expression + ") > 4";
        return expression + (bound.kind == Bound::Field && Below(4) == 0 ? " + missing" : "");
    }

    // A list has lines for one digit only.
    void Add(Bound::Kind kind) {
        Bound bound{kind, "n" + std::to_string(all_.size()), {}, {}, 0};
        for (const Bound& each : all_) bound.place += each.kind == kind;
        const size_t choice = kind == Bound::List ? 3 : all_.size();
        for (int count = kind == Bound::List ? 1 : 1 + Below(2); count > 0; count--) {
            const size_t source = Below(choice);
            if (all_[source].kind != Bound::Column) bound.sources.push_back(source);
        }
        if (bound.sources.empty()) bound.sources.push_back(0);
        bound.value = Computed(bound);
        const std::string value = " &= " + ExpressionOf(bound) + "; ",
                          top = "Y = " + std::to_string(25 * bound.place) + "; Height = 20; Width = 50; ";
        switch (kind) {
        case Bound::Field:
            controls_ += "TextBox " + bound.name + " { " + top + "Value" + value + "}\n";
            break;
        case Bound::Tick:
            controls_ += "CheckBox " + bound.name + " { X = 60; " + top +
                         "CheckItem tick { Width = 50; Height = 20; Selected" + value + "} }\n";
            break;
        case Bound::List:
            controls_ += "ListBox " + bound.name + " { X = " + std::to_string(120 + 60 * bound.place) +
                         "; Width = 50; Height = 250; ListItem lines[10]; Value" + value + "}\n";
            break;
        default: columns_ += "FlexTextBox " + bound.name + " { Width = 60; Value" + value + "}\n";
        }
        all_.push_back(bound);
    }

    void OpenNewForm() {
        all_ = {{Bound::Plain, "a", {}, "1"}, {Bound::Plain, "b", {}, "2"}, {Bound::Plain, "c", {}, "3"}};
        controls_ = columns_ = {};
        std::vector<Bound::Kind> kinds{Bound::Field, Bound::Field, Bound::Tick, Bound::List, Bound::Column};
        for (int more = Below(6); more > 0; more--) kinds.push_back(Below(2) ? Bound::Field : Bound::Tick);
        if (Below(2)) kinds.push_back(Bound::List);
        if (Below(2)) kinds.push_back(Bound::Column);
        std::ranges::shuffle(kinds, random_);
        for (const Bound::Kind kind : kinds) Add(kind);
        OpenSource("Record rec { String a = \"1\"; String b = \"2\"; String c = \"3\"; }\n"
                   "Form main { Width = 480; Height = 400;\n" +
                       controls_ + "FlexView grid { X = 240; Width = 200; Height = 120; FlexRecord row {\n" +
                       columns_ + "} } }",
                   Edition::Run, 0x4124); // with more methods
        grid = &static_cast<OzrFlexView&>(Find("root.main.grid"));
        window = grid->GetWindowHandle();
        Run("//.main.grid.InsertRow(2);");
        done_ = controls_ + columns_;
    }

    // What happens to it

    const Bound& Any(Bound::Kind kind) {
        const Bound* any = nullptr;
        while (!any || any->kind != kind) any = &all_[Below(all_.size())];
        return *any;
    }

    void Enter(size_t index, const std::string& digit) {
        const Bound& bound = all_[index];
        const plat::Text typed = plat::FromNarrow(digit);
        switch (bound.kind) {
        case Bound::Tick:
            Click("root.main." + bound.name + ".tick");
            return Change(index, bound.value == "1" ? "0" : "1");
        case Bound::List: {
            const plat::HWND list = Find("root.main." + bound.name).GetWindowHandle();
            plat::ClickAt(list, 5, (digit[0] - '0') * plat::ListBox_GetItemHeight(list) + 3);
            break;
        }
        case Bound::Column: Tap(20 + 60 * bound.place, RowY(0)); break;
        default: Run("//.main." + bound.name + ".SetFocus();");
        }
        if (bound.kind != Bound::List) {
            Type(typed);
            Press(plat::VK_RETURN);
        }
        Change(index, digit);
    }

    void CallSomething() {
        std::string call = calls[Below(std::size(calls))];
        if (const size_t at = call.find("F."); at != call.npos) call.replace(at, 1, Any(Bound::Field).name);
        if (const size_t at = call.find("L."); at != call.npos) call.replace(at, 1, Any(Bound::List).name);
        done_ += call + "\n";
        EXPECT_EQ(Do("var m = //.main; " + call + ";"), "") << call;
        const auto untilKeysCount =
            std::chrono::milliseconds(450); // those that follow a box at once are dropped
        if (call.find("Box") != call.npos) std::this_thread::sleep_for(untilKeysCount);
    }

    void DoSomething() {
        const std::string digit = std::to_string(Below(10));
        if (Below(3) == 0) {
            const size_t source = Below(3);
            done_ += all_[source].Path() + " = " + digit + "\n";
            Run(all_[source].Path() + " = " + digit + ";");
            Change(source, digit);
        } else if (Below(2)) {
            CallSomething();
        } else {
            const size_t index = 3 + Below(all_.size() - 3);
            done_ += all_[index].name + ": entered " + digit + "\n";
            Enter(index, digit);
        }
    }

    std::mt19937 random_{static_cast<unsigned>(::testing::UnitTest::GetInstance()->random_seed() *
                                               !!std::getenv("ENTERED_STEPS"))};
    std::vector<Bound> all_; // each reads only those before it
    std::string controls_, columns_, done_;
};

TEST_F(EnteredValues, StayUntilWhatTheyReadChanges) {
    constexpr int stepsOfForm = 40;
    onModal = [](QWidget* box) { box->close(); };
    const char* wanted = std::getenv("ENTERED_STEPS");
    const int steps = wanted ? std::atoi(wanted) : 4 * stepsOfForm;
    for (int step = 0; step < steps && !HasFailure(); step++) {
        if (step % stepsOfForm == 0) OpenNewForm();
        DoSomething();
        std::string paths, values;
        for (const Bound& each : all_) {
            paths += (paths.empty() ? "" : ", ") + each.Path();
            values += (values.empty() ? "" : " ") + each.value;
        }
        EXPECT_EQ(Value(paths), values) << done_;
    }
}

} // namespace
