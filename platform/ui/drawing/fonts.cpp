#include "platform/ui/drawing/fonts.h"

#include "platform/ui/services/system.h"
#include "platform/ui/window/qt_text.h"

#include <QCoreApplication>
#include <QFontDatabase>
#include <QGlyphRun>
#include <QTextLayout>
#include <QtEndian>
#include <algorithm>
#include <atomic>
#include <cmath>
#include <list>
#include <map>

namespace plat {

namespace {

constexpr size_t mostFaces = 64;
constexpr int largestFont = 4096;
constexpr char16_t uiFamily[] = u"Ume UI Gothic"; // has what the other faces lack

struct FaceName {
    const char16_t* name;
    const char16_t* family;
    bool isMain = false; // texts lose their layout without it
};

constexpr FaceName faceNames[] = {
    {u"ＭＳ ゴシック", u"Ume Gothic", true},
    {u"ＭＳ 明朝", u"Ume Mincho", true},
    {u"ＭＳ Ｐゴシック", u"Ume P Gothic", true},
    {u"ＭＳ Ｐ明朝", u"Ume P Mincho", true},
    {u"Times New Roman", u"Liberation Serif", true},
    {u"Courier New", u"Liberation Mono", true},
    {u"Gothic", u"Ume Gothic"},
    {u"Mincho", u"Ume Mincho"},
    {u"MS Gothic", u"Ume Gothic"},
    {u"MS Mincho", u"Ume Mincho"},
    {u"MS PGothic", u"Ume P Gothic"},
    {u"MS PMincho", u"Ume P Mincho"},
    {u"Arial", u"Liberation Sans"},
    {u"Helvetica", u"Liberation Sans"},
    {u"Times", u"Liberation Serif"},
    {u"Courier", u"Liberation Mono"},
    {u"Tahoma", u"DejaVu Sans Condensed"},
    {u"", uiFamily},
};

const FaceName* FindFaceName(const QString& name) {
    const auto found = std::ranges::find_if(faceNames, [&name](const FaceName& known) {
        return !name.compare(QString::fromUtf16(known.name), Qt::CaseInsensitive);
    });
    return found == std::end(faceNames) ? nullptr : found;
}

QString FamilyOf(const Text& face) {
    QString name = QString::fromStdU16String(face);
    const FaceName* known = FindFaceName(name);
    return known ? QString::fromUtf16(known->family) : name;
}

bool HasBoldFile(const QString& family) {
    const QStringList styles = QFontDatabase::styles(family);
    return std::any_of(styles.begin(), styles.end(), [&family](const QString& style) {
        return QFontDatabase::weight(family, style) >= QFont::DemiBold;
    });
}

// Measures from the font's tables, in units of the em square.
struct Design {
    int emSquare = 0, ascent = 0, descent = 0, averageWidth = 0;
    int gap = 0; // between the cells of two lines
    int underlinePosition = 0, underlineSize = 0, strikeOutPosition = 0, strikeOutSize = 0;
};

int16_t ReadShort(const QByteArray& table, int offset) {
    return table.size() < offset + 2 ? int16_t(0) : qFromBigEndian<int16_t>(table.constData() + offset);
}

Design ReadDesign(const QRawFont& font) {
    const QByteArray os2 = font.fontTable("OS/2"), post = font.fontTable("post"),
                     hhea = font.fontTable("hhea");
    Design design;
    design.emSquare = std::max(1, qRound(font.unitsPerEm()));
    design.ascent = ReadShort(os2, 74);
    design.descent = ReadShort(os2, 76);
    if (design.ascent + design.descent <= 0) {
        design.ascent = ReadShort(hhea, 4);
        design.descent = -ReadShort(hhea, 6);
    }
    if (design.ascent + design.descent <= 0) design.ascent = design.emSquare;
    const int lineHeight = ReadShort(hhea, 4) - ReadShort(hhea, 6) + ReadShort(hhea, 8);
    design.gap = std::max(0, lineHeight - design.ascent - design.descent);
    design.averageWidth = ReadShort(os2, 2);
    design.strikeOutSize = ReadShort(os2, 26);
    design.strikeOutPosition = ReadShort(os2, 28);
    design.underlinePosition = ReadShort(post, 8);
    design.underlineSize = ReadShort(post, 10);
    return design;
}

std::atomic<bool> smoothsFonts = true;

QFont MakeFont(const LOGFONT& description, const QString& family, int pixels, bool bold) {
    QFont font;
    font.setFamilies({family, QString::fromUtf16(uiFamily)});
    font.setPixelSize(pixels);
    font.setWeight(bold ? QFont::Bold : QFont::Normal);
    font.setItalic(description.italic);
    font.setKerning(false);
    font.setHintingPreference(QFont::PreferFullHinting);
    font.setStyleStrategy(smoothsFonts ? QFont::NoSubpixelAntialias : QFont::NoAntialias);
    return font;
}

std::list<std::pair<LOGFONT, std::shared_ptr<FontFace>>>& FacesOfThread() {
    thread_local std::list<std::pair<LOGFONT, std::shared_ptr<FontFace>>> faces;
    return faces;
}

// Qt's fonts go with the application; ours must be gone by then.
void ForgetFacesAtTheEnd() {
    qAddPostRoutine([] { FacesOfThread().clear(); });
}
Q_COREAPP_STARTUP_FUNCTION(ForgetFacesAtTheEnd)

} // namespace

char16_t AsShown(char16_t character) {
    return character == u'\\' && IsUserJapanese() ? u'\u00A5' : character;
}

QString ToShown(TextView text) {
    QString shown = ToQString(text);
    for (QChar& character : shown) character = AsShown(character.unicode());
    return shown;
}

void SetFontSmoothing(bool isOn) {
    smoothsFonts = isOn;
}

std::shared_ptr<FontFace> FontFace::For(const LOGFONT& description) {
    auto& faces = FacesOfThread();
    const auto found = std::find_if(faces.begin(), faces.end(),
                                    [&description](const auto& face) { return face.first == description; });
    if (found != faces.end()) {
        faces.splice(faces.begin(), faces, found);
    } else {
        faces.emplace_front(description, std::make_shared<FontFace>(description));
        if (faces.size() > mostFaces) faces.pop_back();
    }
    return faces.front().second;
}

FontFace::FontFace(const LOGFONT& description) : description_(description) {
    const QString family = FamilyOf(description.face);
    const bool isBold = description.weight >= 700;
    isDoubled_ = isBold && !HasBoldFile(family);
    const bool hasFile = isBold && !isDoubled_;

    int pixels = std::min(std::abs(std::clamp(description.height, -largestFont, largestFont)), largestFont);
    if (!pixels) pixels = 12;
    font_ = MakeFont(description, family, pixels, hasFile);
    sources_.push_back(QRawFont::fromFont(font_));
    if (description.height > 0) {
        const Design design = ReadDesign(sources_[0]);
        const double em = double(pixels) * design.emSquare / (design.ascent + design.descent);
        const int emPixels = std::max(1, static_cast<int>(std::lround(em)));
        if (emPixels != pixels) {
            font_ = MakeFont(description, family, emPixels, hasFile);
            sources_[0] = QRawFont::fromFont(font_);
        }
    }
    ReadMetrics();
}

void FontFace::ReadMetrics() {
    const Design design = ReadDesign(sources_[0]);
    const double scale = double(font_.pixelSize()) / design.emSquare;
    const auto scaled = [scale](int units) { return static_cast<int>(std::lround(units * scale)); };
    metrics_.height = scaled(design.ascent + design.descent);
    metrics_.ascent = scaled(design.ascent);
    metrics_.descent = metrics_.height - metrics_.ascent;
    metrics_.internalLeading = metrics_.height - font_.pixelSize();
    metrics_.externalLeading = scaled(design.gap);
    metrics_.emSquare = design.emSquare;
    metrics_.underlinePosition = scaled(design.underlinePosition);
    metrics_.underlineSize = std::max(1, scaled(design.underlineSize));
    metrics_.strikeOutPosition = scaled(design.strikeOutPosition);
    metrics_.strikeOutSize = std::max(1, scaled(design.strikeOutSize));

    const int average = std::max(1, scaled(design.averageWidth) + (isDoubled_ ? 1 : 0));
    const int wanted =
        std::min(std::abs(std::clamp(description_.width, -largestFont, largestFont)), largestFont);
    if (wanted) stretch_ = double(wanted) / average;
    metrics_.aveCharWidth = Stretched(average);
}

int FontFace::Stretched(int width) const {
    return stretch_ == 1 ? width : static_cast<int>(std::lround(width * stretch_));
}

const FontFace::Glyph& FontFace::GlyphOf(char32_t character) {
    const auto found = glyphs_.find(character);
    return found != glyphs_.end() ? found->second
                                  : glyphs_.emplace(character, FindGlyph(character)).first->second;
}

FontFace::Glyph FontFace::FindGlyph(char32_t character) {
    // Control characters are blanks.
    const QString text = QString::fromUcs4(character < 32 || character == 127 ? U" " : &character, 1);
    Glyph glyph;
    int count = 1;
    if (!sources_[0].glyphIndexesForChars(text.constData(), static_cast<int>(text.size()), &glyph.index,
                                          &count) ||
        !glyph.index) {
        QTextLayout layout(text, font_); // finds a font that has it
        layout.beginLayout();
        layout.createLine();
        layout.endLayout();
        const QList<QGlyphRun> runs = layout.glyphRuns();
        if (!runs.isEmpty() && !runs[0].glyphIndexes().isEmpty()) {
            glyph.index = runs[0].glyphIndexes()[0];
            const QRawFont source = runs[0].rawFont();
            const auto known = std::find(sources_.begin(), sources_.end(), source);
            glyph.source = static_cast<int>(known - sources_.begin());
            if (known == sources_.end()) sources_.push_back(source);
        }
    }
    QPointF advance;
    sources_[static_cast<size_t>(glyph.source)].advancesForGlyphIndexes(&glyph.index, &advance, 1);
    glyph.advance = static_cast<int>(std::lround(advance.x()));
    if (isDoubled_ && glyph.advance) ++glyph.advance;
    return glyph;
}

// A font's own table has its names in all languages.
static bool IsNamed(const QRawFont& font, const QString& family) {
    enum { Family = 1, FullName = 4, WholeFamily = 16 };
    constexpr int header = 6, record = 12;
    const QByteArray table = font.fontTable("name");
    const auto read = [&table](int offset) { return static_cast<uint16_t>(ReadShort(table, offset)); };
    QByteArray wanted;
    for (const QChar character : family) {
        wanted.append(static_cast<char>(character.row()));
        wanted.append(static_cast<char>(character.cell()));
    }
    for (int i = 0, at = header; i < read(2); ++i, at += record) {
        const int kind = read(at + 6);
        if ((kind == Family || kind == FullName || kind == WholeFamily) &&
            table.mid(read(4) + read(at + 10), read(at + 8)) == wanted)
            return true;
    }
    return false;
}

// Qt lists families in the user's language only.
static bool IsInstalled(const QString& family) {
    return QFontDatabase::hasFamily(family) || IsNamed(QRawFont::fromFont(QFont(family)), family);
}

std::vector<Text> GetFontFamilies(const Text& face) {
    std::vector<Text> families{FamilyOf(face).toStdU16String()};
    if (families[0] != uiFamily) families.push_back(uiFamily);
    return families;
}

bool HasFontFace(const Text& face) {
    constexpr size_t mostNames = 256;
    thread_local std::map<Text, bool> answers; // asking the system is slow
    if (const auto known = answers.find(face); known != answers.end()) return known->second;
    if (answers.size() == mostNames) answers.clear();
    const QString name = QString::fromStdU16String(face);
    return answers[face] = FindFaceName(name) || IsInstalled(name);
}

bool CheckFonts() {
    bool isComplete = true;
    for (const FaceName& face : faceNames) {
        const QString family = QString::fromUtf16(face.family);
        if (!face.isMain || IsInstalled(family)) continue;
        qCritical("The font \"%s\" is not installed. Texts will not fit their places.",
                  qUtf8Printable(family));
        isComplete = false;
    }
    return isComplete;
}

} // namespace plat
