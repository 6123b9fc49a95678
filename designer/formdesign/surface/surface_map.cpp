#include "designer/formdesign/surface/surface_map.h"

#include "designer/base/settings/designer_settings.h"
#include "designer/formdesign/design_objects.h"
#include "designer/project/scripts/pj_design.h"
#include "engine/controls/control_members.h"
#include "engine/core/object/object_walkers.h"
#include "engine/display/object/ozr_root_base.h"
#include "platform/ui/controls/controls.h"

#include <set>

namespace {

// A closed pull-down list is lower than its Height says.
QRect RectOf(const OzrDisplayObjectBase& object) {
    const plat::RECT rect = object.RectInRoot();
    return {rect.left, rect.top, object.Width(), object.Height()};
}

QRect ClientOf(const OzrDisplayObjectBase& object) {
    const plat::HWND window = object.GetWindowHandle();
    if (!window) return RectOf(object);
    return AsQRect(plat::MapRect(window, object.Root().GetWindowHandle(), plat::GetClientRect(window)));
}

QRect HollowOf(OzrDisplayObjectBase& object, const QRect& rect) {
    constexpr int lastBoxStyle = 1; // the others are lines
    const QRect inner = rect - (QMargins() + handleSize);
    if (object.IsKindOfClassName("GroupBox") && IntegerOf(object, ControlId::BoxStyle) <= lastBoxStyle)
        return inner;
    if (object.IsKindOfClassName("PulldownList"))
        return inner.adjusted(0, object.GetSize().cy - handleSize, 0, 0);
    return {};
}

QPoint PlaceOf(const OzrDisplayObjectBase& object) {
    return {object.X(), object.Y()};
}

bool IsFaceless(OzrDisplayObjectBase& object) {
    constexpr std::string_view plain[] = {"CanvasView", "CheckBox", "CodeScannerView",
                                          "Form",       "HtmlView", "OptionButton"};
    const std::string& name = object.Class().NativeClass().Name();
    if (name == "TabForm") return object.X() == 0 && object.Y() == 0; // its frame has no tabs
    return std::ranges::count(plain, name) && !IsPageOfWindow(object) &&
           !IntegerOf(object, DisplayId::Border);
}

SurfaceItem ItemOf(OzrDisplayObjectBase& object) {
    SurfaceItem item;
    item.path = GetNamePath(object);
    item.rect = RectOf(object);
    item.place = QRect(object.X(), object.Y(), object.Width(), object.Height());
    item.hollow = HollowOf(object, item.rect);
    item.clientOrigin = ClientOf(object).topLeft() - QPoint(object.ScrollX(), object.ScrollY());
    item.spacing = PlaceOf(object) - PlaceOf(*AsDisplay(&DeclaredObject(object)));
    item.canResize = !object.IsKindOfClassName("TabForm") && !object.IsKindOfClassName("Dialog");
    item.canMove = item.canResize && !IsPageOfWindow(object);
    item.handles = item.canMove     ? HandleMask::all
                   : item.canResize ? HandleMask::farSides
                                    : HandleMask::corners;
    item.isFaceless = IsFaceless(object);
    item.hasWindow = static_cast<bool>(object.GetWindowHandle());
    item.isSelected = object.DesignPart()->IsSelected();
    return item;
}

// None when it lies on a hidden page.
std::optional<QRect> ShownPartOf(const OzrDisplayObjectBase& object) {
    QRect shown = RectOf(object);
    for (const OzrDisplayObjectBase* each = &object; each->ParentDisplay(); each = each->ParentDisplay()) {
        if (each->IsWindowHidden()) return {};
        shown &= RectOf(*each);
    }
    return shown;
}

} // namespace

QRect AsQRect(const plat::RECT& rect) {
    return {rect.left, rect.top, rect.Width(), rect.Height()};
}

