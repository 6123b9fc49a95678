#include "designer/base/settings/designer_settings.h"

#include "designer/base/settings/fixed_font.h"
#include "designer/base/settings/profile.h"
#include "designer/base/settings/secrets.h"
#include "platform/base/system/process.h"

#include <QApplication>
#include <QDir>
#include <QFontInfo>
#include <algorithm>

namespace {

constexpr int longestList = 1000; // a damaged count must not hold up the start
constexpr const char* fontKeys[paneFontCount] = {"ProjectView", "ObjectView", "PropertyView", "ScriptEditor",
                                                 "OutputView",  "WatchView",  "ClassSelector"};

QString InstalledRuntime() {
    return QString::fromStdString(plat::ProgramFolder()) + "/yoxbrowser";
}

// The two ways through the lists below. What is missing keeps the value that it has.
struct Reader {
    void operator()(const QString& section, const QString& name, int& value) const {
        value = GetProfileInt(section, name, value);
    }
    void operator()(const QString& section, const QString& name, bool& value) const {
        value = GetProfileInt(section, name, value) == 1;
    }
    void operator()(const QString& section, const QString& name, QString& value) const {
        value = GetProfileString(section, name, value);
    }
};

struct Writer : ProfileWriter {
    void operator()(const QString& section, const QString& name, int value) { SetInt(section, name, value); }
    void operator()(const QString& section, const QString& name, const QString& value) {
        SetString(section, name, value);
    }
};

QString Numbered(const char* text, size_t number) {
    return text + QString::number(number);
}

void EachEditorValue(auto& editor, auto& visit) {
    const QString section = "ScriptEditor";
    visit(section, "ShowCallTips", editor.showCallTips);
    visit(section, "AutoComplete", editor.autoComplete);
    visit(section, "VisibleWS", editor.visibleWS);
    visit(section, "VisibleEOL", editor.visibleEOL);
    visit(section, "AutoIndent", editor.autoIndent);
    visit(section, "TabSize", editor.tabSize);
    visit(section, "IndentGuide", editor.indentGuide);
    visit(section, "UseTab", editor.useTab);
    visit(section, "ShowCaretLine", editor.showCaretLine);
    visit(section, "ShowLineNo", editor.showLineNo);
    for (size_t index = 0; index < editorColorCount; ++index)
        visit(section, Numbered("Color", index), editor.colors[index]);
}

void EachCommonValue(auto& settings, auto& visit) {
    const QString section = "Common";
    visit(section, "AppFolder", settings.appFolder);
    visit(section, "HttpPort", settings.httpPort);
    visit(section, "ProxyTimeout", settings.proxyTimeout);
    visit(section, "AutoBackup", settings.autoBackup);
    visit(section, "BkupInterval", settings.bkupInterval);
    visit(section, "SaveAtRun", settings.saveAtRun);
    visit(section, "PropSum", settings.propSum);
    visit(section, "UseAnimation", settings.useAnimation);
    visit(section, "OpenProject", settings.openProject);
    visit(section, "MaxCallStack", settings.maxCallStack);
    visit(section, "DefaultProxyHost", settings.defaultProxyHost);
    visit(section, "DefaultProxyPort", settings.defaultProxyPort);
    visit(section, "DefaultUserID", settings.defaultUserID);
    visit(section, "UseIEProxy", settings.useIEProxy);
    visit(section, "ProxyIsNoUse", settings.proxyIsNoUse);
    visit(section, "ProxyNoUseList", settings.proxyNoUseList);
    visit(section, "ProfilingMode", settings.profilingMode);
    visit(section, "BandLimit", settings.bandLimit);
    visit(section, "DocumentExtension", settings.documentExtension);
    visit(section, "ReplaceHost", settings.replaceHost);
    visit(section, "DebugPort", settings.debugPort);
    visit(section, "UseRemoteDebugging", settings.useRemoteDebugging);
    visit(section, "HttpServerResponseDelayEnabled", settings.httpServerResponseDelayEnabled);
    visit(section, "HttpServerResponseDelay", settings.httpServerResponseDelay);
}

void EachCvsValue(auto& cvs, auto& visit) {
    const QString section = "CVS";
    visit(section, "PServer", cvs.pserver);
    visit(section, "User", cvs.user);
    visit(section, "LocalRoot", cvs.localRoot);
    visit(section, "PServerRoot", cvs.pserverRoot);
    visit(section, "LocalOrServer", cvs.localOrServer);
    visit(section, "Compress", cvs.compress);
    visit(section, "CompressRate", cvs.compressRate);
    visit(section, "UseExternalShell", cvs.useExternalShell);
    visit(section, "ExternalShell", cvs.externalShell);
}

void EachPlainValue(auto& settings, auto& visit) {
    EachEditorValue(settings.editor, visit);
    EachCommonValue(settings, visit);
    EachCvsValue(settings.cvs, visit);
    for (size_t index = 0; index < paneFontCount; ++index) {
        const QString section = QString("Fonts\\") + fontKeys[index];
        visit(section, "FontName", settings.fonts[index].face);
        visit(section, "Size", settings.fonts[index].size);
        visit(section, "Italic", settings.fonts[index].isItalic);
        visit(section, "Bold", settings.fonts[index].isBold);
    }
}

void EachToolValue(size_t index, auto& tool, auto& visit) {
    const QString section = Numbered("UserTools\\Tool", index);
    visit(section, "Name", tool.name);
    visit(section, "Command", tool.command);
    visit(section, "Argument", tool.argument);
    visit(section, "Folder", tool.folder);
    visit(section, "Console", tool.console);
}

void EachRedirectValue(size_t index, auto& redirect, auto& visit) {
    const QString section = Numbered("URLRedirection\\Map", index);
    visit(section, "Source", redirect.source);
    visit(section, "Destination", redirect.destination);
    visit(section, "Proxy", redirect.proxy);
}

constexpr struct {
    const char* section;
    History DesignerSettings::* history;
} histories[] = {
    {"Find\\KeyList", &DesignerSettings::findTexts},
    {"Find\\ReplaceList", &DesignerSettings::replaceTexts},
    {"Find\\FileList", &DesignerSettings::findFiles},
    {"Find\\FolderList", &DesignerSettings::findFolders},
    {"Recent File List", &DesignerSettings::recentProjects},
};

size_t StoredCount(const char* section) {
    return static_cast<size_t>(std::clamp(GetProfileInt(section, "Count"), 0, longestList));
}

void LoadLists(DesignerSettings& settings) {
    const Reader read;
    for (const auto& [section, member] : histories) {
        History history;
        for (size_t index = History::length; index-- > 0;)
            history.Push(GetProfileString(section, Numbered("Value", index)));
        if (!history.Texts().isEmpty()) settings.*member = history;
    }
    for (size_t index = 0; index < mostUserTools; ++index) {
        USERTOOL tool;
        EachToolValue(index, tool, read);
        if (!tool.name.isEmpty()) settings.userTools.push_back(tool);
    }
    settings.redirects.resize(StoredCount("URLRedirection"));
    for (size_t index = 0; index < settings.redirects.size(); ++index)
        EachRedirectValue(index, settings.redirects[index], read);
    for (size_t index = 0, count = StoredCount("Projects"); index < count; ++index)
        settings.projects.append(GetProfileString("Projects", Numbered("Project", index)));
    settings.projects.removeAll(QString());
}

void SaveLists(const DesignerSettings& settings, Writer& write) {
    for (const auto& [section, member] : histories) {
        for (int index = 0; index < History::length; ++index)
            write(section, Numbered("Value", index), (settings.*member).Texts().value(index));
    }
    const USERTOOL none;
    for (size_t index = 0; index < mostUserTools; ++index)
        EachToolValue(index, index < settings.userTools.size() ? settings.userTools[index] : none, write);
    write("URLRedirection", "Count", static_cast<int>(settings.redirects.size()));
    for (size_t index = 0; index < settings.redirects.size(); ++index)
        EachRedirectValue(index, settings.redirects[index], write);
    for (size_t index = StoredCount("Projects"); index-- > 0;)
        write.Delete("Projects", Numbered("Project", index));
    int count = 0;
    for (const QString& path : settings.projects) {
        if (!path.isEmpty()) write("Projects", Numbered("Project", count++), path);
    }
    write("Projects", "Count", count);
}

FONTSETTING SettingOf(const QFont& font) {
    const QFontInfo found(font);
    return {found.family(), font.pointSize() > 0 ? font.pointSize() : found.pointSize(), font.italic(),
            font.bold()};
}

} // namespace

