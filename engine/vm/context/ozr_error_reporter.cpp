#include "engine/vm/context/ozr_error_reporter.h"

#include "engine/core/object/ozr_object_manager.h"
#include "engine/vm/context/ozr_context.h"

namespace {

constexpr std::string_view enginePackage = "OZR";
constexpr int errorColour = 15;

// Scripts throw objects of any class, which need not have the property.
std::string TextOf(OzrObject& exception, int property) {
    OzrData value;
    return exception.GetProperty(property, value) ? value.GetText() : std::string();
}

int IntegerOf(OzrObject& exception, int property) {
    OzrData value;
    exception.GetProperty(property, value);
    return value.ToInteger();
}

bool Lacks(OzrObject& exception, int property) {
    OzrData known;
    return exception.GetProperty(property, known) && !known.ToBoolean();
}

OzrData TextValue(std::string_view text) {
    OzrData value;
    value.SetString(text);
    return value;
}

OzrData IntegerValue(int number) {
    OzrData value;
    value.SetInteger(number);
    return value;
}

} // namespace

std::string OzrError::Line() const {
    std::string line = position.url;
    if (position.offset >= 0) line += "[" + std::to_string(position.offset) + "]";
    line += ": ";
    if (!package.empty()) line += package + " ";
    return line + std::to_string(code) + " " + text;
}

void OzrErrorReporter::SetError(std::string_view package, int code, MessageArguments arguments) {
    SetErrorAt(package, code, context_.CurrentPosition(), arguments);
}

void OzrErrorReporter::SetErrorAt(std::string_view package, int code, const SourcePosition& position,
                                  MessageArguments arguments) {
    const std::lock_guard guard(mutex_);
    if (locked_ || isRaising_) return;
    if (package.empty()) package = enginePackage;
    isRaising_ = true; // an Exception that cannot be made raises an error, too
    NodeRef<OzrObject> exception;
    try {
        const std::string text = context_.Messages().Format(package, code, arguments);
        exception = NodeRef<OzrObject>::Adopt(context_.Objects().CreateExceptionObject(package, code, text));
    } catch (const std::bad_alloc&) {
        isRaising_ = false;
        throw;
    }
    isRaising_ = false;
    isPending_ = true;
    pending_.SetNull();
    if (!exception) return;
    exception->SetProperty(PropertyId::ExceptionSourceUrl, TextValue(position.url), false);
    exception->SetProperty(PropertyId::ExceptionSourceOffset, IntegerValue(position.offset), false);
    exception->SetProperty(PropertyId::ExceptionResourceId, TextValue(position.resourceId), false);
    SetException(*exception);
}

void OzrErrorReporter::SetException(OzrObject& exception) {
    const std::lock_guard guard(mutex_);
    if (locked_) return;
    const SourcePosition position = context_.CurrentPosition();
    if (Lacks(exception, PropertyId::ExceptionResourceId))
        exception.SetProperty(PropertyId::ExceptionResourceId, TextValue(position.resourceId), false);
    if (Lacks(exception, PropertyId::ExceptionSourceUrl))
        exception.SetProperty(PropertyId::ExceptionSourceUrl, TextValue(position.url), false);
    if (Lacks(exception, PropertyId::ExceptionSourceOffset))
        exception.SetProperty(PropertyId::ExceptionSourceOffset, IntegerValue(position.offset), false);
    pending_.SetReference(&exception);
    isPending_ = true;
}

void OzrErrorReporter::Clear() {
    if (IsClear()) return;
    const std::lock_guard guard(mutex_);
    if (locked_) return;
    pending_.SetNull();
    isPending_ = false;
}

OzrData OzrErrorReporter::Pending() const {
    const std::lock_guard guard(mutex_);
    OzrData pending = pending_;
    if (pending.IsUndefined()) pending.SetNull();
    return pending;
}

std::optional<OzrError> OzrErrorReporter::Get() const {
    const std::lock_guard guard(mutex_);
    if (IsClear()) return {};
    OzrError error;
    if (!pending_.IsReference(ReferenceKind::Object) || !pending_.Node()) return error;
    OzrObject& exception = *AsObject(pending_.Node());
    error.code = IntegerOf(exception, PropertyId::ExceptionCode);
    error.package = TextOf(exception, PropertyId::ExceptionMethod);
    error.text = TextOf(exception, PropertyId::Value);
    error.position = {TextOf(exception, PropertyId::ExceptionSourceUrl),
                      TextOf(exception, PropertyId::ExceptionResourceId),
                      IntegerOf(exception, PropertyId::ExceptionSourceOffset)};
    return error;
}

std::string OzrErrorReporter::GetErrorText() const {
    const auto error = Get();
    return error ? error->Line() : std::string();
}

std::optional<OzrError> OzrErrorReporter::Report() {
    const auto error = Get();
    if (!error) return {};
    context_.coreDump.OfEndingError();
    auto message = std::make_unique<ShellError>();
    message->text = error->Line();
    if (context_.Hooks()) {
        if (!context_.Vm() || !context_.Vm()->HasShown(Pending())) {
            context_.DebugOutput(errorColour, message->text + "\n");
            context_.Hooks()->OnState(DebugHooks::State::Error, error->position);
        }
    } else if (const std::string notice = context_.coreDump.TakeNotice(); !notice.empty()) {
        message->text += "\r\n" + notice;
    }
    message->code = error->code;
    message->package = error->package;
    message->message = error->text;
    message->position = error->position;
    context_.PostShellMessage(std::move(message));
    Clear();
    return error;
}

void OzrErrorReporter::Dismiss() {
    if (IsClear()) return;
    if (context_.HasDebugger()) context_.DebugOutput(0, GetErrorText() + "\n");
    Clear();
}
