#include "engine/flexview/items/ozr_flex_header.h"

#include "engine/display/object/display_members.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/services/system.h"

void OzrFlexHeader::ApplyProperties() {
    isNumbered_ = IntegerOf(FlexId::Numbered) != 0;
    OzrFlexPictured::ApplyProperties();
}

plat::COLORREF OzrFlexHeader::FaceColor(const FlexDrawInfo& info) {
    return info.Background(plat::GetSysColor(plat::COLOR_BTNFACE));
}

plat::Text OzrFlexHeader::Caption(const FlexDrawInfo& info) const {
    return isNumbered_ ? plat::FromNarrow(std::to_string(info.rowNumber + 1)) : ShownText(info);
}

void OzrFlexHeader::DrawCaption(const FlexDrawInfo& info, plat::COLORREF color) const {
    const plat::Text text = Caption(info);
    info.canvas.Text(text, DrawImage(info, ContentRect(info), text, true),
                     TextFormat(Align::Center, Align::Center) | info.prefixFormat, color);
}

void OzrFlexHeader::DrawCell(const FlexDrawInfo& info) const {
    info.canvas.Fill(info.cellRect, FaceColor(info));
    DrawCaption(info, info.TextColor());
    DrawBorder(info, info.cellRect);
}

void OzrFlexGHeader::ApplyProperties() {
    Column().groupCount = IntegerOf(FlexId::GroupCount);
    OzrFlexHeader::ApplyProperties();
}

void OzrFlexGHeader::DrawCell(const FlexDrawInfo& info) const {
    const FlexGroupState& group = info.cell->group;
    info.canvas.Fill(info.cellRect, FaceColor(info));
    if (group.starts) DrawCaption(info, info.OwnTextColor());
    const auto clip = info.canvas.Clip(info.cellRect);
    DrawBorder(info,
               Inset(info.cellRect, 0, group.starts ? 0 : -outOfSight, 0, group.ends ? 0 : -outOfSight));
}
