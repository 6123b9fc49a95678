#include "designer/project/files/exchange_files.h"

#include "designer/project/files/setting_rows.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project_paths.h"
#include "platform/base/files/plain_files.h"
#include "platform/base/text/codepage.h"

#include <QFileInfo>
#include <QRgb>

namespace {

constexpr size_t longestObjectName = 27; // in bytes of the engine's text

StoredElement ImportRootElement(const QString& path) {
    std::error_code error;
    const auto bytes = plat::ReadPlainFile(path.toStdString(), plat::noLimit, &error);
    if (!bytes) return ReportProjectFileError(path, error), StoredElement();
    const StoredElement root = StoredElement::Parse(*bytes).First("YoxDesigner");
    const std::optional<int> fault = FaultOfRoot(root);
    if (fault) CErrorMessage::ShowMessage(*fault, {}, path);
    return fault ? StoredElement() : root;
}

} // namespace

std::optional<int> FaultOfRoot(const StoredElement& root) {
    if (!root) return ProjectMessage::BadFormat;
    if (root.Value("fileversion") > currentFileVersion) return ProjectMessage::NewerVersion;
    return std::nullopt;
}

std::string PaletteText(PaletteColors palette) {
    StoredText text("ISO-8859-1");
    text.OpenRoot();
    WriteRows(text, {PaletteRow(palette)});
    return text.FinishWithoutMark();
}

void ReadPalette(const StoredElement& root, PaletteColors& palette) {
    for (const StoredElement& color : root.All("color")) {
        const auto no = static_cast<size_t>(color.Number("no"));
        if (no < palette.size())
            palette[no] = qRgba(color.Number("r"), color.Number("g"), color.Number("b"), 0);
    }
}

bool ImportPalette(const QString& path, const QString& user, PaletteColors& palette) {
    StoredElement root = ImportRootElement(path);
    // A project keeps its palette in the user's side file.
    if (root.First("project") && !root.First("palette") && QFileInfo::exists(SideFileOf(path, user)))
        root = ImportRootElement(SideFileOf(path, user));
    ReadPalette(root, palette);
    return static_cast<bool>(root);
}

ClassNamings NamingsOf(const NamingRules& rules) {
    ClassNamings namings;
    for (const auto& [className, name] : rules.Prefixes())
        namings.emplace_back(className.c_str(), name.c_str());
    return namings;
}

void SetNamings(NamingRules& rules, const ClassNamings& namings) {
    for (const auto& [className, name] : namings)
        rules.SetObjectNaming(className.toStdString(), name.toStdString());
}

std::string NamingText(const ClassNamings& namings) {
    StoredText text;
    text.OpenRoot();
    text.Open("class_settings");
    for (const auto& [className, name] : namings)
        if (!name.isEmpty()) text.Empty("naming", {{"class", className}, {"object", name}});
    return text.Finish();
}

ClassNamings ReadNamings(const StoredElement& root) {
    ClassNamings namings;
    for (const StoredElement& naming : root.All("naming"))
        namings.emplace_back(naming.Value("class"), naming.Value("object"));
    return namings;
}

std::optional<ClassNamings> ImportNamings(const QString& path) {
    const StoredElement root = ImportRootElement(path);
    return root ? std::optional(ReadNamings(root)) : std::nullopt;
}

bool IsGoodObjectName(const QString& name) {
    const std::optional<std::string> narrow = plat::ToNarrowExact(name.toStdU16String());
    if (!narrow || narrow->size() > longestObjectName) return false;
    for (size_t at = 0; at < narrow->size(); at += plat::CharLength(*narrow, at)) {
        const QChar c = QLatin1Char((*narrow)[at]);
        const bool isLetter = plat::CharLength(*narrow, at) == 2 || (c.unicode() < 0x80 && c.isLetter());
        if (!isLetter && (at == 0 || !(c.isDigit() || c == '_'))) return false;
    }
    return true;
}
