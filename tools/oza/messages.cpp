#include "tools/oza/messages.h"

#include "tools/user_language.h"

#include <iostream>

namespace {

struct Row {
    std::string_view english, japanese;
};

// In the order of Message.
constexpr Row rows[] = {
    {R"(usage: oza [-k key] [-o outpath] [-i ext1,ext2,...] [-s] [-c] [-v] [-e]  "target directory")",
     "指定したフォルダをアーカイブし、OZAファイルを作成します。\n"
     R"(使い方: oza [-k キー] [-o 出力先] [-i 拡張子1,拡張子2,...] [-s] [-c] [-v] [-e]  "対象フォルダ")"},
    {"options:\n"
     "  -k encryption keyword\n"
     "  -o output file(output directory : with -e option)\n"
     "  -i file extensions which ignore operation\n"
     "  -s 56bit encryption strength (Default 128bit)\n"
     "  -b Blowfish encryption\n"
     "  -n include CVS directory\n"
     "  -c cut comment line from OZR Files\n"
     "  -e export project without archiving\n"
     "  -v verbose mode",
     "オプション:\n"
     "  -k 暗号化キーワード\n"
     "  -o 出力ファイル(-e オプション指定時は出力フォルダ)\n"
     "  -i 対象から除外するファイルの拡張子\n"
     "  -s 暗号強度を56ビットにする(既定は128ビット)\n"
     "  -b Blowfishで暗号化する\n"
     "  -n CVSフォルダも対象にする\n"
     "  -c OZRファイルからコメントを削除する\n"
     "  -e アーカイブせずにプロジェクトをエクスポートする\n"
     "  -v 詳細を表示する"},
    {"example: oza -k secret -i bak,tmp -o ../shop.oza -s -c -v shop\n"
     "*notice: -o option required if -e option specified.",
     "例: oza -k secret -i bak,tmp -o ../shop.oza -s -c -v shop\n"
     "※-e オプションを指定する場合は -o オプションが必要です。\n"
     "※対象フォルダの直下に置いた project.xml がアーカイブの属性を定義します。"},
    {"Exporting...", "エクスポート中..."},
    {"Archiving...", "アーカイブ中..."},
    {"Success.", "成功しました。"},
    {"Error: Cannot open output file.", "エラー: 出力ファイルを開けません。"},
    {"Error: Archiving failed.", "エラー: アーカイブに失敗しました。"},
    {"compress...", "圧縮..."},
    {"done", "完了"},
    {"Error!", "エラー!"},
    {"Error: Cannot create directory(%s).", "エラー: フォルダ(%s)を作成できません。"},
    {"Error: Cannot open file(%s).", "エラー: ファイル(%s)を開けません。"},
    {"Info: File(%s) was skipped.", "情報: ファイル(%s)を除外しました。"},
    {"Warning: File(%s) is too large. Skipped.", "警告: ファイル(%s)は大きすぎるため除外しました。"},
    {"Info: File(%s): comment line removed.", "情報: ファイル(%s)のコメントを削除しました。"},
    {"Copy:", "コピー:"},
    {"Error: The output folder cannot be specified for the target folder or its lower folder.",
     "エラー: 対象フォルダとその下位フォルダは出力先に指定できません。"},
    {"Info: File(%s) lies outside the target directory.", "情報: ファイル(%s)は対象フォルダの外にあります。"},
    {"Warning: Files(%s) differ only in letter case.",
     "警告: ファイル(%s)の名前は大文字と小文字だけが異なります。"},
    {"Warning: %s is there a second time, with its name in code page 932.",
     "警告: %s が、コードページ 932 の名前でもう1つあります。"},
    {"Archiver for Ozr projects", "Ozrプロジェクトのアーカイバ"},
};

} // namespace

std::string_view Text(Message message) {
    static const bool japanese = UserReadsJapanese();
    const Row& row = rows[static_cast<int>(message) - static_cast<int>(Message::Usage)];
    return japanese ? row.japanese : row.english;
}

void Print(Message message, std::string_view path) {
    const std::string_view text = Text(message);
    const size_t gap = text.find("%s");
    std::cout << text.substr(0, gap);
    if (gap != text.npos) std::cout << path << text.substr(gap + 2);
    std::cout << '\n';
}
