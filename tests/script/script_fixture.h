// A script with all that stands around it: an editor that can undo, an output, a server.
#pragma once

#include "designer/base/output.h"
#include "designer/script/run/design_context.h"
#include "designer/script/run/edited_package.h"
#include "engine/net/loader/request_resolver.h"
#include "platform/base/text/codepage.h"

#include <set>

struct KeptOutput final : IOutput {
    void Output(const OUTPUTMSG& message) override {
        text += message.text.toStdString() + (message.newline ? "\n" : "");
    }
    void Clear(OutputPage) override {}
    void AddPage(OutputPage, QWidget*) override {}
    void ShowPage(OutputPage) override {}
    std::string Take() { return std::exchange(text, {}); }

    std::string text;
};

struct KeptFiles : IOzrRequestResolver {
    struct Target : IOzrRequestTarget {
        Target(const OzrUrl& url, const std::string* itsBody)
            : IOzrRequestTarget("GET", url), body(itsBody) {}
        std::unique_ptr<IOzrResponse> Send(int, const OzrData*) override {
            auto response = std::make_unique<IOzrResponse>(GetUrl());
            response->status = body ? 200 : 404;
            response->body = body ? *body : "";
            return response;
        }
        const std::string* body;
    };
    std::unique_ptr<IOzrRequestTarget> Resolve(const std::string&, const OzrUrl& url, OzrContext*) override {
        asked.insert(url.GetPath());
        const auto found = byPath.find(url.GetPath());
        return std::make_unique<Target>(url, found == byPath.end() ? nullptr : &found->second);
    }

    std::map<std::string, std::string> byPath;
    std::set<std::string> asked;
};

// Empty when its class has no such property.
inline std::string ValueOf(OzrObject& object, const char* property) {
    OzrData value;
    const OzrPropertyEntry* row = object.Class().FindProperty(property);
    return row && object.GetProperty(row->id, value) ? plat::Utf8FromNarrow(value.GetText()) : "";
}

// Building one takes longer than most runs.
inline ClassModel SharedClassModel() {
    static const ClassModel model = OzrClassManagerP::BuiltIn({.apiWord = 0x4124});
    return model;
}

template <class Script = EditedScript>
struct OpenScript : IScriptHost, IScriptText {
    explicit OpenScript(std::string first) : text(std::move(first)) {
        settings.target = {.apiWord = 0x4124};
        settings.previewUrl = "http://preview/app/";
        settings.resolver = files;
        script.SetEditor(this);
    }

    ScriptSettings GetScriptSettings() const override { return settings; }
    ClassModel GetClassModel() const override { return model; }
    std::string GetScriptUrl() const override { return settings.previewUrl + "main.ozr"; }
    IOutput& GetOutput() const override { return output; }
    bool AllowsEdit() override { return questions++, allowsEdits; }

    std::string GetScriptText() const override { return text; }
    bool ApplyEdits(const TextEdits& edits) override {
        if (isReadOnly) return false;
        TextEdits& back = undo.emplace_back();
        for (const auto& [range, written] : edits) {
            back.insert(back.begin(), {{range.begin, range.begin + written.size()},
                                       text.substr(range.begin, range.Length())});
            text.replace(range.begin, range.Length(), written);
        }
        return true;
    }
    void Undo() {
        ::ApplyEdits(text, undo.back());
        undo.pop_back();
    }
    void MarkPlace(size_t offset) override {
        markedLine = 1 + std::count(text.begin(), text.begin() + offset, '\n');
    }
    void JumpTo(size_t offset) override { MarkPlace(offset); }

    OzrObject& Object(const NamePath& path) {
        OzrObject* found = script.FindObject(path);
        if (!found) throw std::runtime_error("no object " + GetObjectPath(path));
        return *found;
    }
    std::string ValueOf(const NamePath& path, const char* property) {
        return ::ValueOf(Object(path), property);
    }
    void Select(std::initializer_list<NamePath> paths) {
        std::vector<OzrObject*> objects;
        for (const NamePath& path : paths) objects.push_back(&Object(path));
        script.Selection().Set(objects);
    }
    std::string Selection() {
        std::string names;
        for (OzrObject* object : script.Selection().Objects())
            names += (names.empty() ? "" : " ") + object->Name();
        return plat::Utf8FromNarrow(names);
    }
    bool Set(const NamePath& path, std::string name, std::string value) {
        return script.SetProperties(std::array{PropertyChange{path, std::move(name), {std::move(value)}}});
    }

    std::string text;
    std::vector<TextEdits> undo;
    long markedLine = 0;
    int questions = 0;
    bool allowsEdits = true, isReadOnly = false;
    mutable KeptOutput output;
    std::shared_ptr<KeptFiles> files = std::make_shared<KeptFiles>();
    ScriptSettings settings;
    ClassModel model = SharedClassModel();
    Script script{*this};
};
