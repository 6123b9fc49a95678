// Where the binary editor's offsets, values and characters stand, on the screen and on paper.
#pragma once

#include <QColor>
#include <QPolygon>
#include <QRegion>
#include <optional>
#include <string_view>

class QFontMetrics;
class QPainter;

enum class HexColumn { Values, Characters };

struct HexColors {
    static HexColors On(const QColor& ground, const QColor& ink);

    QColor offsets, values, characters;
};

// Row 0 is the header. Points count from its left upper corner.
class HexLayout {
public:
    static constexpr int bytesPerLine = 16;

    HexLayout(const QFontMetrics& metrics, int64_t dataSize);

    QSize Cell() const { return cell_; }
    int Columns() const { return CellOf(HexColumn::Characters, bytesPerLine) + 2; }
    QRect ByteRect(HexColumn column, int row, int byte) const;

    struct Hit {
        int byte; // beside the columns 0 or 16
        std::optional<HexColumn> column;
    };
    Hit HitTest(int x) const;

    // The outline of the bytes from begin up to end, which count from the first byte of row 1.
    QRegion RegionOf(HexColumn column, int64_t begin, int64_t end, int rows) const;

    void DrawHeader(QPainter& painter, const HexColors& colors) const;
    void DrawLines(QPainter& painter, std::string_view data, int64_t start, int rows,
                   const HexColors& colors) const;

private:
    int CellOf(HexColumn column, int byte) const;
    void DrawAt(QPainter& painter, int cell, int row, const QString& text) const;

    QSize cell_;
    int ascent_;
    int offsetDigits_;
};
