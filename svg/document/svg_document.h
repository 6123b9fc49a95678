#pragma once

#include "platform/ui/drawing/handles.h"
#include "svg/geometry/svg_point.h"
#include "xml/dom/xml_forward.h"
#include "xml/dom/xml_ref.h"

#include <functional>
#include <memory>
#include <optional>

class QImage;
class SvgElement;
class SvgRenderer;

// From here on the XML library makes our elements. Call it before the first document is built; again does
// nothing.
void RegisterSvgNames();

// An XML document as a drawing. It holds the document, whose tree may change between two calls; several may
// share one. One thread at a time.
class SvgDocument {
public:
    // The first svg element is the root. Null without one.
    static std::unique_ptr<SvgDocument> FromXml(xmlDocument* document);
    static bool IsSvgElement(xmlNode* node); // an "svg", no other
    ~SvgDocument();

    // In dots per inch; it counts from the next Prepare on.
    void SetResolution(SvgPoint resolution) { resolution_ = resolution; }
    SvgPoint GetResolution() const { return resolution_; }
    // Where the drawing's corner lies on the device.
    void SetOrigin(SvgPoint origin) { origin_ = origin; }
    SvgPoint GetOrigin() const { return origin_; }

    // Takes in the tree as it is now. The loader gives the pictures that are not there yet, or none.
    bool Prepare(const std::function<QImage(const std::string& href)>& imageLoader = {});

    // All that follow need a Prepare before them. Few lines can ask for copies of copies without end, so
    // these are left out after so many seconds of work, but never on paper.
    static constexpr double longestWork = 3;

    // The context has one pixel to a unit, as a DIB section, or is a printer.
    bool Render(plat::HDC dc, double seconds = longestWork);
    bool LacksCopies() const { return lacksCopies_; } // the last Render was out of time
    xmlNode* ElementFromPoint(SvgPoint device);
    // In pixels from the drawing's corner. None for groups and lines.
    std::optional<SvgBox> GetElementBounds(xmlNode* node);

private:
    explicit SvgDocument(SvgElement& root);
    void Print(plat::HDC dc, const plat::RECT& page);

    xmlRef<SvgElement> root_;
    std::unique_ptr<SvgRenderer> renderer_;
    SvgPoint resolution_{96, 96}, origin_;
    bool lacksCopies_ = false;
};
