// Values as the bytes that scripts write to files and other streams, and bytes as objects.
#pragma once

#include "engine/vm/context/ozr_context.h"

// Texts as they are, numbers in the machine's form with the lowest byte first; nothing for null and
// undefined. No value for what has no such form.
std::optional<std::string> BytesOfValue(const OzrData& value);

// How many bytes a script wants to read: the first argument. None for all: it is missing, undefined or
// negative.
bool ToByteCount(IOzrContext& context, std::span<OzrData> arguments, std::optional<int32_t>& count);

// The result is a new ByteArray.
bool MakeByteArray(IOzrContext& context, std::string_view bytes, OzrData& result);

// Tells the host that files are used.
class FileStatus {
public:
    explicit FileStatus(OzrContext& context) : context_(context) {
        context_.PostStatus(ShellStatus::LocalData, ShellStatus::Begin, 0);
    }
    ~FileStatus() { context_.PostStatus(ShellStatus::LocalData, ShellStatus::End, 0); }
    FileStatus(const FileStatus&) = delete;
    FileStatus& operator=(const FileStatus&) = delete;

private:
    OzrContext& context_;
};
