#include "designer/editor/viewers/hex_layout.h"

#include "platform/base/text/codepage.h"

#include <QPainter>
#include <algorithm>

namespace {

constexpr int leftMargin = 2, leastOffsetDigits = 6;
constexpr int gap = 2, valueCells = 48;

QString Hex(int64_t value, int digits) {
    return QString("%1").arg(value, digits, 16, QChar('0')).toUpper();
}

// A character of two bytes is shown whole.
QString CharacterAt(std::string_view data, size_t at) {
    const std::u16string text = plat::FromNarrow(data.substr(at, plat::CharLength(data, at)));
    const bool isShown =
        text.size() == 1 && QChar(text[0]).isPrint() && text[0] != QChar::ReplacementCharacter;
    return isShown ? QString(QChar(text[0])) : QString();
}

} // namespace

HexColors HexColors::On(const QColor& ground, const QColor& ink) {
    if (ground.lightness() < ink.lightness()) return {QColor(120, 200, 120), ink, QColor(235, 160, 145)};
    return {QColor(60, 160, 60), ink, QColor(140, 50, 40)};
}

HexLayout::HexLayout(const QFontMetrics& metrics, int64_t dataSize)
    : cell_(std::max(metrics.horizontalAdvance('A'), 1), std::max(metrics.height(), 1)),
      ascent_(metrics.ascent()),
      offsetDigits_(static_cast<int>(Hex(dataSize, leastOffsetDigits).size())) {}

int HexLayout::CellOf(HexColumn column, int byte) const {
    const int first = offsetDigits_ + gap;
    return column == HexColumn::Values ? first + 3 * byte + (byte >= 8) : first + valueCells + gap + byte;
}

QRect HexLayout::ByteRect(HexColumn column, int row, int byte) const {
    return {leftMargin + CellOf(column, byte) * cell_.width(), row * cell_.height(),
            cell_.width() * (column == HexColumn::Values ? 2 : 1), cell_.height()};
}

HexLayout::Hit HexLayout::HitTest(int x) const {
    x -= ByteRect(HexColumn::Values, 0, 0).left();
    const int cell = x / cell_.width(), character = cell - valueCells - gap;
    if (x < 0) return {0, {}};
    if (cell < valueCells) return {cell / 3, HexColumn::Values};
    if (character >= 0 && character <= bytesPerLine) return {character, HexColumn::Characters};
    return {bytesPerLine, {}};
}

QRegion HexLayout::RegionOf(HexColumn column, int64_t begin, int64_t end, int rows) const {
    QRegion region;
    for (int row = 1; row <= rows; ++row) {
        const int64_t start = int64_t{row - 1} * bytesPerLine;
        const auto first = static_cast<int>(std::clamp<int64_t>(begin - start, 0, bytesPerLine));
        const auto behind = static_cast<int>(std::clamp<int64_t>(end - start, 0, bytesPerLine));
        if (first < behind) region += ByteRect(column, row, first) | ByteRect(column, row, behind - 1);
    }
    return region;
}

// Each character goes into its own cell, whatever the font thinks of its width.
void HexLayout::DrawAt(QPainter& painter, int cell, int row, const QString& text) const {
    for (const QChar c : text)
        painter.drawText(leftMargin + cell++ * cell_.width(), row * cell_.height() + ascent_, c);
}

void HexLayout::DrawHeader(QPainter& painter, const HexColors& colors) const {
    painter.setPen(colors.offsets);
    for (int byte = 0; byte < bytesPerLine; ++byte) {
        DrawAt(painter, CellOf(HexColumn::Values, byte), 0, '+' + Hex(byte, 1));
        DrawAt(painter, CellOf(HexColumn::Characters, byte), 0, Hex(byte, 1));
    }
}

void HexLayout::DrawLines(QPainter& painter, std::string_view data, int64_t start, int rows,
                          const HexColors& colors) const {
    for (int row = 1; row <= rows && start <= std::ssize(data); ++row, start += bytesPerLine) {
        const auto count = static_cast<int>(std::min<int64_t>(bytesPerLine, std::ssize(data) - start));
        const std::string_view rest = data.substr(static_cast<size_t>(start));
        painter.setPen(colors.offsets);
        DrawAt(painter, 0, row, Hex(start, offsetDigits_));
        painter.setPen(colors.values);
        for (int byte = 0; byte < count; ++byte)
            DrawAt(painter, CellOf(HexColumn::Values, byte), row, Hex(static_cast<uint8_t>(rest[byte]), 2));
        painter.setPen(colors.characters);
        for (int byte = 0; byte < count; ++byte) {
            const QString character = CharacterAt(rest, static_cast<size_t>(byte));
            DrawAt(painter, CellOf(HexColumn::Characters, byte), row, character.isEmpty() ? "." : character);
            if (!character.isEmpty() && plat::IsLeadByte(static_cast<uint8_t>(rest[byte]))) ++byte;
        }
    }
}
