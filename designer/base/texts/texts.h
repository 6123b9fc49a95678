// Texts for people, by name, from the tables in lang/designer.
#pragma once

#include <QString>
#include <QStringList>
#include <string_view>
#include <vector>

// Picks the column, and the language of Qt's own buttons. At first it is the user's.
void SetTextLanguage(int languageId);
int TextLanguage();

bool HasText(std::string_view name);
QString Tr(std::string_view name); // the name itself when there is no such text

// Puts the inserts in place of %1 to %9, in one pass.
QString FillInserts(const QString& text, const QStringList& inserts);

inline QString AsInsert(const QString& text) {
    return text;
}
template <class Number>
    requires std::is_arithmetic_v<Number>
QString AsInsert(Number number) {
    return QString::number(number);
}

template <class First, class... Rest>
QString Tr(std::string_view name, const First& first, const Rest&... rest) {
    return FillInserts(Tr(name), {AsInsert(first), AsInsert(rest)...});
}

// "Save &As..." and "保存(&S)..." as a tool tip or a title shows them.
QString WithoutMnemonic(QString text);

// The lines of all tables: name, Japanese, English.
std::vector<QStringList> ReadTextTables();
