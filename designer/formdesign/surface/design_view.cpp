// Following the objects, scrolling, and keys.
#include "designer/formdesign/surface/design_view.h"

#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/programs/wait.h"
#include "designer/base/status_bar.h"
#include "designer/base/texts/texts.h"
#include "designer/formdesign/design_objects.h"
#include "designer/formdesign/panes/obj_palette_tab.h"
#include "designer/formdesign/pictures/capture_wnd.h"
#include "designer/formdesign/surface/inline_edit_value.h"
#include "designer/formdesign/surface/surface_glass.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/scripts/pj_design.h"
#include "designer/project/scripts/script_support.h"
#include "designer/script/run/design_context.h"
#include "engine/controls/tabs/ozr_tab_frame.h"
#include "engine/core/object/object_walkers.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/window/host.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QScrollBar>
#include <ranges>

namespace {

// An array's first element stands for it.
OzrTabFrame* AsShownFrame(OzrObject* object) {
    while (object && object->FirstElement()) object = AsObject(object->FirstElement());
    auto* frame = dynamic_cast<OzrTabFrame*>(object);
    return frame && frame->GetWindowHandle() ? frame : nullptr;
}

void BringToFront(OzrObject& object) {
    if (IOzrObject* part = object.DesignPart()) part->OnSelected(*part);
}

void ShowPage(OzrTabFrame& frame, int index) {
    const std::vector<OzrTabForm*> pages = frame.Pages();
    if (index >= 0 && index < std::ssize(pages)) BringToFront(*pages[size_t(index)]);
}

std::string DeclaredValue(const EditedScript& script, const NamePath& object) {
    return script.Definitions()->GetPropertyValue(object, "Value").value_or(PropertyValue()).text;
}

} // namespace

CDesignView::CDesignView(CPjDesign& design, CObjPaletteTab& palette)
    : design_(design),
      palette_(palette),
      services_(design.Root().GetServices()),
      host_(plat::CreateHost(viewport())),
      glass_(new SurfaceGlass(*this)) {
    constexpr int lineStep = 16;
    setObjectName("design.view");
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    horizontalScrollBar()->setSingleStep(lineStep);
    verticalScrollBar()->setSingleStep(lineStep);
    plat::HostWidget(host_)->setFocusPolicy(Qt::NoFocus);
    plat::HostWidget(host_)->setFocusProxy(this);
    // While the script runs, its objects belong to its thread, and the old picture stays.
    plat::SetPaintGate(host_, [this]() -> std::shared_ptr<void> {
        return isAttached_ && IsWaiting() && !Script().GetRootObject() ? nullptr : std::make_shared<bool>();
    });
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, [this] { clipboard_.reset(); });
    Script().SetDesignWindow(host_);
    Script().AddListener(*this);
}

void CDesignView::Detach() {
    if (editor_) editor_->Cancel();
    glass_->DropGesture();
    Script().RemoveListener(*this);
    Script().SetDesignWindow({});
    isAttached_ = false;
    map_ = {};
    glass_->hide();
}

EditedScript& CDesignView::Script() const {
    return design_.Script();
}

SnapGrid CDesignView::Grid() const {
    const DesignGrid& grid = design_.Grid();
    return {map_.GridOrigin(), grid.isOn ? grid.step : QSize(0, 0)};
}

bool CDesignView::IsInFront() const {
    const Document* active = services_.documents.Active();
    return isAttached_ && active && active->Frame()->Page(active->Frame()->CurrentPage()) == this;
}

// Following the objects

void CDesignView::OnObjectsGoing() {
    glass_->DropGesture();
    map_ = {};
    OzrObject* main = Script().GetMainObject();
    if (!main) return;
    shownPages_.clear();
    for (OzrObjectWalker walker(main); OzrObject* each = walker.MoveNext();) {
        OzrTabFrame* frame = each->ArrayOwner() ? nullptr : AsShownFrame(each);
        if (!frame) continue;
        const NamePath path = GetNamePath(*frame);
        shownPages_.push_back({path, IntegerOf(*frame, PropertyId::Value), DeclaredValue(Script(), path)});
    }
}

void CDesignView::OnObjectsReplaced() {
    if (Script().GetRootObject() && !shownPages_.empty()) RestorePages();
    Refresh();
}

