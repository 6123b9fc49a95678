// The help pages of the classes, made from the definition files of the user's language.
#pragma once

#include <QString>
#include <map>

struct Places;

QString LanguageFolder(const Places& places);

struct LessName {
    bool operator()(const QString& a, const QString& b) const {
        return a.compare(b, Qt::CaseInsensitive) < 0;
    }
};

// HTML by class name. Each member has an anchor of its name in lower case.
using ClassPages = std::map<QString, QString, LessName>;
ClassPages ReadClassPages(const QString& languageFolder);
