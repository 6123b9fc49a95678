#include "engine/flexview/items/ozr_flex_data.h"

#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/base/text/codepage.h"

const FlexColumn* ColumnOf(const OzrObject& object) {
    const auto* data = dynamic_cast<const OzrFlexData*>(&object);
    return data ? &data->Column() : nullptr;
}

bool IsFlexHeader(const OzrObject& object) {
    const FlexColumn* column = ColumnOf(object);
    return column && column->IsHeader();
}

OzrFlexData::OzrFlexData(const OzrFlexData& source)
    : OzrFlexItem(source),
      column_(source.column_),
      format_(source.format_),
      horizontalAlign_(source.horizontalAlign_),
      verticalAlign_(source.verticalAlign_),
      border_(source.border_) {
    column_.slot = -1;
}

bool OzrFlexData::SetProperty(int id, const OzrData& value, bool notify) {
    if (!OzrFlexItem::SetProperty(id, value, notify)) return false;
    if (OzrFlexView* view = FindFlexView(*this)) view->SetColumnPropertyAllRows(column_, id, value);
    return true;
}

void OzrFlexData::LoadInitialCell() {
    column_.initial = {};
    for (const OzrPropertyDefault& property : Class().Defaults()) {
        const int id = property.entry->id;
        OzrData value;
        if (FlexCellProp::Keeps(column_.kind, id) && GetProperty(id, value))
            column_.initial.SetValue(id, value, Context().Locale());
    }
}

void OzrFlexData::ApplyProperties() {
    format_ = TextOf(DisplayId::Format);
    horizontalAlign_ = IntegerOf(DisplayId::HorizontalAlign);
    verticalAlign_ = IntegerOf(DisplayId::VerticalAlign);
    border_.reset();
    if (IntegerOf(DisplayId::Border)) border_ = IntegerOf(DisplayId::BorderStyle);
    OzrFlexItem::ApplyProperties();
}

bool OzrFlexData::IsPlainKey(const KeyEventArgs& key, int virtualKey) {
    return key.virtualKey == virtualKey && !key.ctrl && !key.shift;
}

plat::Text OzrFlexData::ShownText(const FlexDrawInfo& info) const {
    const OzrData& value = info.cell->prop.value;
    return plat::FromNarrow(format_.empty() ? value.GetText() : value.Format(&Context().Locale(), format_));
}

plat::RECT OzrFlexData::ContentRect(const FlexDrawInfo& info) const {
    return border_ ? Inset(info.cellRect, 4, 4, 3, 3) : Inset(info.cellRect, 2, 2, 1, 1);
}

plat::UINT OzrFlexData::TextFormat(int standardHorizontal, int standardVertical) const {
    return LineFormat(horizontalAlign_, standardHorizontal, verticalAlign_, standardVertical);
}

void OzrFlexData::DrawBorder(const FlexDrawInfo& info, const plat::RECT& area) const {
    if (border_) info.canvas.Border(area, *border_);
}

void OzrFlexData::DrawInnerBorder(const FlexDrawInfo& info) const {
    DrawBorder(info, Inset(info.cellRect, 1, 1, 0, 0));
}

void OzrFlexData::DrawFocus(const FlexDrawInfo& info, int rightInset) {
    if (info.hasFocus) info.canvas.Focus(Inset(info.cellRect, 2, 2, rightInset, 1));
}
