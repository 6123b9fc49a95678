// The glyphs, advances and measures of one font on one thread.
#pragma once

#include "platform/ui/drawing/text.h"

#include <QFont>
#include <QRawFont>
#include <memory>
#include <unordered_map>

namespace plat {

// In code page 932 the yen sign has the place of the backslash, and Japanese users see it there.
char16_t AsShown(char16_t character);
QString ToShown(TextView text);

class FontFace {
public:
    // Of the calling thread, to be used there only. Fonts that are used again are not made again.
    static std::shared_ptr<FontFace> For(const LOGFONT& description);

    explicit FontFace(const LOGFONT& description);

    struct Glyph {
        int source = 0; // which of Sources() has it
        quint32 index = 0;
        int advance = 0; // in whole pixels, without stretching
    };
    const Glyph& GlyphOf(char32_t character);
    const std::vector<QRawFont>& Sources() const { return sources_; }
    const LOGFONT& Description() const { return description_; }
    const QFont& QtFont() const { return font_; }

    int Advance(char32_t character) { return Stretched(GlyphOf(character).advance); }
    const TEXTMETRIC& Metrics() const { return metrics_; }
    double Stretch() const { return stretch_; } // of the widths
    // No file has this face in bold: each character is drawn twice, one pixel apart.
    bool IsDoubled() const { return isDoubled_; }

private:
    int Stretched(int width) const;
    void ReadMetrics();
    Glyph FindGlyph(char32_t character);

    const LOGFONT description_;
    QFont font_;
    std::vector<QRawFont> sources_;
    std::unordered_map<char32_t, Glyph> glyphs_;
    TEXTMETRIC metrics_;
    double stretch_ = 1;
    bool isDoubled_ = false;
};

} // namespace plat
