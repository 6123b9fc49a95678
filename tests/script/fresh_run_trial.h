// Edits of every kind on scripts whose objects depend on each other. After each, the living objects have what
// those of a fresh run have, in every property; or the edit was refused, and nothing has changed.
#pragma once

#include "engine/core/object/object_walkers.h"
#include "tests/script/awkward_scripts.h"
#include "tests/script/random_edit.h"
#include "tests/script/script_fixture.h"

class FreshRunTrial {
public:
    explicit FreshRunTrial(Choices choices) : choices_(std::move(choices)), open_(Script()) {
        Prepare(open_);
    }

    // What went wrong, or nothing.
    std::string Run(int edits) {
        if (!open_.script.FollowEditor()) return ""; // it read what comes later
        std::string living = Everything(open_);
        for (int i = 0; i < edits && choices_.AreLeft(); i++) {
            const std::string before = open_.text;
            const size_t steps = open_.undo.size();
            open_.output.Take();
            const bool isDone = Edit();
            const std::string now = Everything(open_),
                              edited = before + "\n--- " + edit_ + " ---\n" + open_.text;
            if (!isDone && (open_.text != before || open_.undo.size() != steps))
                return "a refused edit has changed the text:\n" + edited;
            if (!isDone && now != living)
                return "a refused edit has changed objects: " + FirstDifference(living, now) + '\n' + edited;
            OpenScript fresh(open_.text);
            Prepare(fresh);
            if (!fresh.script.FollowEditor()) return "it does not run: " + fresh.output.text + edited;
            if (const std::string wanted = Everything(fresh); wanted != now)
                return "a fresh run has another " + FirstDifference(wanted, now) + '\n' + edited;
            living = now;
            (isDone ? taken : refused)++;
        }
        return "";
    }

    static inline int taken = 0, refused = 0;

private:
    static constexpr char library[] =
        "package lib { class Big extends Label { Function Big() { Width = 77; Height = Width / 7; } } "
        "class Pair extends Form { Label left { X = 3; } Label right { X &= ^.left.X + 20; } } }";

    // "@" is a new name, "?" one of those before or behind it, "#" a number.
    static constexpr const char* pieces[] = {
        "Label @ { X = Y = #; }",
        "Label @ { Width = Height = #; BgColor = FgColor = 255; X = #; }",
        "Label @ { X = #; Y = #; Width = #; Height = #; }",
        "Label @ { X &= ^.?.X + 10; }",
        "Label @ { X = ^.?.X + 10; Value = \"a\"; }",
        "Label @ { Width = ^.Place(#); Y = #; }",
        "Function Place(n) { return n * 2; }",
        "Function @() { ?.Y = #; }",
        "Label @, @ { Y = #; }, @ = \"c\";",
        "Label @[3] { X = #; Height = #; }",
        "Number @[] << {\n1\n2\n};",
        "Number @ = # { Value = ^.?.Y; }",
        "ListBox @ { ListItem it[2] { Value = #; } Width = #; }",
        "CheckBox @ { CheckItem it[2]; Value = 1; }",
        "EditBox @ { Value = \"abcdef\"; X = #; }",
        "Big @ { X = #; }",
        "Pair @ { X = #; Width = #; }",
        "Button @ { X = #; Function OnTouch(e) { ?.X = X; } }",
        "if (1) { ?.X = #; }",
        "?.Width = ?.Height + #;",
        "Form @ { X = #; Label inner { X = #; Width &= ^.Width / 2; } }",
    };

    static void Prepare(OpenScript<>& open) { open.files->byPath["/app/lib.ozr"] = library; }

    std::string Script() {
        isImporting_ = choices_.Below(2);
        std::string text = isImporting_ ? "import \"lib.ozr\";\n" : "";
        text += "Number base = 4;\nForm F {\n\tWidth = 300; Height = 200;\n\tFunction Early(n) { return n; }";
        for (size_t left = 2 + choices_.Below(7); left > 0; left--) {
            const std::string piece = choices_.OneOf(pieces);
            if (isImporting_ || (!piece.starts_with("Big") && !piece.starts_with("Pair")))
                text += "\n\t" + Filled(piece);
        }
        return text + "\n}\n";
    }

