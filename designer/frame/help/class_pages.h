// The help pages of the classes, made from the rows of the classes and the definition files of the user's
// language.
#pragma once

#include <QStringList>
#include <map>

struct Places;

QString LanguageFolder(const Places& places);

struct LessName {
    bool operator()(const QString& a, const QString& b) const {
        return a.compare(b, Qt::CaseInsensitive) < 0;
    }
};

struct ClassPage {
    QString html; // each member has an anchor
    QStringList members;
    QString guide; // the page that tells how the class is used; empty for some

    // A double click on "$YESNO" selects the name without its mark.
    bool HasMember(const QString& name) const {
        return members.contains(name, Qt::CaseInsensitive) ||
               members.contains('$' + name, Qt::CaseInsensitive);
    }
};

QString AnchorOfMember(const QString& name);

using ClassPages = std::map<QString, ClassPage, LessName>;
ClassPages ReadClassPages(const QString& languageFolder);
