// Feeds any bytes to the archive reader. tests/fuzz/run builds and starts it.
#include "engine/io/arc_extractor.h"
#include "engine/io/comment_cutter.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string bytes(reinterpret_cast<const char*>(data), size);
    CArcExtractor archive{KeyTexts()};
    if (archive.Open(bytes) && archive.ReadDirectory()) {
        for (const CArcCentralDir& entry : archive.Entries()) {
            archive.ExtractEntry(entry);
            entry.TimeText();
        }
    }
    std::string script = bytes;
    StripBlockComments(script);
    return 0;
}
