#include "engine/flexview/items/ozr_flex_item.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/core/object/object_walkers.h"
#include "engine/display/drawing/image_draw.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/services/system.h"

#include <algorithm>

std::vector<OzrFlexItem*> FlexItemsIn(const OzrObject& parent) {
    std::vector<OzrFlexItem*> items;
    OzrObjectChildWalker walker(const_cast<OzrObject*>(&parent));
    while (OzrObject* child = walker.MoveNext()) {
        if (child->IsDeleted() || child->IsArray() || child->Kind() == NodeKind::Template) continue;
        if (auto* item = dynamic_cast<OzrFlexItem*>(child)) items.push_back(item);
    }
    return items;
}

std::vector<OzrFlexItem*> FlexItemsBelow(const OzrObject& parent) {
    std::vector<OzrFlexItem*> items, waiting;
    for (const OzrObject* at = &parent;; at = items.back()) {
        const std::vector<OzrFlexItem*> inside = FlexItemsIn(*at);
        waiting.insert(waiting.end(), inside.rbegin(), inside.rend());
        if (waiting.empty()) return items;
        items.push_back(waiting.back());
        waiting.pop_back();
    }
}

OzrFlexView* FindFlexView(const OzrObject& part) {
    for (OzrObject* above = part.ParentObject(); above; above = above->ParentObject())
        if (auto* view = dynamic_cast<OzrFlexView*>(above)) return view;
    return nullptr;
}

int IntegerProperty(OzrObject& object, int id) {
    OzrData value;
    object.GetProperty(id, value);
    return value.ToInteger();
}

bool RaiseFlexError(const OzrObject& object, ExtErrors::Code error, MessageArguments arguments) {
    object.Context().Errors().SetError("EXT", error, arguments);
    return false;
}

std::string TextProperty(OzrObject& object, int id) {
    OzrData value;
    return object.GetProperty(id, value) ? value.GetText() : std::string();
}

bool OzrFlexItem::SetProperty(int id, const OzrData& value, bool notify) {
    if (!OzrObject::SetProperty(id, value, notify)) return false;
    if (OzrFlexView* view = FindFlexView(*this)) view->OnItemChanged(id);
    return true;
}

bool OzrFlexItem::OnChildAdded(OzrNode& child) {
    OzrFlexView* view = FindFlexView(*this);
    if (view && dynamic_cast<OzrFlexItem*>(&child)) view->AddColumn();
    return OzrObject::OnChildAdded(child);
}

void OzrFlexItem::OnDelete() {
    if (OzrFlexView* view = FindFlexView(*this)) view->RemoveColumn(*this);
}

void OzrFlexItem::ApplyProperties() {
    const std::string title = TextOf(DisplayId::Title);
    title_ = title.empty() ? u" " : title == "null" ? u"" : plat::FromNarrow(title);
    titleBgColor_ = IntegerOf(FlexId::TitleBgColor);
    titleFgColor_ = IntegerOf(FlexId::TitleFgColor);
    titleMarker_ = IntegerOf(FlexId::TitleMarker);
    titleRows_ = std::min(IntegerOf(FlexId::TitleRows), sizeRange.high);
    width_ = IntegerOf(PropertyId::Width);
    isResizable_ = IntegerOf(FlexId::TitleResize) != 0;
    ApplyTitleAlignment();
}

// A title stands as the cells do unless it says otherwise, and in the middle when neither says anything.
void OzrFlexItem::ApplyTitleAlignment() {
    const auto resolve = [this](int own, int ofCells) {
        const int align = IntegerOf(own) ? IntegerOf(own) : IntegerOf(ofCells);
        return align ? align : Align::Center;
    };
    titleHorizontalAlign_ = resolve(FlexId::TitleHorzAlign, DisplayId::HorizontalAlign);
    titleVerticalAlign_ = resolve(FlexId::TitleVertAlign, DisplayId::VerticalAlign);
}

void OzrFlexItem::SetRects(const plat::RECT& title, const plat::RECT& data) {
    titleRect_ = title;
    dataRect_ = data;
}

namespace {

namespace Marker {
enum : int { Up = 1, Down = 2 };
constexpr int width = 8, height = 7, gap = 4, room = 16;
}

int MarkerTop(int innerHeight, int align) {
    const int free = innerHeight - Marker::width;
    if (align == Align::Center) return free / 2;
    return align == Align::Far ? std::max(free - Marker::gap, 0) : std::clamp(free, 0, Marker::gap);
}

void DrawMarker(const FlexCanvas& canvas, plat::POINT corner, bool pointsUp, plat::COLORREF background) {
    const plat::COLORREF shadow = BlendColor(background, FlexColor::black, 50);
    constexpr int lightest = 208; // on which a lighter line still shows
    const plat::COLORREF light = BrightnessOf(background) > lightest
                                     ? BlendColor(background, FlexColor::black, 75)
                                     : BlendColor(background, FlexColor::white, 30);
    const int base = corner.y + (pointsUp ? Marker::height : 0);
    const plat::POINT left{corner.x, base}, right{corner.x + Marker::width, base};
    const plat::POINT apex{corner.x + Marker::width / 2, corner.y + (pointsUp ? 0 : Marker::height)};
    canvas.Line(left, right, pointsUp ? light : shadow);
    canvas.Line(right, apex, light);
    canvas.Line(apex, left, shadow);
}

plat::COLORREF TitleColor(const OzrFlexView& view, int number, plat::COLORREF system,
                          plat::COLORREF standard) {
    if (number < 0) return system;
    return number > 0 && number <= colorRange.high ? view.GetPaletteColor(number) : standard;
}

} // namespace

void OzrFlexItem::DrawTitle(const FlexTitleInfo& info) const {
    const plat::RECT outer = titleRect_.MovedBy(-info.scroll, 0), inner = Inset(outer, 2, 2, 2, 2);
    if (!inner.IsEmpty()) DrawTitleContent(info, inner);
    info.canvas.Border(outer, BorderKind::FlatRaised);
}

void OzrFlexItem::DrawTitleContent(const FlexTitleInfo& info, const plat::RECT& inner) const {
    const FlexCanvas& canvas = info.canvas;
    const plat::COLORREF background =
        TitleColor(info.view, titleBgColor_, plat::GetSysColor(plat::COLOR_BTNFACE), info.background);
    if (background != info.background) canvas.Fill(inner, background);

    const bool hasMarker = titleMarker_ == Marker::Up || titleMarker_ == Marker::Down;
    const int textWidth = hasMarker ? canvas.Measure(title_).cx : 0;
    plat::RECT box = inner;
    if (hasMarker && (titleHorizontalAlign_ == Align::Far || inner.Width() < textWidth + Marker::room))
        box.right -= Marker::room;
    const plat::UINT format =
        LineFormat(titleHorizontalAlign_, Align::Center, titleVerticalAlign_, Align::Near) |
        plat::DT_NOPREFIX | (isResizable_ ? plat::UINT(plat::DT_END_ELLIPSIS) : 0);
    canvas.Text(title_, box, format, TitleColor(info.view, titleFgColor_, FlexColor::black, info.textColor));
    if (!hasMarker) return;

    int x = inner.right - Marker::width - Marker::gap;
    if (titleHorizontalAlign_ == Align::Near) x = std::min(x, inner.left + textWidth + Marker::gap);
    const auto clip = canvas.Clip(inner);
    DrawMarker(canvas, {x, inner.top + MarkerTop(inner.Height(), titleVerticalAlign_)},
               titleMarker_ == Marker::Up, background);
}
