#include "designer/frame/help/class_pages.h"

#include "designer/base/services.h"
#include "designer/base/texts/texts.h"
#include "engine/lang/ozr_lang_context.h"

#include <QXmlStreamReader>

namespace {

constexpr std::pair<const char*, const char*> kSections[] = {
    {"property", "help.properties"}, {"method", "help.methods"}, {"event", "help.events"}};

// A method's text begins with its prototype, on a line of its own.
QString ReadMember(QXmlStreamReader& xml) {
    const bool isMethod = xml.name() == u"method";
    const QString name = xml.attributes().value("name").toString();
    const QString text = xml.readElementText(QXmlStreamReader::IncludeChildElements).trimmed();
    const bool hasPrototype = isMethod && text.contains('\n');
    const QString head = hasPrototype ? text.section('\n', 0, 0) : name,
                  rest = hasPrototype ? text.section('\n', 1) : text;
    return QString(
               "<dt><a name=\"%1\"><code><b>%2</b></code></a></dt><dd style=\"margin-bottom:8px\">%3</dd>")
        .arg(name.toLower().toHtmlEscaped(), head.toHtmlEscaped(),
             rest.toHtmlEscaped().replace('\n', "<br>"));
}

ClassPage ReadClass(QXmlStreamReader& xml, const QString& name) {
    ClassPage page{.html = "<h1>" + name.toHtmlEscaped() + "</h1>"};
    std::map<QString, QString> sections;
    while (xml.readNextStartElement()) {
        const QString kind = xml.name().toString();
        if (kind == "description") {
            page.html +=
                "<p>" + xml.readElementText(QXmlStreamReader::IncludeChildElements).toHtmlEscaped() + "</p>";
        } else {
            page.members << xml.attributes().value("name").toString();
            sections[kind] += ReadMember(xml);
        }
    }
    for (const auto& [kind, title] : kSections) {
        if (sections.contains(kind)) page.html += "<h2>" + Tr(title) + "</h2><dl>" + sections[kind] + "</dl>";
    }
    return page;
}

} // namespace

QString LanguageFolder(const Places& places) {
    const QString languages = places.programFolder + "/settings.v41/lang/";
    const QString own = languages + QString::number(TextLanguage());
    return QFileInfo::exists(own) ? own : languages + QString::number(LanguageId::English);
}

ClassPages ReadClassPages(const QString& languageFolder) {
    ClassPages pages;
    for (const QFileInfo& entry : QDir(languageFolder).entryInfoList({"*_def.xml"}, QDir::Files)) {
        QFile file(entry.filePath());
        if (!file.open(QIODevice::ReadOnly)) continue;
        for (QXmlStreamReader xml(&file); !xml.atEnd();) {
            if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"class") continue;
            const QString name = xml.attributes().value("name").toString();
            pages.emplace(name, ReadClass(xml, name));
        }
    }
    return pages;
}
