// One section of a dump file: "CORM", a version word, and the text as a zlib stream. The text is compressed
// while it is written, in fixed memory.
#pragma once

#include <zlib.h>

#include <cstdio>
#include <string_view>

class CompressedDumpFile {
public:
    // A stream for the text of a section that begins where the file stands. Closing it ends the section and
    // leaves the file open. Null when the section cannot begin.
    static std::FILE* OpenStream(std::FILE* file);

    explicit CompressedDumpFile(std::FILE* file);
    ~CompressedDumpFile() { Close(); }
    CompressedDumpFile(const CompressedDumpFile&) = delete;
    CompressedDumpFile& operator=(const CompressedDumpFile&) = delete;

    bool Write(std::string_view text) { return isOpen_ && Deflate(text, Z_NO_FLUSH); }
    bool Close();

private:
    bool Deflate(std::string_view text, int flush);

    std::FILE* file_;
    z_stream stream_{};
    bool isOpen_;
};
