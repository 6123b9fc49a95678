// What the surface shows, as a plain list. It is taken anew whenever the views have followed the objects.
#pragma once

#include "designer/formdesign/surface/handle_tracker.h"
#include "designer/script/text/definition.h"
#include "platform/ui/window/window.h"

#include <QColor>
#include <QRegion>

class CPjDesign;
class OzrDisplayObjectBase;

// Rectangles and points count in the root window, unless they say more.
struct SurfaceItem {
    NamePath path;
    QRect rect;
    QRect place;         // X, Y, Width and Height
    QRect shown;         // what its containers leave of it
    QRect hollow;        // lets clicks through
    QPoint clientOrigin; // of its children
    QPoint spacing;      // from its array's place, which is what the script sets
    int handles = HandleMask::all;
    bool canMove = true, canResize = true;
    bool isFaceless = false; // nothing of its own tells where it ends
    bool hasWindow = false, isSelected = false;

    QPoint ParentOrigin() const { return rect.topLeft() - place.topLeft(); }
    bool IsChildOf(const NamePath& container) const;
    Handle HitTest(QPoint point) const;
    bool Allows(Handle handle) const {
        return handle == Handle::Body ? canMove : Resizes(handle) && canResize;
    }
};

using SurfaceItems = std::vector<SurfaceItem>;

QRect AsQRect(const plat::RECT& rect);
QRect TabRectOf(const OzrDisplayObjectBase& frame, int index); // empty when it shows no such tab

class SurfaceMap {
public:
    SurfaceMap() = default;
    explicit SurfaceMap(CPjDesign& design); // what the text defines; of an array, the first element

    const SurfaceItems& Items() const { return items_; }
    const SurfaceItem* Find(const NamePath& path) const;
    SurfaceItems Selected() const;
    std::vector<const SurfaceItem*> GetObjectsAtPoint(QPoint point) const; // the deepest first
    const SurfaceItem* GetObjectAtPoint(QPoint point) const; // a selected one's handle goes before all
    std::vector<NamePath> ChildrenOf(const NamePath& container, std::optional<QRect> within = {}) const;

    // Of the main form.
    QPoint GridOrigin() const { return client_.topLeft(); }
    const QRegion& DottedArea() const;
    QColor DotColor() const { return dotColor_; }

private:
    SurfaceItems items_;
    QRect client_;
    std::vector<QRect> covered_;
    mutable std::optional<QRegion> dotted_;
    QColor dotColor_;
};
