// One script as objects: its text runs in a context of its own, and what is done to the objects becomes the
// smallest change of the text (docs/internals/script_objects.md). Texts are UTF-8.
#pragma once

#include "designer/script/run/object_holder.h"
#include "designer/script/run/ozr_clip_info.h"
#include "designer/script/run/script_host.h"
#include "designer/script/text/ozr_doc_manager.h"
#include "designer/script/text/script_text.h"
#include "platform/ui/window/window.h"

#include <QString>

class DesignContext;
struct CompileError;
struct ShellError;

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
    // again. With reparse, a failure brings the last good objects back; without, it leaves none.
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
    DesignContext* Context(); // null before the first run
    ClassModel Classes() const { return host_.GetClassModel(); }

    // The definitions of the text that the objects are made of: values, comments, handlers.
    const OzrDocManager* Definitions() const;
    bool HasObjectDefinition(const OzrObject& object) const;
    // Marks the line of a property's statement or a handler, else of the definition, in the editor. Without a
    // path it is the first selected object's.
    bool ShowObjectSource(NamePath object = {}, std::string_view property = {},
                          std::string_view handler = {});

    // The selection, in the order of the tree; of an array, its first element. Only what the text defines can
    // be selected.
    std::vector<OzrObject*> GetSelectedObjects();
    OzrObject* GetFirstSelectedObject();
    bool SelectObject(OzrObject& object);   // besides the others
    void DeselectObject(OzrObject& object); // the main object takes the place of the last one
    void DeselectAll();
    void SetSelection(std::span<OzrObject* const> objects);

    // Edits. Each is one gesture: one step of undo, all or nothing. Whatever fails has told the user, and has
    // left text, objects and selection as they were. Values are expressions; an empty one removes the
    // property. With force the whole text runs, not only the statement that says the same.
    bool SetProperties(std::span<const PropertyChange> changes, bool force = false);
    bool SetSelectionProperty(std::string_view name, const PropertyValue& value, bool force = false);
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
    bool PasteObjects(int dx = 0, int dy = 0) { return Paste(ObjectsOnClipboard(), dx, dy); }

    bool CanContain(OzrObject& container, std::string_view className, int32_t arraySize = -1);

protected:
    // For scripts whose tree is not that of the context.
    virtual void OnContextClosing() {}
    virtual void OnTextRan() {}
    virtual bool CanRunStatements() const { return true; }

    bool IsRunning() const { return isRunning_; }
    void ReportErrorAt(size_t offset, int code, std::string_view argument); // as if the run had raised it

private:
    struct Engine;
    struct Edit;

    // edited_script.cpp
    void Notify(void (IScriptListener::*event)());
    void PrepareEngine(const ScriptSettings& settings);
    void CloseContext();
    bool ExecuteSource(std::string_view text, const std::string& url);
    bool RunWhole(const std::string& text);
    bool Replace(const std::string& text, CObjectHolder kept);
    void Restore(CObjectHolder kept);
    void HandleShellError(const ShellError& error);
    void Complain(const QString& subject, const QString& reason);
    bool Complain(const QString& subject, const std::optional<CompileError>& error);
    void WarnOfManyObjects();

    // edited_script_selection.cpp
    std::vector<OzrObject*> GetTopObjects(OzrObject& root);
    std::vector<NamePath> GetSelectedPaths();
    void ClearSelection();
    void KeepSomethingSelected();
    void SelectionChanged();

    // edited_script_edits.cpp
    bool BeginEdit();
    bool IsDefined(const NamePath& object);
    bool CheckChange(const PropertyChange& change);
    bool IsUnknownName(const PropertyChange& change);
    bool Commit(const Edit& edit);
    bool Abandon();
    bool Refuse(const Edit& edit);
    bool RunEdit(const Edit& edit, bool replaces, CObjectHolder kept);
    std::string PrefixFor(const std::string& className, const NamingRules& rules) const;
    bool AddPasted(const COzrClipInfo& record, OzrObject& container, plat::POINT offset, Edit& edit,
                   std::vector<std::string>& names);

    IScriptHost& host_;
    IScriptText* editor_ = nullptr;
    std::vector<IScriptListener*> listeners_;
    plat::HWND designWindow_;

    std::unique_ptr<Engine> engine_;
    std::optional<std::string> appliedText_; // that the objects are made of
    CObjectHolder keptWhileBroken_;
    bool hasTriedToRun_ = false;
    bool isRunning_ = false;

    // How the errors of the present run are told.
    enum class Errors { OfText, OfImports, OfEdit, Untold } errors_ = Errors::OfText;
    const Edit* runningEdit_ = nullptr;
};
