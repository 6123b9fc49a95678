// The files in lang/ against each other and against the sources.
#include "engine/lang/language_files.h"
#include "engine/lang/message_texts.h"
#include "platform/base/files/files.h"
#include "tests/places.h"
#include "xml/dom/xml_node.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <regex>
#include <set>

namespace {

namespace fs = std::filesystem;

const fs::path project = SourcePath(".");

using Texts = std::map<int, std::string>;
using Catalogues = std::map<std::string, Texts>; // by their names in capitals

std::string Capitals(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::toupper(c); });
    return text;
}

Catalogues ReadMessages(const char* language) {
    Catalogues catalogues;
    for (const auto& file : fs::directory_iterator(project / "lang" / language)) {
        const std::string name = file.path().filename().string();
        if (!name.ends_with("_msg.xml")) continue;
        const auto document = ReadLanguageFile(file.path().string());
        const xmlNode* root = document ? document->SelectSingleNode("/message") : nullptr;
        EXPECT_TRUE(root) << file.path();
        Texts& texts = catalogues[Capitals(name.substr(0, name.find('_')))];
        for (const xmlNode* each = root ? root->firstChild() : nullptr; each; each = each->nextSibling()) {
            if (!each->IsElement()) continue;
            const bool isNew = texts.emplace(std::stoi(each->NodeName().substr(1)), each->GetText()).second;
            EXPECT_TRUE(isNew) << name << " " << each->NodeName();
        }
    }
    return catalogues;
}

std::set<int> NumbersIn(const std::string& expression) {
    static const std::regex number(R"(\b[1-9]\d*\b)");
    std::set<int> numbers;
    for (std::sregex_iterator each(expression.begin(), expression.end(), number), end; each != end; ++each)
        numbers.insert(std::stoi(each->str()));
    return numbers;
}

struct RaisedCode {
    std::set<std::string> catalogues; // one of them
    int code;
    std::string where;
};

// Which catalogues a room's helpers mean when a call names none.
std::set<std::string> DefaultCatalogues(const std::string& file, const std::set<std::string>& named) {
    for (const char* room : {"engine/core/", "engine/lang/", "engine/vm/"})
        if (file.starts_with(room)) return {"OZR"};
    if (file.starts_with("xml/xpath")) return {"XPATH"};
    return named.empty() ? std::set<std::string>{"OZR"} : named;
}

// "ozr_errors.h" gives names to codes of the catalogue "OZR".
void FindNamedCodes(const fs::path& path, const Catalogues& known, std::vector<RaisedCode>& found) {
    static const std::regex named(R"re(\b[A-Z]\w+ = (\d+),)re");
    const std::string file = path.filename().string();
    const std::string name = Capitals(file.substr(0, file.find("_errors.h")));
    if (!file.ends_with("_errors.h") || !known.contains(name)) return;
    const std::string header = plat::ReadFile(path.string()).value_or("");
    for (std::sregex_iterator each(header.begin(), header.end(), named), end; each != end; ++each)
        found.push_back({{name}, std::stoi((*each)[1]), file});
}

// Codes that a source raises by number: SetError("OZR", event ? 392 : 360) and Fail(24).
void FindCodes(const fs::path& path, const Catalogues& known, std::vector<RaisedCode>& found) {
    static const std::regex withCatalogue(
        R"re((?:Error|ErrorAt|Exception|Format|Fail|Refuse)\([^;]{0,80}?"([A-Za-z]+)",([^,;{})]*))re");
    static const std::regex without(
        R"re(\b(?:Fail|Failed|FailAtToken|RaiseError|RuntimeError|[Rr]efuse)\(([^",;{}()]*)[,)])re");
    const std::string source = plat::ReadFile(path.string()).value_or("");
    const std::string file = path.lexically_relative(project).string();
    std::set<std::string> named;
    for (std::sregex_iterator each(source.begin(), source.end(), withCatalogue), end; each != end; ++each) {
        const std::string name = Capitals((*each)[1]);
        if (!known.contains(name)) continue;
        named.insert(name);
        for (const int code : NumbersIn((*each)[2])) found.push_back({{name}, code, file});
    }
    const std::set<std::string> others = DefaultCatalogues(file, named);
    for (std::sregex_iterator each(source.begin(), source.end(), without), end; each != end; ++each)
        for (const int code : NumbersIn((*each)[1])) found.push_back({others, code, file});
}

} // namespace

TEST(MessageFiles, TakeTheSameArgumentsInEveryLanguage) {
    const Catalogues english = ReadMessages("1033"), japanese = ReadMessages("1041");
    ASSERT_EQ(english.size(), japanese.size());
    for (const auto& [name, texts] : english) {
        const auto other = japanese.find(name);
        ASSERT_NE(other, japanese.end()) << name;
        EXPECT_EQ(texts.size(), other->second.size()) << name;
        for (const auto& [code, text] : texts) {
            ASSERT_TRUE(other->second.contains(code)) << name << " " << code;
            // Every argument shows up once, wherever it stands.
            const auto shown = [](const std::string& format) {
                std::string filled = FormatMessage(format, {0xA1, 0xB2, 0xC3, 0xD4});
                std::string marks;
                for (const char* mark : {"161", "a1", "178", "b2", "195", "c3", "212", "d4"})
                    if (filled.find(mark) != filled.npos) marks += std::string(mark) + " ";
                return marks;
            };
            EXPECT_EQ(shown(text), shown(other->second.at(code))) << name << " " << code;
        }
    }
}

TEST(MessageFiles, HaveEveryCodeThatTheSourcesRaise) {
    const Catalogues english = ReadMessages("1033"), japanese = ReadMessages("1041");
    std::vector<RaisedCode> codes;
    for (const char* room : {"engine", "xml"})
        for (const auto& file : fs::recursive_directory_iterator(project / room)) {
            if (file.path().extension() != ".cpp" && file.path().extension() != ".h") continue;
            FindCodes(file.path(), english, codes);
            FindNamedCodes(file.path(), english, codes);
        }
    EXPECT_GT(codes.size(), 150u);
    for (const auto& [catalogues, code, where] : codes) {
        const auto isIn = [&, wanted = code](const Catalogues& language) {
            return [&, wanted](const std::string& name) {
                const auto found = language.find(name);
                return found != language.end() && found->second.contains(wanted);
            };
        };
        for (const Catalogues* language : {&english, &japanese})
            EXPECT_TRUE(std::any_of(catalogues.begin(), catalogues.end(), isIn(*language)))
                << *catalogues.begin() << " " << code << ", raised in " << where;
    }
}
