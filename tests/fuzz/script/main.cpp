#include "designer/project/files/legacy_design.h"
#include "designer/script/text/structure_xml.h"
#include "tests/fuzz/fuzzer_qt.h"
#include "tests/project/legacy_designs.h"
#include "tests/script/edit_trial.h"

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

bool Holds(const std::string& brokenPromise) {
    if (!brokenPromise.empty()) std::fprintf(stderr, "%s\n", brokenPromise.c_str());
    return brokenPromise.empty();
}

// Any text: it is never run, so it is a fresh parse that has the values.
bool EditsKeepTheirPromises(const std::string& text) {
    static const OzrClassManagerD classes(target);
    OzrDocManager document(classes, text);
    StructureXml(document);
    const bool isJudged = MeansTheSameToTheEngine(text);
    std::mt19937 random(static_cast<uint32_t>(std::hash<std::string>()(text)));
    for (int i = 0; i < 4; i++) {
        const std::string before = document.Text(), broken = CheckRandomEdit(document, random);
        if (isJudged && !broken.empty())
            return Holds(broken + ":\n" + before + "\n--- became ---\n" + document.Text());
    }
    return true;
}

bool FileCanBeEdited(const std::string& bytes) {
    return EditsKeepTheirPromises(ReadScript(bytes, target));
}

bool ObjectsCanBeEdited(const std::string& choices) {
    return Holds(TryEdits(Choices(choices)));
}

// A design gives a script that can be edited, or nothing at all.
bool ConvertsWholeOrNot(const std::string& bytes) {
    const LegacyDesignFile design = ReadLegacyDesign(bytes);
    if (design.outcome != LegacyDesignFile::Read) return design.text.empty();
    return plat::IsValidUtf8(design.text) && EditsKeepTheirPromises(design.text);
}

// Pasting runs the definition. Without brackets it can neither loop nor call, nor make many objects.
bool IsQuick(const COzrClipInfo& record) {
    return ToNarrow(FromUtf8(record.definition)).find_first_of("([") == std::string::npos;
}

bool PastesInsideOrNotAtAll(const std::string& bytes) {
    const auto records = ReadClipRecords(bytes);
    if (!records) return true;
    if (ReadClipRecords(WriteClipRecords(*records)) != records) return false;
    if (!std::ranges::all_of(*records, IsQuick)) return true;
    const std::string head = "Form F {\n\tLabel a;", tail = "\n}\nNumber last;\n";
    OpenScript open(head + tail);
    open.script.FollowEditor();
    const DialogRejecter rejecter;
    if (!open.script.Paste(*records)) return open.text == head + tail;
    const OzrDocManager& pasted = *open.script.Definitions();
    return open.text.starts_with(head) && open.text.ends_with(tail) && pasted.Root().children.size() == 2 &&
           !CheckScript(open.text, pasted.Classes());
}

FuzzCase::Texts ScriptFiles() {
    FuzzCase::Texts files;
    for (const std::string& text : awkwardScripts)
        for (const TextEncoding encoding : {encodingUtf8, encodingSjis, encodingUtf16})
            files.push_back(ConvertUtf8ToEncoding(text, encoding).bytes);
    return files;
}

FuzzCase::Texts RandomChoices() {
    FuzzCase::Texts all;
    for (unsigned seed = 0; seed < 10; seed++) all.push_back(Choices::AtRandom(seed).Bytes());
    return all;
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    StartQtForFuzzing();
    const COzrClipInfo label{"a", -1, "Label", 1, 1, 2, 3, 4, "Label a;"},
        form{"b", -1, "Form", 1, 1, 2, 3, 4, "Form b { X = 1; Label c = \"d\", e; /* f */ }"};
    const FuzzCase::Texts counts = {"\xFF", "\xFF\xFF\xFF", "\xFF\xFE\xFF"};
    return {{"Text", awkwardScripts, words, EditsKeepTheirPromises},
            {"Clipboard", {WriteClipRecords(std::array{label, form})}, counts, PastesInsideOrNotAtAll, 1'000},
            {"File", ScriptFiles(), words, FileCanBeEdited, 2'000},
            {"Objects", RandomChoices(), {}, ObjectsCanBeEdited, 100},
            {"LegacyDesign", {legacy_designs::Design(legacy_designs::sample)}, counts, ConvertsWholeOrNot}};
}
