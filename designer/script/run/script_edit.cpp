// An edit as a transaction.
#include "designer/base/files/encodings.h"
#include "designer/base/output.h"
#include "designer/base/texts/texts.h"
#include "designer/script/run/edited_script_parts.h"
#include "designer/script/text/script_source.h"
#include "engine/text/text_offsets.h"
#include "engine/vm/context/script_lines.h"
#include "platform/base/text/codepage.h"

#include <QScopedValueRollback>

void EditedScript::Edit::TakeBack() {
    if (!isOpen_ || !script_.appliedText_) return;
    Definitions().TakeEdits();
    if (Definitions().Text() != *script_.appliedText_) Definitions().Parse(*script_.appliedText_);
}

bool EditedScript::Edit::Refuse() {
    script_.Complain(subject, Tr("script.cannotEdit"));
    return false;
}

QString EditedScript::Edit::SubjectOf(const SourcePosition& error) const {
    const OzrDocManager& definitions = script_.engine_->definitions;
    if (error.url != plat::NarrowFromUtf8(script_.host_.GetScriptUrl())) return subject;
    const size_t place = script_.PlaceOf(error);
    const auto holds = [place](const Definition* each) {
        return each && place >= each->whole.begin && place < each->whole.end;
    };
    const Part* found = nullptr;
    for (const Part& part : parts_) {
        const Definition* object = definitions.FindDefinition(part.object);
        if (!holds(object)) continue;
        if (holds(OzrScriptDocument::FindAssignment(*object, part.member))) return part.subject;
        if (!found) found = &part;
    }
    return found ? found->subject : subject;
}

// When a name goes, what fails is a line that still needs it. It is named as it stands in the editor, so that
// the message leads there.
bool EditedScript::Edit::TellObstacle(const ShellError& error) const {
    const bool takesName = parts_.empty() || !renamed.empty();
    if (!takesName) return false;
    const std::string url = script_.host_.GetScriptUrl();
    if (error.position.url != plat::NarrowFromUtf8(url)) {
        if (!error.position.url.empty())
            script_.host_.GetOutput().Line(FromNarrow(error.text), OutputStyle::Failure);
        return !error.position.url.empty();
    }
    const std::optional<size_t> place = PlaceBefore(edits_, script_.PlaceOf(error.position));
    if (!place) return false;
    const auto narrow = static_cast<int>(TextOffsets::OfUtf8(old_).AtUtf8(*place).narrow);
    const ScriptLines::Line line = ScriptLines::LineAt(plat::NarrowFromUtf8(old_), narrow);
    script_.Complain(FromUtf8(url) + '(' + QString::number(line.number) + ')',
                     ErrorText(error) + ": " + FromNarrow(line.text));
    return true;
}

void EditedScript::Edit::TellError(const ShellError& error) const {
    if (!TellObstacle(error)) script_.Complain(SubjectOf(error.position), ErrorText(error));
}

void EditedScript::Edit::TellNotice(const ShellError& notice, int style) const {
    script_.host_.GetOutput().Line(SubjectOf(notice.position) + ": " + FromNarrow(notice.message), style);
}

CObjectHolder EditedScript::Edit::KeptObjects() const {
    CObjectHolder kept(script_.GetRootObject());
    for (const auto& [object, name] : renamed) kept.RenamePath(object, name);
    if (selects) kept.SelectInstead(*selects);
    return kept;
}

void EditedScript::Edit::BringBack(const CObjectHolder& before) {
    const QScopedValueRollback quiet(script_.errors_, Errors::Untold);
    if (!script_.Replace(old_, before)) script_.keptWhileBroken_ = before;
    script_.Notify(&IScriptListener::OnObjectsReplaced);
}

EditedScript::Edit::Result EditedScript::Edit::Try(Errors telling) {
    old_ = *script_.appliedText_;
    const std::string text = Definitions().Text();
    if (text == old_) return Result::Done;
    if (script_.Complain(subject, CheckScript(text, script_.engine_->classes)))
        return TakeBack(), Result::Refused;
    edits_ = Definitions().TakeEdits();
    const CObjectHolder before(script_.GetRootObject());
    bool hasRun = true;
    if (changesObjects) {
        const QScopedValueRollback errors(script_.errors_, telling);
        const QScopedValueRollback running(script_.runningEdit_, this);
        CObjectHolder kept = KeptObjects();
        script_.Notify(&IScriptListener::OnObjectsGoing);
        hasRun = script_.Replace(text, std::move(kept));
    }
    if (hasRun) script_.appliedText_ = text; // the editor's new text is no news
    if (hasRun && script_.editor_ && script_.editor_->ApplyEdits(edits_)) {
        isOpen_ = false;
        script_.Notify(changesObjects ? &IScriptListener::OnObjectsReplaced
                                      : &IScriptListener::OnObjectsChanged);
        return Result::Done;
    }
    if (changesObjects)
        BringBack(before);
    else
        script_.appliedText_ = old_;
    TakeBack();
    return hasRun ? Result::Refused : Result::DoesNotRun;
}
