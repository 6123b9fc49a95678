#include "engine/controls/image/form_image.h"

#include "engine/controls/buttons/ozr_image_button.h"
#include "engine/controls/choices/ozr_list_box.h"
#include "engine/controls/choices/ozr_mark_group.h"
#include "engine/controls/fields/ozr_edit_base.h"
#include "engine/controls/labels/ozr_group_box.h"
#include "engine/controls/labels/ozr_label.h"
#include "engine/controls/labels/placeholders.h"
#include "engine/controls/tabs/ozr_tab_frame.h"
#include "engine/display/container/ozr_form.h"

#include <ranges>

namespace {

constexpr char borderStyle[] = "fill:none; stroke:black; stroke-width:1;";

constexpr char marks[] = R"(	<g id="_ozr_CheckOff">
		<rect x="0.5" y="0.5" width="13" height="13" style="fill:white; stroke:black;"/>
	</g>
	<g id="_ozr_CheckOn">
		<rect x="0.5" y="0.5" width="13" height="13" style="fill:white; stroke:black;"/>
		<polyline points="3,7 6,10 11,3" style="fill:none; stroke:black; stroke-width:2;"/>
	</g>
	<g id="_ozr_OptOff">
		<circle cx="7" cy="7" r="6.5" style="fill:white; stroke:black;"/>
	</g>
	<g id="_ozr_OptOn">
		<circle cx="7" cy="7" r="6.5" style="fill:white; stroke:black;"/>
		<circle cx="7" cy="7" r="3" style="fill:black; stroke:none;"/>
	</g>
)";

using Writer = bool (*)(const ImageTarget&, OzrDisplayObjectBase&);
Writer WriterOf(const OzrDisplayObjectBase& object);

plat::POINT CornerOf(const plat::RECT& area, int inset = 0) {
    return {area.left + inset, area.top + inset};
}

// The first child ends on top. Those that have no image are passed over.
bool WritePageContent(const ImageTarget& target, OzrDisplayObjectBase& page, int inset) {
    const std::string id = target.Begin(page);
    target.WriteBackground(page);
    target.writer.OpenGroup(target.writer.DefineClip("id_" + id, target.box));
    if (const OzrData pattern = page.ValueOf(DisplayId::BgPattern); pattern.IsReference() && pattern.Node())
        target.hook.WriteImage(target.writer, *AsObject(pattern.Node()), CornerOf(target.box));
    const std::vector<OzrDisplayObjectBase*> children = page.DisplayChildren();
    for (OzrDisplayObjectBase* child : children | std::views::reverse)
        if (WriterOf(*child) && !WriteSvg(target.hook, target.writer, *child, CornerOf(target.box, inset)))
            return false;
    target.writer.CloseGroup();
    return true;
}

bool WriteFormSvg(const ImageTarget& target, OzrDisplayObjectBase& form) {
    const bool hasBorder = form.IntegerOf(DisplayId::Border);
    if (!WritePageContent(target, form, hasBorder)) return false;
    if (hasBorder) target.WriteRect(target.box, borderStyle);
    return true;
}

bool WriteTabFormSvg(const ImageTarget& target, OzrDisplayObjectBase& page) {
    const bool hasBorder = page.IntegerOf(DisplayId::Border);
    if (!WritePageContent(target, page, hasBorder ? 2 : 0)) return false;
    if (!hasBorder) return true;
    const int color = page.IntegerOf(DisplayId::BgColor);
    const std::string gap = color ? FormatSvgColor(page.GetPaletteColor(color)) : "white";
    target.WriteRect(target.box, "fill:none;stroke:" + gap + ";stroke-width:2;");
    target.WriteRect(Inset(target.box, 1), "fill:none;stroke:black;stroke-width:1;");
    return true;
}

