// One line of text on its way to a context.
#pragma once

#include "platform/ui/drawing/dc.h"
#include "platform/ui/drawing/fonts.h"

#include <numeric>

namespace plat {

struct TextLine {
    TextView text;
    std::vector<int> advances; // one for each unit of the text
    POINT place;
    UINT align = TA_LEFT | TA_TOP;
};

// One advance for each unit of the text; the second unit of a pair has none.
std::vector<int> MeasureUnits(FontFace& face, TextView text);

// In the context's colours. A turned font turns the line about its place.
void DrawLine(Dc& dc, FontFace& face, const TextLine& line);

// Narrows the clip as long as it lives.
class TextClip {
public:
    TextClip(Dc& dc, const QRect& area); // in the context's coordinates
    ~TextClip();
    TextClip(const TextClip&) = delete;
    TextClip& operator=(const TextClip&) = delete;

private:
    Dc& dc_;
    std::optional<QRegion> before_;
};

} // namespace plat
