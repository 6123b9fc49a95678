#include "svg/writing/svg_writer.h"

#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"

namespace {

// A fraction keeps one to three decimals.
std::string FormatPathNumber(double value) {
    if (value == std::trunc(value)) return FormatSvgNumber(value);
    std::string text = plat::FormatDecimal(value, 3);
    text.erase(std::max(text.find_last_not_of('0') + 1, text.size() - 2));
    return text;
}

} // namespace

std::string SvgWriter::GetDocumentText() const {
    return Compose({});
}

std::string SvgWriter::GetFileText() const {
    return plat::Utf8FromNarrow(
        Compose(R"( xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink")"));
}

std::string SvgWriter::Compose(std::string_view rootAttributes) const {
    std::string text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<svg";
    text += rootAttributes;
    if (width_ != 0 && height_ != 0) text += " " + FormatSvgSize(width_, height_);
    text += ">\n";
    if (!leadingDefinitions_.empty() || !definitions_.empty())
        text += "<defs>\n" + leadingDefinitions_ + definitions_ + "</defs>\n";
    return text + body_ + "</svg>\n";
}

std::string SvgWriter::MakeUniqueId(std::string_view name) {
    return "_" + EscapeSvgText(name) + "_" + FormatSvgInteger(nextId_++);
}

std::string SvgWriter::DefineClip(const std::string& id, const plat::RECT& area, std::string_view corners) {
    AppendDefinition("\t<clipPath id=\"" + id + "\">\n\t\t<rect " + std::string(corners) +
                     FormatSvgRect(area) + " style=\"fill:none; stroke:none;\"/>\n\t</clipPath>\n");
    return "clip-path:url(#" + id + ");";
}

void SvgWriter::OpenGroup(const std::string& style) {
    AppendLine("<g style=\"" + style + "\">\n");
    ++depth;
}

void SvgWriter::CloseGroup() {
    --depth;
    AppendLine("</g>\n");
}

void SvgWriter::BeginPath() {
    path_ = "<path d=\"";
    dashStyle_.clear();
    clipStyle_.clear();
}

void SvgWriter::AddPoint(const char* command, SvgPoint point) {
    path_ += std::string(" ") + command + FormatPathNumber(point.x) + " " + FormatPathNumber(point.y);
}

void SvgWriter::PathCurveTo(const std::array<SvgPoint, 4>& points, bool movesToFirst) {
    if (movesToFirst) AddPoint("M", points[0]);
    AddPoint("C", points[1]);
    AddPoint("", points[2]);
    AddPoint("", points[3]);
}

void SvgWriter::EndPath(bool closes) {
    if (closes) path_ += " z";
    path_ += "\" style=\"fill:none;stroke:black;stroke-width:1px;" + dashStyle_ + clipStyle_ + "\"/>\n";
}
