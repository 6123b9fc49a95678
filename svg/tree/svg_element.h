#pragma once

#include "svg/geometry/svg_area.h"
#include "svg/tree/svg_length.h"
#include "svg/tree/svg_renderer.h"
#include "svg/tree/svg_style.h"
#include "xml/dom/xml_element.h"

// The XML library makes these for every element with a name of ours, in data files too. So they hold nothing
// until they are first needed for a drawing.
class SvgElement : public xmlElement {
public:
    using Code = SvgAttributeCode;

    // Null for other nodes, and for "desc" and "a", which take no part in drawing.
    static SvgElement* Of(xmlNode* node);
    SvgElementKind Kind() const { return static_cast<SvgElementKind>(nameCode()); }

    // Reads the attributes, unless they were read for this renderer and below these ancestors. All that
    // follows needs it. False: the element does not hang in the drawing, or too deep.
    bool Update(SvgRenderer& renderer);

    void Render(SvgRenderer& renderer, plat::HDC dc); // updates first
    // Stores the element under the middle of that pixel, or leaves the result as it is.
    virtual void HitTest(SvgRenderer&, SvgPoint, SvgElement*& /*result*/) {}
    virtual std::optional<SvgBox> GetBounds(SvgRenderer&) { return {}; }   // as scripts are told
    virtual std::optional<SvgBox> GetDrawnBox(SvgRenderer&) { return {}; } // around all that it draws
    // What it adds to a clip path; only shapes do.
    virtual std::optional<SvgArea> GetArea() const { return {}; }

    std::string Attribute(Code code) const { return GetAttributeByCode(SvgCodeSet, static_cast<int>(code)); }
    std::string_view GetStyleValue(Code code, bool inherit = true) const;
    std::string_view GetPaintReference(Code code, bool inherit = true) const;
    const SvgUnits& Units() const { return state_->units; }
    uint64_t Version() const { return state_->version; } // another one when the attributes were read again
    const SvgMatrix& GetTotalTransform() const { return state_->transform; }
    double GetGroupOpacity() const { return state_->opacity; }
    double GetOpacity(Code code, bool inherit = true) const; // from 0 to 1

    // Calls the function with each child that can be drawn, updated.
    template <class Function>
    void ForEachChild(SvgRenderer& renderer, Function function) {
        for (xmlNode* node = firstChild(); node; node = node->nextSibling())
            if (SvgElement* child = Of(node); child && UpdateChild(*child, renderer)) function(*child);
    }

    bool UpdateChild(SvgElement& child, SvgRenderer& renderer) { return child.UpdateBelow(this, renderer); }

    // While it lives, the target inherits from the use element and not from its own parent.
    class DrawnThrough {
    public:
        DrawnThrough(SvgElement& target, SvgElement& use);
        ~DrawnThrough();
        DrawnThrough(const DrawnThrough&) = delete;
        DrawnThrough& operator=(const DrawnThrough&) = delete;
        explicit operator bool() const { return target_ != nullptr; } // false: the use lies inside its target

    private:
        SvgElement* target_ = nullptr;
    };

    // Letters and circles are not stretched unequally, wherever they stand: they only turn.
    struct Rigid {
        SvgMatrix transform;
        SvgMatrix fromPlace; // leads there from a point that the total transform would move
    };
    Rigid GetRigidTransform() const;

protected:
    virtual void ReadAttributes(SvgRenderer&) {}
    virtual void Draw(SvgRenderer&, plat::HDC) {}
    virtual SvgUnits UnitsOfChildren(const SvgRenderer&) const;
    // How far what it draws is moved, beside the transforms.
    virtual plat::POINT Shift() const { return {}; }

    double Pixels(Code code, SvgDirection direction) const {
        return Units().ToPixels(Attribute(code), direction);
    }
    SvgPoint PointAt(Code x, Code y) const { return PointAt(x, y, Units()); }
    SvgPoint PointAt(Code x, Code y, const SvgUnits& units) const;
    std::string Href() const;

    // A clip path or a mask counts in the coordinates of the element that names it: the user or an ancestor.
    void PlaceFor(const SvgElement& user, Code reference, const SvgRenderer& renderer);

    // The updated element that the property names, when it is of that class.
    template <class Class>
    Class* Referenced(SvgRenderer& renderer, Code code, bool inherit = true) const {
        auto* element =
            dynamic_cast<Class*>(renderer.FindReferencedElement(GetPaintReference(code, inherit)));
        return element && element->Update(renderer) ? element : nullptr;
    }

private:
    struct State {
        explicit State(const xmlElement& element) : style(element) {}

        SvgStyle style;
        uint64_t version = 0, versionAbove = 0;
        int level = 0;
        SvgUnits units;
        SvgMatrix transform, rigid;
        double opacity = 1;
    };

    SvgElement* Above() const { return drawnThrough_ ? drawnThrough_ : Of(parentNode()); }
    SvgElement* GetParentElement() const; // whom it inherits from
    bool UpdateWithin(int levels, SvgRenderer& renderer);
    bool UpdateBelow(const SvgElement* above, SvgRenderer& renderer);
    void Place(const SvgElement* above, const SvgRenderer& renderer);

    std::unique_ptr<State> state_;
    SvgElement* drawnThrough_ = nullptr;
};