// Inner frames first, since a page brings those around it to the front. Another Value in the text, and the
// selection, go before what was shown.
void CDesignView::RestorePages() {
    for (const ShownPage& shown : shownPages_ | std::views::reverse) {
        OzrTabFrame* frame = AsShownFrame(Script().FindObject(shown.frame));
        if (frame && DeclaredValue(Script(), shown.frame) == shown.declaredValue)
            ShowPage(*frame, shown.index);
    }
    for (OzrObject* selected : Script().Selection().Objects()) BringToFront(*selected);
    Script().Context()->SyncViews();
}

// What the tree or Tab selects may lie outside the view.
void CDesignView::OnSelectionChanged() {
    Refresh();
    const SurfaceItems selected = map_.Selected();
    if (selected.size() == 1 && !selected[0].rect.intersects(viewport()->rect().translated(ScrollPlace())))
        ScrollIntoView(selected[0].rect);
}

bool CDesignView::BringUpToDate() {
    if (isAttached_) ScriptSupport::Of(design_.Root()).FollowArchives();
    const bool isWorthARun = Script().GetRootObject() || design_.HaveSourcesChanged();
    return isAttached_ && isWorthARun && Script().FollowEditor();
}

void CDesignView::Refresh() {
    glass_->DropGesture();
    plat::HostWidget(host_)->setVisible(Script().GetRootObject()); // or pieces of the old picture stay
    FitWindows();
    map_ = SurfaceMap(design_);
    glass_->update();
    UpdateSelectionStatus();
    services_.commands.UpdateSoon();
    Q_EMIT Changed();
}

void CDesignView::UpdateSelectionStatus() {
    if (!IsInFront()) return;
    const SurfaceItems selected = map_.Selected();
    if (selected.empty()) return services_.status.ClearStatusInfo();
    QRect all = selected[0].place;
    for (const SurfaceItem& item : selected) all |= item.place;
    services_.status.SetStatusRect(all);
}

QImage CDesignView::CapturePicture() {
    const QImage picture = CaptureDesign(host_, Script().GetMainObject());
    FitWindows();
    return picture;
}

// Scrolling

QPoint CDesignView::ScrollPlace() const {
    return {horizontalScrollBar()->value(), verticalScrollBar()->value()};
}

// Of a rectangle that is too large, its first corner.
void CDesignView::ScrollIntoView(const QRect& rect) {
    const auto scroll = [](QScrollBar& bar, int first, int last) {
        bar.setValue(std::min(std::max(bar.value(), last + handleSize - bar.pageStep()), first - handleSize));
    };
    scroll(*horizontalScrollBar(), rect.left(), rect.right());
    scroll(*verticalScrollBar(), rect.top(), rect.bottom());
}

void CDesignView::FitWindows() {
    const QSize room = viewport()->size();
    plat::MoveWindow(host_, 0, 0, room.width(), room.height(), true);
    glass_->resize(room);
    horizontalScrollBar()->setRange(0, extent_.width() - room.width());
    horizontalScrollBar()->setPageStep(room.width());
    verticalScrollBar()->setRange(0, extent_.height() - room.height());
    verticalScrollBar()->setPageStep(room.height());
    PlaceRoot();
}

void CDesignView::PlaceRoot() {
    ScrollRoot(host_, ScrollPlace());
}

void CDesignView::resizeEvent(QResizeEvent*) {
    FitWindows();
}

void CDesignView::scrollContentsBy(int dx, int dy) {
    PlaceRoot();
    if (editor_) editor_->move(editor_->pos() + QPoint(dx, dy));
    glass_->update();
}

// Keys

bool CDesignView::event(QEvent* event) {
    // Somebody may have worked on a library meanwhile.
    if (event->type() == QEvent::WindowActivate && !IsWaiting() && IsInFront()) BringUpToDate();
    // Else a command would work on what is selected behind the outlines.
    if (event->type() == QEvent::ShortcutOverride && glass_->IsTracking()) return event->accept(), true;
    if (event->type() == QEvent::KeyPress && hasFocus()) { // Qt would take Tab for itself
        keyPressEvent(static_cast<QKeyEvent*>(event));
        return true;
    }
    return QAbstractScrollArea::event(event);
}

