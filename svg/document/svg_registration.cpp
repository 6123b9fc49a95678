#include "svg/document/svg_document.h"
#include "svg/shapes/svg_basic_shapes.h"
#include "svg/shapes/svg_gradients.h"
#include "svg/shapes/svg_image.h"
#include "svg/shapes/svg_pattern.h"
#include "svg/shapes/svg_text_element.h"
#include "svg/shapes/svg_use.h"
#include "svg/tree/svg_containers.h"
#include "xml/dom/xml_registry.h"

#include <mutex>

namespace {

template <class Class>
xmlElement* CreateSvgElement() {
    return new Class; // the document takes it
}

struct ElementRow {
    SvgElementKind kind;
    const char* tag;
    xmlElementFactory factory;
};

using enum SvgElementKind;
constexpr ElementRow elements[] = {
    {Svg, "svg", CreateSvgElement<SvgSvg>},
    {Defs, "defs", CreateSvgElement<SvgElement>},
    {Group, "g", CreateSvgElement<SvgContainer>},
    {Symbol, "symbol", CreateSvgElement<SvgSymbol>},
    {ClipPath, "clipPath", CreateSvgElement<SvgClipPath>},
    {Pattern, "pattern", CreateSvgElement<SvgPattern>},
    {Mask, "mask", CreateSvgElement<SvgMask>},
    {RadialGradient, "radialGradient", CreateSvgElement<SvgRadialGradient>},
    {LinearGradient, "linearGradient", CreateSvgElement<SvgLinearGradient>},
    {Stop, "stop", CreateSvgElement<SvgElement>},
    {Desc, "desc", CreateSvgElement<SvgElement>},
    {Use, "use", CreateSvgElement<SvgUse>},
    {Rect, "rect", CreateSvgElement<SvgRect>},
    {Text, "text", CreateSvgElement<SvgTextElement>},
    {Ellipse, "ellipse", CreateSvgElement<SvgEllipse>},
    {Path, "path", CreateSvgElement<SvgPathElement>},
    {Line, "line", CreateSvgElement<SvgLine>},
    {Circle, "circle", CreateSvgElement<SvgEllipse>},
    {Polyline, "polyline", CreateSvgElement<SvgPolyline>},
    {Polygon, "polygon", CreateSvgElement<SvgPolygon>},
    {Image, "image", CreateSvgElement<SvgImage>},
    {Tspan, "tspan", CreateSvgElement<SvgElement>},
    {Anchor, "a", CreateSvgElement<SvgElement>},
};

void Register() {
    RegisterNamespaceCode(XLinkCodeSet, "http://www.w3.org/1999/xlink");
    RegisterAttributeCode(XLinkCodeSet, static_cast<int>(SvgAttributeCode::Href), "href");
    RegisterNamespaceCode(SvgCodeSet, "http://www.w3.org/2000/svg");
    for (const ElementRow& row : elements)
        RegisterElementFactoryWithCodes(SvgCodeSet, static_cast<int>(row.kind), row.tag, row.factory);
    for (int code = 1; code < std::ssize(svgAttributeNames); ++code)
        RegisterAttributeCode(SvgCodeSet, code, std::string(svgAttributeNames[code]));
}

} // namespace

void RegisterSvgNames() {
    static std::once_flag once;
    std::call_once(once, Register);
}
