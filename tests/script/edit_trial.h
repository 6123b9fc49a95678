// Edits of every kind on the objects of an AwkwardFile, each held against the saved file: it compiles, all
// other bytes are as before, and a fresh run has the edited value and every other declaration's.
#pragma once

#include "designer/editor/documents/file_text.h"
#include "designer/script/run/read_script.h"
#include "tests/script/awkward_scripts.h"
#include "tests/script/random_edit.h"
#include "tests/script/script_fixture.h"

// Of the bytes of a file before and after an edit in that place of its text.
inline bool KeepsBytesAround(const std::string& before, const std::string& after, TextEncoding encoding,
                             std::string_view text, TextRange place) {
    const auto sizeOf = [&](std::string_view part) {
        return ConvertUtf8ToEncoding(part, encoding, false).bytes.size();
    };
    return after.starts_with(before.substr(0, before.size() - sizeOf(text.substr(place.begin)))) &&
           after.ends_with(before.substr(before.size() - sizeOf(text.substr(place.end))));
}

class EditTrial {
public:
    // `save` gives the bytes that the script's editor would write.
    EditTrial(EditedScript& script, const AwkwardFile& file, Choices& choices,
              std::function<std::string()> save)
        : script_(script),
          choices_(choices),
          save_(std::move(save)),
          encoding_(file.encoding),
          bytes_(file.bytes),
          values_(FreshValues(bytes_).value()) {}

    // One edit. The promise that it broke, or nothing.
    std::string Step() {
        const std::string text = script_.Definitions()->Text(), before = bytes_;
        object_ = choices_.OneOf(EditedObjects());
        number_ = std::to_string(10 + choices_.Below(90));
        mayFail_ = false;
        place_ = SurroundingsOf(*script_.Definitions(), object_);
        Select(object_);

        const Values old = values_;
        const bool isDone = Edit();
        bytes_ = save_();
        const std::string edited =
            " (" + GetObjectPath(object_) + "):\n" + text + "\n--- became ---\n" + ReadScript(bytes_, target);
        if (!isDone) return values_ = old, mayFail_ && bytes_ == before ? "" : "the edit failed" + edited;
        if (!KeepsBytesAround(before, bytes_, encoding_, text, place_)) return "other bytes changed" + edited;
        const std::optional<Values> fresh = FreshValues(bytes_);
        if (!fresh) return "it does not run" + edited;
        const std::string wrong = FirstDifference(std::exchange(values_, *fresh), *fresh);
        return wrong.empty() ? "" : "a fresh run has another " + wrong + edited;
    }

private:
    using Values = std::map<NamePath, std::map<std::string, std::string>>; // of the objects' properties
    static constexpr RuntimeTarget target{.apiWord = 0x4124};
    static constexpr char anything[] = "?"; // an expected value that the edit leaves open

    static std::optional<Values> FreshValues(const std::string& bytes) {
        OpenScript fresh(ReadScript(bytes, target));
        fresh.files->byPath["/app/lib.ozr"] = AwkwardFile::library;
        if (!fresh.script.FollowEditor()) return {};
        Values values;
        for (const NamePath& path : ObjectsOf(*fresh.script.Definitions())) {
            OzrObject& object = fresh.Object(path);
            auto& own = values[path] = {{"Class", object.Class().Name()}};
            OzrNode* each = object.IsArray() ? object.FirstElement() : &object;
            for (const char* name : {"X", "Y"})
                if (each && object.Class().FindProperty(name)) own[name] = ValueOf(*AsObject(each), name);
            for (; each; each = each->NextElement())
                own["Value"] += (each->ArrayOwner() ? "|" : "") + ValueOf(*AsObject(each), "Value");
        }
        return values;
    }

    static std::string FirstDifference(const Values& expected, const Values& found) {
        for (const auto& [path, properties] : expected) {
            if (!found.contains(path)) return GetObjectPath(path);
            for (auto own = found.at(path); const auto& [name, value] : properties)
                if (value != anything && own[name] != value)
                    return GetObjectPath(path) + '.' + name + ", " + own[name] + " for " + value;
        }
        return expected.size() == found.size() ? "" : "number of objects";
    }

    // Each of these makes its edit, and changes the values to what a fresh run must give.
    bool Edit() {
        const std::string className = values_[object_]["Class"];
        const bool isForm = className == "Form", isLabel = className == "Label";
        switch (choices_.Below(12)) {
        case 0: return object_.size() > 1 ? Rename() : Comment();
        case 1: return object_.size() > 1 ? Delete() : Comment();
        case 2: return isForm ? Insert() : Comment();
        case 3: return isForm ? Paste() : Comment();
        case 4: return isLabel ? SetDeclared("Length", "3") : Comment();
        case 5: return isLabel ? SetDeclared("ValueType", "Number") : Comment();
        case 6: return isLabel || isForm ? Reset() : Comment();
        case 7: return isLabel ? AddHandler() : Comment();
        case 8:
        case 9: return isLabel && !script_.FindObject(object_)->IsArray() ? Set("Value") : Comment();
        default: return isLabel || isForm ? Set(choices_.Below(2) ? "X" : "Y") : Comment();
        }
    }

    bool Set(const std::string& name) {
        const std::pair<PropertyValue, std::string> ways[] = {
            {{number_}, number_},
            {{"//.base - 4 + " + number_}, number_},
            {{"//.base - 4 + " + number_, true}, number_},
            {{}, name == "Value" ? anything : "0"},
        };
        const auto [value, result] = choices_.OneOf(ways);
        if (values_[object_].contains(name)) values_[object_][name] = result;
        return script_.SetSelectionProperty(name, value);
    }

