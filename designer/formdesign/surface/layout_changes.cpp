#include "designer/formdesign/surface/layout_changes.h"

#include <algorithm>

namespace {

struct Measure {
    const char* name;
    int (QRect::*read)() const noexcept;
    int (QPoint::*readSpacing)() const noexcept = nullptr;

    int operator()(const SurfaceItem& item) const { return (item.place.*read)(); }
    PropertyChange ChangeTo(int value, const SurfaceItem& item) const {
        const int spacing = readSpacing ? (item.spacing.*readSpacing)() : 0;
        return {item.path, name, {std::to_string(value - spacing)}};
    }
};

constexpr Measure x{"X", &QRect::x, &QPoint::x}, y{"Y", &QRect::y, &QPoint::y};
constexpr Measure width{"Width", &QRect::width}, height{"Height", &QRect::height};

void AddIfOther(PropertyChanges& changes, const SurfaceItem& item, const Measure& measure, int value) {
    if (value != measure(item)) changes.push_back(measure.ChangeTo(value, item));
}

PropertyChanges ForAll(const LayoutRequest& request, const Measure& measure, const PropertyValue& value) {
    PropertyChanges changes;
    for (const SurfaceItem& item : request.items) changes.push_back({item.path, measure.name, value});
    return changes;
}

// A binding, so that the objects stay there when their container grows.
PropertyChanges Bound(const LayoutRequest& request, const Measure& measure, const char* expression) {
    return ForAll(request, measure, {expression, true});
}

PropertyChanges Same(const LayoutRequest& request, const Measure& measure, bool takesSmallest) {
    const auto [smallest, largest] = std::ranges::minmax_element(request.items, {}, measure);
    const int value = measure(takesSmallest ? *smallest : *largest);
    PropertyChanges changes;
    for (const SurfaceItem& item : request.items) changes.push_back(measure.ChangeTo(value, item));
    return changes;
}

PropertyChanges Spaced(SurfaceItems items, const Measure& start, const Measure& length) {
    std::ranges::stable_sort(items, {}, start);
    const std::span between(items.begin() + 1, items.end() - 1);
    int edge = start(items.front()) + length(items.front()), free = start(items.back()) - edge;
    for (const SurfaceItem& item : between) free -= length(item);
    const int gap = free / int(items.size() - 1);
    PropertyChanges changes;
    for (const SurfaceItem& item : between) {
        AddIfOther(changes, item, start, edge + gap);
        edge += gap + length(item);
    }
    return changes;
}

PropertyChanges Snapped(const LayoutRequest& request) {
    std::vector<QRect> rects;
    for (const SurfaceItem& item : request.items)
        rects.emplace_back(request.grid.Snapped(item.rect.topLeft()), item.rect.size());
    return ChangesForRects(request.items, rects);
}

using Request = const LayoutRequest&;

constexpr LayoutCommand commands[] = {
    {"layout.left", 0, [](Request r) { return ForAll(r, x, {"0"}); }},
    {"layout.center", 0, [](Request r) { return Bound(r, x, "(^.Width - Width) / 2"); }},
    {"layout.right", 0, [](Request r) { return Bound(r, x, "^.Width - Width"); }},
    {"layout.top", 0, [](Request r) { return ForAll(r, y, {"0"}); }},
    {"layout.middle", 0, [](Request r) { return Bound(r, y, "(^.Height - Height) / 2"); }},
    {"layout.bottom", 0, [](Request r) { return Bound(r, y, "^.Height - Height"); }},
    {"layout.sameWidth", 2, [](Request r) { return Same(r, width, r.takesSmallest); }},
    {"layout.sameHeight", 2, [](Request r) { return Same(r, height, r.takesSmallest); }},
    {"layout.sameX", 2, [](Request r) { return Same(r, x, true); }},
    {"layout.sameY", 2, [](Request r) { return Same(r, y, true); }},
    {"layout.spaceAcross", 3, [](Request r) { return Spaced(r.items, x, width); }},
    {"layout.spaceDown", 3, [](Request r) { return Spaced(r.items, y, height); }},
    {"layout.snap", 0, Snapped},
};

} // namespace

PropertyChanges ChangesForRects(const SurfaceItems& items, const std::vector<QRect>& rects) {
    PropertyChanges changes;
    for (size_t i = 0; i < items.size(); i++) {
        const QRect place = rects[i].translated(-items[i].ParentOrigin());
        for (const Measure& measure : {x, y, width, height})
            AddIfOther(changes, items[i], measure, (place.*measure.read)());
    }
    return changes;
}

PropertyChanges ChangesForNudge(const SurfaceItems& items, QPoint distance, bool resizes) {
    const auto grown = [](int length, int by) { return length + by < 0 ? length : length + by; };
    std::vector<QRect> rects;
    for (const SurfaceItem& item : items) {
        if (!(resizes ? item.canResize : item.canMove)) return {};
        QRect& rect = rects.emplace_back(item.rect);
        if (resizes)
            rect.setSize({grown(rect.width(), distance.x()), grown(rect.height(), distance.y())});
        else
            rect.translate(distance);
    }
    return ChangesForRects(items, rects);
}

const LayoutCommand* FindLayoutCommand(std::string_view name) {
    const auto* found = std::ranges::find(commands, name, &LayoutCommand::name);
    return found == std::end(commands) ? nullptr : found;
}
