#include "designer/frame/help/class_pages.h"

#include "designer/base/files/encodings.h"
#include "designer/base/services.h"
#include "designer/base/texts/built_in_files.h"
#include "designer/base/texts/texts.h"
#include "designer/script/classes/class_facts.h"
#include "engine/lang/ozr_lang_context.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>
#include <QXmlStreamReader>

namespace {

constexpr std::pair<const char*, const char*> memberSections[] = {{"property", "help.properties"},
                                                                  {"method", "help.methods"},
                                                                  {"event", "help.events"},
                                                                  {"constant", "help.constants"}};

QString Marked(const QString& name, bool isLater) {
    return "<code><b>" + name.toHtmlEscaped() + "</b></code>" + (isLater ? "†" : "");
}

QString Anchor(const QString& name, const QString& html) {
    return QString("<a name=\"%1\">%2</a>").arg(AnchorOfMember(name).toHtmlEscaped(), html);
}

// A method's text begins with its prototype, on a line of its own, for those who do not know the rows.
QString ReadMember(QXmlStreamReader& xml, const ClassFacts& facts) {
    const QString kind = xml.name().toString(), name = xml.attributes().value("name").toString();
    const bool isOverload = xml.attributes().value("overload") == u"true";
    QString text, details;
    while (xml.readNextStartElement()) {
        if (xml.name() == u"members")
            details = Tr("help.eventMembers", xml.readElementText());
        else
            text = xml.readElementText().trimmed();
    }
    const bool hasPrototype = kind == "method" && text.contains('\n');
    MemberFacts member{.head = hasPrototype ? text.section('\n', 0, 0) : name};
    const auto known = facts.members.find(kind + ' ' + name + (isOverload ? " overload" : ""));
    if (known != facts.members.end()) member = known->second;
    if (hasPrototype) text = text.section('\n', 1);
    if (details.isEmpty()) details = member.type;
    return "<dt>" + Anchor(name, Marked(member.head, member.isLater)) +
           "</dt><dd style=\"margin-bottom:8px\">" + text.toHtmlEscaped().replace('\n', "<br>") +
           (details.isEmpty() ? "" : "<br><i>" + details.toHtmlEscaped() + "</i>") + "</dd>";
}

QString Head(const QString& name, const ClassFacts& facts) {
    QString html = "<h1>" + name.toHtmlEscaped() + (facts.isLater ? "†" : "") + "</h1>";
    if (facts.base.isEmpty()) return html;
    const QString base = facts.base.toHtmlEscaped();
    return html + "<p>" + Tr("help.basedOn", QString("<a href=\"%1\">%1</a>").arg(base)) + "</p>";
}

// Colours, keys and their like, which explain themselves.
void AddOtherConstants(ClassPage& page, const ClassFacts& facts) {
    QStringList constants;
    for (const auto& [key, constant] : facts.members) {
        if (!key.startsWith("constant ") || page.HasMember(constant.head)) continue;
        page.members << constant.head;
        constants << Anchor(constant.head, Marked(constant.head, constant.isLater));
    }
    if (!constants.isEmpty()) page.html += "<p>" + constants.join(", ") + "</p>";
}

// By class. A heading of the page may name several.
std::map<QString, QString> ReadExamples() {
    static const QRegularExpression exampleBlock("^## (.+)\n\n```ozr.*\n([^`]*)```",
                                                 QRegularExpression::MultilineOption);
    std::map<QString, QString> examples;
    const QString page = FromUtf8(ReadBuiltIn("docs/class-examples.md"));
    for (const QRegularExpressionMatch& found : exampleBlock.globalMatch(page))
        for (const QString& name : found.captured(1).split(", ")) examples[name] = found.captured(2);
    return examples;
}

// By the beginning of a class's name, else by its definition file.
constexpr std::pair<const char*, const char*> guidesOfClasses[] = {
    {"Flex", "grids.md"},   {"Form", "forms.md"},           {"Dialog", "forms.md"},
    {"root", "runtime.md"}, {"File", "files.md"},           {"Runtime", "device-services.md"},
    {"Regex", "xml.md"},    {"_sys_GLOBAL", "functions.md"}};
constexpr std::pair<const char*, const char*> guidesOfFiles[] = {{"standard", "controls.md"},
                                                                 {"extension3", "controls.md"},
                                                                 {"extension4", "controls.md"},
                                                                 {"extension5", "controls.md"},
                                                                 {"system", "language.md"},
                                                                 {"converter", "files.md"},
                                                                 {"security", "files.md"},
                                                                 {"csv", "documents.md"},
                                                                 {"json", "documents.md"},
                                                                 {"http", "loading.md"},
                                                                 {"xml", "xml.md"},
                                                                 {"xpath", "xml.md"},
                                                                 {"externalobject", "device-services.md"}};

QString GuideOf(const QString& className, const QString& definitionFile) {
    for (const auto& [beginning, page] : guidesOfClasses)
        if (className.startsWith(beginning)) return page;
    for (const auto& [file, page] : guidesOfFiles)
        if (definitionFile == QString(file) + "_def.xml") return page;
    return {};
}

ClassPage ReadClass(QXmlStreamReader& xml, const QString& name, const ClassFacts& facts) {
    ClassPage page{.html = Head(name, facts)};
    std::map<QString, QString> sections;
    while (xml.readNextStartElement()) {
        const QString kind = xml.name().toString();
        if (kind == "description") {
            page.html += "<p>" + xml.readElementText().toHtmlEscaped() + "</p>";
        } else if (kind == "constructor") {
            page.html += "<p><code>" + xml.readElementText().toHtmlEscaped() + "</code></p>";
        } else {
            page.members << xml.attributes().value("name").toString();
            sections[kind] += ReadMember(xml, facts);
        }
    }
    for (const auto& [kind, title] : memberSections) {
        if (sections.contains(kind)) page.html += "<h2>" + Tr(title) + "</h2><dl>" + sections[kind] + "</dl>";
    }
    AddOtherConstants(page, facts);
    if (page.html.contains("†")) page.html += "<p>" + Tr("help.later") + "</p>";
    return page;
}

} // namespace

QString AnchorOfMember(const QString& name) {
    return name.toLower().remove('$');
}

QString LanguageFolder(const Places& places) {
    const QString languages = places.programFolder + "/settings.v41/lang/";
    const QString own = languages + QString::number(TextLanguage());
    return QFileInfo::exists(own) ? own : languages + QString::number(LanguageId::English);
}

ClassPages ReadClassPages(const QString& languageFolder) {
    ClassPages pages;
    std::map<QString, ClassFacts> facts = ReadClassFacts();
    const std::map<QString, QString> examples = ReadExamples();
    for (const QFileInfo& entry : QDir(languageFolder).entryInfoList({"*_def.xml"}, QDir::Files)) {
        QFile file(entry.filePath());
        if (!file.open(QIODevice::ReadOnly)) continue;
        for (QXmlStreamReader xml(&file); !xml.atEnd();) {
            if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"class") continue;
            const QString name = xml.attributes().value("name").toString();
            ClassPage& page = pages.emplace(name, ReadClass(xml, name, facts[name])).first->second;
            page.guide = GuideOf(name, entry.fileName());
            if (const auto example = examples.find(name); example != examples.end())
                page.html += "<h2>" + Tr("help.example") + "</h2><pre style=\"white-space:pre-wrap\">" +
                             example->second.toHtmlEscaped() + "</pre>";
        }
    }
    return pages;
}