void History::Push(const QString& text) {
    if (text.isEmpty()) return;
    const QString kept = text; // it may be one of the list's own
    texts_.removeAll(kept);
    texts_.prepend(kept);
    if (texts_.size() > length) texts_.removeLast();
}

QColor ColorFromReference(int reference) {
    return {reference & 0xFF, reference >> 8 & 0xFF, reference >> 16 & 0xFF};
}

int ReferenceFromColor(const QColor& color) {
    return color.red() | color.green() << 8 | color.blue() << 16;
}

QFont FONTSETTING::Font() const {
    return QFont(face, size > 0 ? size : -1, isBold ? QFont::Bold : QFont::Normal, isItalic);
}

DesignerSettings::DesignerSettings() : appFolder(QDir::homePath()), browserPath(InstalledRuntime()) {
    fonts.fill(SettingOf(QApplication::font()));
    fonts[size_t(PaneFont::ScriptEditor)] = fonts[size_t(PaneFont::OutputView)] =
        SettingOf(SystemFixedFont());
    for (const char* patterns :
         {"*.shtml,*.html,*.htm,*.asp,*.jsp,*.php", "*.xml", "*.txt,*.log", "*.ozr*,*.ozx*", "*.*"})
        findFiles.Push(patterns);
    connect(this, &DesignerSettings::Changed, this, &DesignerSettings::Save);
}

void DesignerSettings::Load(int generatorCount) {
    const int usualInterval = bkupInterval;
    const Reader read;
    EachPlainValue(*this, read);
    read("Common", "BrowserPath", browserPath);
    defaultPassword = DecryptProfileString(GetProfileString("Common", "DefaultPassword"));
    LoadLists(*this);
    if (bkupInterval < 1) bkupInterval = usualInterval;
    if (documentExtension < 0 || documentExtension >= generatorCount) documentExtension = generatorCount - 1;
}

void DesignerSettings::SetProjectOpen(const QString& path, bool isOpen) {
    projects.removeAll(path);
    if (isOpen) projects << path;
    Save();
}

void DesignerSettings::Save() const {
    Writer write;
    EachPlainValue(*this, write);
    // The runtime beside the designer is not stored, so that the two can move together.
    if (browserPath.isEmpty() || browserPath == InstalledRuntime()) {
        write.Delete("Common", "BrowserPath");
    } else {
        write("Common", "BrowserPath", browserPath);
    }
    write("Common", "DefaultPassword", EncryptProfileString(defaultPassword));
    SaveLists(*this, write);
}
