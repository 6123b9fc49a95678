#include "designer/project/files/older_format.h"

#include "designer/base/files/binary_reader.h"
#include "designer/base/files/encodings.h"
#include "platform/base/text/number_text.h"

#include <map>

namespace {

// Sections and keys count in any letter case; the first of two equal keys holds.
class IniFile {
public:
    explicit IniFile(std::string_view bytes) {
        QString section;
        for (const QString& raw : FromNarrow(bytes).split('\n')) {
            const QString line = raw.trimmed();
            const qsizetype equals = line.indexOf('=');
            if (line.startsWith('['))
                section = line.mid(1).section(']', 0, 0).trimmed().toLower();
            else if (equals > 0 && !line.startsWith(';'))
                sections_[section].emplace(line.left(equals).trimmed().toLower(),
                                           Unquoted(line.mid(equals + 1)));
        }
    }

    bool Has(const QString& section, const QString& key) { return sections_[section].contains(key); }
    QString Text(const QString& section, const QString& key) { return sections_[section][key]; }
    int Number(const QString& section, const QString& key) {
        return plat::ParseInt(Text(section, key).toStdString());
    }

    // The keys that are there lead the way, so a wild count costs nothing.
    QStringList Numbered(const QString& section, const QString& word, int count) {
        std::map<int, QString> found;
        for (const auto& [key, value] : sections_[section]) {
            const int index = key.mid(word.size()).toInt();
            if (key == word + QString::number(index) && index >= 0 && index < count && !value.isEmpty())
                found[index] = value;
        }
        QStringList values;
        for (const auto& [index, value] : found) values << value;
        return values;
    }

private:
    static QString Unquoted(const QString& raw) {
        const QString text = raw.trimmed();
        const bool isQuoted =
            text.size() > 1 && text.front() == text.back() && (text.front() == '"' || text.front() == '\'');
        return (isQuoted ? text.mid(1, text.size() - 2) : text).left(1023);
    }

    std::map<QString, std::map<QString, QString>> sections_;
};

} // namespace

std::optional<IniProject> ReadIniProject(std::string_view bytes) {
    IniFile file(bytes);
    if (!file.Has("header", "version")) return std::nullopt;
    IniProject project;
    project.name = file.Text("general", "projectname");
    project.startupScript = file.Text("general", "startupozr");
    project.useStartupScript = file.Number("general", "usestartupozr") == 1;
    if (const QString server = file.Text("network", "server"); !server.isEmpty())
        project.targetServerUrl = "http://" + server + file.Text("network", "rootpath");
    project.dialogs = file.Numbered("designfilepath", "dialog", file.Number("general", "maxdialog"));
    project.forms = file.Numbered("designfilepath", "form", file.Number("general", "maxform"));
    return project;
}

LinkFile ReadLinkFile(std::string_view bytes) {
    BinaryReader reader(bytes);
    reader.Bytes(uint64_t{reader.Number(4)} * 8);
    LinkFile links;
    for (uint32_t left = reader.Number(4); left > 0 && reader.IsWhole(); left--) {
        const QString folder = reader.Text();
        if (reader.IsWhole()) links.folders << folder;
        reader.Text();
    }
    links.isWhole = reader.IsWhole();
    return links;
}

LegacyDesign KindOfLegacyDesign(std::string_view bytes) {
    BinaryReader reader(bytes);
    if (reader.Bytes(4) != std::string_view("YDF\0", 4)) return LegacyDesign::Damaged;
    reader.Bytes((2 + 32) * 4);
    switch (reader.Number(2)) {
    case 1: return LegacyDesign::Dialog;
    case 48: return LegacyDesign::Form;
    case 3:
    case 47: return LegacyDesign::Other;
    default: return LegacyDesign::Damaged;
    }
}