    // Values may not suit the new type, or an array.
    bool SetDeclared(const char* name, const char* value) {
        mayFail_ = true;
        auto& own = values_[object_];
        own["Value"] = anything;
        if (name == DeclaredProperty::Length)
            own["X"] = own["Y"] = anything; // an array lays its elements out
        return script_.SetSelectionProperty(name, {choices_.Below(2) ? value : ""});
    }

    bool Reset() {
        for (auto& [name, value] : values_[object_])
            if (name != "Class") value = name == "Value" ? anything : "0";
        return script_.ResetSelectionProperties();
    }

    bool Comment() {
        const bool isUnicode = encoding_ == encodingUtf8 || encoding_ == encodingUtf16;
        const std::string comment = choices_.OneOf(std::array{isUnicode ? "é表" : "表", "two\r\nlines", ""});
        return script_.SetSelectionComment(comment);
    }

    bool AddHandler() {
        mayFail_ = script_.FindObject(Below(object_, "OnClicked"));
        return script_.AddEventFunction(*script_.FindObject(object_)->Class().FindEvent("Clicked"));
    }

    bool Rename() {
        mayFail_ = IsNamedByAStatement();
        NamePath renamed = object_;
        renamed.back() = "r" + std::to_string(++renames_) + '_'; // no copy gets such a name
        CopyValues(object_, renamed);
        EraseValues();
        return script_.SetSelectionProperty("(Name)", {renamed.back()});
    }

    bool Delete() {
        mayFail_ = IsNamedByAStatement();
        EraseValues();
        return script_.DeleteSelectedObjects();
    }

    bool Insert() {
        const int x = std::stoi(number_);
        if (!script_.InsertNewObject(*script_.Classes()->FindClass("Label"), object_, {x, 2, x + 9, 11}))
            return false;
        values_[NewChild()] = {{"Class", "Label"}, {"X", number_}, {"Y", "2"}};
        return true;
    }

    bool Paste() {
        std::vector<NamePath> objects = EditedObjects();
        std::erase(objects, NamePath{"F"});
        if (objects.empty()) return Insert();
        const NamePath source = choices_.OneOf(objects);
        const bool keepsData = !IsNamedByAStatement(source);
        Select(source);
        const auto records = ReadClipRecords(WriteClipRecords(script_.GetSelectionRecords())).value();
        Select(object_);
        if (!script_.Paste(records)) return false;
        const NamePath copy = NewChild();
        CopyValues(source, copy);
        if (!keepsData) values_[copy] = {};
        return true;
    }

    std::vector<NamePath> EditedObjects() const {
        std::vector<NamePath> objects = ObjectsOf(*script_.Definitions());
        std::erase_if(objects, [](const NamePath& path) { return path.back() == "base"; });
        return objects;
    }

    // "name << ...;" is no part of the declaration.
    bool IsNamedByAStatement() const { return IsNamedByAStatement(object_); }
    bool IsNamedByAStatement(const NamePath& path) const {
        const Definition& object = *script_.Definitions()->FindDefinition(path);
        return std::ranges::any_of(object.parent->statements, [&](const Definition::Statement& each) {
            return script_.Definitions()->TextOf(each.range).starts_with(std::string(object.name) + " <<");
        });
    }

    static NamePath Below(NamePath path, std::string name) { return path.push_back(std::move(name)), path; }
    static bool LiesIn(const NamePath& path, const NamePath& top) {
        return path.size() >= top.size() && std::equal(top.begin(), top.end(), path.begin());
    }

    NamePath NewChild() const {
        for (const NamePath& path : ObjectsOf(*script_.Definitions()))
            if (!values_.contains(path) && LiesIn(path, object_)) return path;
        return Below(object_, "missing");
    }

    void CopyValues(const NamePath& from, const NamePath& to) {
        for (const auto& [path, properties] : Values(values_)) {
            if (!LiesIn(path, from)) continue;
            NamePath copy = to;
            copy.insert(copy.end(), path.begin() + std::ssize(from), path.end());
            values_[copy] = properties;
        }
    }

    void EraseValues() {
        std::erase_if(values_, [this](const auto& each) { return LiesIn(each.first, object_); });
    }

    void Select(const NamePath& path) { script_.Selection().Set(std::array{script_.FindObject(path)}); }

    EditedScript& script_;
    Choices& choices_;
    const std::function<std::string()> save_;
    const TextEncoding encoding_;
    std::string bytes_;
    Values values_;
    int renames_ = 0;

    // Of the present step.
    NamePath object_;
    std::string number_;
    TextRange place_;
    bool mayFail_ = false;
};

// A whole trial without a window: the choices make a file and edit it, and then all is undone.
inline std::string TryEdits(Choices choices) {
    constexpr int mostEdits = 6;
    constexpr TextEncoding encodings[] = {encodingSjis, encodingUtf8, encodingUtf16, encodingEuc};
    const AwkwardFile file(choices, choices.OneOf(encodings));
    FileText stored;
    OpenScript open(stored.Read(file.bytes, EncodingOfScript(file.bytes, {0x4124})));
    open.files->byPath["/app/lib.ozr"] = AwkwardFile::library;
    if (!open.script.FollowEditor()) return open.output.text + open.text;
    const auto save = [&] { return stored.Encode(open.text, stored.Encoding(), stored.HasMark()).bytes; };
    EditTrial trial(open.script, file, choices, save);
    for (int edit = 0; edit < mostEdits && choices.AreLeft(); edit++)
        if (const std::string broken = trial.Step(); !broken.empty()) return open.output.text + broken;
    while (!open.undo.empty()) open.Undo();
    return save() == file.bytes ? "" : "undoing all gives other bytes:\n" + open.text;
}
