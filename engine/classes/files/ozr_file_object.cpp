#include "engine/classes/files/ozr_file_object.h"

#include "engine/classes/arrays/byte_values.h"
#include "engine/classes/errors/rtm_errors.h"
#include "engine/classes/member_rows.h"
#include "engine/core/value/ozr_errors.h"
#include "platform/base/files/file_names.h"

#include <sys/stat.h>

#include <algorithm>

namespace {

enum Property : int { FileName = 0, PathName = 72 };
enum Method : int {
    CloseMethod = 52,
    SeekMethod,
    ReadMethod,
    ReadLineMethod,
    WriteMethod,
    WriteStringMethod,
    ReadBinaryMethod
};

constexpr OzrPropertyEntry properties[] = {
    {.name = "FileName", .id = FileName, .type = OzrDataType::String},
    {.name = "PathName", .id = PathName, .type = OzrDataType::String},
};

constexpr OzrMethodEntry methods[] = {
    Changes("Close", CloseMethod, "void"),
    Changes("Seek", SeekMethod, "integer", 1, "offset"),
    Changes("Read", ReadMethod, "String", {0, 1}, "count"),
    Changes("ReadLine", ReadLineMethod, "String"),
    Changes("Write", WriteMethod, "void", 1, "value"),
    Changes("WriteString", WriteStringMethod, "void", 1, "text"),
    Changes("ReadBinary", ReadBinaryMethod, "ByteArray", {0, 1}, "count"),
};

// Opening a pipe or a device could wait for ever.
bool IsOtherThanFile(const std::string& diskName) {
    struct stat status;
    return stat(diskName.c_str(), &status) == 0 && !S_ISREG(status.st_mode);
}

} // namespace

bool OzrFileObject::Open(OzrContext& context, std::string_view name, const std::string& diskName,
                         const char* mode, OzrData& result) {
    plat::WriteWaitingText();
    const FileStatus status(context);
    std::unique_ptr<std::FILE, Closer> file;
    if (!IsOtherThanFile(diskName)) file.reset(std::fopen(diskName.c_str(), mode));
    if (!file) return context.Errors().SetError("RTM", RtmErrors::NotOpened, {name}), false;
    const auto object = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName("File", {}));
    if (!object) return false;
    object->SetProperty(FileName, OzrData::OfText(name), false);
    object->SetProperty(PathName, OzrData::OfText(plat::NarrowName(diskName)), false);
    if (*mode != 'r') plat::AddWrittenFile(*file, *mode == 'w');
    static_cast<OzrFileObject&>(*object).file_ = std::move(file);
    result.SetReference(object.get());
    return true;
}

bool OzrFileObject::Fail(int code, MessageArguments arguments) const {
    Context().Errors().SetError("RTM", code, arguments);
    return false;
}

bool OzrFileObject::Destroy() {
    const bool isClosed = !file_ || Close();
    return OzrObject::Destroy() && isClosed;
}

// Others may want to read what was written as soon as nobody can reach this object.
void OzrFileObject::ReleaseReferences() {
    CloseForNobody();
    OzrObject::ReleaseReferences();
}

void OzrFileObject::CloseForNobody() {
    if (file_) plat::CloseForNobody(file_.release());
}

bool OzrFileObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id < CloseMethod || id > ReadBinaryMethod) return OzrObject::CallMethod(id, arguments, result);
    if (!file_) return Fail(RtmErrors::IsClosed);
    if (std::ferror(file_.get())) return Close(); // earlier pieces are lost
    const FileStatus status(ContextOf(*this));
    switch (id) {
    case CloseMethod: return Close();
    case SeekMethod: return Seek(arguments[0], result);
    case ReadMethod: return Read(arguments, result);
    case ReadLineMethod: return ReadLine(result);
    case WriteMethod: return WriteValue(arguments[0]);
    case WriteStringMethod: {
        if (!Context().ToString(arguments[0])) return false;
        const std::string_view text = arguments[0].Text();
        return Write(text.substr(0, text.find('\0')));
    }
    default: return ReadBinary(arguments, result);
    }
}

