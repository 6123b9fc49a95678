#include "device/services/compressed_dump_file.h"

#include <array>
#include <memory>
#include <utility>

namespace {

constexpr std::string_view header("CORM\x00\x00\x05\x04", 8);

ssize_t WriteToCookie(void* cookie, const char* text, size_t length) {
    return static_cast<CompressedDumpFile*>(cookie)->Write({text, length}) ? static_cast<ssize_t>(length) : 0;
}

int CloseCookie(void* cookie) {
    const std::unique_ptr<CompressedDumpFile> section(static_cast<CompressedDumpFile*>(cookie));
    return section->Close() ? 0 : EOF;
}

} // namespace

std::FILE* CompressedDumpFile::OpenStream(std::FILE* file) {
    auto section = std::make_unique<CompressedDumpFile>(file);
    if (!section->isOpen_) return nullptr;
    std::FILE* stream = fopencookie(section.get(), "w", {.write = WriteToCookie, .close = CloseCookie});
    if (stream) section.release(); // it goes with the stream
    return stream;
}

CompressedDumpFile::CompressedDumpFile(std::FILE* file)
    : file_(file),
      isOpen_(std::fwrite(header.data(), header.size(), 1, file) == 1 &&
              deflateInit(&stream_, Z_DEFAULT_COMPRESSION) == Z_OK) {}

bool CompressedDumpFile::Close() {
    if (!std::exchange(isOpen_, false)) return false;
    const bool isWhole = Deflate({}, Z_FINISH);
    deflateEnd(&stream_);
    return isWhole;
}

bool CompressedDumpFile::Deflate(std::string_view text, int flush) {
    std::array<Bytef, 4096> block;
    stream_.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream_.avail_in = static_cast<uInt>(text.size());
    do {
        stream_.next_out = block.data();
        stream_.avail_out = block.size();
        if (deflate(&stream_, flush) == Z_STREAM_ERROR) return false;
        const size_t length = block.size() - stream_.avail_out;
        if (std::fwrite(block.data(), 1, length, file_) != length) return false;
    } while (stream_.avail_out == 0);
    return true;
}
