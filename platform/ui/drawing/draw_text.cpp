// Texts of several lines: breaking, aligning, marked letters.
#include "platform/ui/drawing/text_line.h"
#include "platform/ui/services/system.h"

#include <algorithm>

namespace plat {

namespace {

constexpr size_t none = static_cast<size_t>(-1);
constexpr int tabCharacters = 8;
constexpr TextView ellipsis = u"...";

// Each of them can stand at the end of a line. Half-width katakana and Latin letters cannot.
bool IsFullWidth(char16_t c) {
    return c >= 0x2000 && !(c >= 0xFF61 && c <= 0xFFDC);
}

bool IsBlank(char16_t c) {
    return c == ' ' || c == '\t';
}

struct Line {
    size_t begin = 0, end = 0;
    int width = 0;
};

// Takes out the "&" signs; returns the place of the last marked letter.
size_t TakeMarks(Text& text) {
    size_t marked = none, length = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '&') {
            if (++i == text.size()) break;
            if (text[i] != '&') marked = length;
        }
        text[length++] = text[i];
    }
    text.resize(length);
    return marked;
}

class TextLayout {
public:
    TextLayout(Dc& dc, TextView text, UINT format, int room)
        : dc_(dc), face_(FontFace::For(dc.state.font->description)), text_(text), format_(format) {
        if (!(format & DT_NOPREFIX)) marked_ = TakeMarks(text_);
        advances_ = MeasureUnits(*face_, text_);
        if (format & DT_SINGLELINE) {
            AddLine(0, text_.size());
        } else {
            BreakParagraphs(room);
        }
        if ((format & DT_END_ELLIPSIS) && !lines_.empty()) Shorten(lines_.back(), room);
    }

    int LineHeight() const { return face_->Metrics().height; }
    int Height() const { return LineHeight() * static_cast<int>(lines_.size()); }
    int Width() const {
        int width = 0;
        for (const Line& line : lines_) width = std::max(width, line.width);
        return width;
    }

    void Draw(const RECT& area) const {
        int top = area.top;
        if ((format_ & DT_SINGLELINE) && (format_ & DT_VCENTER)) {
            top += (area.Height() - Height()) / 2;
        } else if ((format_ & DT_SINGLELINE) && (format_ & DT_BOTTOM)) {
            top = area.bottom - Height();
        }
        for (const Line& line : lines_) {
            // An edit field never shows a part of its last line; its only line it does.
            const bool isCut = top + LineHeight() > area.bottom && &line != &lines_.front();
            if (isCut && (format_ & DT_EDITCONTROL)) break;
            const int left = format_ & DT_CENTER  ? area.left + (area.Width() - line.width) / 2
                             : format_ & DT_RIGHT ? area.right - line.width
                                                  : area.left;
            DrawPieces(line, {left, top});
            top += LineHeight();
        }
    }

private:
    bool IsTab(size_t i) const { return text_[i] == '\t' && (format_ & DT_EXPANDTABS); }
    int AfterUnit(int x, size_t i) const {
        if (!IsTab(i)) return x + advances_[i];
        const int stop = std::max(1, tabCharacters * face_->Metrics().aveCharWidth);
        return (x / stop + 1) * stop;
    }

    void AddLine(size_t begin, size_t end) {
        Line line{begin, end, 0};
        for (size_t i = begin; i < end; ++i) line.width = AfterUnit(line.width, i);
        lines_.push_back(line);
    }

    void BreakParagraphs(int room) {
        for (size_t begin = 0; begin < text_.size();) {
            const size_t end = std::min(text_.find_first_of(u"\r\n", begin), text_.size());
            if ((format_ & DT_WORDBREAK) && end > begin) {
                BreakWords(begin, end, room);
            } else {
                AddLine(begin, end);
            }
            begin = end + (text_.compare(end, 2, u"\r\n") == 0 ? 2 : 1);
        }
    }

    bool CanBreakBefore(size_t i) const {
        return IsBlank(text_[i - 1]) ||
               (IsFullWidth(text_[i - 1]) && IsFullWidth(text_[i]) && !QChar::isLowSurrogate(text_[i]));
    }

