#include "svg/shapes/svg_text_element.h"

#include "platform/base/text/codepage.h"
#include "svg/geometry/svg_text_scan.h"

using enum SvgDirection;

namespace {

bool IsText(const xmlNode* node) {
    return node &&
           (node->nodeType() == xmlNode::TEXT_NODE || node->nodeType() == xmlNode::CDATA_SECTION_NODE);
}

// White space with a line break in it becomes one line feed, all other stays.
std::string WithSingleBreaks(std::string_view text) {
    constexpr std::string_view whiteSpace = " \t\r\n";
    std::string result;
    while (!text.empty()) {
        const size_t start = std::min(text.find_first_of(whiteSpace), text.size());
        const size_t end = std::min(text.find_first_not_of(whiteSpace, start), text.size());
        const std::string_view blanks = text.substr(start, end - start);
        result += text.substr(0, start);
        result += blanks.find_first_of("\r\n") == blanks.npos ? blanks : "\n";
        text.remove_prefix(end);
    }
    return result;
}

} // namespace

// Where the text goes on. A line break of the source is a blank between two words, and nothing at an edge:
// the ends of the text and of what has a place of its own.
struct SvgTextElement::Flow {
    SvgPoint pen;
    double written = 0;     // from there on, along the letters
    size_t firstOfLine = 0; // of the runs
    bool isAtEdge = true, owesBlank = false;

    struct Piece {
        bool hasBlankBefore = false;
        std::string text;
    };
    Piece Take(std::string_view source) {
        const std::string text = WithSingleBreaks(source);
        owesBlank |= text.starts_with('\n');
        Piece piece{false, std::string(svg::Trimmed(text, ' ' - 1))};
        if (piece.text.empty()) return piece;
        std::ranges::replace(piece.text, '\n', ' ');
        piece.hasBlankBefore = owesBlank && !isAtEdge;
        isAtEdge = false;
        owesBlank = text.ends_with('\n');
        return piece;
    }
    void PassEdge() {
        isAtEdge = true;
        owesBlank = false;
    }
};

// The lists of places and turns of a span, with an entry for each of its characters.
struct SvgTextElement::Places {
    using List = std::vector<std::string>;

    Places() = default;
    explicit Places(const SvgElement& span) : units(span.Units()) {
        const auto read = [&](Code code) {
            const std::string text = span.Attribute(code);
            const std::vector<std::string_view> words = svg::Split(svg::Trimmed(text), " ,");
            return List(words.begin(), words.end());
        };
        x = read(Code::X), y = read(Code::Y), dx = read(Code::Dx), dy = read(Code::Dy);
        turns = read(Code::Rotate);
    }

    bool IsPerCharacter() const {
        return std::max({x.size(), y.size(), dx.size(), dy.size(), turns.size()}) > 1;
    }
    bool HasOwn() const { return !x.empty() || !y.empty(); }
    bool StartsLine() const { return next < std::max(x.size(), y.size()); }
    void Move(Flow& flow) const {
        const auto entry = [this](const List& list, SvgDirection direction, double ifNone) {
            return next < list.size() ? units.ToPixels(list[next], direction) : ifNone;
        };
        SvgPoint& pen = flow.pen;
        if (next < x.size()) flow.written = 0;
        pen = {entry(x, Horizontal, pen.x) + entry(dx, Horizontal, 0),
               entry(y, Vertical, pen.y) + entry(dy, Vertical, 0)};
    }
    int Degrees() const {
        return turns.empty() ? 0 : plat::ParseInt(turns[std::min(next, turns.size() - 1)]);
    }

    SvgUnits units;
    List x, y, dx, dy, turns;
    size_t next = 0; // of the characters
};

void SvgTextElement::Build(SvgRenderer& renderer, Look& look) {
    LayoutRuns(renderer);
    SvgPath corners;
    double reach = 1;
    for (const SvgTextRun& run : runs_) {
        corners.Append(run.Box());
        reach = std::max(reach, run.Reach());
    }
    const SvgBox box = corners.GetBounds();
    const plat::POINT low = svg::Truncate(SvgPoint{box.x, box.y}),
                      high = svg::Truncate(SvgPoint{box.x + box.width, box.y + box.height});
    look.bounds = {double(low.x), double(low.y), double(high.x - low.x), double(high.y - low.y)};
    look.drawn = box.GrownBy(reach);
    // Each run knows its own colours.
    look.style.fill.isOn = true;
    look.style.stroke.isOn = std::ranges::any_of(runs_, &SvgTextRun::IsStroked);
}

