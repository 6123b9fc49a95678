// Seeks a text or an expression in the files of a folder and prints a line for every match.
#include "engine/search/file_list.h"
#include "engine/search/grep_document.h"
#include "engine/search/pattern_search.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"
#include "tools/user_language.h"

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <iostream>
#include <memory>

namespace {

constexpr size_t longestLine = 254;

struct Arguments {
    std::string text, folder, fileTypes;
    bool matchCase = false, wholeWord = false, isExpression = false, includeSubfolders = false;
};

Arguments ReadArguments(const std::vector<std::string>& given) {
    const auto text = [&](size_t i) { return i < given.size() ? given[i] : std::string(); };
    const auto isOn = [&](size_t i) { return text(i).starts_with('1'); };
    return {text(0), text(1), text(2), isOn(3), isOn(4), isOn(5), isOn(6)};
}

void PrintUsage() {
    std::cout << "yoxgrep Ver.1.0.0.4\nUsage: yoxgrep "
              << (UserReadsJapanese()
                      ? "[検索文字列] [起点フォルダ] [フィルタ] [大文字小文字を区別] [単語単位で検索] "
                        "[正規表現] [下位フォルダも検索]"
                      : "[find text] [folder] [file types] [match case] [whole word] "
                        "[regular expression] [include subfolders]")
              << '\n';
}

void PrintTotal(size_t count) {
    std::cout << count << (UserReadsJapanese() ? "件検索されました。" : " occurrence(s) have been found.")
              << '\n';
}

std::unique_ptr<TextSearch> MakeSearch(const Arguments& arguments) {
    if (!arguments.isExpression)
        return std::make_unique<PlainSearch>(arguments.text, arguments.matchCase, arguments.wholeWord);
    try {
        return std::make_unique<PatternSearch>(arguments.text, arguments.matchCase);
    } catch (const PatternError& error) {
        std::cerr << "yoxgrep: " << arguments.text << ": " << error.text << '\n';
        return nullptr;
    }
}

size_t PrintMatches(CGrepDocument& document, const TextSearch& search, const std::string& path) {
    size_t count = 0;
    for (auto match = document.FindText(search, 0); match;
         match = document.FindText(search, document.After(*match))) {
        const size_t line = document.LineFromPosition(match->begin);
        std::cout << path << '(' << line + 1 << "): " << document.GetLineText(line, longestLine) << '\n';
        ++count;
    }
    if (count > 0) std::cout.flush(); // whoever started the search reads along
    return count;
}

// What cannot be loaded whole is passed over, as what cannot be read.
size_t SearchFile(CGrepDocument& document, const TextSearch& search, const std::string& path) {
    try {
        return document.LoadFile(path) ? PrintMatches(document, search, path) : 0;
    } catch (const std::bad_alloc&) {
        document = CGrepDocument();
        return 0;
    }
}

// Else a disk that is missing would look like one that does not hold the text.
void TellIfClosed(const std::string& folder) {
    std::error_code error;
    const std::filesystem::directory_iterator opened(folder, error);
    if (error) std::cerr << "yoxgrep: " << folder << ": " << error.message() << '\n';
}

void Run(const Arguments& arguments) {
    if (arguments.text.empty() || arguments.folder.empty()) return PrintUsage();
    size_t total = 0;
    if (const std::unique_ptr<TextSearch> search = MakeSearch(arguments)) {
        CGrepDocument document;
        const std::string folder = plat::DiskName(plat::WideFromUtf8(arguments.folder));
        TellIfClosed(folder);
        for (const std::string& path :
             ListFiles(folder, FileTypes(arguments.fileTypes), arguments.includeSubfolders))
            total += SearchFile(document, *search, path);
    }
    PrintTotal(total);
}

} // namespace

int main(int count, char** given) {
    std::ios::sync_with_stdio(false);
    std::cout.exceptions(std::ios::badbit);
    try {
        Run(ReadArguments({given + 1, given + count}));
        std::cout.flush();
        return 0;
    } catch (const std::ios::failure&) {
        const int error = errno;
        std::cout.exceptions(std::ios::goodbit); // the program's end tries once more
        if (error != EPIPE) std::cerr << "yoxgrep: standard output: " << std::strerror(error) << '\n';
        return 1;
    }
}
