#include "engine/controls/tabs/ozr_tab_frame.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/controls/choices/choice_members.h"
#include "engine/core/object/object_walkers.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/controls/controls.h"

namespace {

constexpr auto arrangements = NumberedNames({"$STD", "$FIXEDWIDTH", "$MULTILINE", "$RAGGEDRIGHT"});
constexpr auto tabPositions = NumberedNames({"$STD", "$TABRIGHT", "$TABBOTTOM", "$TABLEFT"});
constexpr auto tabStyles = NumberedNames({"$FLAT", "$NONE", "$PUSH"});
constexpr auto turnings = NumberedNames({"TurningNone", "TurningHorz", "TurningVert"});
constexpr OzrPropertyEntry::Range fourKinds{0, 3}, threeKinds{0, 2}, tabSizeRange{1, 32767};

constexpr auto properties = JoinRows(
    std::array{
        indexProperty,
        Declared(IntegerProperty("Arrangement", ControlId::Arrangement, &fourKinds, arrangements)),
        Declared(IntegerProperty("TabPosition", ControlId::TabPosition, &fourKinds, tabPositions)),
        Declared(IntegerProperty("TabStyle", ControlId::TabStyle, &threeKinds, tabStyles)),
        IntegerProperty("TabWidth", ControlId::TabWidth, &tabSizeRange),
        IntegerProperty("TabHeight", ControlId::TabHeight, &tabSizeRange),
        Declared(
            IntegerProperty("UsePageTurning", ControlId::UsePageTurning, &threeKinds)), // of other devices
        ColorProperty("BgColor", DisplayId::BgColor),
        Declared(FlagProperty("Border", DisplayId::Border, falseTrue)),
        tapAndHoldProperty,
    },
    declaredFontProperties, displayProperties, tabKeyProperties);
constexpr auto events = JoinRows(clickedEvent, rightClickedEvent, displayEvents);

bool HasTab(const OzrObject* page) {
    return !page->IsDeleted() && static_cast<const OzrTabForm*>(page)->HasTab();
}

// Where Tab would go from the start of the page.
IFocusTarget* FirstStopFrom(OzrTabForm& page) {
    OzrObject* top = &page;
    while (!top->Class().Flags().topLevel && top->Parent()) top = top->ParentObject();
    OzrObjectFocusWalker walker(top);
    walker.SetCurrent(&page);
    OzrObject* const first = walker.NextObject();
    for (OzrObject* each = first; each;) {
        auto& target = static_cast<OzrDisplayObjectBase&>(*each);
        if (target.StandsForItsGroup() && !target.IsSkippedByTab()) return &target;
        if ((each = walker.NextObject()) == first) break;
    }
    return nullptr;
}

} // namespace

const OzrClassEntry tabFrameClass{
    .name = "TabFrame",
    .kind = ClassKind::Container,
    .flags = groupFlags,
    .itemClass = "+TabForm",
    .baseClass = "ContainerObject",
    .factory = MakeObject<OzrTabFrame>,
    .properties = properties,
    .events = events,
    .constants = turnings,
};

std::vector<OzrTabForm*> OzrTabFrame::Pages() const {
    std::vector<OzrTabForm*> pages;
    for (OzrObject* item : Items()) pages.push_back(static_cast<OzrTabForm*>(item));
    return pages;
}

bool OzrTabFrame::LetsTakeFocus(const OzrObject& child) const {
    return !IsItem(child) || IsSelected(const_cast<OzrObject&>(child));
}

// Which page is chosen

void OzrTabFrame::SelectPage(OzrObject* page, bool notify) {
    needsShowing_ = true;
    StoreValue(page ? IndexOf(*page) : none, notify);
    SelectOnly(page, notify);
}

bool OzrTabFrame::SelectIndex(int index, bool notify) {
    const std::vector<OzrObject*> pages = Items();
    if (index == none) return ClearSelection(notify);
    if (index >= std::ssize(pages) || !HasTab(pages[index])) return RefuseIndex();
    return SelectPage(pages[index], notify), true;
}

bool OzrTabFrame::ClearSelection(bool /*notify*/) {
    return Items().empty() || RefuseIndex();
}