void SvgTextElement::LayoutRuns(SvgRenderer& renderer) {
    runs_.clear();
    const auto first = [this](Code code, SvgDirection direction) {
        const std::string list = Attribute(code);
        const std::string_view places = svg::Trimmed(list);
        return Units().ToPixels(places.substr(0, places.find_first_of(" ,")), direction);
    };
    Flow flow{.pen = {first(Code::X, Horizontal), first(Code::Y, Vertical)}};
    LayoutContent(renderer, *this, {}, flow);
    AlignLine(flow);
}

// All runs up to the next place of its own are one line, and are aligned as a whole.
void SvgTextElement::AlignLine(Flow& flow) {
    const std::span<SvgTextRun> line =
        std::span(runs_).subspan(std::exchange(flow.firstOfLine, runs_.size()));
    if (line.empty()) return;
    const double width = line.back().Left() - line.front().Left() + line.back().Width();
    const double shift = -line.front().Anchor() * width;
    for (SvgTextRun& run : line) run.Place(shift);
}

void SvgTextElement::MovePen(const Places& places, Flow& flow) {
    if (places.StartsLine()) AlignLine(flow);
    places.Move(flow);
}

void SvgTextElement::LayoutContent(SvgRenderer& renderer, SvgElement& element, Places places, Flow& flow) {
    const auto style = std::make_shared<const SvgTextStyle>(element);
    for (xmlNode* node = element.firstChild(); node; node = node->nextSibling()) {
        SvgElement* span = Of(node);
        if (span && span->Kind() == SvgElementKind::Tspan && element.UpdateChild(*span, renderer))
            LayoutSpan(renderer, *span, flow);
        if (!IsText(node)) continue;
        std::string text(node->NodeValue());
        for (; IsText(node->nextSibling()); node = node->nextSibling())
            text += node->nextSibling()->NodeValue();
        AddText(style, text, places, flow);
    }
}

void SvgTextElement::LayoutSpan(SvgRenderer& renderer, SvgElement& span, Flow& flow) {
    if (!span.firstChild()) return;
    const Places places(span);
    if (places.HasOwn()) flow.PassEdge();
    MovePen(places, flow);
    LayoutContent(renderer, span, places, flow);
    if (places.HasOwn()) flow.PassEdge();
}

// With several values in one of the lists, each character is a run.
void SvgTextElement::AddText(const std::shared_ptr<const SvgTextStyle>& style, std::string_view source,
                             Places& places, Flow& flow) {
    const Flow::Piece piece = flow.Take(source);
    const auto add = [&](std::string text, double degrees) {
        const SvgPoint start = style->fromPlace.TransformPoint(flow.pen) + SvgPoint{flow.written, 0};
        flow.written += runs_.emplace_back(style, std::move(text), start, degrees).Width();
    };
    if (piece.hasBlankBefore) add(" ", 0);
    for (std::string_view rest = piece.text; !rest.empty(); ++places.next) {
        const std::string_view text =
            rest.substr(0, places.IsPerCharacter() ? plat::CharLength(rest, 0) : rest.size());
        rest.remove_prefix(text.size());
        if (places.next > 0) MovePen(places, flow);
        if (!svg::Trimmed(text, ' ' - 1).empty()) add(std::string(text), places.Degrees());
    }
}

std::optional<SvgArea> SvgTextElement::GetArea() const {
    SvgPath outline;
    constexpr int far = 1 << 24;
    for (const SvgTextRun& run : runs_) outline.Append(run.Outline({-far, -far, far, far}));
    return SvgArea(outline, Offset(), false);
}

void SvgTextElement::DrawFill(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const {
    for (const SvgTextRun& run : runs_) run.DrawFill(renderer, dc, Offset(), paint);
}

void SvgTextElement::DrawStroke(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const {
    for (const SvgTextRun& run : runs_) run.DrawStroke(renderer, dc, Offset(), paint);
}
