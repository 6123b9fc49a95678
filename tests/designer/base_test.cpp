// What designer/base does without widgets.
#include "designer/base/documents/tab_names.h"
#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/base/files/search_escapes.h"
#include "designer/base/settings/secrets.h"
#include "designer/base/settings/system_proxy.h"
#include "designer/base/texts/built_in_files.h"
#include "designer/base/texts/texts.h"
#include "designer/base/tree_node.h"
#include "designer/base/widgets/color_btn.h"
#include "designer/frame/help/tip_dlg.h"
#include "designer/frame/tools/user_tools.h"
#include "tests/designer/fixture/designer_test.h"
#include "tests/places.h"

#include <QDir>
#include <QDirIterator>
#include <QRegularExpression>
#include <QSvgRenderer>
#include <set>

using namespace std::literals;

namespace {

std::set<QString> Matches(const QString& text, const QRegularExpression& pattern) {
    std::set<QString> found;
    for (const QRegularExpressionMatch& match : pattern.globalMatch(text)) found.insert(match.captured(1));
    return found;
}

std::set<QString> MatchesInSources(const char* pattern) {
    std::set<QString> found;
    for (QDirIterator files(FromUtf8(SourcePath("designer")), {"*.cpp"}, QDir::Files,
                            QDirIterator::Subdirectories);
         files.hasNext();)
        found.merge(Matches(FromUtf8(*ReadFileToString(files.next())), QRegularExpression(pattern)));
    return found;
}

TEST(Texts, HaveBothLanguagesWithTheSameInserts) {
    const QRegularExpression insert("(%[1-9])");
    std::set<QString> names;
    for (const QStringList& row : ReadTextTables()) {
        SCOPED_TRACE(row[0].toStdString());
        EXPECT_TRUE(names.insert(row[0]).second) << "twice";
        ASSERT_EQ(row.size(), 3);
        EXPECT_FALSE(row[1].isEmpty() || row[2].isEmpty());
        EXPECT_EQ(Matches(row[1], insert), Matches(row[2], insert));
    }
    const std::set<QString> used = MatchesInSources(R"x(\bTr\("([^"]+)"[,)])x");
    EXPECT_GT(used.size(), 50u);
    for (const QString& name : used) EXPECT_TRUE(names.contains(name)) << name.toStdString();
}

TEST(Texts, TakeInsertsInOnePass) {
    EXPECT_EQ(FillInserts("%2 %1 100% %3", {"%2", "b"}), "b %2 100% %3");
    EXPECT_EQ(WithoutMnemonic("Save &As && Go..."), "Save As & Go");
    EXPECT_EQ(WithoutMnemonic("検索(&F)..."), "検索");
}

TEST(Icons, AreSoundAndHaveOneFileEach) {
    std::set<QString> names;
    for (const DesignerFile& file : BuiltInFiles()) {
        if (!file.path.ends_with(".svg")) continue;
        EXPECT_EQ(QSvgRenderer(FromUtf8(file.bytes).toUtf8()).viewBox(), QRect(0, 0, 16, 16)) << file.path;
        EXPECT_TRUE(names.insert(RemoveFileExtension(GetFileNameOfPath(FromUtf8(file.path)))).second)
            << file.path;
    }
    for (const QString& name : MatchesInSources(R"x(\bIcon\("([^"]+)"\))x"))
        EXPECT_TRUE(names.contains(name)) << name.toStdString();
}

TEST(TabNames, SayAsLittleAsTellsFilesApart) {
    const NamedFile menu{{"menu.ozr", "Shop"}, "/a/menu.ozr"}, other{{"menu.ozr", "Shop"}, "/a/sub/menu.ozr"},
        stock{{"stock.ozr", "Stock"}, "/b/stock.ozr"}, loose{{"a.txt"}, "/c/a.txt"},
        fresh{{"Untitled", "Shop"}};
    const std::pair<std::vector<NamedFile>, QStringList> cases[] = {
        {{}, {}},
        {{menu, fresh, fresh}, {"menu.ozr", "Untitled", "Untitled"}},
        {{menu, other}, {"a/menu.ozr", "sub/menu.ozr"}},
        {{menu, stock, loose}, {"Shop:menu.ozr", "Stock:stock.ozr", "a.txt"}},
    };
    for (const auto& [files, names] : cases) EXPECT_EQ(ShortestNames(files), names);
}

TEST(Encodings, AreToldFromTheWholeText) {
    const std::pair<std::string, TextEncoding> cases[] = {
        {"", encodingPlain},
        {"A", encodingPlain},
        {std::string(2000, 'a') + "\x82\xA0", encodingSjis},
        {"caf\xC3\xA9", encodingUtf8},
        {"\x8A\xBF\xB1\xB2 ", encodingSjis},
        {"\xA4\xA2\xA4\xA4\n", encodingEuc},
        {"\xA4\xCE \x8F\xB0\xA1\n", encodingEuc}, // 丂 has three bytes
        {"\xC5\xB9 \x8F\xF4\xFB\n", encodingEuc}, // so has 髙, from other systems
        {"\x1B$B$\"\x1B(B", encodingJis},
        {"\xFF\xFE"
         "a\0"s,
         encodingUtf16},
        {"\xFE\xFF\0a"s, encodingBinary},
        {"\x82\xA0\x82 \xEB", encodingBinary},
        {"/* \xE4 */\n#ozr 4.45\n#encoding \"iso-8859-1\"\n\xFC", encodingLatin1},
        {"#encoding \"ISO-8859-1\"\nü", encodingUtf8},
        {"\x82\xA0\n#encoding \"ISO-8859-1\"", encodingSjis},    // speaks of it
        {"#encoding \"EUC-JP\"\n\xC5\xB9\xF5\xA1", encodingEuc}, // a user's own character
        {"#encoding \"EUC-JP\"\n\x82\xA0", encodingSjis},
    };
    for (const auto& [bytes, encoding] : cases)
        EXPECT_EQ(DetectTextEncoding(bytes), encoding) << testing::PrintToString(bytes);
}

TEST(Encodings, KeepEveryByteOrNameTheFirstLoss) {
    const std::string text = "a\0表\r\nあ"s;
    for (const TextEncoding encoding :
         {encodingJis, encodingSjis, encodingEuc, encodingUtf16, encodingUtf8}) {
        const EncodedText saved = ConvertUtf8ToEncoding(text, encoding);
        const DecodedText read = ConvertTextToUtf8(saved.bytes, encoding);
        EXPECT_EQ(read.utf8, text) << encoding;
        EXPECT_FALSE(saved.firstLoss || read.firstLoss) << encoding;
        EXPECT_EQ(read.hasMark, encoding >= encodingUtf16);
    }
    EXPECT_EQ(ConvertUtf8ToEncoding("あ", encodingUtf8, false).bytes, "あ");
    const std::string rare = "丂濵髙店", rareInEuc = "\x8F\xB0\xA1\x8F\xC9\xA6\x8F\xF4\xFB\xC5\xB9";
    EXPECT_EQ(ConvertTextToUtf8(rareInEuc, encodingEuc).utf8, rare);
    EXPECT_EQ(ConvertTextToUtf8("\x8F\xFC\xFE\xB6\xB6\xF5\xA1", encodingEuc).utf8,
              "髙橋\uE000"); // from scripts
    EXPECT_EQ(ConvertUtf8ToEncoding(rare, encodingEuc).bytes, rareInEuc);
    EXPECT_EQ(ConvertUtf8ToEncoding("〜¢あé", encodingSjis).firstLoss, 8u);
    EXPECT_EQ(ConvertUtf8ToEncoding("あ😀", encodingEuc).firstLoss, 3u);
    EXPECT_EQ(ConvertUtf8ToEncoding("あｱ", encodingJis).firstLoss, 3u);
    EXPECT_EQ(ConvertTextToUtf8("\x82\xA0\x82", encodingSjis).firstLoss, 3u);
    EXPECT_EQ(ConvertTextToUtf8("\xFF\xFE"
                                "a\0b"s)
                  .firstLoss,
              1u);
}

TEST(SearchEscapes, Expand) {
    EXPECT_EQ(ExpandEscapes(R"(\x41BC\101\q\t\xg\0\)", true, false), "ABCAq\txg\0\\"s);
    EXPECT_EQ(ExpandEscapes(R"(\n\012\1\01)", true, true), "\\n\n\\1\\01");
    EXPECT_EQ(ExpandEscapes(R"(\n)", false, false), "\\n");
}

TEST(Secrets, HaveTheirStoredForms) {
    EXPECT_EQ(EncryptProfileString("secret"), "YknTEOsxJ0Q=");
    EXPECT_EQ(EncryptProfileString(""), "");
    const QString secret = QString("合言葉").repeated(100);
    EXPECT_EQ(DecryptProfileString(EncryptProfileString(secret)), secret);
    EXPECT_NE(DecryptProfileString("YknTEOsxJ0Q=", "other"), "secret");
    EXPECT_EQ(DecryptProfileString("not base 64"), "");
    EXPECT_FALSE(CanStoreSecret("é"));
    EXPECT_EQ(ScrambleCvsPassword("anonymous"), "Ay=0=a%0bZ");
    std::string all;
    for (int byte = 0; byte < 256; ++byte) all += static_cast<char>(byte);
    EXPECT_EQ(ScrambleCvsPassword(ScrambleCvsPassword(all).substr(1)).substr(1), all);
}

TEST(Paths, AreTakenApart) {
    EXPECT_EQ(GetFolderOfPath("/a/b.txt"), "/a/");
    EXPECT_EQ(GetFolderOfPath("/a/"), "/a/");
    EXPECT_EQ(GetFileExtension("a.tar.gz"), "gz");
    EXPECT_EQ(GetFileExtension("/a.b/c"), "");
    EXPECT_EQ(GetRelativePath("/p/", "/p/sub/f.ozr"), "sub/f.ozr");
    EXPECT_EQ(GetLongPathOnDisk(FromUtf8(SourcePath("Examples/SHOP/"))),
              FromUtf8(SourcePath("examples/shop")));
    EXPECT_EQ(GetLongPathOnDisk(FromUtf8(SourcePath("missing/shop"))), "");
}

TEST(SystemProxy, ComesFromTheEnvironment) {
    const QByteArray proxyBefore = qgetenv("http_proxy"), listBefore = qgetenv("no_proxy");
    qputenv("http_proxy", "http://ann:p%40w@gate.example:3128/");
    qputenv("no_proxy", "<local>, .example");
    const HttpProxy proxy = GetIEProxySettings().value();
    EXPECT_EQ(proxy.address.ToString(), "gate.example:3128");
    EXPECT_EQ(proxy.signIn, (HttpSignIn{"ann", "p@w"}));
    EXPECT_TRUE(proxy.bypassesLocal);
    EXPECT_FALSE(proxy.Serves(OzrUrl("http://www.example/")));
    EXPECT_TRUE(proxy.Serves(OzrUrl("http://www.other/")));
    qputenv("http_proxy", "");
    EXPECT_FALSE(GetIEProxySettings());
    qputenv("http_proxy", proxyBefore);
    qputenv("no_proxy", listBefore);
}

TEST(ToolArguments, CannotBeChangedByAPath) {
    EXPECT_EQ(ToolArguments(R"(-x % "in &" "")", R"(/a "b" & 100%)").join('|'),
              R"(-x|/a "b" & 100%|in /a "b" & 100%|)");
    EXPECT_EQ(ToolArguments("-x % -y&", "").join('|'), "-x|-y");
}

TEST(Tips, GoRoundAndPassOverComments) {
    size_t offset = 0;
    for (const char* tip : {"one\nmore", "two", "one\nmore"})
        EXPECT_EQ(ReadNextTip(";c\none\\nmore\r\n\r\n x\ntwo", offset), tip);
    EXPECT_FALSE(ReadNextTip("; only\n\n; comments\n", offset));
}

TEST(RecentColors, GiveUpTheLeastUsed) {
    RecentColors recent;
    recent.Use(QColor(1, 2, 3));
    recent.Use(recent.Colors()[9]); // it would have been the next to go
    recent.Use(QColor(4, 5, 6));
    EXPECT_EQ(recent.Colors()[10].name(), "#010203");
    EXPECT_EQ(recent.Colors()[9].name(), "#a6caf0");
    EXPECT_EQ(recent.Colors()[11].name(), "#040506");
}

struct Node : TTreeNode {
    Node(std::string title, std::string& calls) : name(std::move(title)), log(calls) {}
    Node& Add(const char* title) { return *AddChild(std::make_unique<Node>(title, log)); }
    bool CanDelete() override { return log += name + ' ', agrees; }
    void OnDelete() override { log += '+' + name; }
    void OnUnlinked() override { log += '-' + name; }

    std::string name;
    std::string& log;
    bool agrees = true;
};

TEST(TreeNode, WalksInThreeOrders) {
    std::string log;
    Node root("R", log);
    Node &a = root.Add("A"), &b = root.Add("B"), &a1 = a.Add("A1");
    const auto visit = [&](TTreeNode& node) {
        return log += static_cast<Node&>(node).name + ' ', &node == &a;
    };
    EXPECT_EQ(root.Broadcast(visit), &a);
    EXPECT_EQ(std::exchange(log, {}), "B A1 A ");
    b.Add("B1");
    a.agrees = false;
    EXPECT_FALSE(root.SaveModifiedTree());
    EXPECT_EQ(std::exchange(log, {}), "A1 B1 B A ");
    EXPECT_FALSE(a.MoveTo(a1) || a.MoveTo(a) || a.SwapWith(a1));
    EXPECT_TRUE(a.MoveTo(b));
    root.Delete();
    EXPECT_EQ(log, "+R+B+B1-B1+A+A1-A1-A-B-R");
}

} // namespace
