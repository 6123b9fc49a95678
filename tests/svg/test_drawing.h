// A drawing from its text, for tests, fuzzing and benchmarks.
#pragma once

#include "svg/document/svg_document.h"
#include "svg/resources/svg_pixel_buffer.h"
#include "xml/dom/xml_dom.h"
#include "xml/dom/xml_dom_exception.h"

#include <QImage>

inline xmlRef<xmlDocument> ParseXml(const std::string& text) try {
    xmlTextReader reader(text.c_str());
    xmlParser parser;
    return parser.Parse(reader) ? xmlAdopt(parser.DetachDocument()) : xmlRef<xmlDocument>();
} catch (const xmlDOMException&) {
    return {}; // well-formed, but with a name that no node may have
}

// A picture of two by two pixels: red, green above blue, clear. "plain" is red, "missing" is none.
inline QImage LoadTestPicture(const std::string& href) {
    if (href == "missing") return {};
    QImage picture(2, 2, QImage::Format_ARGB32_Premultiplied);
    picture.fill(href == "plain" ? Qt::red : Qt::transparent);
    if (href == "plain") return picture;
    picture.setPixelColor(0, 0, Qt::red);
    picture.setPixelColor(1, 0, Qt::green);
    picture.setPixelColor(0, 1, Qt::blue);
    return picture;
}

struct TestDrawing {
    explicit TestDrawing(const std::string& text, double resolution = 96) {
        RegisterSvgNames();
        xml = ParseXml(text);
        svg = SvgDocument::FromXml(xml.get());
        if (!svg) return;
        svg->SetResolution({resolution, resolution});
        svg->Prepare(LoadTestPicture);
    }

    static std::string Wrapped(const std::string& content) {
        return "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' "
               "width='100' height='100'>" +
               content + "</svg>";
    }

    // On white.
    SvgPixelBuffer Picture(int width = 100, int height = 100) const {
        SvgPixelBuffer picture({0, 0, width, height}, {SvgColor::white});
        svg->Render(picture.Dc());
        return picture;
    }

    xmlRef<xmlDocument> xml;
    std::unique_ptr<SvgDocument> svg;
};
