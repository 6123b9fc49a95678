#include "engine/archive/arc_extractor.h"
#include "engine/archive/arc_packer.h"
#include "engine/archive/comment_cutter.h"
#include "tests/fuzz/fuzzer.h"

using namespace std::string_literals;

namespace {

const FuzzCase::Texts records = {"PK\x01\x02",       "PK\x03\x04",       "PK\x05\x06", "\x73\x45\x93\x73",
                                 "\x73\x45\x93\x74", "\xFF\xFF\xFF\xFF", "\xFF\xFF",   "\0\0"s,
                                 "\x0A\0\0\0\0\0"s};

const FuzzCase::Texts scripts = {
    "#encoding \"UTF-8\" Form main { /* x */ a = csv(b, .c) { 1,2 } \"/*\\\"\"; }",
    "doc << (a) { /* } /* y */ x = xml <<- <a/> ->>; json <<- {} ->>",
    "\xFF\xFE/\0*\0a\0*\0/\0c\0s\0v\0{\0/\0*\0"s,
    "\x95\x5C/*\x83*/\"\x95\x5C\"",
};
const FuzzCase::Texts scriptParts = {"/*",
                                     "*/",
                                     "\"",
                                     "\\",
                                     "csv",
                                     "xml",
                                     "<<-",
                                     "->>",
                                     "{",
                                     "}",
                                     "(",
                                     ")",
                                     "<<",
                                     "\x81",
                                     ".",
                                     ",",
                                     "\0"s,
                                     "\x1A",
                                     "#encoding \"SJIS\"",
                                     "\xEF\xBB\xBF"};

FuzzCase::Texts Archives() {
    FuzzCase::Texts archives;
    for (const int32_t mode : {ArchiveMode::rc4, ArchiveMode::rc2, ArchiveMode::blowfish, 1}) {
        CArcPacker packer{KeyTexts()};
        packer.AddFile("a", "some content, some content, some content", 0x5A8C6000);
        packer.AddFile("b", "", 0x5A8C6000);
        packer.SetPassword(mode == 1 ? "" : "key");
        packer.SetMode(mode);
        packer.Pack();
        archives.push_back(packer.Image());
    }
    return archives;
}

bool Extracts(const std::string& image) {
    CArcExtractor archive{KeyTexts()};
    if (!archive.Open(image) || !archive.ReadDirectory()) return true;
    for (const CArcCentralDir& entry : archive.Entries()) {
        const auto content = archive.ExtractEntry(entry);
        if (content && content->size() != entry.uncompressedSize) return false;
        entry.TimeText();
    }
    return true;
}

bool CutsOnly(const std::string& script) {
    std::string rest = script;
    StripBlockComments(rest);
    return rest.size() <= script.size();
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    return {{"CArcExtractor", Archives(), records, Extracts, 30'000},
            {"StripBlockComments", scripts, scriptParts, CutsOnly, 30'000}};
}