    // The first unit of the next line.
    size_t EndOfLine(size_t begin, size_t end, int room) const {
        int x = 0;
        size_t lastBreak = none;
        for (size_t i = begin; i < end; ++i) {
            if (i > begin && !IsBlank(text_[i]) && CanBreakBefore(i)) lastBreak = i;
            x = AfterUnit(x, i);
            if (x <= room || i == begin || IsBlank(text_[i])) continue;
            if (lastBreak != none) return lastBreak;
            if ((format_ & DT_EDITCONTROL) && !QChar::isLowSurrogate(text_[i])) return i;
        }
        return end;
    }

    void BreakWords(size_t begin, size_t end, int room) {
        while (begin < end) {
            const size_t next = EndOfLine(begin, end, room);
            size_t last = next; // blanks at a break do not count
            while (next < end && last > begin + 1 && IsBlank(text_[last - 1])) --last;
            AddLine(begin, last);
            begin = next;
        }
    }

    void Shorten(Line& line, int room) {
        if (line.width <= room) return;
        const std::vector<int> dots = MeasureUnits(*face_, ellipsis);
        const int dotsWidth = std::accumulate(dots.begin(), dots.end(), 0);
        line.width = 0;
        size_t end = line.begin;
        while (end < line.end && AfterUnit(line.width, end) + dotsWidth <= room) {
            line.width = AfterUnit(line.width, end++);
        }
        while (end > line.begin && end < text_.size() && QChar::isLowSurrogate(text_[end])) --end;
        text_.replace(end, Text::npos, ellipsis);
        advances_.resize(end);
        advances_.insert(advances_.end(), dots.begin(), dots.end());
        line.end = text_.size();
        line.width += dotsWidth;
        if (marked_ != none && marked_ >= end) marked_ = none;
    }

    // Tabs lie between the pieces. A turned line is turned as a whole, and has no tabs.
    void DrawPieces(const Line& line, POINT place) const {
        int x = 0;
        for (size_t i = line.begin; i < line.end;) {
            size_t end = i;
            int after = x;
            while (end < line.end && !IsTab(end)) after = AfterUnit(after, end++);
            if (end > i) {
                const auto first = advances_.begin() + static_cast<std::ptrdiff_t>(i);
                const auto last = advances_.begin() + static_cast<std::ptrdiff_t>(end);
                DrawLine(dc_, *face_,
                         {TextView(text_).substr(i, end - i), {first, last}, {place.x + x, place.y}});
                if (marked_ >= i && marked_ < end) {
                    DrawMark({place.x +
                                  std::accumulate(first, first + static_cast<std::ptrdiff_t>(marked_ - i), x),
                              place.y});
                }
            }
            x = end < line.end ? AfterUnit(after, end) : after;
            i = end + 1;
        }
    }

    void DrawMark(POINT letter) const {
        const TEXTMETRIC& metrics = face_->Metrics();
        if (dc_.state.font->description.escapement || dc_.isPathOpen) return;
        if (QPainter* painter = dc_.Begin()) {
            const int y = std::min(metrics.ascent + 1, metrics.height - 1);
            painter->fillRect(letter.x, letter.y + y, advances_[marked_], 1, ToQColor(dc_.state.textColor));
        }
    }

    Dc& dc_;
    const std::shared_ptr<FontFace> face_;
    Text text_;
    const UINT format_;
    size_t marked_ = none;
    std::vector<int> advances_;
    std::vector<Line> lines_;
};

} // namespace

int DrawText(HDC dc, TextView text, RECT& area, UINT format) {
    const TextLayout layout(*dc, text, format, area.Width());
    if (format & DT_CALCRECT) {
        area.right = area.left + layout.Width();
        area.bottom = area.top + layout.Height();
    } else if (!area.IsEmpty()) {
        const TextClip clip(*dc, ToBox(area));
        layout.Draw(area);
    }
    return layout.Height();
}

void DrawDisabledText(HDC dc, TextView text, const RECT& area, UINT format) {
    const int backMode = SetBkMode(dc, TRANSPARENT);
    const COLORREF color = SetTextColor(dc, GetSysColor(COLOR_BTNHIGHLIGHT));
    RECT light = area.MovedBy(1, 1), dark = area;
    DrawText(dc, text, light, format);
    SetTextColor(dc, GetSysColor(COLOR_BTNSHADOW));
    DrawText(dc, text, dark, format);
    SetTextColor(dc, color);
    SetBkMode(dc, backMode);
}

} // namespace plat