    std::string Filled(std::string_view piece) {
        std::string text;
        for (const char c : piece)
            text += c == '@'   ? 'o' + std::to_string(++names_)
                    : c == '?' ? 'o' + std::to_string(1 + choices_.Below(size_t(names_) + 1))
                    : c == '#' ? std::to_string(choices_.Below(100))
                               : std::string(1, c);
        return text;
    }

    static std::string Everything(OpenScript<>& open) {
        std::string all;
        for (OzrObjectWalker walker(open.script.GetRootObject()); OzrObject* object = walker.MoveNext();) {
            if (!object->Parent() || object->IsNamed("SYS")) continue;
            const std::string name = PlaceOf(*object) + ' ' + object->Class().Name();
            all += name + '\n';
            for (const OzrPropertyEntry* row : object->Class().Members().properties.Rows())
                if (!(row->flags & PropertyFlag::Volatile))
                    all += name + '.' + row->name + " = " + ValueOf(*object, row->name) + '\n';
        }
        return all;
    }

    static std::string PlaceOf(const OzrNode& node) {
        std::string place = node.Parent() ? PlaceOf(*node.Parent()) + '.' + node.Name() : "";
        if (node.ArrayOwner()) place += '[' + std::to_string(node.ArrayIndex()) + ']';
        return place;
    }

    static std::string FirstDifference(const std::string& wanted, const std::string& found) {
        std::istringstream left(wanted), right(found);
        std::string a, b;
        do std::getline(left, a), std::getline(right, b);
        while (a == b && left);
        return a + ", not " + b;
    }

    bool Edit() {
        std::vector<NamePath> objects = ObjectsOf(*open_.script.Definitions());
        const NamePath object = choices_.OneOf(objects);
        edit_ = GetObjectPath(object);
        OzrObject* found = open_.script.FindObject(object);
        if (!found) return false;
        open_.script.Selection().Set(std::array{found});
        switch (choices_.Below(16)) {
        case 0: return Named("delete"), object.size() > 1 && open_.script.DeleteSelectedObjects();
        case 1: return Named("reset"), open_.script.ResetSelectionProperties();
        case 2: return Set("(Name)", {"r" + std::to_string(++names_)});
        case 3: return Set("Length", {choices_.Below(2) ? "3" : ""});
        case 4: return Insert();
        case 5:
        case 6: return Paste();
        case 7: return Named("undo"), Undo();
        case 8: return SetAny(*found);
        default: return Set(choices_.OneOf(std::array{"X", "Y", "Width", "Height", "Value"}), AnyValue());
        }
    }

    void Named(const std::string& edit) { edit_ = edit + ' ' + edit_; }

    bool Set(const std::string& name, const PropertyValue& value) {
        edit_ += '.' + name + (value.isBound ? " &= " : " = ") + value.text;
        return open_.script.SetSelectionProperty(name, value);
    }

    bool SetAny(OzrObject& object) {
        const auto rows = object.Class().Members().properties.Rows();
        return rows.empty() ? false : Set(rows[choices_.Below(rows.size())]->name, AnyValue());
    }

    PropertyValue AnyValue() {
        const char* ways[] = {"#",          "#",          "#",           "# + 1", "^.?.X + 10",
                              "^.Place(#)", "^.Early(#)", "//.base + #", "",      "\"text\"",
                              "missing()",  "Y = #",      "^.?.Y = #",   "$TRUE"};
        return {Filled(choices_.OneOf(ways)), choices_.Below(8) == 0};
    }

    bool Insert() {
        Named("insert into");
        const OzrClassDescriptor& label = *open_.script.Classes()->FindClass("Label");
        return open_.script.InsertNewObject(label, open_.script.Selection().Paths()[0], {1, 2, 10, 11});
    }

    bool Paste() {
        Named("paste");
        const auto records = open_.script.GetSelectionRecords();
        open_.script.Selection().Set(std::array{open_.script.FindObject({"F"})});
        return open_.script.CanPaste(records) && open_.script.Paste(records, 5, 5);
    }

    bool Undo() {
        if (open_.undo.empty()) return false;
        open_.Undo();
        return open_.script.FollowEditor();
    }

    Choices choices_;
    int names_ = 0;
    bool isImporting_ = false;
    OpenScript<> open_;
    std::string edit_;
};
