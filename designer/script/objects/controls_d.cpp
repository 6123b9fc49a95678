// The design-time variants of the controls.
#include "designer/script/objects/design_classes.h"
#include "designer/script/objects/designed_control.h"
#include "engine/controls/buttons/ozr_image_button.h"
#include "engine/controls/choices/ozr_check_box.h"
#include "engine/controls/choices/ozr_list_box.h"
#include "engine/controls/choices/ozr_option_button.h"
#include "engine/controls/choices/ozr_pulldown_list.h"
#include "engine/controls/fields/ozr_date_edit.h"
#include "engine/controls/fields/ozr_edit_box.h"
#include "engine/controls/fields/ozr_mask_edit.h"
#include "engine/controls/fields/ozr_number_edit.h"
#include "engine/controls/fields/ozr_text_box.h"
#include "engine/controls/labels/ozr_group_box.h"
#include "engine/controls/labels/ozr_image_label.h"
#include "engine/controls/labels/placeholders.h"
#include "engine/controls/tabs/ozr_tab_frame.h"
#include "engine/display/picture/ozr_image.h"
#include "engine/display/picture/ozr_image_list.h"
#include "platform/ui/controls/controls.h"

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

// The designer chooses the page; none is disabled, and the focus stays where it is.
class OzrTabFrameD : public DesignedControl<OzrTabFrame> {
public:
    using DesignedControl::DesignedControl;
    OzrNode* Clone() const override { return new OzrTabFrameD(*this); }

    void ShowPage(int index) override {
        int each = 0;
        for (OzrTabForm* page : Pages()) plat::ShowWindow(page->GetWindowHandle(), each++ == index);
        plat::TabCtrl_SetCurSel(GetWindowHandle(), index);
    }

    // The elements behind it in an array show the same page.
    void TurnTo(const OzrTabForm& page) {
        const std::vector<OzrTabForm*> pages = Pages();
        const auto index = static_cast<int>(std::ranges::find(pages, &page) - pages.begin());
        for (OzrNode* each = this; each; each = FollowerOf(*each))
            if (auto* frame = static_cast<OzrTabFrameD*>(each); index < std::ssize(frame->Pages()))
                frame->SetProperty(PropertyId::Value, OzrData::OfInteger(index), false);
    }

private:
    static OzrNode* FollowerOf(const OzrNode& frame) {
        if (!frame.ArrayOwner() || frame.NextElement()) return frame.NextElement();
        const OzrNode* nextArray = frame.ArrayOwner()->NextElement();
        return nextArray ? nextArray->FirstElement() : nullptr;
    }
};

class OzrTabFormD : public DesignedControl<OzrTabForm> {
public:
    using DesignedControl::DesignedControl;
    OzrNode* Clone() const override { return new OzrTabFormD(*this); }
    bool OnCreate() override { return true; } // its frame shows it
    bool IsWindowHidden() const override {
        return GetWindowHandle() && !(plat::GetStyle(GetWindowHandle()) & plat::WS_VISIBLE);
    }

    void OnSelected(IOzrObject& chosen) override {
        IOzrObject::OnSelected(chosen);
        auto* frame = dynamic_cast<OzrTabFrameD*>(ParentObject());
        if (frame && Record().CreatesWindows()) frame->TurnTo(*this);
    }
};

template <class Control>
constexpr OzrObjectFactory MakeControl = MakeObject<DesignedControl<Control>>;

constexpr OzrClassCatalog::Override factories[] = {
    {"Label", MakeObject<OutlinedLabel<OzrLabel>>},
    {"ImageLabel", MakeObject<OutlinedLabel<OzrImageLabel>>},
    {"GroupBox", MakeControl<OzrGroupBox>},
    {"Button", MakeControl<OzrButton>},
    {"ImageButton", MakeControl<OzrImageButton>},
    {"TextBox", MakeControl<OzrTextBox>},
    {"EditBox", MakeControl<OzrEditBox>},
    {"NumberEdit", MakeControl<OzrNumberEdit>},
    {"DateEdit", MakeControl<OzrDateEdit>},
    {"MaskEdit", MakeControl<OzrMaskEdit>},
    {"CheckBox", MakeControl<OzrCheckBox>},
    {"CheckItem", MakeControl<OzrCheckItem>},
    {"OptionButton", MakeControl<OzrOptionButton>},
    {"OptionItem", MakeControl<OzrOptionItem>},
    {"ListBox", MakeControl<OzrListBox>},
    {"ListItem", MakeDesigned<OzrListItem>},
    {"PulldownList", MakeControl<OzrPulldownList>},
    {"PulldownItem", MakeDesigned<OzrPulldownItem>},
    {"TabFrame", MakeObject<OzrTabFrameD>},
    {"TabForm", MakeObject<OzrTabFormD>},
    {"HtmlView", MakeControl<OzrHtmlView>},
    {"CanvasView", MakeControl<OzrCanvasView>},
    {"CodeScannerView", MakeControl<OzrCodeScannerView>},
    {"Image", MakeDesigned<OzrImage>},
    {"ImageList", MakeDesigned<OzrImageList>},
};

} // namespace

std::span<const OzrClassCatalog::Override> ControlFactories() {
    return factories;
}
