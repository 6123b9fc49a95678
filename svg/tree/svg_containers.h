// The elements that group others. "defs", "desc" and "a" draw nothing, and are plain SvgElements.
#pragma once

#include "svg/tree/svg_element.h"

// "g"
class SvgContainer : public SvgElement {
public:
    void HitTest(SvgRenderer& renderer, SvgPoint p, SvgElement*& result) override;
    std::optional<SvgBox> GetDrawnBox(SvgRenderer& renderer) override;

protected:
    void Draw(SvgRenderer& renderer, plat::HDC dc) override;
};

// It is drawn where it stands, but never hit.
class SvgSymbol : public SvgContainer {
public:
    void HitTest(SvgRenderer&, SvgPoint, SvgElement*&) override {}
};

class SvgSvg : public SvgContainer {
protected:
    SvgUnits UnitsOfChildren(const SvgRenderer& renderer) const override;
    void ReadAttributes(SvgRenderer& renderer) override;

private:
    SvgLength width_, height_;
    SvgPoint scale_;
};

// Without a shape among its children it clips nothing.
class SvgClipPath : public SvgElement {
public:
    void Narrow(SvgRenderer& renderer, const SvgElement& user, plat::HDC dc);
    bool Contains(SvgRenderer& renderer, const SvgElement& user, SvgPoint p);

private:
    std::vector<SvgArea> Areas(SvgRenderer& renderer);
};

class SvgMask : public SvgElement {
public:
    // On white: black where all shows through.
    void RenderContent(SvgRenderer& renderer, const SvgElement& user, plat::HDC dc);

private:
    void ClipBounds(plat::HDC dc) const;
};