void CDesignView::keyPressEvent(QKeyEvent* event) {
    if (!isAttached_ || !hasFocus()) return event->ignore();
    if (glass_->IsTracking()) {
        if (event->key() == Qt::Key_Escape) glass_->CancelGesture();
        if (IsEnterKey(*event)) glass_->FinishGesture();
        return;
    }
    if (IsEnterKey(*event)) return void(Script().ShowObjectSource());
    if (IsMenuKey(*event)) return ShowMenu(mapToGlobal(keyboardMenuPlace));
    const bool withShift = event->modifiers() & Qt::ShiftModifier;
    switch (event->key()) {
    case Qt::Key_Tab:
    case Qt::Key_Backtab: return SelectNeighbour(!withShift);
    case Qt::Key_Left: return Nudge({-1, 0}, withShift);
    case Qt::Key_Up: return Nudge({0, -1}, withShift);
    case Qt::Key_Right: return Nudge({1, 0}, withShift);
    case Qt::Key_Down: return Nudge({0, 1}, withShift);
    case Qt::Key_PageUp: return TurnPage(-1);
    case Qt::Key_PageDown: return TurnPage(1);
    case Qt::Key_Escape: return palette_.ResetToSelectionMode();
    case Qt::Key_F2: return EditInPlace();
    case Qt::Key_F1:
        if (const OzrObject* first = Script().Selection().First())
            ShowHelpOfClass(design_.Root(), Script().Classes(), first->Class());
        return;
    default: break;
    }
    // The command's own key arrives only here when the command is not offered.
    if (event->matches(QKeySequence::Paste)) return ExplainPaste();
    event->ignore();
}

void CDesignView::focusInEvent(QFocusEvent* event) {
    QAbstractScrollArea::focusInEvent(event);
    if (IsInFront() && event->reason() != Qt::ActiveWindowFocusReason) Q_EMIT Entered();
}

void CDesignView::focusOutEvent(QFocusEvent* event) {
    glass_->DropGesture();
    QAbstractScrollArea::focusOutEvent(event);
}

void CDesignView::contextMenuEvent(QContextMenuEvent* event) {
    if (event->reason() == QContextMenuEvent::Keyboard) ShowMenu(mapToGlobal(keyboardMenuPlace));
}

void CDesignView::ShowMenu(const QPoint& screenPoint) {
    const std::vector<OzrObject*> selected = Script().Selection().Objects();
    if (!selected.empty())
        ShowObjectMenu(services_.commands, *selected[0], selected.size() == 1, screenPoint);
}

void CDesignView::SelectNeighbour(bool forward) {
    const std::vector<OzrObject*> selected = Script().Selection().Objects();
    if (selected.size() != 1) return;
    std::set<OzrObject*> passed;
    for (OzrObject* next = selected[0]; (next = Script().GetNextFocusObject(*next, forward));) {
        if (next->DesignPart() && next->DesignPart()->IsEditable())
            return Script().Selection().Set({&next, 1});
        if (!passed.insert(next).second) return;
    }
}

void CDesignView::Nudge(QPoint direction, bool resizes) {
    if (design_.IsLocked() || !BringUpToDate()) return;
    const QSize step = Grid().step.expandedTo({1, 1});
    const QPoint distance(direction.x() * step.width(), direction.y() * step.height());
    Script().SetProperties(ChangesForNudge(map_.Selected(), distance, resizes));
}

void CDesignView::TurnPage(int step) {
    OzrTabFrame* frame = AsShownFrame(Script().Selection().First());
    if (frame) TurnTo(*frame, IntegerOf(*frame, PropertyId::Value) + step);
}

void CDesignView::TurnToTabAt(const NamePath& object, QPoint point) {
    OzrTabFrame* frame = AsShownFrame(Script().FindObject(object));
    if (!frame) return;
    for (int index = 0; index < std::ssize(frame->Pages()); index++)
        if (TabRectOf(*frame, index).contains(point)) return TurnTo(*frame, index);
}

void CDesignView::TurnTo(OzrTabFrame& frame, int index) {
    ShowPage(frame, index);
    Script().Context()->SyncViews();
    Refresh();
}

bool CDesignView::IsEditingInPlace() const {
    return editor_ && !editor_->isHidden();
}

void CDesignView::FinishEditingInPlace(const QWidget* unlessIn) {
    if (editor_ && !IsWithin(unlessIn, *editor_)) editor_->Commit();
}
