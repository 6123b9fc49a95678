#include "svg/shapes/svg_text_element.h"

#include "platform/base/text/codepage.h"
#include "svg/geometry/svg_text_scan.h"

using enum SvgDirection;

namespace {

// Blanks stay.
std::string_view TextOf(const xmlNode* node) {
    return node && node->nodeType() == xmlNode::TEXT_NODE ? svg::Trimmed(node->NodeValue(), ' ' - 1) : "";
}

std::string_view FirstTextIn(const xmlNode& element) {
    const xmlNode* child = element.firstChild();
    while (child && child->nodeType() != xmlNode::TEXT_NODE) child = child->nextSibling();
    return TextOf(child);
}

std::vector<std::string> ParseValueList(const std::string& text) {
    const std::vector<std::string_view> words = svg::Split(svg::Trimmed(text), " ,");
    return {words.begin(), words.end()};
}

} // namespace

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
    const auto style = std::make_shared<const SvgTextStyle>(*this);
    SvgPoint pen = PointAt(Code::X, Code::Y);
    for (xmlNode* node = firstChild(); node; node = node->nextSibling()) {
        SvgElement* span = Of(node);
        if (span && span->Kind() == SvgElementKind::Tspan && UpdateChild(*span, renderer))
            LayoutSpan(*span, pen);
        if (const std::string_view text = TextOf(node); !text.empty())
            runs_.emplace_back(style, std::string(text), pen, 0);
    }
}

// With several values in one of its lists, each character is a run.
void SvgTextElement::LayoutSpan(const SvgElement& span, SvgPoint& pen) {
    const auto list = [&](Code code) { return ParseValueList(span.Attribute(code)); };
    const auto x = list(Code::X), y = list(Code::Y), dx = list(Code::Dx), dy = list(Code::Dy),
               turns = list(Code::Rotate);
    const bool isPerCharacter = std::max({x.size(), y.size(), dx.size(), dy.size(), turns.size()}) > 1;
    const auto style = std::make_shared<const SvgTextStyle>(span);
    std::string_view rest = FirstTextIn(span);
    for (size_t i = 0; !rest.empty(); ++i) {
        const auto entry = [&](const std::vector<std::string>& values, SvgDirection direction,
                               double ifNone) {
            return i < values.size() ? span.Units().ToPixels(values[i], direction) : ifNone;
        };
        const std::string_view text =
            rest.substr(0, isPerCharacter ? plat::CharLength(rest, 0) : rest.size());
        rest.remove_prefix(text.size());
        if (svg::Trimmed(text, ' ' - 1).empty()) continue;
        pen = {entry(x, Horizontal, pen.x) + entry(dx, Horizontal, 0),
               entry(y, Vertical, pen.y) + entry(dy, Vertical, 0)};
        const int degrees = turns.empty() ? 0 : plat::ParseInt(turns[std::min(i, turns.size() - 1)]);
        runs_.emplace_back(style, std::string(text), pen, degrees);
    }
}

std::optional<SvgArea> SvgTextElement::GetArea() const {
    SvgPath outline;
    for (const SvgTextRun& run : runs_) outline.Append(run.Outline());
    return SvgArea(outline, Offset(), false);
}

void SvgTextElement::DrawFill(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const {
    for (const SvgTextRun& run : runs_) run.DrawFill(renderer, dc, Offset(), paint);
}

void SvgTextElement::DrawStroke(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const {
    for (const SvgTextRun& run : runs_) run.DrawStroke(renderer, dc, Offset(), paint);
}
