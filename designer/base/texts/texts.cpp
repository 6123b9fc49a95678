#include "designer/base/texts/texts.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/built_in_files.h"
#include "engine/lang/ozr_lang_context.h"

#include <QCoreApplication>
#include <QLibraryInfo>
#include <QPointer>
#include <QRegularExpression>
#include <QTranslator>
#include <unordered_map>

namespace {

std::atomic<int> language = LanguageId::OfUser();

using Cells = std::vector<std::string_view>;

Cells Split(std::string_view text, char separator) {
    Cells pieces;
    for (size_t begin = 0; begin <= text.size();) {
        const size_t end = std::min(text.find(separator, begin), text.size());
        pieces.push_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return pieces;
}

std::vector<Cells> ReadRows() {
    std::vector<Cells> rows;
    for (const DesignerFile& file : BuiltInFiles()) {
        if (!file.path.ends_with(".tsv") || !file.path.starts_with("lang/")) continue;
        for (const std::string_view line : Split(file.bytes, '\n')) {
            if (!line.empty() && line.front() != '#') rows.push_back(Split(line, '\t'));
        }
    }
    return rows;
}

const std::unordered_map<std::string_view, Cells>& Table() {
    static const auto table = [] {
        std::unordered_map<std::string_view, Cells> byName;
        for (Cells& row : ReadRows()) {
            row.resize(3);
            byName.emplace(row[0], row);
        }
        return byName;
    }();
    return table;
}

QString Unescaped(std::string_view cell) {
    return FromUtf8(cell).replace("\\r", "\r").replace("\\n", "\n").replace("\\t", "\t");
}

} // namespace

void SetTextLanguage(int languageId) {
    language = languageId;
    static QPointer<QTranslator> translator;
    delete translator;
    if (languageId != LanguageId::Japanese || !QCoreApplication::instance()) return;
    translator = new QTranslator(QCoreApplication::instance());
    if (translator->load("qtbase_ja", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(translator);
}

int TextLanguage() {
    return language;
}

bool HasText(std::string_view name) {
    return Table().contains(name);
}

QString Tr(std::string_view name) {
    const auto row = Table().find(name);
    if (row != Table().end()) return Unescaped(row->second[language == LanguageId::Japanese ? 1 : 2]);
    qWarning("There is no text \"%s\".", std::string(name).c_str());
    return FromUtf8(name);
}

QString FillInserts(const QString& text, const QStringList& inserts) {
    QString filled;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const int number = text[at] == '%' && at + 1 < text.size() ? text[at + 1].unicode() - '0' : 0;
        if (number >= 1 && number <= std::min<qsizetype>(inserts.size(), 9)) {
            filled += inserts[number - 1];
            ++at;
        } else {
            filled += text[at];
        }
    }
    return filled;
}

QString WithoutMnemonic(QString text) {
    static const QRegularExpression marks(R"(\(&\w\)|&(?=[^&])|&(&)|\.{2,3}$|:$)");
    return text.replace(marks, "\\1");
}

std::vector<QStringList> ReadTextTables() {
    std::vector<QStringList> rows;
    for (const Cells& cells : ReadRows()) {
        QStringList& row = rows.emplace_back();
        for (const std::string_view cell : cells) row.append(Unescaped(cell));
    }
    return rows;
}
