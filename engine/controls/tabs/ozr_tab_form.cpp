#include "engine/controls/tabs/ozr_tab_form.h"

#include "engine/controls/choices/choice_members.h"
#include "engine/controls/tabs/ozr_tab_frame.h"
#include "engine/core/value/ozr_errors.h"

#include <algorithm>

namespace {

// Place and size are the frame's to set, and arrays of pages lay nothing out.
constexpr auto placeProperties = [] {
    auto rows = displayProperties;
    for (OzrPropertyEntry& row : rows)
        if (row.id <= PropertyId::Height) row = Declared(row);
    return rows;
}();

constexpr auto properties = JoinRows(pageProperties, backgroundProperties, placeProperties,
                                     std::array{selectedProperty, titleProperty,
                                                // Other devices colour their tabs.
                                                ColorProperty("TabFgColor", ControlId::TabFgColor),
                                                ColorProperty("TabBgColor", ControlId::TabBgColor)});

} // namespace

const OzrClassEntry tabFormClass{
    .name = "TabForm",
    .kind = ClassKind::Container,
    .flags = {.attachable = true,
              .itemOnly = true,
              .innerDisplay = true,
              .arrayedChildren = true,
              .inForms = true},
    .baseClass = "Form",
    .factory = MakeObject<OzrTabForm>,
    .properties = properties,
    .events = pageEvents,
};

OzrTabFrame* OzrTabForm::Frame() {
    return static_cast<OzrTabFrame*>(ItemOwner::Of(*this));
}

bool OzrTabForm::RefuseSize(int id) {
    Context().Errors().SetError(
        "OZR", IsCreated() ? OzrErrors::NotWritable : OzrErrors::NotInitialisable,
        {IsCreated() ? Class().Name() : Name(), id == PropertyId::Width ? "Width" : "Height"});
    return false;
}

bool OzrTabForm::SetProperty(int id, const OzrData& value, bool notify) {
    if (id == PropertyId::Width || id == PropertyId::Height) return RefuseSize(id);
    OzrTabFrame* frame = Frame();
    if (frame && id == ControlId::Selected) return frame->SelectItem(*this, value.ToBoolean(), notify);
    if (!OzrPage::SetProperty(id, value, notify)) return false;
    if (frame && (id == DisplayId::Visible || id == DisplayId::Active)) frame->FollowPageState(*this);
    return true;
}

void OzrTabForm::SetArea(const plat::RECT& units, bool notify) {
    const std::pair<int, int> values[] = {{PropertyId::Width, std::max(units.Width(), 0)},
                                          {PropertyId::Height, std::max(units.Height(), 0)},
                                          {PropertyId::Y, units.top},
                                          {PropertyId::X, units.left}};
    for (const auto& [id, value] : values) OzrPage::SetProperty(id, OzrData::OfInteger(value), notify);
}
