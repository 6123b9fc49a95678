// Running the text.
#include "designer/base/files/encodings.h"
#include "designer/base/texts/texts.h"
#include "designer/script/run/edited_script_parts.h"

#include <QScopedValueRollback>

EditedScript::EditedScript(IScriptHost& host)
    : host_(host), selection_(*this, host, [this] { Notify(&IScriptListener::OnSelectionChanged); }) {}

EditedScript::~EditedScript() {
    listeners_.clear();
}

// Listeners may come and go while they are told.
void EditedScript::Notify(void (IScriptListener::*event)()) {
    for (IScriptListener* listener : std::vector(listeners_))
        if (std::ranges::find(listeners_, listener) != listeners_.end()) (listener->*event)();
}

DesignContext* EditedScript::Context() {
    return engine_ ? &engine_->context : nullptr;
}

OzrObject* EditedScript::GetRootObject() {
    return engine_ && !isRunning_ ? engine_->context.Root() : nullptr;
}

const OzrDocManager* EditedScript::Definitions() const {
    return engine_ ? &engine_->definitions : nullptr;
}

bool EditedScript::HasObjectDefinition(const OzrObject& object) const {
    return engine_ && engine_->definitions.HasDefinition(GetNamePath(object));
}

void EditedScript::SetDesignWindow(plat::HWND window) {
    if (window == designWindow_) return;
    designWindow_ = window;
    Unload();
}

void EditedScript::Unload() {
    hasTriedToRun_ = false;
    if (!engine_ || isRunning_) return;
    Notify(&IScriptListener::OnObjectsGoing);
    if (GetRootObject()) keptWhileBroken_ = CObjectHolder(GetRootObject());
    CloseContext();
    engine_.reset();
    appliedText_.reset();
    toldNotices_.clear();
    Notify(&IScriptListener::OnObjectsReplaced);
}

bool EditedScript::FollowEditor(bool reparse) {
    return editor_ && ApplySource(editor_->GetScriptText(), reparse);
}

bool EditedScript::ApplySource(std::string text, bool reparse) {
    if (isRunning_) return false;
    if (editor_ && text == appliedText_ && !host_.HaveSourcesChanged()) return true;
    const std::optional<std::string> good = appliedText_;
    const CObjectHolder kept = good || GetRootObject() ? CObjectHolder(GetRootObject()) : keptWhileBroken_;
    Notify(&IScriptListener::OnObjectsGoing);
    const bool hasRun = Replace(text, kept);
    if (!hasRun) {
        const QScopedValueRollback quiet(errors_, Errors::Untold);
        if (!reparse || !good || !Replace(*good, kept)) keptWhileBroken_ = kept;
    }
    Notify(&IScriptListener::OnObjectsReplaced);
    return hasRun;
}

// All objects anew, or none.
bool EditedScript::Replace(const std::string& text, CObjectHolder kept) {
    appliedText_.reset();
    if (!RunWhole(text) || !host_.CheckMainObject(GetMainObject())) return CloseContext(), false;
    appliedText_ = text;
    Restore(std::move(kept));
    return true;
}

void EditedScript::Restore(CObjectHolder kept) {
    if (OzrObject* root = GetRootObject()) {
        kept.RestoreExpanded(*root);
        kept.RestoreSelection(*root);
    }
    selection_.KeepSomething();
    engine_->context.SyncViews(); // a selected page comes to the front
}

void EditedScript::CloseContext() {
    if (!engine_) return;
    const QScopedValueRollback running(isRunning_, true);
    OnContextClosing();
    engine_->context.Close();
}

void EditedScript::PrepareEngine(const ScriptSettings& settings) {
    CloseContext();
    if (!engine_ || engine_->target != settings.target) engine_ = std::make_unique<Engine>(settings.target);
    engine_->shell.onError = [this](const ShellError& error) { HandleShellError(error); };
    engine_->objectWarning = settings.objectWarning;
    engine_->context.Configure(settings);
    DesignHostRecord& record = engine_->context.record;
    record.designWindow = designWindow_;
    record.definitions = &engine_->definitions;
    record.onExtent = [this](int width, int height) {
        for (IScriptListener* listener : listeners_) listener->OnExtentChanged(width, height);
    };
}

bool EditedScript::RunWhole(const std::string& text) {
    hasTriedToRun_ = true;
    const ScriptSettings settings = host_.GetScriptSettings();
    PrepareEngine(settings);
    if (text != engine_->definitions.Text()) engine_->definitions.Parse(text);
    if (text.empty()) return false;
    notices_.clear();
    if (!settings.imports.empty()) { // the text may do without them
        const QScopedValueRollback telling(errors_,
                                           errors_ == Errors::OfText ? Errors::OfImports : Errors::Untold);
        ExecuteSource(ImportStatements(settings), settings.previewUrl + "ArchiveLoader.ozr");
    }
    if (!ExecuteSource(text, host_.GetScriptUrl())) return false;
    WarnOfManyObjects();
    OnTextRan();
    toldNotices_ = notices_;
    return true;
}

bool EditedScript::ExecuteSource(std::string_view text, const std::string& url) {
    const QScopedValueRollback running(isRunning_, true);
    const QString name = FromUtf8(host_.GetScriptUrl()).section('/', -1);
    engine_->shell.subject = name;
    const OzrRun::State state = engine_->context.Run(text, url);
    if (state == OzrRun::State::Stopped && errors_ != Errors::Untold) Complain(name, Tr("script.cancelled"));
    return state == OzrRun::State::Done;
}
