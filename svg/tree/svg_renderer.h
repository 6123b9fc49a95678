#pragma once

#include "platform/ui/drawing/handles.h"
#include "svg/geometry/svg_point.h"
#include "svg/resources/svg_resources.h"
#include "xml/dom/xml_forward.h"
#include "xml/dom/xml_ref.h"

#include <limits>
#include <unordered_map>

class SvgElement;

// What all elements of one drawing share. It belongs to the SvgDocument, and is handed to every operation:
// an element keeps no pointer to it, nor to another element, so scripts may change the tree at any time.
class SvgRenderer {
public:
    static constexpr int deepestLevel = 256;

    // Forgets the registry, and makes every element read its attributes again when it is next needed.
    void Restart(SvgElement& root, SvgPoint resolution);
    void AddElement(SvgElement& element); // of several with one id the first counts
    SvgElement* FindReferencedElement(std::string_view id) const;

    const SvgElement* Root() const { return root_; }
    SvgPoint Resolution() const { return resolution_; }
    uint64_t Version() const { return version_; }
    static uint64_t NewVersion(); // never the same twice, in any drawing

    // The state of one Render or look-up.
    struct Pass {
        bool isGrey = false;     // the content of a mask: paints are as light as they are transparent
        bool isPrinting = false; // what needs the target's pixels goes to the raster list
        std::vector<plat::RECT> rasterList;  // in pixels of the context, without its origin
        std::vector<const SvgElement*> open; // being drawn, the outermost first
        int openCopies = 0;                  // of those: uses and patterns
        int copiesLeft = 200'000;
        double secondsLeft = std::numeric_limits<double>::infinity(); // of work on copies
        double lastCopy = 0; // in the thread's time; 0: other elements have followed it
        bool isLate = false; // copies were left out for their time
        bool TakeCopy();
        void EndCopies(); // what follows takes none of their time

        // Many elements share a clip path, and are seen through the same opening.
        struct Clip {
            uint64_t version = 0; // of the clip path's attributes and place
            plat::RECT visible;
            plat::POINT origin;
            plat::OwnedRegion region; // none: it clips nothing
        };
        std::unordered_map<const SvgElement*, Clip> clips;
    } pass;

    // Keeps references from drawing without end. False: the element must be left out.
    class Visit {
    public:
        Visit(SvgRenderer& renderer, const SvgElement& element);
        ~Visit();
        Visit(const Visit&) = delete;
        Visit& operator=(const Visit&) = delete;
        explicit operator bool() const { return isOpen_; }

    private:
        Pass& pass_;
        bool isOpen_ = false, isCopy_ = false;
    };

    SvgResources resources;

private:
    const SvgElement* root_ = nullptr;
    SvgPoint resolution_{96, 96};
    uint64_t version_ = 0;
    std::unordered_map<std::string, xmlRef<SvgElement>> elements_;
};
