#include "designer/project/files/setting_rows.h"

#include "designer/base/settings/secrets.h"
#include "designer/project/model/runtime_targets.h"
#include "engine/lang/runtime_versions.h"
#include "platform/base/text/number_text.h"

#include <QStringList>
#include <algorithm>

namespace {

int Number(const QString& text) {
    return plat::ParseInt(text.toStdString());
}

SettingField Field(QString& value) {
    return {[&] { return value; }, [&](const QString& text) { value = text; }};
}

// Earlier designers and other programs write it with "\".
SettingField ScriptPath(QString& value) {
    return {[&] { return value; }, [&](const QString& text) { value = QString(text).replace('\\', '/'); }};
}

SettingField Field(bool& value, const char* yes = "true", const char* no = "false") {
    return {[&value, yes, no] { return QString(value ? yes : no); },
            [&value, yes](const QString& text) { value = text == yes; }};
}

SettingField Field(std::integral auto& value) {
    return {[&] { return QString::number(value); }, [&](const QString& text) { value = Number(text); }};
}

SettingField Field(double& value) {
    return {[&] { return QString::fromStdString(plat::FormatDecimal(value, 1)); },
            [&](const QString& text) { value = plat::ParseDouble(text.toStdString()); }};
}

SettingField Field(OsType& value) {
    static const QStringList names = {"WindowsCE", "WindowsMobile", "Android"};
    return {[&] { return names[static_cast<int>(value)]; },
            [&](const QString& text) { value = OsType(std::max<qsizetype>(names.indexOf(text), 0)); }};
}

SettingField Secret(QString& value) {
    return {[&] { return value.isEmpty() ? value : EncryptProfileString(value); },
            [&](const QString& text) { value = text.isEmpty() ? text : DecryptProfileString(text); }};
}

SettingField Fixed(const char* value) {
    return {[=] { return QString(value); }, [](const QString&) {}};
}

SettingField Channel(uint32_t& color, int shift) {
    return {[&color, shift] { return QString::number(color >> shift & 0xFF); },
            [&color, shift](const QString& text) {
                color = (color & ~(0xFFu << shift)) | static_cast<uint32_t>(Number(text) & 0xFF) << shift;
            }};
}

SettingField Product(uint16_t& code) {
    return {[&] { return ProductWordOf(code); },
            [&](const QString& text) {
                code = (code & 0xFFF) | (text == "YBMW" ? androidCodes : text == "YBVS" ? runtimeCodes : 0);
            }};
}

SettingField Version(uint16_t& code) {
    return {[&] { return VersionOfCode(code); },
            [&](const QString& text) {
                const QStringList parts = text.split('.');
                const auto part = [&](int index) { return Number(parts.value(index)) & 15; };
                code = static_cast<uint16_t>((code & 0xF000) | part(0) << 8 | part(1) << 4 | part(2));
            }};
}

SettingRow TextRow(const char* element, SettingField field) {
    return {element, {{nullptr, std::move(field)}}};
}

StoredAttributes Texts(const SettingAttributes& attributes) {
    StoredAttributes texts;
    for (const auto& [name, field] : attributes) texts.emplace_back(name, field.get());
    return texts;
}

void ReadAttributes(const StoredElement& element, const SettingAttributes& attributes) {
    for (const auto& [name, field] : attributes) {
        const std::optional<QString> text = name ? element.Attribute(name) : element.Text();
        if (text && (name || !text->isEmpty())) field.set(*text);
    }
}

// Each element that is read adds an item.
template <class Item, class Describe>
SettingList GrowingList(const char* element, std::vector<Item>& items, Describe describe) {
    return {[=, &items](StoredText& text) {
                for (Item& item : items) text.Empty(element, Texts(describe(item)));
            },
            element,
            [=, &items](const StoredElement& read) { ReadAttributes(read, describe(items.emplace_back())); }};
}

// Each element names its place by the attribute "no".
SettingList NumberedList(const char* element, int count, std::function<SettingAttributes(int)> describe) {
    return {[=](StoredText& text) {
                for (int no = 0; no < count; no++) {
                    StoredAttributes attributes = Texts(describe(no));
                    attributes.emplace(attributes.begin(), "no", QString::number(no));
                    text.Empty(element, attributes);
                }
            },
            element,
            [=](const StoredElement& read) {
                const int no = read.Number("no");
                if (no >= 0 && no < count) ReadAttributes(read, describe(no));
            }};
}

SettingList ToolList(std::vector<PreTestTool>& tools) {
    return GrowingList("tool", tools, [](PreTestTool& tool) {
        return SettingAttributes{
            {"no", Field(tool.no)}, {"name", Field(tool.name)}, {"command", Field(tool.command)}};
    });
}

SettingList FontList(PROFILESET& profile) {
    return NumberedList("font", 1, [&](int) {
        return SettingAttributes{{"variable", Field(profile.standardFont)},
                                 {"fixed", Field(profile.fixedFont)}};
    });
}

SettingList ReferenceList(std::vector<ARCREFERENCE>& references) {
    const auto describe = [](ARCREFERENCE& reference) {
        return SettingAttributes{{"url", Field(reference.url)}, {"use", Field(reference.use)}};
    };
    SettingList list = GrowingList("reference", references, describe);
    // A project file written by hand can name the archives that the user's side file has, too.
    list.take = [=, &references, add = list.take](const StoredElement& read) {
        const auto known = std::ranges::find(references, read.Value("url"), &ARCREFERENCE::url);
        if (known == references.end())
            add(read);
        else
            ReadAttributes(read, describe(*known));
    };
    return list;
}

SettingRows InformationRows(ProjectSettings& settings) {
    ArchiveInformation& about = settings.information;
    return {
        TextRow("description", Field(about.description)),
        TextRow("company", Field(about.company)),
        TextRow("copyright", Field(about.copyright)),
        TextRow("ozaversion", {Fixed("1.0.0.0").get, Field(about.archiveVersion).set}),
        TextRow("ozrversion", Field(about.scriptVersion)),
        TextRow("comment", Field(about.comment)),
        TextRow("version", Field(about.version)),
        TextRow("project_reference", Field(settings.projectReference)),
    };
}

} // namespace

