// The calculator pop-up: a display above five rows of five keys. It remembers its size.
#include "engine/controls/entry/calculator.h"
#include "engine/controls/popups/popup_dialog.h"
#include "engine/controls/popups/popups.h"
#include "platform/base/files/settings.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/input_queue.h"

#include <QKeyEvent>
#include <QPainter>
#include <algorithm>
#include <qdrawutil.h>

namespace {

constexpr QRgb memoryKey = qRgb(182, 217, 237), operatorKey = qRgb(13, 108, 68), digitKey = qRgb(35, 37, 38),
               clearKey = qRgb(211, 71, 71), displayColor = qRgb(209, 215, 165);

struct KeyFace {
    const char* caption;
    QRgb color;
    std::string_view characters; // that press it
};

// In the order of Calculator::Key. The memory keys are Ctrl+P, N, R and L.
constexpr KeyFace keyFaces[] = {
    {"M+", memoryKey, "\x10"},  {"M-", memoryKey, "\x0E"}, {"RM", memoryKey, "\x12"},
    {"CM", memoryKey, "\x0C"},  {"+/-", operatorKey, ""},  {"SQR", operatorKey, "@"},
    {"7", digitKey, "7"},       {"8", digitKey, "8"},      {"9", digitKey, "9"},
    {"/", operatorKey, "/"},    {"%", operatorKey, "%"},   {"4", digitKey, "4"},
    {"5", digitKey, "5"},       {"6", digitKey, "6"},      {"X", operatorKey, "*"},
    {"1/x", operatorKey, "Rr"}, {"1", digitKey, "1"},      {"2", digitKey, "2"},
    {"3", digitKey, "3"},       {"-", operatorKey, "-"},   {"CE/C", clearKey, ""},
    {"0", digitKey, "0"},       {".", digitKey, "."},      {"=", operatorKey, "=\r"},
    {"+", operatorKey, "+"},
};
constexpr int keyCount = std::size(keyFaces), keysInRow = 5, gap = 4, noKey = -1;

constexpr char16_t settingsPath[] = u"Software\\RURUDIZE\\yoxbrowser\\4.0\\Settings\\Calculator";
constexpr int firstSize = 160, usualSize = 200;

QSize StoredSize() {
    const auto key = plat::SettingsKey::Open(settingsPath);
    if (!key) return {firstSize, firstSize};
    const auto read = [&](plat::TextView name) {
        return std::clamp(key->GetNumber(name).value_or(usualSize), firstSize, 32767);
    };
    return {read(u"Width"), read(u"Height")};
}

void StoreSize(QSize size) {
    if (auto key = plat::SettingsKey::Open(settingsPath, true))
        key->SetAll({{u"Width", QString::number(size.width()).toStdU16String()},
                     {u"Height", QString::number(size.height()).toStdU16String()}});
}

// So many parts in 255 of the way to black or white.
QColor Towards(QRgb color, int target, int parts) {
    const auto mix = [=](int channel) { return channel + qRound((target - channel) * parts / 255.0); };
    return {mix(qRed(color)), mix(qGreen(color)), mix(qBlue(color))};
}

// As high as asked for, unless the text would be too wide then.
void DrawFitted(QPainter& painter, const QRect& area, int alignment, const QString& text, double cellHeight) {
    constexpr double emOfCell = 0.8;
    QFont font = painter.font();
    font.setPixelSize(std::max(1, qRound(cellHeight * emOfCell)));
    while (font.pixelSize() > 1 && QFontMetrics(font).horizontalAdvance(text) > area.width())
        font.setPixelSize(font.pixelSize() - 1);
    painter.setFont(font);
    painter.drawText(area, alignment | Qt::AlignVCenter, text);
}

class CCalculatorDialog : public PopupDialog {
public:
    CCalculatorDialog(plat::HWND owner, double scale, double value)
        : PopupDialog(owner, scale), calculator_(value) {
        setObjectName("calculator");
        resize(StoredSize() * Scale());
        setMinimumSize(
            size().boundedTo(QSize(usualSize, usualSize) * Scale()).boundedTo(ScreenArea().size() / 2));
    }

    // Below the field, or above it where there is no room.
    std::optional<double> Run(OpenedBy opener) {
        if (opener == OpenedBy::Key) TakeKeysAlong();
        constexpr int highest = 24;
        const int height = OuterSize().height(), below = OwnerArea().bottom() + 1;
        const int top = below + height > ScreenArea().bottom() + 1 ? OwnerArea().top() - height : below;
        const bool isChosen = RunAt({OwnerArea().left(), std::max(top, highest)});
        if (!isMaximized()) StoreSize(size() / Scale());
        return isChosen ? std::optional(calculator_.Current()) : std::nullopt;
    }

private:
    int DisplayHeight() const { return static_cast<int>(height() * 0.18); }