bool OzrTabFrame::SelectItem(OzrObject& item, bool select, bool notify) {
    if (IsSelected(item) == select) return true;
    if (HasTab(&item)) return SelectPage(&item, notify), true;
    Context().Errors().SetError("EXT", ExtErrors::InvisiblePage);
    return false;
}

// The next one that is visible, else the one before, else none.
void OzrTabFrame::SelectNeighbourPage(const OzrObject& page) {
    const std::vector<OzrObject*> pages = ItemsWithDeleted();
    const auto own = std::ranges::find(pages, &page);
    const auto after = std::find_if(own, pages.end(), HasTab);
    const auto before = std::find_if(std::make_reverse_iterator(own), pages.rend(), HasTab);
    SelectPage(after != pages.end() ? *after : before != pages.rend() ? *before : nullptr, false);
}

void OzrTabFrame::FollowAdded(OzrObject& item) {
    static_cast<OzrTabForm&>(item).SetArea({0, 0, Width(), Height()}, false);
    needsShowing_ = true;
    if (!HasTab(&item)) StoreSelected(item, false);
    OzrItemControl::FollowAdded(item);
    FollowPageState(static_cast<OzrTabForm&>(item));
}

void OzrTabFrame::FollowRemoved(OzrObject& item) {
    needsShowing_ = true;
    OzrItemControl::FollowRemoved(item);
}

void OzrTabFrame::FollowPageState(OzrTabForm& page) {
    needsShowing_ = true;
    if (page.HasTab() && ChosenIndex() == none) SelectPage(&page, false);
    if (!page.HasTab() && IsSelected(page)) SelectNeighbourPage(page);
}

// The view

bool OzrTabFrame::Update() {
    const bool hasNewScale = IsPending(Scale);
    if (!OzrItemControl::Update()) return false;
    if (TakeChanged(DisplayId::BgColor)) Repaint();
    const bool hasNewWidth = TakeChanged(ControlId::TabWidth),
               hasNewHeight = TakeChanged(ControlId::TabHeight);
    if (hasNewScale || hasNewWidth || hasNewHeight) SizeTabs();
    UpdateTabs();
    const plat::RECT area = PageArea();
    for (OzrTabForm* page : Pages()) {
        page->SetArea(area, true);
        if (Context().Objects().CanCreate(*page) && !page->Create()) return false;
    }
    if (std::exchange(needsShowing_, false)) ShowPage(ChosenIndex());
    return true;
}

void OzrTabFrame::ShowPage(int index) {
    const std::vector<OzrTabForm*> pages = Pages();
    OzrTabForm* shown = index >= 0 && index < std::ssize(pages) ? pages[index] : nullptr;
    const bool isTurned = shown && !plat::IsWindowVisible(shown->GetWindowHandle());
    const bool turnsOnScreen =
        std::exchange(hasShownPage_, true) && isTurned && plat::IsWindowVisible(GetWindowHandle());
    KeepFocusOn(shown, turnsOnScreen);
    for (OzrTabForm* page : pages) {
        const bool goes = page != shown && plat::IsWindowVisible(page->GetWindowHandle());
        if (goes) ContextOf(*this).Shell().OnObjectHiding(*page); // what is typed there goes nowhere else
        plat::ShowWindow(page->GetWindowHandle(), page == shown);
        plat::EnableWindow(page->GetWindowHandle(), page == shown && page->IsActive());
    }
    const auto tab = std::ranges::find(tabs_, shown ? shown->Identity() : 0, &Tab::page);
    plat::TabCtrl_SetCurSel(GetWindowHandle(), static_cast<int>(tab - tabs_.begin()));
}

// The focus leaves a page that goes. When nothing has it, a page that comes takes it.
void OzrTabFrame::KeepFocusOn(OzrTabForm* shown, bool isTurned) {
    OzrShell& shell = ContextOf(*this).Shell();
    OzrObject* focused = shell.GetWindowObject();
    const bool stays =
        focused && (!focused->IsBelow(*this) || (shown && shown->IsActive() && focused->IsBelow(*shown)));
    if (stays || (!focused && !isTurned)) return;
    if (IFocusTarget* next = shown ? FirstStopFrom(*shown) : nullptr)
        next->RequestFocus();
    else if (focused)
        shell.OnObjectHiding(*focused);
}
