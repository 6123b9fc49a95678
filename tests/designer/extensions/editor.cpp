// An editor for one line of text, with a menu, a tool bar and printing.
#include "yoxdesigner_extension.h"

#include <QLineEdit>
#include <QPainter>
#include <cstring>

namespace {

enum { shout = 1, tellPlace = 2, ask = 3, offer = 4 };

constexpr const char* icon =
    R"(<svg viewBox="0 0 16 16"><path d="M7 2h2v8H7zM7 12h2v2H7z" fill="currentColor"/></svg>)";
constexpr YDEX_COMMAND commands[] = {
    {shout, "&Shout", icon, "Ctrl+U"}, {0, "-"}, {tellPlace, "&Tell Place"}, {ask, "&Ask"}, {offer, "&Offer"},
    {YDEX_ID_COPY, "&Copy"},           {}};

YDEX_MESSAGE_FUNCTION send;

template <class Record>
intptr_t Word(Record* record) {
    return reinterpret_cast<intptr_t>(record);
}

void Execute(QLineEdit& line, uintptr_t id) {
    if (id == shout && send(&line, YDEX_MAY_CHANGE, 0, 0) == 0) {
        line.setText(line.text().toUpper());
        send(&line, YDEX_SET_MODIFIED, 1, 0);
    } else if (id == tellPlace) {
        char texts[3][256] = {};
        static YDEX_PROJECT_INFO project;
        send(&line, YDEX_GET_PATH, 10, Word(texts[0]));
        if (send(&line, YDEX_GET_PROJECT, 0, Word(&project))) std::memcpy(texts[1], project.name, 255);
        send(&line, YDEX_SET_STATUS, 0, Word(texts));
    } else if (id == ask) {
        static constexpr YDEX_COMMAND choices[] = {
            {7, "Seven"}, {8, "Eight", nullptr, nullptr, YDEX_STATE_DISABLE}, {}};
        YDEX_POINT point{100, 100};
        line.setText(QString::number(
            send(&line, YDEX_TRACK_MENU, static_cast<uintptr_t>(Word(choices)), Word(&point))));
    } else if (id == offer) {
        YDEX_POINT point{100, 100};
        send(&line, YDEX_SHOW_MENU, static_cast<uintptr_t>(Word(commands)), Word(&point));
    }
}

intptr_t Receive(void* window, uint32_t message, uintptr_t wParam, intptr_t lParam) {
    auto& line = *static_cast<QLineEdit*>(static_cast<QWidget*>(window));
    const QByteArray content = line.text().toUtf8();
    switch (message) {
    case YDEX_SET_CONTENT:
        line.setText(QString::fromUtf8(reinterpret_cast<char*>(lParam), qsizetype(wParam)));
        return 0;
    case YDEX_GET_CONTENT:
        if (lParam) std::memcpy(reinterpret_cast<char*>(lParam), content.constData(), wParam);
        return content.size();
    case YDEX_GET_PRINT_LENGTH: return 2;
    case YDEX_PRINT_PAGE: {
        const auto& range = *reinterpret_cast<YDEX_PRINT_RANGE*>(lParam);
        static_cast<QPainter*>(range.painter)
            ->drawText(range.left, (range.top + range.bottom) / 2, line.text());
        return range.start + 1;
    }
    case YDEX_COMMAND_STATE:
        if (wParam == shout)
            return line.text() == line.text().toUpper() ? YDEX_STATE_DISABLE : YDEX_STATE_ENABLE;
        return wParam == tellPlace || wParam == ask || wParam == offer || wParam == YDEX_ID_PRINT
                   ? YDEX_STATE_ENABLE
                   : 0;
    case YDEX_EXECUTE_COMMAND: Execute(line, wParam); return 1;
    default: return 0;
    }
}

void* CreateWindow(void* parent, YDEX_MESSAGE_FUNCTION toDesigner) {
    send = toDesigner;
    auto* line = new QLineEdit(static_cast<QWidget*>(parent));
    QObject::connect(line, &QLineEdit::textEdited, [line] { send(line, YDEX_SET_MODIFIED, 1, 0); });
    return static_cast<QWidget*>(line);
}

} // namespace

YDEX_EXPORT void GetExtensionInfo(YDEX_INFO* info) {
    info->type = YDEX_TYPE_EDITOR;
    std::strcpy(info->name, "Motto");
}

YDEX_EXPORT void GetEditorInfo(YDEX_EDITOR_INFO* info) {
    std::strcpy(info->fileExtensions, "motto,line");
    info->createWindow = CreateWindow;
    info->receive = Receive;
#ifdef CONTENT_KIND
    info->contentKind = CONTENT_KIND;
#endif
    info->menuTitle = "&Motto";
    info->menu = info->toolBar = commands;
}
