#include "svg/writing/svg_text_params.h"

#include "platform/base/text/codepage.h"

namespace {

constexpr char baselineStyle[] = "alignment-baseline:baseline;";

std::string AnchorStyle(int alignment) {
    if (alignment == SvgTextParams::Center) return "text-anchor:middle;";
    return alignment == SvgTextParams::Far ? "text-anchor:end;" : "";
}

double ShareBefore(int alignment) {
    return alignment == SvgTextParams::Center ? 0.5 : alignment == SvgTextParams::Far ? 1 : 0;
}

struct PlacedLine {
    std::string position, text;
};

std::vector<PlacedLine> PlaceLines(SvgTextParams& params, std::string_view text) {
    const double inset = params.margin * params.lineHeight * 0.01;
    const double width = params.box.Width() - 2 * inset, height = params.box.Height() - 2 * inset;
    const auto texts = params.splitsLines ? SplitSvgTextLines(params.font, width, text) : std::vector{text};
    params.lineCount = static_cast<int>(texts.size());
    const double blockHeight = params.lineCount * params.lineHeight;
    const SvgTextExtent extent =
        params.splitsLines ? SvgTextExtent{width, blockHeight} : params.font.MeasureText(text);
    params.textWidth = svg::Truncate(extent.width);
    params.textHeight = svg::Truncate(extent.height);

    const double x = params.box.left + inset + width * ShareBefore(params.horizontalAlignment);
    double y = params.box.top - params.font.GetTextMetrics().descent + inset +
               (height - blockHeight) * ShareBefore(params.verticalAlignment);
    std::vector<PlacedLine> lines;
    for (const std::string_view each : texts)
        lines.push_back({FormatSvgPosition(x, y += params.lineHeight), EscapeSvgText(each)});
    return lines;
}

} // namespace

SvgFontDescription DescribeSvgFont(std::string face, double points, int flags, int resolution) {
    return {.face = std::move(face),
            .resolution = resolution,
            .size = points * 10 * svgPointShare,
            .weight = flags & SvgFontFlag::Bold ? 700 : 400,
            .italic = (flags & SvgFontFlag::Italic) != 0,
            .underline = (flags & SvgFontFlag::Underline) != 0};
}

std::vector<std::string_view> SplitSvgTextLines(const SvgFont& font, double width, std::string_view text) {
    text = text.substr(0, text.find('\0'));
    std::vector<std::string_view> lines;
    size_t start = 0;
    for (size_t at = 0, next; at < text.size(); at = next) {
        next = at + (text.substr(at, 2) == "\r\n" ? 2 : plat::CharLength(text, at));
        const bool isBreak = text[at] == '\r' || text[at] == '\n';
        if (isBreak || (at > start && font.MeasureText(text.substr(start, next - start)).width > width)) {
            lines.push_back(text.substr(start, at - start));
            start = isBreak ? next : at;
        }
    }
    if (start < text.size()) lines.push_back(text.substr(start));
    return lines;
}

std::string WriteSvgText(const SvgWriter& writer, SvgTextParams& params, std::string_view caption) {
    params.lineHeight = params.font.MeasureText(caption).height;
    const std::string indent = writer.GetIndent();
    std::string element = indent + "<text";
    if (!params.objectName.empty()) element += " ozrname=\"" + EscapeSvgText(params.objectName) + "\"";
    element +=
        " style=\"" + params.fontStyle + AnchorStyle(params.horizontalAlignment) + baselineStyle + "\">\n";
    for (const PlacedLine& line : PlaceLines(params, caption))
        element += indent + "\t<tspan " + line.position + svgKeepsBlanks + ">" + line.text + "</tspan>\n";
    return element + indent + "</text>\n";
}

std::string WriteSvgListItemsHeight(SvgTextParams& params) {
    params.lineHeight = params.font.MeasureText("A").height;
    return params.fontStyle +
           (params.anchorsItems ? AnchorStyle(params.horizontalAlignment) + baselineStyle : "");
}

std::string WriteSvgListItems(const SvgWriter& writer, SvgTextParams& params, std::string_view item) {
    std::string style =
        params.fontStyle + (params.anchorsItems ? AnchorStyle(params.horizontalAlignment) : "");
    if (!style.empty()) style = " style=\"" + style + "\"";
    std::string spans;
    for (const PlacedLine& line : PlaceLines(params, item))
        if (!line.text.empty())
            spans += writer.GetIndent() + "<tspan " + line.position + style + svgKeepsBlanks + ">" +
                     line.text + "</tspan>\n";
    return spans;
}
