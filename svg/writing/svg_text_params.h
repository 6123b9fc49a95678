// Captions and the items of lists as text elements, with a span for each line.
#pragma once

#include "svg/resources/svg_font.h"
#include "svg/writing/svg_writer.h"

// The font that measures what FormatSvgFontStyle describes.
SvgFontDescription DescribeSvgFont(std::string face, double points, int flags, int resolution = 96);

struct SvgTextParams {
    enum Alignment { Near = 1, Center = 2, Far = 3 };

    plat::RECT box;
    int horizontalAlignment = Near, verticalAlignment = Near;
    int margin = 0; // on every side, in hundredths of the line height
    bool splitsLines = false;
    bool anchorsItems = false; // captions always have their anchor

    std::string fontStyle; // empty: that of the group around it
    std::string objectName;
    SvgFont font;

    // What the writers have found
    double lineHeight = 0;
    int lineCount = 0, textWidth = 0, textHeight = 0;
};

// At line breaks, and before the character that would pass the width.
std::vector<std::string_view> SplitSvgTextLines(const SvgFont& font, double width, std::string_view text);

// These give their text for the caller to append; the writer only tells the indentation.
std::string WriteSvgText(const SvgWriter& writer, SvgTextParams& params, std::string_view caption);
std::string WriteSvgListItemsHeight(SvgTextParams& params); // the style of the element around the items
std::string WriteSvgListItems(const SvgWriter& writer, SvgTextParams& params, std::string_view item);
