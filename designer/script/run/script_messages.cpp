// Telling what a run had to say.
#include "designer/base/files/encodings.h"
#include "designer/base/output.h"
#include "designer/base/texts/texts.h"
#include "designer/script/run/edited_script_parts.h"
#include "engine/lang/compiler_host.h"
#include "engine/text/text_offsets.h"
#include "platform/base/text/codepage.h"

void EditedScript::WarnOfManyObjects() {
    constexpr int warningStyle = 15;
    if (engine_->objectWarning == 0) return;
    const size_t count = engine_->context.Objects().CollectGarbage(0, true);
    if (count <= engine_->objectWarning) return;
    if (!IsNewNotice("manyObjects") || errors_ == Errors::Untold) return;
    host_.GetOutput().Line(
        Tr("script.manyObjects", FromUtf8(host_.GetScriptUrl()), engine_->objectWarning, count),
        warningStyle);
}

void EditedScript::HandleShellError(const ShellError& error) {
    constexpr int noticeCode = 0xFFFF, noticeStyle = 6;
    if (!editor_) return;
    const bool isNotice = error.code == noticeCode;
    if (isNotice && !IsNewNotice(error.position.url + ' ' + error.message)) return;
    if (errors_ == Errors::Untold) return;
    IOutput& output = host_.GetOutput();
    if (errors_ == Errors::OfEdit && isNotice) // the edit goes on
        return output.Line(runningEdit_->SubjectOf(error.position) + ": " + FromNarrow(error.message),
                           noticeStyle);
    if (errors_ == Errors::OfEdit) return Complain(runningEdit_->SubjectOf(error.position), ErrorText(error));
    if (isNotice && error.position.url.empty()) return output.Line(FromNarrow(error.text), noticeStyle);
    const std::string url = host_.GetScriptUrl();
    if (errors_ == Errors::OfText && error.position.url == plat::NarrowFromUtf8(url)) {
        // The engine counts to the end of a token, which may be the end of its line as well.
        const auto narrow = static_cast<size_t>(std::max(error.position.offset - 1, 0));
        editor_->MarkPlace(TextOffsets::OfUtf8(engine_->definitions.Text()).AtNarrow(narrow).utf8);
    } else {
        output.Line(Tr("script.errorElsewhere", FromUtf8(url)), OutputStyle::Failure);
    }
    output.Line(errors_ == Errors::OfImports ? ErrorText(error) : FromNarrow(error.text),
                isNotice ? noticeStyle : OutputStyle::Failure);
}

// A run after an edit says only what the one before has not said; the places may have moved.
bool EditedScript::IsNewNotice(const std::string& notice) {
    return ++notices_[notice] > toldNotices_[notice];
}

void EditedScript::ReportErrorAt(size_t offset, int code, std::string_view argument) {
    const size_t narrow = TextOffsets::OfUtf8(engine_->definitions.Text()).AtUtf8(offset).narrow + 1;
    const SourcePosition position{
        plat::NarrowFromUtf8(host_.GetScriptUrl()), {}, static_cast<int32_t>(narrow)};
    OzrErrorReporter& errors = engine_->context.Errors();
    errors.SetErrorAt("OZR", code, position, {plat::NarrowFromUtf8(argument)});
    errors.Report();
    engine_->shell.DispatchShellMessages();
}

void EditedScript::Complain(const QString& subject, const QString& reason) {
    host_.GetOutput().Line(subject + ": " + reason, OutputStyle::Failure);
}

// True when there was something to complain of.
bool EditedScript::Complain(const QString& subject, const std::optional<CompileError>& error) {
    if (!error) return false;
    ShellError told;
    told.package = error->package;
    told.code = error->code;
    told.message = engine_->context.Messages().Format(told.package, told.code,
                                                      {error->arguments[0], error->arguments[1]});
    Complain(subject, ErrorText(told));
    return true;
}
