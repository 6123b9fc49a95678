// The design-time root, forms and dialogs: the windows that hold a design.
#include "designer/script/objects/design_classes.h"
#include "designer/script/objects/designed_control.h"
#include "engine/classes/member_rows.h"
#include "engine/display/container/ozr_form.h"
#include "engine/display/object/ozr_root_base.h"
#include "engine/display/object/root_members.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/message_words.h"

#include <algorithm>

namespace {

// Tells the designer how much room the main window of a design needs, whenever that changes.
class ExtentNotice {
public:
    void Tell(const DesignHostRecord& record, const plat::RECT& place) {
        constexpr int margin = 8; // for the handles
        if (std::exchange(told_, place) != place && record.onExtent)
            record.onExtent(place.right + margin, place.bottom + margin);
    }

private:
    std::optional<plat::RECT> told_;
};

class OzrRootWndD : public OzrRootBase, public IOzrObject {
public:
    OzrRootWndD(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name)
        : OzrRootBase(context, itsClass, name) {
        menuBar = true;
        const std::vector<uint32_t>& colors = DesignHostRecord::Of(*this).palette;
        for (int entry = 0; entry < std::min<int>(std::ssize(colors), DisplayPalette::size); entry++)
            palette_.SetColor(entry, colors[entry]);
    }

    IOzrObject* DesignPart() override { return this; }
    OzrObject& Object() override { return *this; }
    bool IsEditable() override { return false; }

    DisplayPalette& Palette() override { return palette_; }
    FontCache& Fonts() override { return fonts_; }
    bool SetPaletteColor(int, int, int, int) override { return true; } // the colours are the project's

    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        const bool doesNothing = id == RootMethod::GetFocus || id == RootMethod::SetReLoginUrl ||
                                 id == RootMethod::SetMemoryLimitThreshold;
        return doesNothing || OzrRootBase::CallMethod(id, arguments, result);
    }

    bool Create() override {
        constexpr int side = 32767; // only what the designer shows of it takes memory
        const plat::HWND host = DesignHostRecord::Of(*this).designWindow;
        if (!host) return true;
        if (!plat::GetClassProc(windowClass)) plat::RegisterClassEx({.lpszClassName = windowClass});
        const plat::DWORD style = plat::WS_CHILD | plat::WS_VISIBLE | plat::WS_CLIPCHILDREN;
        const plat::HWND window =
            plat::CreateWindowEx(0, windowClass, u"RootWindow", style, 0, 0, side, side, host);
        plat::SetScrollBarSize(window, DesignHostRecord::Of(*this).scrollBarSize);
        return BindWindow(window) && OzrObject::Create();
    }
    bool OnCreate() override { return true; }

    bool Update() override {
        TakePending(geometry);
        if (TakeChanged(DisplayId::BgColor) && GetWindowHandle()) Repaint();
        return true;
    }

protected:
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override {
        if (message != plat::WM_ERASEBKGND) return CallClassProc(message, wParam, lParam);
        plat::FillRect(plat::DcOf(wParam), plat::GetClientRect(window),
                       BrushOr(IntegerOf(DisplayId::BgColor), plat::COLOR_WINDOW));
        return 1;
    }

private:
    static constexpr char windowClass[] = "OzrDesignRoot";

    DisplayPalette palette_;
    FontCache fonts_;
};

class OzrFormD : public DesignedControl<OzrForm> {
public:
    using DesignedControl::DesignedControl;
    OzrNode* Clone() const override { return new OzrFormD(*this); }

    bool Update() override {
        if (IsCreated() && ParentObject() == Context().Root()) extent_.Tell(Record(), PlaceInParent());
        return DesignedControl::Update();
    }

private:
    ExtentNotice extent_;
};

// Stands for the runtime's window of its own: one with a caption, in the corner of the root, around its form.
class OzrDialogD : public DesignedControl<OzrContainer> {
public:
    using DesignedControl::DesignedControl;
    OzrNode* Clone() const override { return nullptr; }

    bool SetProperty(int id, const OzrData& value, bool notify) override {
        return (id >= PropertyId::X && id <= PropertyId::Height) ||
               OzrContainer::SetProperty(id, value, notify);
    }

    plat::SIZE GetFrameExtent(int, bool) override { return plat::FrameSize(plat::WS_CAPTION, FrameStyle()); }

    bool LayOutChildren() override {
        const std::vector<OzrDisplayObjectBase*> forms = DisplayChildren();
        const plat::SIZE frame = GetFrameExtent(0, false),
                         form = forms.empty() ? plat::SIZE() : forms[0]->GetSize();
        return OzrContainer::SetProperty(PropertyId::Width, OzrData::OfInteger(form.cx + frame.cx), false) &&
               OzrContainer::SetProperty(PropertyId::Height, OzrData::OfInteger(form.cy + frame.cy), false);
    }

    bool Update() override {
        if (!IsCreated()) return true;
        if (const OzrData* title = TakeChanged(DisplayId::Title)) {
            plat::SetWindowText(GetWindowHandle(), plat::FromNarrow(title->GetText()));
            plat::RedrawWindow(GetWindowHandle(), plat::RDW_INVALIDATE | plat::RDW_FRAME);
        }
        extent_.Tell(Record(), PlaceInParent());
        return OzrContainer::Update();
    }

protected:
    plat::HWND CreateOwnWindow(plat::HWND parent) override {
        if (!plat::GetClassProc(windowClass)) plat::RegisterClassEx({.lpszClassName = windowClass});
        const plat::DWORD bars =
            GetScrollMode() == ScrollMode::Static ? plat::WS_HSCROLL | plat::WS_VSCROLL : 0;
        return CreateChildWindow(parent, windowClass, plat::WS_CLIPCHILDREN | plat::WS_CAPTION | bars,
                                 FrameStyle());
    }
    int GetScrollMode() override {
        return IntegerOf(DisplayId::Scroll) == ScrollMode::Static ? ScrollMode::Static : 0;
    }

private:
    static constexpr char windowClass[] = "OzrDesignDialog";

    plat::DWORD FrameStyle() {
        return ValueOf(DisplayId::Border).ToBoolean() ? plat::WS_EX_CLIENTEDGE : plat::DWORD(0);
    }

    ExtentNotice extent_;
};

constexpr OzrClassCatalog::Override factories[] = {
    {"root", MakeObject<OzrRootWndD>},
    {"Form", MakeObject<OzrFormD>},
    {"Dialog", MakeObject<OzrDialogD>},
};

} // namespace

std::span<const OzrClassCatalog::Override> WindowFactories() {
    return factories;
}