bool OzrFileObject::Close() {
    return plat::CloseFile(file_.release()) || Fail(RtmErrors::NotWritten);
}

bool OzrFileObject::Seek(OzrData& offset, OzrData& result) {
    if (!ContextOf(*this).ToNumber(offset)) return false;
    const double place = offset.ToDouble(); // files can be longer than an integer tells
    constexpr double longest = 9e15;
    const bool isDone =
        place >= 0 && place < longest && fseeko(file_.get(), static_cast<off_t>(place), SEEK_SET) == 0;
    result.SetInteger(isDone ? 0 : -1);
    return true;
}

bool OzrFileObject::ReadBytes(std::span<OzrData> arguments, std::string& bytes) {
    std::optional<int32_t> count;
    if (!ToByteCount(Context(), arguments, count)) return false;
    struct stat status;
    if (fstat(fileno(file_.get()), &status) != 0) return Fail(RtmErrors::NoAccess);
    // One more than there is, so that an unreadable file fails even when it is empty.
    const int64_t rest = std::max<int64_t>(status.st_size - ftello(file_.get()), 0) + 1;
    const int64_t wanted = std::min<int64_t>(count ? *count : status.st_size, rest);
    try {
        bytes.resize(static_cast<size_t>(wanted));
    } catch (const std::exception&) {
        Context().Errors().SetError("OZR", OzrErrors::OutOfMemory);
        return false;
    }
    bytes.resize(std::fread(bytes.data(), 1, bytes.size(), file_.get()));
    if (!std::ferror(file_.get())) return true;
    std::clearerr(file_.get());
    return Fail(RtmErrors::NotRead);
}

bool OzrFileObject::Read(std::span<OzrData> arguments, OzrData& result) {
    std::string bytes;
    if (!ReadBytes(arguments, bytes)) return false;
    result.SetString(bytes);
    return true;
}

bool OzrFileObject::ReadBinary(std::span<OzrData> arguments, OzrData& result) {
    std::string bytes;
    return ReadBytes(arguments, bytes) && MakeByteArray(Context(), bytes, result);
}

// With its line end; null at the end of the file.
bool OzrFileObject::ReadLine(OzrData& result) {
    char* line = nullptr;
    size_t room = 0;
    const ssize_t length = getline(&line, &room, file_.get());
    const std::unique_ptr<char, void (*)(void*)> owner(line, std::free);
    if (std::ferror(file_.get())) {
        std::clearerr(file_.get());
        return Fail(RtmErrors::NotRead);
    }
    length < 0 ? result.SetNull() : result.SetString({line, static_cast<size_t>(length)});
    return true;
}

bool OzrFileObject::Write(std::string_view bytes) {
    return bytes.empty() || std::fwrite(bytes.data(), 1, bytes.size(), file_.get()) == bytes.size() ||
           FailToWrite();
}

// A file that takes no more is closed: what follows would stand in the wrong place.
bool OzrFileObject::FailToWrite() {
    file_.reset();
    return Fail(RtmErrors::NotWritten);
}

bool OzrFileObject::WriteThrough(OzrObject& stream) {
    auto* file = dynamic_cast<OzrFileObject*>(&stream);
    if (!file || !file->file_) return true;
    // Another application can have tried to write it since, in vain.
    const bool isWhole = std::fflush(file->file_.get()) == 0 && !std::ferror(file->file_.get());
    return isWhole || file->FailToWrite();
}

bool OzrFileObject::WriteValue(OzrData value) {
    if (!value.IsPlain() && !ContextOf(*this).ResolveValue(value)) return false;
    const auto bytes = BytesOfValue(value);
    return bytes ? Write(*bytes) : Fail(RtmErrors::UnknownType);
}

const OzrClassEntry fileClass{
    .name = "File",
    .baseClass = "Object",
    .factory = MakeObject<OzrFileObject>,
    .number = 1,
    .properties = properties,
    .methods = methods,
};
