// Sets a text into pages: breaks its lines by measured widths and by the rules of Japanese print, follows tab
// stops, and justifies. Lengths are pixels at 96 dots per inch; texts are narrow ones.
#pragma once

#include "svg/resources/svg_font.h"

#include <map>

struct TypesetStyle {
    std::string face;
    int kind = 0, flags = 0;
    double size = 10; // in points, as both spacings
    plat::COLORREF color = 0;
    double letterSpacing = 0, wordSpacing = 0;

    auto operator<=>(const TypesetStyle&) const = default;
};

// It lasts until the next one starts.
struct TypesetStyleRun {
    TypesetStyle style;
    size_t start;
};

struct PageSettings {
    double left = 0, top = 0, right = 0, bottom = 0; // of the content
    double lineSpacing = 0, paragraphSpacing = 0;
    double breakFill = 0;              // the share of its width that a line keeps when a rule moves its end
    double justifyFill = 0;            // the share of the page's width from which a line is justified
    double tabWidth = 0;               // 0: no tab stops
    std::string neverFirst, neverLast; // the characters that do not begin a line, and do not end one
};

class PageSetter {
public:
    PageSetter(std::string_view text, std::span<const TypesetStyleRun> runs, PageSettings settings);

    bool IsDone() const { return position_ >= text_.size(); }
    std::string LayoutPage(); // the next one's text element; empty: nothing fits

private:
    struct Font {
        SvgFont font;
        int descent;
    };
    struct Line {
        size_t start, length = 0;
        size_t blanks = 0; // behind it
        double width = 0, height = 0;
        bool endsParagraph = false;
    };
    // A part of a line in one style, without a tab stop inside.
    struct Segment {
        size_t run;
        std::string_view text;
        double x;
    };

    size_t FindStyleRun(size_t offset) const;
    const Font& FontOf(size_t run);
    SvgTextExtent MeasureRange(size_t offset, size_t count, std::vector<Segment>* segments = nullptr);
    double HeightAt(size_t offset) { return MeasureRange(offset, CharLengthAt(offset)).height; }
    size_t CharLengthAt(size_t offset) const;
    size_t SkipLineEnd(size_t offset) const;

    Line FitLine(size_t start, double height);
    void AdjustBreak(Line& line);
    void DropBlanks(Line& line) const;

    std::string WriteTextStart() const;
    std::string WriteLine(const Line& line, double top);
    std::string SpanStyle(size_t run, double addedSpacing) const;

    std::string_view text_;
    std::span<const TypesetStyleRun> runs_;
    PageSettings settings_;
    size_t position_ = 0;
    std::map<TypesetStyle, Font> fonts_;
    std::vector<const Font*> fontsOfRuns_;
};
