// The design-time variants of the controls.
#include "designer/script/objects/design_classes.h"
#include "designer/script/objects/designed_control.h"
#include "engine/classes/member_rows.h"
#include "engine/controls/buttons/ozr_button.h"
#include "engine/controls/fields/ozr_edit_box.h"
#include "engine/controls/labels/ozr_label.h"
#include "engine/display/picture/ozr_image.h"
#include "engine/display/picture/ozr_image_list.h"

namespace {

// One that has neither background nor border could not be found on the form.
template <class Label>
class OutlinedLabel : public DesignedControl<Label> {
public:
    using DesignedControl<Label>::DesignedControl;
    OzrNode* Clone() const override { return new OutlinedLabel(*this); }

    void PaintWindowless(plat::HDC dc, const plat::RECT& area) override {
        Label::PaintWindowless(dc, area);
        const bool isFilled = this->IntegerOf(DisplayId::BgColor) != 0 && !IsSet(DisplayId::Transparent);
        if (!isFilled && !IsSet(DisplayId::Border)) plat::DrawFocusRect(dc, area);
    }

private:
    bool IsSet(int id) { return this->ValueOf(id).ToBoolean(); }
};

template <class Control>
constexpr OzrObjectFactory Make = MakeObject<DesignedControl<Control>>;

constexpr OzrClassCatalog::Override factories[] = {
    {"Label", MakeObject<OutlinedLabel<OzrLabel>>},
    {"Button", Make<OzrButton>},
    {"EditBox", Make<OzrEditBox>},
    {"Image", MakeObject<Designed<OzrImage>>},
    {"ImageList", MakeObject<Designed<OzrImageList>>},
};

} // namespace

std::span<const OzrClassCatalog::Override> ControlFactories() {
    return factories;
}
