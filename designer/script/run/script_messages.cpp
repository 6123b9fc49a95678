// Telling what a run had to say.
#include "designer/base/files/encodings.h"
#include "designer/base/output.h"
#include "designer/base/texts/texts.h"
#include "designer/script/run/edited_script_parts.h"
#include "engine/lang/compiler_host.h"
#include "engine/text/text_offsets.h"
#include "platform/base/text/codepage.h"

constexpr int noticeCode = 0xFFFF;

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
    constexpr int noticeStyle = 6;
    if (!editor_) return;
    const bool isNotice = error.code == noticeCode;
    if (isNotice && !IsNewNotice(error.position.url + ' ' + error.message)) return;
    const int style = isNotice ? noticeStyle : OutputStyle::Failure;
    switch (errors_) {
    case Errors::Untold: return;
    case Errors::OfEdit:
        return isNotice ? runningEdit_->TellNotice(error, style) : runningEdit_->TellError(error);
    case Errors::OfImports: return TellElsewhere(ErrorText(error), style);
    case Errors::OfText: return TellErrorOfText(error, style);
    }
}

void EditedScript::TellErrorOfText(const ShellError& error, int style) {
    const bool hasPlace = error.code != noticeCode || !error.position.url.empty();
    const bool isHere = error.position.url == plat::NarrowFromUtf8(host_.GetScriptUrl());
    if (hasPlace && !isHere) return TellElsewhere(FromNarrow(error.text), style);
    if (hasPlace) editor_->MarkPlace(PlaceOf(error.position));
    host_.GetOutput().Line(FromNarrow(error.text), style);
}

void EditedScript::TellElsewhere(const QString& error, int style) {
    host_.GetOutput().Line(Tr("script.errorElsewhere", FromUtf8(host_.GetScriptUrl())), OutputStyle::Failure);
    host_.GetOutput().Line(error, style);
}

// The engine counts to the end of a token, which may be the end of its line as well.
size_t EditedScript::PlaceOf(const SourcePosition& error) const {
    const auto narrow = static_cast<size_t>(std::max(error.offset - 1, 0));
    return TextOffsets::OfUtf8(engine_->definitions.Text()).AtNarrow(narrow).utf8;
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
