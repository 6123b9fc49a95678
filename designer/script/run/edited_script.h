// One script as objects: its text runs in a context of its own, and what is done to the objects becomes the
// smallest change of the text (docs/internals/script_objects.md). Texts are UTF-8.
#pragma once

#include "designer/script/run/object_holder.h"
#include "designer/script/run/ozr_clip_info.h"
#include "designer/script/run/script_host.h"
#include "designer/script/run/script_selection.h"
#include "designer/script/text/ozr_doc_manager.h"
#include "designer/script/text/script_text.h"
#include "platform/ui/window/window.h"

#include <QString>

class DesignContext;
struct CompileError;
struct ShellError;
struct SourcePosition;

class EditedScript {
public:
    explicit EditedScript(IScriptHost& host);
    virtual ~EditedScript();
    EditedScript(const EditedScript&) = delete;
    EditedScript& operator=(const EditedScript&) = delete;

    void AddListener(IScriptListener& listener) { listeners_.push_back(&listener); }
    void RemoveListener(IScriptListener& listener) { std::erase(listeners_, &listener); }

    // The open editor, or null. Only with one are edits possible and errors reported.
    void SetEditor(IScriptText* editor) { editor_ = editor; }
    // From the next run on, objects make their windows in this one; none: they make none. The present objects
    // go, so call it before the window does.
    void SetDesignWindow(plat::HWND window);

    // Running the whole text; the selection and the open items stay. The text that ran last does not run
    // again unless what it imports has changed. With reparse, a failure brings the last good objects back;
    // without, it leaves none.
    bool ApplySource(std::string text, bool reparse = false);
    bool FollowEditor(bool reparse = true); // with the editor's present text
    void Unload();                          // as if it had never run
    bool HasTriedToRun() const { return hasTriedToRun_; }

    // Objects. They stay until the next edit or run; there are none while it runs.
    virtual OzrObject* GetRootObject();
    OzrObject* GetMainObject();
    std::vector<OzrObject*> GetTreeChildren(OzrObject& parent); // those that the object tree shows
    OzrObject* FindObject(const NamePath& path) { return FindByNamePath(GetRootObject(), path); }
    OzrObject* FindObjectByPath(std::span<const std::string> tokens); // "//", "^" and names
    OzrObject* GetNextFocusObject(OzrObject& from, bool forward);
    bool CanContain(OzrObject& container, std::string_view className, int32_t arraySize = -1);
    ScriptSelection& Selection() { return selection_; }

    DesignContext* Context(); // null before the first run
    ClassModel Classes() const { return host_.GetClassModel(); }

    // The definitions of the text that the objects are made of: values, comments, handlers.
    const OzrDocManager* Definitions() const;
    bool HasObjectDefinition(const OzrObject& object) const;
    // Marks the line of a property's statement or a handler, else of the definition, in the editor. Without a
    // path it is the first selected object's.
    bool ShowObjectSource(NamePath object = {}, std::string_view property = {},
                          std::string_view handler = {});

    // Edits. Each is one gesture: one step of undo, all or nothing. Afterwards the objects are those of a
    // fresh run. Whatever fails, such as a text that does not run, has told the user, and has left text,
    // objects and selection as they were. Values are expressions; an empty one removes the property.
    bool SetProperties(std::span<const PropertyChange> changes);
    bool SetSelectionProperty(std::string_view name, const PropertyValue& value);
    bool ResetSelectionProperties();
    bool SetComment(std::span<const NamePath> objects, std::string_view comment);
    bool SetSelectionComment(std::string_view comment);
    bool AddEventFunction(const OzrEventEntry& event); // to the first selected object
    bool AddClass(const NamePath& package, std::string_view baseClass, std::string_view name);
    // The first new one is selected.
    bool InsertNewObject(const OzrClassDescriptor& objectClass, const NamePath& container,
                         ObjectRect rect = {}, int count = 1, bool withDefaultItem = true);
    bool DeleteSelectedObjects();

    std::vector<COzrClipInfo> GetSelectionRecords();
    bool CopySelectedObjects();
    // Into the one selected object, moved by so much.
    bool CanPaste(std::span<const COzrClipInfo> records);
    bool Paste(std::span<const COzrClipInfo> records, int dx = 0, int dy = 0);

protected:
    // For scripts whose tree is not that of the context.
    virtual void OnContextClosing() {}
    virtual void OnTextRan() {}

    bool IsRunning() const { return isRunning_; }
    void ReportErrorAt(size_t offset, int code, std::string_view argument); // as if the run had raised it

private:
    struct Engine;
    class Edit;
    // How the errors of a run are told.
    enum class Errors { OfText, OfImports, OfEdit, Untold };

    // edited_script.cpp
    void Notify(void (IScriptListener::*event)());
    std::vector<OzrObject*> GetTopObjects(OzrObject& root);
    void PrepareEngine(const ScriptSettings& settings);
    void CloseContext();
    bool ExecuteSource(std::string_view text, const std::string& url);
    bool RunWhole(const std::string& text);
    bool Replace(const std::string& text, CObjectHolder kept);
    void Restore(CObjectHolder kept);

    // script_messages.cpp
    void HandleShellError(const ShellError& error);
    void TellErrorOfText(const ShellError& error, int style);
    void TellElsewhere(const QString& error, int style);
    size_t PlaceOf(const SourcePosition& error) const; // in the text that runs
    bool IsNewNotice(const std::string& notice);
    void Complain(const QString& subject, const QString& reason);
    bool Complain(const QString& subject, const std::optional<CompileError>& error);
    void WarnOfManyObjects();

    // edited_script_edits.cpp
    bool IsDefined(const NamePath& object);
    bool CheckChange(const PropertyChange& change);
    bool IsUnknownName(const PropertyChange& change);
    QString AdviceOn(const PropertyChange& unknown);
    void TellWhatIsSetAgain(std::span<const PropertyChange> changes, std::span<const std::string> before);
    std::string PrefixFor(const std::string& className, const NamingRules& rules) const;
    bool AddPasted(const COzrClipInfo& record, const NamePath& owner, plat::POINT offset, bool atEnd,
                   Edit& edit, std::vector<std::string>& names);

    IScriptHost& host_;
    IScriptText* editor_ = nullptr;
    std::vector<IScriptListener*> listeners_;
    ScriptSelection selection_;
    plat::HWND designWindow_;

    std::unique_ptr<Engine> engine_;
    std::optional<std::string> appliedText_; // that the objects are made of
    CObjectHolder keptWhileBroken_;
    bool hasTriedToRun_ = false;
    bool isRunning_ = false;

    Errors errors_ = Errors::OfText; // of the present run
    Edit* runningEdit_ = nullptr;
    // How often the run before gave each notice, and how often this one has.
    std::map<std::string, int> toldNotices_, notices_;
};
