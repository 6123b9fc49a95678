// Check boxes, options and lists in the image of a form.
#include "engine/controls/choices/ozr_check_box.h"
#include "engine/controls/choices/ozr_list_box.h"
#include "engine/controls/image/form_image.h"
#include "engine/display/print/image_draw_print.h"

#include <ranges>

namespace {

constexpr int textMargin = 5;

SvgTextParams LineIn(const plat::RECT& box, const PrintedFont& font) {
    return {.box = box, .verticalAlignment = Align::Center, .margin = textMargin, .font = font.Measure()};
}

std::string TitleOf(OzrObject& item) {
    return item.GetPropertyEntry(DisplayId::Title)->value.GetText();
}

} // namespace

bool WriteMarkGroupSvg(const ImageTarget& target, OzrDisplayObjectBase& group) {
    const std::string id = target.Begin(group);
    const bool hasBorder = group.IntegerOf(DisplayId::Border);
    group.LayOutChildren();
    target.WriteBackground(group);
    if (const std::vector<OzrDisplayObjectBase*> items = group.DisplayChildren(); !items.empty()) {
        target.writer.OpenGroup(target.writer.DefineClip("id_" + id, target.box) +
                                PrintedFont::Of(group).Style());
        const plat::POINT origin{target.box.left + hasBorder, target.box.top + hasBorder};
        for (OzrDisplayObjectBase* item : items | std::views::reverse)
            if (!WriteSvg(target.hook, target.writer, *item, origin)) return false;
        target.writer.CloseGroup();
    }
    if (hasBorder) target.WriteRect(target.box, "fill:none; stroke:black; stroke-width:1");
    return true;
}

bool WriteMarkItemSvg(const ImageTarget& target, OzrDisplayObjectBase& item) {
    constexpr int markSize = 14, markLeft = 2, textLeft = 20;
    const auto& [hook, writer, box] = target;
    const std::string id = target.Begin(item), title = TitleOf(item);
    if (title.empty()) return true;

    OzrDisplayObjectBase& group = *item.ParentDisplay();
    const PrintedFont font = PrintedFont::Of(group);
    SvgTextParams text = LineIn(box.MovedBy(textLeft, 0), font);
    if (const int color = group.IntegerOf(DisplayId::FgColor))
        text.fontStyle = FormatSvgFontStyle(font.face, 0, 0, group.GetPaletteColor(color));
    const std::string caption = WriteSvgText(writer, text, title);
    const bool isClipped = box.Height() < std::max(text.textHeight, markSize) ||
                           box.Width() < std::max(text.textWidth, markLeft + markSize);
    const std::string mark = std::string(dynamic_cast<OzrCheckItem*>(&item) ? "_ozr_Check" : "_ozr_Opt") +
                             (ItemOwner::IsSelected(item) ? "On" : "Off");

    if (isClipped) writer.OpenGroup(writer.DefineClip("id_" + id, box));
    writer.AppendLine("<use xlink:href=\"#" + mark + "\" " +
                      FormatSvgPosition(box.left + markLeft, box.top + (box.Height() - markSize) * 0.5) +
                      "/>\n");
    writer.AppendBody(caption);
    if (isClipped) writer.CloseGroup();
    return true;
}

bool WriteListBoxSvg(const ImageTarget& target, OzrDisplayObjectBase& object) {
    auto& list = static_cast<OzrListBox&>(object);
    const auto& [hook, writer, box] = target;
    const auto [count, height] = list.ComputeRowMetrics();
    const std::string id = target.Begin(list);
    const int inset = list.IntegerOf(DisplayId::Border) != 0;
    const plat::RECT rows{box.left, box.top, box.right, box.top + count * height};

    const PrintedFont font = PrintedFont::Of(list);
    SvgTextParams text =
        LineIn({box.left + inset, box.top + inset, box.right - inset, box.top + inset + height}, font);
    text.fontStyle = font.Style();
    text.anchorsItems = true;
    std::string style = WriteSvgListItemsHeight(text), lines;
    bool isClipped = false;
    for (OzrObject* item : list.Items() | std::views::take(count)) {
        const bool isSelected = ItemOwner::IsSelected(*item);
        if (isSelected) target.WriteRect(text.box, "fill:#0c0c0c;stroke:none");
        text.fontStyle = isSelected ? "fill:#ffffff;" : "";
        lines += "\t" + WriteSvgListItems(writer, text, TitleOf(*item));
        isClipped = isClipped || text.textHeight > height || text.textWidth > box.Width();
        text.box = text.box.MovedBy(0, height);
    }
    if (isClipped) style += writer.DefineClip("id_" + id, rows);
    writer.AppendLine("<text style=\"" + style + "\">\n");
    writer.AppendBody(lines);
    writer.AppendLine("</text>\n");
    if (inset) target.WriteRect(rows, "fill:none;stroke:black;stroke-width:1");
    return true;
}
