#include "engine/display/print/page_setter.h"

#include "engine/classes/functions/counted_text.h"
#include "platform/base/text/codepage.h"
#include "svg/writing/svg_text_params.h"

namespace {

double NextTabStop(double x, double tabWidth) {
    return tabWidth * (std::trunc(x / tabWidth) + 1);
}

bool IsInWord(char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

bool Holds(std::string_view set, std::string_view character) {
    for (size_t at = 0; at < set.size(); at += plat::CharLength(set, at))
        if (set.substr(at, plat::CharLength(set, at)) == character) return true;
    return false;
}

// Behind the last character that is no part of a Latin word; a line of one word stays whole.
std::string_view WithoutLastWord(std::string_view line) {
    size_t boundary = 0;
    for (size_t at = 0; at < line.size(); at += plat::CharLength(line, at))
        if (!IsInWord(line[at])) boundary = at + plat::CharLength(line, at);
    return boundary ? line.substr(0, boundary) : line;
}

// Only a walk from the start tells a lead byte from a trail byte.
std::string_view LastCharacter(std::string_view line) {
    size_t at = 0;
    while (at + plat::CharLength(line, at) < line.size()) at += plat::CharLength(line, at);
    return line.substr(at);
}

std::string Spacing(const char* name, double points) {
    return std::string(name) + "-spacing:" + FormatSvgNumber(points) + "pt;";
}

} // namespace

PageSetter::PageSetter(std::string_view text, std::span<const TypesetStyleRun> runs, PageSettings settings)
    : text_(text), runs_(runs), settings_(std::move(settings)), fontsOfRuns_(runs.size()) {}

// Measuring

size_t PageSetter::FindStyleRun(size_t offset) const {
    return std::ranges::upper_bound(runs_, offset, {}, &TypesetStyleRun::start) - runs_.begin() - 1;
}

const PageSetter::Font& PageSetter::FontOf(size_t run) {
    if (fontsOfRuns_[run]) return *fontsOfRuns_[run];
    const TypesetStyle& style = runs_[run].style;
    if (!fonts_.contains(style)) {
        SvgFontDescription description = DescribeSvgFont(style.face, style.size, style.flags);
        description.letterSpacing = style.letterSpacing * 10;
        description.wordSpacing = style.wordSpacing * 10;
        description.skipsControlChars = settings_.tabWidth > 0;
        SvgFont font(description);
        const int descent = font.GetTextMetrics().descent;
        fonts_.emplace(style, Font{std::move(font), descent});
    }
    return *(fontsOfRuns_[run] = &fonts_.at(style));
}

SvgTextExtent PageSetter::MeasureRange(size_t offset, size_t count, std::vector<Segment>* segments) {
    const bool hasStops = settings_.tabWidth > 0;
    SvgTextExtent whole;
    for (const size_t end = std::min(offset + count, text_.size()); offset < end;) {
        const size_t run = FindStyleRun(offset);
        const size_t runEnd = run + 1 < runs_.size() ? std::min(runs_[run + 1].start, end) : end;
        std::string_view piece = text_.substr(offset, runEnd - offset);
        if (hasStops) piece = piece.substr(0, piece.find('\t', 1));
        if (hasStops && piece[0] == '\t') whole.width = NextTabStop(whole.width, settings_.tabWidth);
        if (segments) segments->push_back({run, piece, whole.width});
        const SvgTextExtent extent = FontOf(run).font.MeasureText(piece);
        whole = {whole.width + extent.width, std::max(whole.height, extent.height)};
        offset += piece.size();
    }
    return whole;
}

size_t PageSetter::CharLengthAt(size_t offset) const {
    return offset < text_.size() ? plat::CharLength(text_, offset) : 1;
}

size_t PageSetter::SkipLineEnd(size_t offset) const {
    for (const char c : {'\r', '\n'})
        if (offset < text_.size() && text_[offset] == c) ++offset;
    return offset;
}

// Breaking

std::string PageSetter::LayoutPage() {
    if (settings_.right <= settings_.left || settings_.bottom <= settings_.top) return {};
    const size_t first = position_;
    std::string lines;
    double top = settings_.top, height = HeightAt(0);
    while (!IsDone() && top < settings_.bottom) {
        Line line = FitLine(position_, height);
        if (line.length == 0 && !line.endsParagraph) break;
        if (line.length > 0) lines += WriteLine(line, top);
        position_ += line.length + line.blanks;
        if (line.endsParagraph) position_ = SkipLineEnd(position_);
        if (line.length > 0 && top + 2 * line.height + settings_.lineSpacing >= settings_.bottom) break;
        top += line.height + settings_.lineSpacing + (line.endsParagraph ? settings_.paragraphSpacing : 0);
        height = HeightAt(position_);
    }
    if (!lines.empty()) return WriteTextStart() + lines + "</text>\n";
    return position_ > first ? " " : "";
}

PageSetter::Line PageSetter::FitLine(size_t start, double height) {
    Line line{.start = start, .height = height};
    for (size_t longer; start + (longer = line.length + CharLengthAt(start + line.length)) <= text_.size();) {
        const char next = text_[start + line.length];
        if (next == '\r' || next == '\n') return line.endsParagraph = true, line;
        const SvgTextExtent extent = MeasureRange(start, longer);
        if (extent.width > settings_.right - settings_.left) break;
        line.length = longer;
        line.width = extent.width;
        line.height = std::max(line.height, extent.height);
    }
    line.endsParagraph = start + line.length == text_.size();
    if (line.endsParagraph) return line;
    AdjustBreak(line);
    DropBlanks(line);
    return line;
}

void PageSetter::AdjustBreak(Line& line) {
    std::string_view kept = text_.substr(line.start, line.length);
    while (kept.size() > 1) {
        kept = WithoutLastWord(kept);
        const size_t next = line.start + kept.size();
        const std::string_view last = LastCharacter(kept);
        if (!Holds(settings_.neverLast, last) &&
            !Holds(settings_.neverFirst, text_.substr(next, CharLengthAt(next))))
            break;
        kept.remove_suffix(last.size());
    }
    if (kept.empty() || kept.size() == line.length) return; // no rule may take the whole line
    if (const double width = MeasureRange(line.start, kept.size()).width;
        line.width * settings_.breakFill <= width) {
        line.length = kept.size();
        line.width = width;
    }
}

// A line that ended before a tab is not justified.
void PageSetter::DropBlanks(Line& line) const {
    for (; line.length > 1; --line.length, ++line.blanks) {
        const char last = text_[line.start + line.length - 1];
        if (last != ' ' && last != '\t') break;
        line.endsParagraph = last == '\t';
    }
}

// Writing

std::string PageSetter::WriteTextStart() const {
    const TypesetStyle& first = runs_[0].style;
    return "<text style=\"" + FormatSvgFontStyle(first.face, svg::Truncate(first.size), 0, first.color) +
           (first.letterSpacing != 0 ? Spacing("letter", first.letterSpacing) : "") +
           (first.wordSpacing != 0 ? Spacing("word", first.wordSpacing) : "") +
           "alignment-baseline:baseline;\">\n";
}

std::string PageSetter::WriteLine(const Line& line, double top) {
    std::vector<Segment> segments;
    const double natural = MeasureRange(line.start, line.length, &segments).width;
    const double room = settings_.right - settings_.left;
    const std::string_view text = text_.substr(line.start, line.length);
    const int gaps = CountCharacters(text) - 1;
    const bool isJustified = !line.endsParagraph && gaps > 0 && text.find('\t') == text.npos &&
                             natural < room && natural >= settings_.justifyFill * room;
    const double added = isJustified ? (room - natural) / gaps : 0;

    std::string spans;
    double shift = 0;
    for (const Segment& segment : segments) {
        const std::string style = SpanStyle(segment.run, added);
        spans += "<tspan " +
                 FormatSvgPosition(settings_.left + segment.x + shift,
                                   top + line.height - FontOf(segment.run).descent) +
                 (style.empty() ? "" : " style=\"" + style + "\"") + svgKeepsBlanks + ">" +
                 EscapeSvgText(segment.text) + "</tspan>\n";
        shift += (CountCharacters(segment.text) - 1) * added;
    }
    return spans;
}

// What differs from the text element, which has the style of the first run.
std::string PageSetter::SpanStyle(size_t run, double addedSpacing) const {
    const TypesetStyle &first = runs_[0].style, &own = runs_[run].style;
    const auto names = [&](auto member) { return run == 0 || own.*member != first.*member; };
    const bool namesFace = names(&TypesetStyle::kind) || names(&TypesetStyle::flags);
    std::string style = FormatSvgFontStyle(
        namesFace ? own.face : "", names(&TypesetStyle::size) ? svg::Truncate(own.size) : 0, own.flags, 0);
    if (names(&TypesetStyle::color)) style += "fill:" + FormatSvgColor(own.color) + ";";
    const auto namesSpacing = [&](auto member) {
        return names(member) && (own.*member != 0 || first.*member != 0);
    };
    if (addedSpacing != 0 || namesSpacing(&TypesetStyle::letterSpacing))
        style += Spacing("letter", own.letterSpacing + addedSpacing * SvgFont::pointsPerInch / 96);
    if (namesSpacing(&TypesetStyle::wordSpacing)) style += Spacing("word", own.wordSpacing);
    return style;
}