    QRect KeyArea(int key) const {
        const int pitchX = (width() - gap) / keysInRow,
                  pitchY = (height() - DisplayHeight() - gap) / keysInRow;
        return {gap + key % keysInRow * pitchX, DisplayHeight() + gap + key / keysInRow * pitchY,
                pitchX - gap, pitchY - gap};
    }

    int KeyAt(QPoint point) const {
        for (int key = 0; key < keyCount; key++)
            if (KeyArea(key).contains(point)) return key;
        return noKey;
    }

    // A blank behind a number has opened it unawares: the Enter that follows must not make the number 0.
    void Execute(Calculator::Key key) {
        if (calculator_.ExecuteKey(key))
            isUsed_ ? accept() : reject();
        else
            isUsed_ = true;
    }

    void Backspace() {
        isUsed_ |= calculator_.Current() != 0;
        calculator_.Backspace();
    }

    void ExecuteCharacter(char character) {
        for (int key = 0; key < keyCount; key++)
            if (keyFaces[key].characters.find(character) != std::string_view::npos)
                return Execute(static_cast<Calculator::Key>(key));
    }

    void keyPressEvent(QKeyEvent* event) override {
        const int key = event->key();
        if (key == Qt::Key_Escape)
            reject();
        else if (key == Qt::Key_Delete)
            Execute(Calculator::Key::Clear);
        else if (key == Qt::Key_F9)
            Execute(Calculator::Key::Negate);
        else if (key == Qt::Key_Backspace)
            Backspace();
        else if (event->modifiers() & Qt::ControlModifier && key >= Qt::Key_A && key <= Qt::Key_Z)
            ExecuteCharacter(static_cast<char>(key - Qt::Key_A + 1));
        else if (plat::ReadKey(*event).virtualKey == plat::VK_DECIMAL)
            ExecuteCharacter('.');
        else if (!event->text().isEmpty())
            ExecuteCharacter(event->text()[0].toLatin1());
        update();
    }

    void mousePressEvent(QMouseEvent* event) override {
        if (event->button() == Qt::LeftButton) heldKey_ = KeyAt(event->pos());
        mouseMoveEvent(event);
    }

    void mouseMoveEvent(QMouseEvent* event) override {
        isDown_ = heldKey_ != noKey && KeyAt(event->pos()) == heldKey_;
        update();
    }

    void mouseReleaseEvent(QMouseEvent* event) override {
        if (event->button() != Qt::LeftButton) return;
        const int key = std::exchange(heldKey_, noKey);
        if (key != noKey && KeyAt(event->pos()) == key) Execute(static_cast<Calculator::Key>(key));
        update();
    }

    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        PaintDisplay(painter);
        QFont bold = font();
        bold.setBold(true);
        painter.setFont(bold);
        for (int key = 0; key < keyCount; key++)
            PaintKey(painter, KeyArea(key), keyFaces[key], isDown_ && key == heldKey_);
    }

    void PaintDisplay(QPainter& painter) const {
        const QRect area(2, 2, width() - 4, DisplayHeight() - 4);
        const QBrush fill(displayColor);
        qDrawWinPanel(&painter, area, palette(), true, &fill);
        painter.setPen(Qt::black);
        DrawFitted(painter, area.adjusted(gap, 0, -gap, 0), Qt::AlignRight,
                   QString::fromStdString(calculator_.DisplayText()), DisplayHeight() - 8);
    }

    static void PaintKey(QPainter& painter, const QRect& area, const KeyFace& face, bool isDown) {
        QPalette edges;
        edges.setColor(QPalette::Light, Towards(face.color, 255, 200));
        edges.setColor(QPalette::Dark, Towards(face.color, 0, 200));
        QLinearGradient shade(area.topLeft(), area.bottomLeft());
        shade.setStops({{0, Towards(face.color, 255, 100)}, {1, Towards(face.color, 0, 100)}});
        const QBrush fill(shade);
        qDrawShadePanel(&painter, area, edges, isDown, 2, &fill);
        const QString caption = face.caption;
        painter.setPen(Qt::white);
        DrawFitted(painter, area.adjusted(2, 2, -2, -2).translated(isDown, isDown), Qt::AlignHCenter, caption,
                   area.height() * (caption.size() < 3 ? 0.6 : 0.4) + 2);
    }

    Calculator calculator_;
    bool isUsed_ = false;
    int heldKey_ = noKey;
    bool isDown_ = false; // the pointer is over it
};

} // namespace

std::optional<double> RunCalculator(plat::HWND owner, double scale, double value, OpenedBy opener) {
    return CCalculatorDialog(owner, scale, value).Run(opener);
}
