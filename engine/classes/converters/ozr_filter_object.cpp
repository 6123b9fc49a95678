#include "engine/classes/converters/ozr_filter_object.h"

#include "engine/classes/arrays/byte_values.h"
#include "engine/classes/files/ozr_file_object.h"
#include "engine/core/value/ozr_errors.h"
#include "platform/base/system/native_stack.h"

#include <algorithm>

namespace {

enum MethodOffset : int {
    CloseMethod,
    ReadMethod,
    ReadLineMethod,
    WriteMethod,
    WriteStringMethod,
};
constexpr int noCloseMember = 6;

// The same in all classes of both families.
struct CopiedProperty {
    const char* name;
    int id;
};
constexpr CopiedProperty copiedProperties[] = {{"FileName", 71}, {"PathName", 72}};

} // namespace

bool OzrFilterObject::Fail(int code, MessageArguments arguments) const {
    Context().Errors().SetError(family_.errors, code, arguments);
    return false;
}

void OzrFilterObject::ReleaseReferences() {
    stream_ = {};
    OzrObject::ReleaseReferences();
}

bool OzrFilterObject::TakeStream(OzrData& argument) {
    if (!Context().ResolveReference(argument)) return false;
    const bool isObject = argument.IsReference(ReferenceKind::Object) && argument.Node();
    if (!isObject || AsObject(argument.Node())->Class().IsFunction()) return Fail(noStream);
    stream_ = argument;
    OzrObject& stream = *AsObject(stream_.Node());
    for (const CopiedProperty& each : copiedProperties) {
        const OzrPropertyEntry* source = stream.Class().FindProperty(each.name);
        OzrData value;
        if (source && stream.GetProperty(source->id, value)) SetProperty(each.id, value, false);
    }
    return true;
}

bool OzrFilterObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id - family_.closeMethod) {
    case CloseMethod: return Close(arguments);
    case ReadMethod: return Read(arguments, result);
    case ReadLineMethod: return ReadLine(result);
    case WriteMethod: return Write(arguments[0]);
    case WriteStringMethod: return WriteString(arguments[0]);
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

bool OzrFilterObject::Enter(State state) {
    if (state_ != State::New && state_ != state) return Fail(family_.wrongOrder);
    state_ = state;
    return stream_.IsReference() || Fail(noStream);
}

// Streams are often filters, too.
bool OzrFilterObject::CallStream(const NameKey& member, int missing, std::span<OzrData> arguments,
                                 OzrData& result) {
    constexpr size_t leastStack = 256 * 1024;
    if (plat::NativeStackLeft() < leastStack)
        return Context().Errors().SetError("OZR", OzrErrors::OutOfMemory), false;
    OzrObject& stream = *AsObject(stream_.Node());
    const OzrMethodEntry* method = stream.Class().FindMethod(member);
    const auto count = static_cast<int>(arguments.size());
    if (!method || count < method->minArguments ||
        (method->maxArguments >= 0 && count > method->maxArguments))
        return Fail(missing, {stream.Class().Name()});
    return stream.CallMethod(method->id, arguments, result);
}

bool OzrFilterObject::Fill() {
    if (isFilled_) return true;
    static const NameKey read("Read");
    OzrData content;
    if (!CallStream(read, family_.noReadMember, {}, content) || !ContextOf(*this).ResolveValue(content))
        return false;
    const std::string_view bytes = content.HasByteContent() ? content.Text() : std::string_view();
    if (bytes.empty()) return true; // more may come
    auto transformed = Transform(bytes);
    if (!transformed) return OnReadFailure(), false;
    buffer_ = std::move(*transformed);
    isFilled_ = true;
    return true;
}

bool OzrFilterObject::Read(std::span<OzrData> arguments, OzrData& result) {
    if (!Enter(State::Reading) || !Fill()) return false;
    std::optional<int32_t> wanted;
    if (!ToByteCount(Context(), arguments, wanted)) return false;
    size_t count = buffer_.size() - position_;
    if (wanted) count = std::min(count, static_cast<size_t>(*wanted));
    if (count == 0 && family_.endsWithNull) return result.SetNull(), true;
    const std::string_view bytes = std::string_view(buffer_).substr(position_, count);
    position_ += count;
    return MakeByteArray(Context(), bytes, result);
}

bool OzrFilterObject::ReadLine(OzrData& result) {
    if (!Enter(State::Reading) || !Fill()) return false;
    const size_t lineFeed = buffer_.find('\n', position_); // as in a file: a lone CR is part of the text
    const size_t end = lineFeed == buffer_.npos ? buffer_.size() : lineFeed + 1;
    const std::string_view line = std::string_view(buffer_).substr(position_, end - position_);
    line.empty() ? result.SetNull() : result.SetString(line);
    position_ = end;
    return true;
}

bool OzrFilterObject::Write(OzrData value) {
    if (!Enter(State::Writing)) return false;
    if (!value.IsPlain() && !ContextOf(*this).ResolveValue(value)) return false;
    const auto bytes = BytesOfValue(value);
    if (!bytes) return Fail(family_.unknownType);
    buffer_ += *bytes;
    return true;
}

bool OzrFilterObject::WriteString(OzrData& value) {
    if (!Enter(State::Writing) || !Context().ToString(value)) return false;
    buffer_ += value.Text().substr(0, value.Text().find('\0'));
    return true;
}

// Whatever goes wrong, the object is closed afterwards: writing a second time would write something else.
bool OzrFilterObject::Close(std::span<OzrData> arguments) {
    if (IsClosed()) return Fail(family_.wrongOrder);
    if (!stream_.IsReference()) return Fail(noStream);
    if (!arguments.empty() && !Context().ToInteger(arguments[0])) return false;
    const bool closesStream = !arguments.empty() && arguments[0].Integer() != 0;
    const bool isWritten = state_ != State::Writing || Flush();
    state_ = State::Closed;
    buffer_ = {};
    if (!closesStream) return isWritten;
    if (isWritten) return CloseStream();
    const OzrErrorReporter::Guard firstError(ContextOf(*this).Errors());
    CloseStream();
    return false;
}

bool OzrFilterObject::Flush() {
    static const NameKey write("Write");
    const auto transformed = Transform(buffer_);
    if (!transformed) return false;
    OzrData bytes = OzrData::OfText(*transformed), ignored;
    return CallStream(write, family_.noWriteMember, {&bytes, 1}, ignored) &&
           OzrFileObject::WriteThrough(*AsObject(stream_.Node()));
}

bool OzrFilterObject::CloseStream() {
    static const NameKey close("Close");
    const OzrMethodEntry* method = AsObject(stream_.Node())->Class().FindMethod(close);
    OzrData closesNext, ignored;
    closesNext.SetBoolean(true); // of a filter its stream, too
    const size_t count = method && method->maxArguments == 1 ? 1 : 0;
    return CallStream(close, noCloseMember, {&closesNext, count}, ignored);
}
