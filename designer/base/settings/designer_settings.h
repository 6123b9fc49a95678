// The user's settings: read once at the start, written whenever options or the open projects change, and at
// the exit.
#pragma once

#include <QColor>
#include <QFont>
#include <QObject>
#include <QStringList>
#include <array>
#include <vector>

// Ten texts at most, the latest first, none twice.
class History {
public:
    static constexpr int length = 10;

    void Push(const QString& text); // an empty one is passed over
    const QStringList& Texts() const { return texts_; }

private:
    QStringList texts_;
};

enum class EditorColor {
    SelectedText,
    SelectionBackground,
    Text,
    Comment,
    Number,
    String,
    Character,
    Operator,
    Statement,
    Object,
    Property,
    Constant,
    Background,
    Caret,
    CaretLine,
};
constexpr size_t editorColorCount = 15;

// Stored colours have red in their lowest byte.
QColor ColorFromReference(int reference);
int ReferenceFromColor(const QColor& color);

struct EditorSettings {
    bool showCallTips = true;
    bool autoComplete = true;
    int visibleWS = 0;
    bool visibleEOL = false;
    bool autoIndent = true;
    int tabSize = 4;
    bool indentGuide = true;
    bool useTab = true;
    bool showCaretLine = true;
    bool showLineNo = true;
    std::array<int, editorColorCount> colors = {0xFFFFFF, 0x000000, 0x000000, 0x007F00, 0x00007F,
                                                0x7F007F, 0x7F7F00, 0x000000, 0xFF0000, 0xFF007F,
                                                0x7F0000, 0x7F3F3F, 0xFFFFFF, 0x000000, 0x80FFFF};

    QColor Color(EditorColor which) const { return ColorFromReference(colors[static_cast<size_t>(which)]); }
};

enum class PaneFont {
    ProjectView,
    ObjectView,
    PropertyView,
    ScriptEditor,
    OutputView,
    WatchView,
    ClassSelector
};
constexpr size_t paneFontCount = 7;

struct FONTSETTING {
    QString face;
    int size = 0; // points
    bool isItalic = false;
    bool isBold = false;

    QFont Font() const;
};

struct USERTOOL {
    QString name, command, argument, folder;
    bool console = false; // its output goes to the output pane

    bool operator==(const USERTOOL&) const = default;
};
constexpr int mostUserTools = 10;

struct REDIRECTMAP {
    QString source, destination, proxy;
};

struct CvsSettings {
    QString pserver, user, localRoot, pserverRoot;
    int localOrServer = 0;
    bool compress = false;
    int compressRate = 1;
    bool useExternalShell = false;
    QString externalShell;
};

struct DesignerSettings : QObject {
    Q_OBJECT

public:
    DesignerSettings(); // the defaults

    void Load(int generatorCount);
    void Save() const;
    void SetProjectOpen(const QString& path, bool isOpen); // for the next start, which a crash may precede

    QFont Font(PaneFont pane) const { return fonts[static_cast<size_t>(pane)].Font(); }
    QStringList ProxyBypassList() const { return proxyNoUseList.split(';', Qt::SkipEmptyParts); }
    int ResponseDelay() const { return httpServerResponseDelayEnabled ? httpServerResponseDelay : 0; }

    EditorSettings editor;
    std::array<FONTSETTING, paneFontCount> fonts;

    QString appFolder;   // offered for new projects
    QString browserPath; // the runtime for test runs
    bool autoBackup = true;
    int bkupInterval = 1800; // seconds
    bool saveAtRun = true;
    bool propSum = false;
    bool useAnimation = true;
    bool openProject = true;
    int maxCallStack = 50;
    int documentExtension = -1; // an index of Extensions::generators

    int httpPort = 8889;
    int proxyTimeout = 60; // seconds
    QString defaultProxyHost, defaultProxyPort, defaultUserID, defaultPassword;
    bool useIEProxy = true;
    bool proxyIsNoUse = false;
    QString proxyNoUseList; // with ";" between the entries
    int profilingMode = 0;
    int bandLimit = 0;
    bool replaceHost = false;
    int debugPort = 44080;
    bool useRemoteDebugging = false;
    bool httpServerResponseDelayEnabled = false;
    int httpServerResponseDelay = 200; // milliseconds
    std::vector<REDIRECTMAP> redirects;

    History findTexts, replaceTexts, findFiles, findFolders;
    History recentProjects;
    QStringList projects; // the open ones, which the next start opens again
    std::vector<USERTOOL> userTools;
    CvsSettings cvs;

Q_SIGNALS:
    void Changed(); // the options were confirmed
};
