#include "platform/base/files/files.h"
#include "tests/fuzz/fuzzer_qt.h"
#include "tests/places.h"
#include "tests/svg/test_drawing.h"
#include "xml/dom/xml_tree_walker.h"

namespace {

const FuzzCase::Texts pieces = {"9999999",
                                "-",
                                "0",
                                ".",
                                "e9",
                                "%",
                                " opacity='.5'",
                                " fill='url(#p)'",
                                " mask='url(#m)'",
                                " clip-path='url(#c)'",
                                " transform='scale(900 -1)'",
                                " stroke-dasharray='1 0'",
                                "<use href='#s'/>",
                                "<use href='#m'/>",
                                "<text>a<tspan dx='1 2'>bc</tspan></text>"};

const std::string knots = TestDrawing::Wrapped(
    "<symbol id='s'><pattern id='p' width='30' height='30'><use href='#s'/><circle r='9' "
    "fill='url(#g)'/></pattern>"
    "<path d='M1 1A30 20 10 1 1 50 50Q9 9 1 70z' fill='url(#p)' stroke='red' "
    "stroke-width='3'><radialGradient id='g'><stop/></radialGradient></path></symbol>"
    "<mask id='m'><use href='#s' x='3'/></mask><clipPath id='c'><text y='40' "
    "font-size='40'>clip</text></clipPath>"
    "<g clip-path='url(#c)' mask='url(#m)'><use href='#s'/><image href='i' width='9' height='9'/></g>");

void Exercise(const TestDrawing& drawing) {
    drawing.Picture(720, 200);
    drawing.svg->ElementFromPoint({40, 40});
    for (xmlNode* node = drawing.xml.get(); node; node = xmlNextNode<std::string>(node, drawing.xml.get()))
        drawing.svg->GetElementBounds(node);
}

// Also with an element gone that the drawing was prepared with.
bool Survives(const std::string& text) {
    const TestDrawing drawing(text);
    if (!drawing.svg) return true;
    Exercise(drawing);
    xmlNode* doomed = drawing.xml->GetDocumentElement();
    for (size_t steps = text.size() % 23; steps > 0 && doomed; --steps)
        doomed = xmlNextNode<std::string>(doomed, drawing.xml.get());
    if (doomed) xmlAdopt(doomed->parentNode()->RemoveChild(doomed));
    Exercise(drawing);
    return drawing.svg->Prepare();
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    StartQtForFuzzing();
    return {{"SvgDocument",
             {knots, knots, *plat::ReadFile(SourcePath("tests/svg/sheet.svg"))},
             pieces,
             Survives,
             1'500}};
}