SettingRows SideFileRows(ProjectSettings& s) {
    return {
        {"startupozr", {{"use", Field(s.useStartupScript)}, {"name", ScriptPath(s.startupScript)}}},
        {"network", {}, {{"targetserver", {{"url", Field(s.targetServerUrl)}}}}},
        {"versioning", {{"use", Field(s.useVersioning)}}},
        {"filepreview", {{"use", Field(s.filePreview)}}},
        {"pretesttool", {}, {}, ToolList(s.preTestTools)},
        PaletteRow(s.palette),
        {"fontmap", {}, {}, FontList(s.profile)},
        {"referencelist", {}, {}, ReferenceList(s.references)},
        {"archive",
         {{"path", Field(s.packing.path)},
          {"key", Secret(s.packing.key)},
          {"encryptionLevels", Field(s.packing.encryptionLevel)},
          {"cutComment", Field(s.packing.stripComments)}}},
        {"importozr", {{"name", ScriptPath(s.importScript)}}},
        {"information", {}, InformationRows(s)},
        {"security", {{"level", Field(s.securityLevel)}}},
        {"profileset", {{"use", Field(s.useProfile)}}, DeviceRows(s.profile)},
        {"compatible",
         {{"product", Product(s.compatibleVersion)},
          {"version", Version(s.compatibleVersion)},
          {"mode", Field(s.compatibleMode)}}},
        {"objectwarn", {{"threshold", Field(s.objectWarningThreshold)}}},
        {"metrics", {{"scrollbarsize", Field(s.scrollBarSize)}}},
        {"initialscaling",
         {{"horizontal", Field(s.horizontalScale)},
          {"vertical", Field(s.verticalScale)},
          {"font", Field(s.fontScale)}}},
    };
}

SettingRows DeviceRows(PROFILESET& p) {
    return {
        TextRow("name", Field(p.name)),
        {"os", {{"type", Field(p.osType)}}},
        {"verticalsize", {{"width", Field(p.verticalWidth)}, {"height", Field(p.verticalHeight)}}},
        {"horizontalsize", {{"width", Field(p.horizontalWidth)}, {"height", Field(p.horizontalHeight)}}},
        {"commandbar", {{"height", Field(p.commandBarHeight)}}},
        {"direction",
         {{"initial", Field(p.initialHorizontal, "horizontal", "vertical")},
          {"changeable", Field(p.changeable)}}},
        {"showmenu", {{"mode", Field(p.menuMode)}}},
    };
}

SettingRow NamingRow(NamingRules& naming) {
    const SettingList prefixes = {
        [&](StoredText& text) {
            for (const auto& [className, prefix] : naming.Prefixes())
                text.Empty("naming", {{"class", className.c_str()}, {"object", prefix.c_str()}});
        },
        "naming",
        [&](const StoredElement& read) {
            naming.SetObjectNaming(read.Value("class").toStdString(), read.Value("object").toStdString());
        }};
    return {"class_settings",
            {},
            {{"indexrule", {{"start", Field(naming.start)}, {"digits", Field(naming.digits)}}}},
            prefixes};
}

SettingRow PaletteRow(PaletteColors& palette) {
    return {"palette", {}, {}, NumberedList("color", static_cast<int>(palette.size()), [&](int no) {
                uint32_t& color = palette[static_cast<size_t>(no)];
                return SettingAttributes{
                    {"r", Channel(color, 16)}, {"g", Channel(color, 8)}, {"b", Channel(color, 0)}};
            })};
}

void WriteRows(StoredText& text, const SettingRows& rows) {
    for (const SettingRow& row : rows) {
        if (!row.children.empty() || row.list.element) {
            text.Open(row.element, Texts(row.attributes));
            WriteRows(text, row.children);
            if (row.list.element) row.list.write(text);
            text.Close();
        } else if (row.attributes.front().name) {
            text.Empty(row.element, Texts(row.attributes));
        } else {
            text.WithText(row.element, row.attributes.front().field.get());
        }
    }
}

void ReadRows(const StoredElement& top, const SettingRows& rows) {
    for (const SettingRow& row : rows) {
        if (!row.attributes.empty()) ReadAttributes(top.First(row.element), row.attributes);
        ReadRows(top, row.children);
        if (!row.list.element) continue;
        for (const StoredElement& item : top.All(row.list.element)) row.list.take(item);
    }
}
