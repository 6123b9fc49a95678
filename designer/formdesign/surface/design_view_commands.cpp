// The commands that a design page answers.
#include "designer/base/files/encodings.h"
#include "designer/base/services.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/formdesign/design_objects.h"
#include "designer/formdesign/pictures/design_printing.h"
#include "designer/formdesign/surface/design_dialogs.h"
#include "designer/formdesign/surface/design_view.h"
#include "designer/formdesign/surface/inline_edit_value.h"
#include "designer/formdesign/surface/surface_glass.h"
#include "designer/project/scripts/pj_design.h"
#include "designer/script/run/design_context.h"
#include "platform/base/text/codepage.h"

#include <QClipboard>
#include <QGuiApplication>

struct CDesignView::Command {
    std::string_view name;
    void (*run)(CDesignView&);
    bool (CDesignView::*isEnabled)() const = nullptr;
};

const CDesignView::Command* CDesignView::FindCommand(std::string_view name) {
    using View = CDesignView;
    static constexpr Command commands[] = {
        {"edit.copy", [](View& v) { v.Script().CopySelectedObjects(); }, &View::CanCopy},
        {"edit.cut", [](View& v) { v.Cut(); }, &View::CanDelete},
        {"edit.delete", [](View& v) { v.Script().DeleteSelectedObjects(); }, &View::CanDelete},
        {"edit.paste", [](View& v) { v.glass_->BeginPaste(ObjectsOnClipboard()); }, &View::CanPaste},
        {"edit.selectAll", [](View& v) { v.SelectAll(); }},
        {"design.jump", [](View& v) { v.Script().ShowObjectSource(); }},
        {"design.copyPath", [](View& v) { v.CopyPath(); }},
        {"design.editInPlace", [](View& v) { v.EditInPlace(); }, &View::CanEditInPlace},
        {"design.insertChild", [](View& v) { v.InsertChild(); }, &View::CanInsertChild},
        {"layout.lock", [](View& v) { v.design_.SetMoveLock(!v.design_.IsLocked()); }},
        {"layout.grid", [](View& v) { v.ToggleGrid(); }},
        {"layout.gridSettings", [](View& v) { v.AskForGrid(); }},
        {"file.print", [](View& v) { v.Print(false); }},
        {"file.printPreview", [](View& v) { v.Print(true); }},
    };
    const auto* found = std::ranges::find(commands, name, &Command::name);
    return found == std::end(commands) ? nullptr : found;
}

std::optional<CommandState> CDesignView::StateOf(std::string_view command) {
    if (!isAttached_) return {};
    const LayoutCommand* layout = FindLayoutCommand(command);
    // What is selected is to take the copy, and is not meant by a click on a tool button.
    if (glass_->IsPasting() && (layout || command.starts_with("edit."))) return CommandState{false};
    if (layout) return CommandState{CanLayOut(*layout)};
    const Command* own = FindCommand(command);
    if (!own) return {};
    return CommandState{.isEnabled = !own->isEnabled || (this->*own->isEnabled)(),
                        .isChecked = (command == "layout.lock" && design_.IsLocked()) ||
                                     (command == "layout.grid" && design_.Grid().isOn)};
}

void CDesignView::Execute(std::string_view command) {
    if (const Command* own = FindCommand(command)) return own->run(*this);
    if (!BringUpToDate()) return; // it writes sizes that others may have changed
    const LayoutCommand& layout = *FindLayoutCommand(command);
    const LayoutRequest request{map_.Selected(), Grid(),
                                QGuiApplication::queryKeyboardModifiers().testFlag(Qt::ShiftModifier)};
    if (request.items.size() >= layout.leastCount) Script().SetProperties(layout.changes(request));
}

bool CDesignView::CanCopy() const {
    const OzrObject* first = Script().Selection().First();
    return !first || (first != Script().GetMainObject() && !IsPageOfWindow(*first));
}

