#include "engine/search/pattern_search.h"

#include "platform/ui/controls/qscintilla.h"
#include <QApplication>
#include <gtest/gtest.h>

#include <memory>
#include <sstream>
#include <vector>

namespace {

// The script editor's own search.
class Editor {
public:
    Editor() {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        static int count = 1;
        static char name[] = "test", *arguments[] = {name, nullptr};
        application_ = std::make_unique<QApplication>(count, arguments);
        view_ = std::make_unique<QsciScintillaBase>();
        view_->SendScintilla(QsciScintillaBase::SCI_SETCODEPAGE, QsciScintillaBase::SC_CP_UTF8);
    }

    std::string Find(const std::string& pattern, const std::string& text, bool matchCase) {
        const int flags =
            QsciScintillaBase::SCFIND_REGEXP | (matchCase ? QsciScintillaBase::SCFIND_MATCHCASE : 0);
        view_->SendScintilla(QsciScintillaBase::SCI_SETTEXT, 0ul, text.c_str());
        view_->SendScintilla(QsciScintillaBase::SCI_SETSEARCHFLAGS, flags);
        view_->SendScintilla(QsciScintillaBase::SCI_SETTARGETSTART, 0ul);
        view_->SendScintilla(QsciScintillaBase::SCI_SETTARGETEND, text.size());
        const long at =
            view_->SendScintilla(QsciScintillaBase::SCI_SEARCHINTARGET, pattern.size(), pattern.c_str());
        if (at < 0) return "none";
        const long end = view_->SendScintilla(QsciScintillaBase::SCI_GETTARGETEND);
        return std::to_string(at) + " to " + std::to_string(end);
    }

private:
    std::unique_ptr<QApplication> application_;
    std::unique_ptr<QsciScintillaBase> view_;
};

std::string Find(const std::string& pattern, const std::string& text, bool matchCase = true) {
    try {
        const auto match = PatternSearch(pattern, matchCase).Find(text, 0);
        return match ? std::to_string(match->begin) + " to " + std::to_string(match->begin + match->length)
                     : "none";
    } catch (const PatternError&) {
        return "none";
    }
}

} // namespace

TEST(PatternSearch, FindsWhatTheEditorFinds) {
    const std::vector<std::string> texts = {
        "abbbc ac ab?c a.c (a) a|b a{2}",
        "x\nfoo bar foo\nbar",
        "if (x1 == 42) { y_2 = \"t\\\"\"; }\r\n\tEND",
        "aabaa baaa *a ^*a",
        "Straße été x",
        "]x]a-z^ a\\d12 A\tB\v",
    };
    std::istringstream patterns(R"(
        ab*c ab+c a.c a.*c a.*?c b+? b+?b x? ?a a** a+* a*+b x* *a ^*a f[^o]*o (a) a|b a{2}
        ^foo bar$ ^$ ^ $ a^b a$ END end \. \* \\ \t \x41 \xg1
        \(a*\)b\1 \(b\)\1 \(fo*\).*\1 \(a a\) \(a\)* \1 \<b r\> \<[a-z]+\>
        \d+ \D+ \s+ \S+ \w+ \W+ [d-f]+ [^e]+ []a]+ [^]a]+ [\d]+ [^\d_]+ [\w.]+ [a-]+ [a\-c]+ [\t] [a)");
    Editor editor;
    // In any case, the editor takes these two in ways of its own.
    for (const char* pattern : {"ab?c", "[\\x41-\\x43]+"})
        for (const std::string& text : texts)
            EXPECT_EQ(Find(pattern, text), editor.Find(pattern, text, true)) << pattern;
    for (std::string pattern; patterns >> pattern;)
        for (const std::string& text : texts)
            for (const bool matchCase : {true, false})
                EXPECT_EQ(Find(pattern, text, matchCase), editor.Find(pattern, text, matchCase))
                    << pattern << " in " << text << (matchCase ? "" : " in any case");
}

TEST(PatternSearch, TakesCharactersWhole) {
    EXPECT_EQ(Find("あ.い", "あうい"), "0 to 9");
    EXPECT_EQ(Find("あ*い", "xああい"), "1 to 10");
    EXPECT_EQ(Find("[あ-う]+", "xいえ"), "1 to 4");
    EXPECT_EQ(Find("[^あ]+", "あいう"), "3 to 9");
}

TEST(PatternSearch, StaysWithinALine) {
    for (const char* pattern :
         {"a[^x]*b", "a\\s*b", "a\\W*b", "a\\D*b", "a.*b", "a[\\n]*b", "a\\nb", "a[\\x01-\\x20]b"})
        for (const char* text : {"a\nb", "a\rb", "a\r\nb"}) EXPECT_EQ(Find(pattern, text), "none") << pattern;
}
