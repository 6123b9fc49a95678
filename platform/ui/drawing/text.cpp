// Measuring texts, and drawing them in one line.
#include "platform/ui/drawing/text_line.h"

#include <QGlyphRun>
#include <algorithm>
#include <utility>

namespace plat {

namespace {

char32_t CharacterAt(TextView text, size_t& i) {
    const char16_t first = AsShown(text[i++]);
    if (QChar::isHighSurrogate(first) && i < text.size() && QChar::isLowSurrogate(text[i])) {
        return QChar::surrogateToUcs4(first, text[i++]);
    }
    return first;
}

void FillCell(Dc& dc, const QRect& cell, COLORREF color) {
    if (QPainter* painter = dc.Begin()) painter->fillRect(cell, ToQColor(color));
}

// Where the text's upper left corner lies from the point it was given, before it is turned.
QPoint CornerOf(UINT align, int width, const TEXTMETRIC& metrics) {
    const int x = (align & TA_CENTER) == TA_CENTER ? -width / 2 : align & TA_RIGHT ? -width : 0;
    const int y = (align & TA_BASELINE) == TA_BASELINE ? -metrics.ascent
                  : align & TA_BOTTOM                  ? -metrics.height
                                                       : 0;
    return {x, y};
}

// Glyphs of one source go out in one step.
void DrawGlyphs(QPainter& painter, FontFace& face, TextView text, std::span<const int> advances,
                int baseline) {
    struct Run {
        QList<quint32> indexes;
        QList<QPointF> places;
    };
    std::vector<Run> runs(1);
    int x = 0;
    for (size_t i = 0; i < text.size();) {
        const size_t start = i;
        const FontFace::Glyph& glyph = face.GlyphOf(CharacterAt(text, i));
        if (runs.size() < face.Sources().size()) runs.resize(face.Sources().size());
        Run& run = runs[static_cast<size_t>(glyph.source)];
        run.indexes.append(glyph.index);
        run.places.append(QPointF(x / face.Stretch(), baseline));
        for (size_t unit = start; unit < i; ++unit) x += advances[unit];
    }
    for (size_t i = 0; i < runs.size(); ++i) {
        if (runs[i].indexes.isEmpty()) continue;
        QGlyphRun glyphs;
        glyphs.setRawFont(face.Sources()[i]);
        glyphs.setGlyphIndexes(runs[i].indexes);
        glyphs.setPositions(runs[i].places);
        painter.drawGlyphRun(QPointF(0, 0), glyphs);
        if (face.IsDoubled()) painter.drawGlyphRun(QPointF(1, 0), glyphs);
    }
}

// Printers want characters, not the glyphs of this machine's screen.
void DrawCharacters(QPainter& painter, FontFace& face, TextView text, std::span<const int> advances,
                    int baseline) {
    painter.setFont(face.QtFont());
    int x = 0;
    for (size_t i = 0; i < text.size();) {
        const size_t start = i;
        const char32_t character = CharacterAt(text, i);
        if (character > 32) {
            const QString one = QString::fromUcs4(&character, 1);
            const QPointF place(x / face.Stretch(), baseline);
            painter.drawText(place, one);
            if (face.IsDoubled()) painter.drawText(place + QPointF(1, 0), one);
        }
        for (size_t unit = start; unit < i; ++unit) x += advances[unit];
    }
}

QPainterPath OutlineOfText(FontFace& face, TextView text, std::span<const int> advances, int baseline) {
    QPainterPath path;
    int x = 0;
    for (size_t i = 0; i < text.size();) {
        const size_t start = i;
        const FontFace::Glyph& glyph = face.GlyphOf(CharacterAt(text, i));
        const QRawFont& source = face.Sources()[static_cast<size_t>(glyph.source)];
        path.addPath(source.pathForGlyph(glyph.index).translated(x / face.Stretch(), baseline));
        for (size_t unit = start; unit < i; ++unit) x += advances[unit];
    }
    return path;
}

// Underline and strike-out, from the text's upper left corner.
std::vector<QRect> LinesOf(const LOGFONT& font, const TEXTMETRIC& metrics, int width) {
    std::vector<QRect> lines;
    const auto add = [&](int position, int size) {
        lines.emplace_back(0, std::min(metrics.ascent - position, metrics.height - size), width, size);
    };
    if (font.underline) add(metrics.underlinePosition, metrics.underlineSize);
    if (font.strikeOut) add(metrics.strikeOutPosition, metrics.strikeOutSize);
    return lines;
}

} // namespace

std::vector<int> MeasureUnits(FontFace& face, TextView text) {
    std::vector<int> advances(text.size());
    for (size_t i = 0; i < text.size();) {
        const size_t start = i;
        advances[start] = face.Advance(CharacterAt(text, i));
    }
    return advances;
}

void DrawLine(Dc& dc, FontFace& face, const TextLine& line) {
    const LOGFONT& font = dc.state.font->description;
    const TEXTMETRIC& metrics = face.Metrics();
    const int width = std::accumulate(line.advances.begin(), line.advances.end(), 0);
    const QPoint corner = CornerOf(line.align, width, metrics);
    QTransform turn = QTransform::fromTranslate(line.place.x, line.place.y);
    if (font.escapement) turn = QTransform().rotate(-font.escapement / 10.0) * turn;
    turn = QTransform::fromTranslate(corner.x(), corner.y()) * turn;
    const QTransform stretch = QTransform::fromScale(face.Stretch(), 1) * turn;
    const std::vector<QRect> marks = LinesOf(font, metrics, width);

    if (dc.isPathOpen) {
        dc.path->addPath(stretch.map(OutlineOfText(face, line.text, line.advances, metrics.ascent)));
        return;
    }
    QPainter* painter = dc.Begin();
    if (!painter) return;
    const QTransform before = painter->transform();
    painter->setTransform(turn, true);
    if (dc.state.backMode == OPAQUE)
        painter->fillRect(0, 0, width, metrics.height, ToQColor(dc.state.backColor));
    const QColor color = ToQColor(dc.state.textColor);
    for (const QRect& mark : marks) painter->fillRect(mark, color);
    painter->setTransform(before);
    painter->setTransform(stretch, true);
    painter->setPen(color);
    const auto draw = dc.IsPicture() ? DrawGlyphs : DrawCharacters;
    draw(*painter, face, line.text, line.advances, metrics.ascent);
    painter->setTransform(before);
}

TextClip::TextClip(Dc& dc, const QRect& area) : dc_(dc), before_(dc.state.clip) {
    const QRect pixels = area.translated(dc.state.origin.x, dc.state.origin.y);
    dc.SetClip(before_ ? *before_ & pixels : QRegion(pixels));
}

TextClip::~TextClip() {
    dc_.SetClip(before_);
}

TEXTMETRIC GetTextMetrics(HDC dc) {
    return FontFace::For(dc->state.font->description)->Metrics();
}

SIZE GetTextExtent(HDC dc, TextView text) {
    const auto face = FontFace::For(dc->state.font->description);
    const std::vector<int> advances = MeasureUnits(*face, text);
    return {std::accumulate(advances.begin(), advances.end(), 0), face->Metrics().height};
}

UINT SetTextAlign(HDC dc, UINT align) {
    return std::exchange(dc->state.textAlign, align);
}

void ExtTextOut(HDC dc, int x, int y, UINT options, const RECT* area, TextView text,
                std::span<const int> advances) {
    if (area && (options & ETO_OPAQUE)) FillCell(*dc, ToBox(*area), dc->state.backColor);
    if (text.empty()) return;
    const auto face = FontFace::For(dc->state.font->description);
    TextLine line{
        text, std::vector<int>(advances.begin(), advances.end()), {Near(x), Near(y)}, dc->state.textAlign};
    if (line.advances.empty()) line.advances = MeasureUnits(*face, text);
    line.advances.resize(text.size());
    if (area && (options & ETO_CLIPPED)) {
        const TextClip clip(*dc, ToBox(*area));
        DrawLine(*dc, *face, line);
    } else {
        DrawLine(*dc, *face, line);
    }
}

void TextOut(HDC dc, int x, int y, TextView text) {
    ExtTextOut(dc, x, y, 0, nullptr, text);
}

std::vector<GlyphStep> GetGlyphOutline(HDC dc, char32_t character) {
    const auto face = FontFace::For(dc->state.font->description);
    const FontFace::Glyph& glyph = face->GlyphOf(character);
    const QPainterPath path = face->Sources()[static_cast<size_t>(glyph.source)].pathForGlyph(glyph.index);
    std::vector<GlyphStep> outline;
    QPointF last;
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPointF point = path.elementAt(i);
        if (path.elementAt(i).isCurveTo() && i + 2 < path.elementCount()) {
            // The font has curves with one control point, from which both of these were made.
            const QPointF control = (3 * point - last) / 2;
            last = path.elementAt(i += 2);
            outline.push_back({GlyphStep::Curve, last.x(), last.y(), control.x(), control.y()});
        } else {
            const auto kind = path.elementAt(i).isMoveTo() ? GlyphStep::Move : GlyphStep::Line;
            outline.push_back({kind, point.x(), point.y()});
            last = point;
        }
    }
    return outline;
}

} // namespace plat
