#pragma once

#include "platform/ui/drawing/handles.h"
#include "platform/ui/drawing/text.h"

struct SvgTextExtent {
    double width = 0, height = 0;
};

struct SvgFontDescription {
    std::string face = "Gothic"; // narrow text
    int resolution = 96;
    double size = 105; // tenths of a point, as both spacings
    int weight = 400;
    bool italic = false, underline = false, strikeOut = false;
    double scaleX = 1, scaleY = 1;
    double letterSpacing = 0, wordSpacing = 0;
    plat::UINT textAlign = 0;
    int escapement = 0; // tenths of a degree
    bool skipsControlChars = false;

    bool operator==(const SvgFontDescription&) const = default;
};

// Measures and draws narrow texts. The six faces that forms use are measured by tables, so that their layout
// is the same on every machine.
class SvgFont {
public:
    static constexpr double pointsPerInch = 72.27;

    explicit SvgFont(SvgFontDescription description = {});

    double PixelSize() const { return InPixels(description_.size); }

    SvgTextExtent MeasureText(std::string_view text) const;
    // One for each byte; that of a two-byte character stands at its second.
    std::vector<int> GetCharacterAdvances(std::string_view text) const;
    plat::TEXTMETRIC GetTextMetrics() const;
    plat::HFONT GetDrawingFont() const;
    void DrawText(plat::HDC dc, plat::POINT place, std::string_view text) const;

    plat::LOGFONT PlainFont(int pixelSize) const; // neither scaled nor turned

private:
    enum class Face { Fixed, ProportionalGothic, ProportionalMincho, Times, Courier, Other };

    double InPixels(double tenthsOfPoint) const;
    bool IsBold() const { return description_.weight >= 700; }
    bool MeasureJapanese(std::string_view text, SvgTextExtent& extent) const;
    SvgTextExtent MeasureLatin(std::string_view text) const;
    SvgTextExtent MeasureWithGdi(std::string_view text) const;
    int CountCharacters(std::string_view text) const;

    SvgFontDescription description_;
    Face face_ = Face::Other;
    mutable plat::OwnedFont drawingFont_;
};