// A window keeps one child.
bool CDesignView::CanDelete() const {
    const std::vector<OzrObject*> selected = Script().Selection().Objects();
    if (selected.empty()) return true;
    OzrObject& parent = *selected[0]->ParentObject();
    const bool keepsOne = parent.Class().item && parent.Class().Flags().topLevel;
    return CanCopy() && !(keepsOne && Script().GetTreeChildren(parent).size() <= selected.size());
}

bool CDesignView::CanPaste() const {
    if (!clipboard_) clipboard_ = ObjectsOnClipboard();
    return Script().CanPaste(*clipboard_);
}

void CDesignView::ExplainPaste() {
    if (!CanPaste() && !clipboard_->empty()) glass_->Advise(WhyNotPasted(*clipboard_));
}

QString CDesignView::WhyNotPasted(const std::vector<COzrClipInfo>& records) const {
    if (std::ranges::none_of(records, &COzrClipInfo::display))
        return Tr("design.onlyInScript", FromUtf8(records[0].className));
    if (Script().GetRootObject())
        for (const COzrClipInfo& each : records)
            if (!Script().Context()->Classes().FindClass(plat::NarrowFromUtf8(each.className)))
                return Tr("design.unknownClass", FromUtf8(each.className));
    return Tr("design.choosePasteTarget");
}

bool CDesignView::CanLayOut(const LayoutCommand& command) const {
    const std::vector<OzrObject*> selected = Script().Selection().Objects();
    const OzrObject* main = Script().GetMainObject();
    const auto mayMove = [&](const OzrObject* each) {
        return each->Class().IsDisplay() && each != main && !IsPageOfWindow(*each);
    };
    return selected.size() >= command.leastCount && std::ranges::all_of(selected, mayMove) &&
           (command.name != "layout.snap" || design_.Grid().isOn);
}

bool CDesignView::CanEditInPlace() const {
    OzrObject* first = Script().Selection().First();
    return first && HasInlineEditor(*first);
}

bool CDesignView::CanInsertChild() const {
    const std::vector<OzrObject*> selected = Script().Selection().Objects();
    return selected.size() == 1 && selected[0]->Class().item;
}

void CDesignView::Cut() {
    if (Script().CopySelectedObjects()) Script().DeleteSelectedObjects();
}

void CDesignView::SelectAll() {
    const OzrObject* form = design_.GetMainForm();
    const std::vector<NamePath> children =
        form ? map_.ChildrenOf(GetNamePath(*form)) : std::vector<NamePath>();
    if (!children.empty()) SelectPaths(Script(), children);
}

void CDesignView::CopyPath() {
    if (const OzrObject* first = Script().Selection().First())
        QGuiApplication::clipboard()->setText(PathText(GetNamePath(*first)));
}

void CDesignView::EditInPlace() {
    if (!CanEditInPlace() || IsEditingInPlace()) return;
    editor_ = new CInlineEditValue(Script(), *AsDisplay(Script().Selection().First()), *glass_, *this);
    const QRect place = editor_->geometry();
    ScrollIntoView(place);
    editor_->move(place.topLeft() - ScrollPlace());
    editor_->show();
    editor_->setFocus();
    glass_->update();
}

void CDesignView::InsertChild() {
    const OzrObject& parent = *Script().Selection().First();
    const NamePath path = GetNamePath(parent);
    CInsChildDlg dialog(Script().Classes(), parent.Class().NativeClass(), services_.window);
    if (RunDialog(dialog)) Script().InsertNewObject(*dialog.ChosenClass(), path, {}, dialog.Count());
}

void CDesignView::ToggleGrid() {
    design_.SetGrid({!design_.Grid().isOn, design_.Grid().step});
    glass_->update();
}

void CDesignView::AskForGrid() {
    CSetGridDlg dialog(design_.Grid().step, services_.window);
    if (RunDialog(dialog)) design_.SetGrid({design_.Grid().isOn, dialog.Step()});
    glass_->update();
}

void CDesignView::Print(bool asPreview) {
    const PrintedDesign printed{design_.GetName(), design_.HasPath() ? design_.Path() : design_.GetName(),
                                CapturePicture()};
    PrintDesign(printed, asPreview, services_.window);
}