// The tabs are left out, so the page that shows has all of the frame.
bool WriteTabFrameSvg(const ImageTarget& target, OzrDisplayObjectBase& object) {
    auto& frame = static_cast<OzrTabFrame&>(object);
    const bool hasBorder = frame.IntegerOf(DisplayId::Border);
    target.writer.OpenGroup(target.writer.DefineClip("id_" + target.Begin(frame), target.box));
    const std::vector<OzrTabForm*> pages = frame.Pages();
    const int shown = frame.ChosenIndex();
    if (shown >= 0 && shown < std::ssize(pages) && pages[shown]->HasTab() &&
        !WriteTabFormSvg({target.hook, target.writer, Inset(target.box, hasBorder)}, *pages[shown]))
        return false;
    target.writer.CloseGroup();
    if (hasBorder) target.WriteRect(target.box, borderStyle);
    return true;
}

template <int property>
bool HandTextToHook(const ImageTarget& target, OzrDisplayObjectBase& object) {
    target.hook.WriteText(target.writer, object, object.ValueOf(property).GetText(), CornerOf(target.box));
    return true;
}

template <class Wanted>
bool Is(const OzrDisplayObjectBase& object) {
    return dynamic_cast<const Wanted*>(&object);
}

// A class stands before its base.
constexpr std::pair<bool (*)(const OzrDisplayObjectBase&), Writer> writers[] = {
    {Is<OzrLabel>, WriteLabelSvg},
    {Is<OzrCodeScannerView>, WriteLabelSvg},
    {Is<OzrImageButton>, WriteImageButtonSvg},
    {Is<OzrButton>, HandTextToHook<DisplayId::Title>},
    {Is<OzrEditBase>, HandTextToHook<PropertyId::Value>},
    {Is<OzrGroupBox>, WriteGroupBoxSvg},
    {Is<OzrMarkGroup>, WriteMarkGroupSvg},
    {Is<OzrMarkItem>, WriteMarkItemSvg},
    {Is<OzrListBox>, WriteListBoxSvg},
    {Is<OzrTabFrame>, WriteTabFrameSvg},
    {Is<OzrForm>, WriteFormSvg},
};

Writer WriterOf(const OzrDisplayObjectBase& object) {
    for (const auto& [applies, writer] : writers)
        if (applies(object)) return writer;
    return nullptr;
}

} // namespace

bool WriteSvg(SvgExportHook& hook, SvgWriter& writer, OzrDisplayObjectBase& object, plat::POINT origin) {
    const Writer write = WriterOf(object);
    const plat::RECT size{0, 0, object.Width(), object.Height()};
    const ImageTarget target{hook, writer, size.MovedBy(origin.x + object.X(), origin.y + object.Y())};
    return write && (!object.IsVisible() || write(target, object));
}

std::optional<std::string> WriteFormImage(SvgExportHook& hook, OzrDisplayObjectBase& form) {
    SvgWriter writer(form.Width(), form.Height());
    writer.AppendLeadingDefinition(marks);
    if (!WriteSvg(hook, writer, form, {-form.X(), -form.Y()})) return {};
    return writer.GetFileText();
}

void ImageTarget::WriteComment(const OzrObject& object) const {
    std::string name = EscapeSvgText(object.Name());
    for (size_t at; (at = name.find("--")) != name.npos;) name[at] = '_'; // it would end the comment
    writer.AppendLine("<!-- " + std::string(object.Class().Name()) + "(" + name + ") -->\n");
}

std::string ImageTarget::Begin(const OzrObject& object) const {
    WriteComment(object);
    return writer.MakeUniqueId(object.Name());
}

void ImageTarget::WriteRect(const plat::RECT& area, const std::string& style) const {
    writer.AppendLine("<rect " + FormatSvgRect(area) + " style=\"" + style + "\"/>\n");
}

void ImageTarget::WriteBackground(OzrDisplayObjectBase& object) const {
    if (const int color = object.IntegerOf(DisplayId::BgColor))
        WriteRect(box, "fill:" + FormatSvgColor(object.GetPaletteColor(color)) + "; stroke:none;");
}