QRect TabRectOf(const OzrDisplayObjectBase& frame, int index) {
    const plat::HWND window = frame.GetWindowHandle();
    plat::RECT tab{};
    if (!plat::TabCtrl_GetItemRect(window, index, tab)) return {};
    return AsQRect(plat::MapRect(window, frame.Root().GetWindowHandle(), tab));
}

bool SurfaceItem::IsChildOf(const NamePath& container) const {
    return path.size() == container.size() + 1 &&
           std::equal(container.begin(), container.end(), path.begin());
}

Handle SurfaceItem::HitTest(QPoint point) const {
    const bool letsThrough = hollow.isValid() && hollow.contains(point);
    if (letsThrough || (!isSelected && !shown.contains(point))) return Handle::None;
    return ::HitTest(rect, handles, point);
}

SurfaceMap::SurfaceMap(CPjDesign& design) {
    OzrDisplayObjectBase* form = AsDisplay(design.GetMainForm());
    if (!form || !form->IsCreated()) return;
    std::set<const OzrObject*> seen; // a member of an array is met below the array, and below its element
    for (OzrTabFormWalker walker(design.Script().GetMainObject()); OzrObject* each = walker.MoveNext();) {
        OzrDisplayObjectBase* object = AsDisplay(each);
        const bool isOne = each->Kind() == NodeKind::Plain || each->Kind() == NodeKind::Element;
        if (!object || !isOne || !object->IsCreated() || !seen.insert(object).second) continue;
        const std::optional<QRect> shown = ShownPartOf(*object);
        if (!shown || !object->DesignPart() || !object->DesignPart()->IsEditable()) continue;
        items_.emplace_back(ItemOf(*object)).shown = *shown;
    }

    client_ = ClientOf(*form);
    for (OzrDisplayObjectBase* child : form->DisplayChildren())
        if (!child->IsKindOfClassName("GroupBox") && !IntegerOf(*child, DisplayId::Transparent))
            covered_.push_back(AsQRect(child->RectInRoot()));
    const int number = IntegerOf(*form, DisplayId::BgColor);
    const QColor ground = number > 0 ? ColorFromReference(int(form->GetPaletteColor(number))) : Qt::white;
    dotColor_ = ground.red() + ground.green() + ground.blue() < 256 ? Qt::white : Qt::black;
}

const SurfaceItem* SurfaceMap::Find(const NamePath& path) const {
    const auto found = std::ranges::find(items_, path, &SurfaceItem::path);
    return found == items_.end() ? nullptr : &*found;
}

SurfaceItems SurfaceMap::Selected() const {
    SurfaceItems selected;
    std::ranges::copy_if(items_, std::back_inserter(selected), &SurfaceItem::isSelected);
    return selected;
}

// What has a window lies above what its container paints.
std::vector<const SurfaceItem*> SurfaceMap::GetObjectsAtPoint(QPoint point) const {
    std::vector<const SurfaceItem*> hit;
    for (const SurfaceItem& item : items_)
        if (item.HitTest(point) != Handle::None) hit.push_back(&item);
    std::ranges::stable_sort(hit, std::greater(), [](const SurfaceItem* item) {
        return std::pair(item->path.size(), item->hasWindow);
    });
    return hit;
}

const SurfaceItem* SurfaceMap::GetObjectAtPoint(QPoint point) const {
    const std::vector<const SurfaceItem*> hit = GetObjectsAtPoint(point);
    for (const SurfaceItem* item : hit)
        if (item->isSelected && Resizes(item->HitTest(point))) return item;
    return hit.empty() ? nullptr : hit.front();
}

std::vector<NamePath> SurfaceMap::ChildrenOf(const NamePath& container, std::optional<QRect> within) const {
    std::vector<NamePath> children;
    for (const SurfaceItem& item : items_)
        if (item.IsChildOf(container) && (!within || within->contains(item.rect)))
            children.push_back(item.path);
    return children;
}

const QRegion& SurfaceMap::DottedArea() const {
    if (!dotted_) {
        dotted_ = client_;
        for (const QRect& child : covered_) *dotted_ -= child;
    }
    return *dotted_;
}
