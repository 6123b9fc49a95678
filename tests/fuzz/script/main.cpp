#include "designer/script/run/ozr_clip_info.h"
#include "designer/script/run/read_script.h"
#include "designer/script/text/structure_xml.h"
#include "platform/base/text/codepage.h"
#include "tests/fuzz/fuzzer_qt.h"
#include "tests/script/awkward_scripts.h"
#include "tests/script/random_edit.h"

namespace {

constexpr RuntimeTarget target{.apiWord = 0x4124};
const FuzzCase::Texts words = {"{",    "}",     ";",   ",",         "/*",     "*/",       "\"",  "<<",
                               "&=",   " = ",   "[",   "]",         "(",      ")",        ":",   "\n",
                               "\r\n", "else ", "do ", "if (a) ",   "Label ", "Label k;", "csv", "xml <<-",
                               "->>",  "\x1a",  "é",   "Function ", "X = 1;"};

// Characters that the engine's code page lacks may turn into quotes or names; the designer's own check of the
// whole text refuses what comes of that.
bool MeansTheSameToTheEngine(const std::string& text) {
    std::u16string wide = plat::WideFromUtf8(text);
    std::erase(wide, u'é');
    const auto narrow = plat::ToNarrowExact(wide);
    return narrow && plat::FromNarrow(*narrow) == wide;
}

bool EditsKeepTheirPromises(const std::string& text) {
    static const OzrClassManagerD classes(target);
    ReadScript(text, target);
    OzrDocManager document(classes, text);
    StructureXml(document);
    const bool isJudged = MeansTheSameToTheEngine(text);
    std::mt19937 random(static_cast<uint32_t>(std::hash<std::string>()(text)));
    for (int i = 0; i < 4; i++) {
        const std::string before = document.Text(), broken = CheckRandomEdit(document, random);
        if (broken.empty() || !isJudged) continue;
        std::fprintf(stderr, "%s:\n%s\n--- became ---\n%s\n", broken.c_str(), before.c_str(),
                     document.Text().c_str());
        return false;
    }
    return true;
}

bool RecordsSurviveWriting(const std::string& bytes) {
    const auto records = ReadClipRecords(bytes);
    return !records || ReadClipRecords(WriteClipRecords(*records)) == records;
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    StartQtForFuzzing();
    const COzrClipInfo record{"a", -1, "Label", 1, 1, 2, 3, 4, "Label a;"};
    return {{"Edits", awkwardScripts, words, EditsKeepTheirPromises},
            {"Clipboard",
             {WriteClipRecords(std::array{record, record})},
             {"\xFF", "\xFF\xFF\xFF"},
             RecordsSurviveWriting}};
}
