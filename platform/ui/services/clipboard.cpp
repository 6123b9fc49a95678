#include "platform/ui/services/clipboard.h"

#include "platform/base/text/kana_marks.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/qt_text.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

namespace plat {

// Other programs end lines with one character, texts in here with two.
namespace {

Text WithLineEnds(QString text) {
    return text.replace("\r\n", "\n").replace('\n', "\r\n").toStdU16String();
}

QString WithoutLineEnds(TextView text) {
    return ToQString(text).replace("\r\n", "\n");
}

} // namespace

std::optional<Text> GetClipboardText() {
    std::optional<Text> text;
    RunOnUiThread([&text] {
        const QMimeData* data = QGuiApplication::clipboard()->mimeData();
        if (data && data->hasText()) text = JoinKanaMarks(WithLineEnds(data->text()));
    });
    return text;
}

bool SetClipboardText(TextView text) {
    bool isTaken = false;
    RunOnUiThread([&] {
        QClipboard& clipboard = *QGuiApplication::clipboard();
        const QString copy = WithoutLineEnds(text);
        clipboard.setText(copy);
        isTaken = clipboard.text() == copy;
    });
    return isTaken;
}

bool HasClipboardText() {
    bool has = false;
    RunOnUiThread([&has] {
        const QMimeData* data = QGuiApplication::clipboard()->mimeData();
        has = data && data->hasText();
    });
    return has;
}

} // namespace plat
