#include "engine/flexview/items/ozr_flex_set.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/flexview/items/ozr_flex_data.h"
#include "engine/flexview/items/ozr_flex_record.h"

#include <algorithm>

namespace {

bool HoldsHeader(const OzrObject& item) {
    return std::ranges::any_of(FlexItemsBelow(item),
                               [](const OzrFlexItem* each) { return IsFlexHeader(*each); });
}

const OzrObject& TopmostItem(const OzrObject& item) {
    const OzrObject* top = &item;
    while (dynamic_cast<const OzrFlexItem*>(top->Parent())) top = top->ParentObject();
    return *top;
}

// The height that so many of all rows take.
int Share(int height, int rows, int allRows) {
    return allRows > 0 ? static_cast<int>(static_cast<double>(height) / allRows * rows) : 0;
}

} // namespace

void OzrFlexSet::ApplyProperties() {
    holdsHeader_ = HoldsHeader(*this);
    OzrFlexItem::ApplyProperties();
}

bool OzrFlexSet::CanAddHeader(const OzrObject& header, bool isInRowSet) const {
    if (isInRowSet && ColumnOf(header)->IsGroupColumn())
        return RaiseFlexError(*this, ExtErrors::GroupInRowSet, {header.Class().Name()});
    const auto* record = dynamic_cast<const OzrFlexRecord*>(TopmostItem(*this).Parent());
    return !record || !record->HasDataColumn() || RaiseFlexError(*this, ExtErrors::HeaderAmongData);
}

void OzrFlexSet::WarnOfWidth(const OzrFlexItem& child, std::string_view warning) const {
    if (!Context().HasDebugger()) return;
    std::string text =
        GetPath() + "(" + Class().Name() + ") -> " + child.Name() + "(" + child.Class().Name() + ") ";
    Context().DebugOutput(0, text.append(warning));
}

// What stands in a row set is as wide as that.
bool HasWidth(const OzrFlexItem& item) {
    const auto* set = dynamic_cast<const OzrFlexSet*>(item.ParentObject());
    const bool isOwn = !dynamic_cast<const OzrFlexRowSet*>(set);
    if (isOwn && IntegerProperty(const_cast<OzrFlexItem&>(item), PropertyId::Width) <= 0) return false;
    return !set || HasWidth(*set);
}

// Side by side

bool OzrFlexColSet::CanAddChild(OzrObject& child, int32_t) {
    if (!dynamic_cast<OzrFlexItem*>(&child)) return true;
    if (!IsFlexHeader(child))
        return !HoldsHeader(TopmostItem(*this)) || RaiseFlexError(*this, ExtErrors::HeaderAmongData);
    const OzrObject* above = ParentObject();
    while (above && !dynamic_cast<const OzrFlexRowSet*>(above)) above = above->ParentObject();
    return CanAddHeader(child, above != nullptr);
}

int OzrFlexColSet::GetTitleRows() const {
    int most = 0;
    for (const OzrFlexItem* child : FlexItemsIn(*this)) most = std::max(most, child->GetTitleRows());
    return OzrFlexItem::GetTitleRows() + most;
}

int OzrFlexColSet::GetLineCount() const {
    int most = 0;
    for (const OzrFlexItem* child : FlexItemsIn(*this)) most = std::max(most, child->GetLineCount());
    return most;
}

void OzrFlexColSet::SetRects(const plat::RECT& title, const plat::RECT& data) {
    const int titlesTop = title.top + Share(title.Height(), OzrFlexItem::GetTitleRows(), GetTitleRows());
    OzrFlexItem::SetRects({title.left, title.top, title.right, titlesTop}, data);
    int left = data.left;
    for (OzrFlexItem* child : FlexItemsIn(*this)) {
        const int right = std::min(left + child->Width(), data.right);
        if (right - left < child->Width())
            WarnOfWidth(*child,
                        "The total of the width property is too larger than the width of FlexColumnSet.\n");
        child->SetRects({left, titlesTop, right, title.bottom}, {left, data.top, right, data.bottom});
        left = right;
    }
}

// One above the other

bool OzrFlexRowSet::CanAddChild(OzrObject& child, int32_t) {
    return !IsFlexHeader(child) || CanAddHeader(child, true);
}

int OzrFlexRowSet::GetTitleRows() const {
    int sum = OzrFlexItem::GetTitleRows();
    for (const OzrFlexItem* child : FlexItemsIn(*this)) sum += child->GetTitleRows();
    return sum;
}

int OzrFlexRowSet::GetLineCount() const {
    int sum = 0;
    for (const OzrFlexItem* child : FlexItemsIn(*this)) sum += child->GetLineCount();
    return sum;
}

namespace {

// Cuts a rectangle into bands from the top down; the last one takes what rounding has left.
class Bands {
public:
    Bands(const plat::RECT& whole, int rows) : whole_(whole), top_(whole.top), rows_(rows) {}

    plat::RECT Take(int rows) {
        taken_ += rows;
        const bool isLast = taken_ >= rows_ && rows_ > 0;
        const int bottom = isLast ? whole_.bottom : top_ + Share(whole_.Height(), rows, rows_);
        return {whole_.left, std::exchange(top_, bottom), whole_.right, bottom};
    }

private:
    plat::RECT whole_;
    int top_, rows_, taken_ = 0;
};

} // namespace

void OzrFlexRowSet::SetRects(const plat::RECT& title, const plat::RECT& data) {
    Bands titles(title, GetTitleRows()), lines(data, GetLineCount());
    OzrFlexItem::SetRects(titles.Take(OzrFlexItem::GetTitleRows()), data);
    for (OzrFlexItem* child : FlexItemsIn(*this)) {
        if (child->Width() != data.Width())
            WarnOfWidth(*child, "The width property is different from the width of FlexRowSet.\n");
        child->SetRects(titles.Take(child->GetTitleRows()), lines.Take(child->GetLineCount()));
    }
}
