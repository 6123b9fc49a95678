#include "designer/formdesign/design_objects.h"

#include "designer/base/commands/commands.h"
#include "designer/base/files/encodings.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project_paths.h"
#include "engine/display/object/ozr_display_object_base.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QUrl>
#include <QWidget>

OzrDisplayObjectBase* AsDisplay(OzrObject* object) {
    return dynamic_cast<OzrDisplayObjectBase*>(object);
}

bool IsPageOfWindow(const OzrObject& object) {
    const OzrObject* parent = object.ParentObject();
    return parent && object.IsKindOfClassName("Form") &&
           (!parent->Parent() || parent->IsKindOfClassName("Dialog"));
}

std::vector<NamePath> SelectedPaths(EditedScript& script) {
    std::vector<NamePath> paths;
    for (const OzrObject* object : script.Selection().Objects()) paths.push_back(GetNamePath(*object));
    return paths;
}

void SelectPaths(EditedScript& script, std::span<const NamePath> paths) {
    std::vector<OzrObject*> objects;
    for (const NamePath& path : paths) objects.push_back(script.FindObject(path));
    script.Selection().Set(objects);
}

int IntegerOf(OzrObject& object, int property) {
    const OzrPropertySlot* slot =
        object.Class().FindPropertyByIndex(property) ? object.GetPropertyEntry(property) : nullptr;
    return slot ? slot->value.ToInteger() : 0;
}

QString PathText(const NamePath& path) {
    return FromUtf8(GetObjectPath(path)).mid(3);
}

void ShowHelpOfClass(const CAppRootNode& root, const ClassModel& model, const OzrClassDescriptor& described) {
    std::string address = model->InfoOf(described).helpUrl;
    // A page in an archive of the project itself, which no browser can reach.
    if (QUrl(FromUtf8(address)).host() == virtualHost) address.clear();
    const OzrClassDescriptor& named = address.empty() ? described.NativeClass() : described;
    root.ShowClassHelp(FromNarrow(named.Name()), FromUtf8(address), described.origin != ClassOrigin::BuiltIn);
}

void ShowObjectMenu(Commands& commands, OzrObject& object, bool isAlone, const QPoint& screenPoint) {
    std::vector<std::string_view> names = {"design.jump"};
    switch (object.DesignPart()->GetContextMenuId()) {
    case ObjectMenu::Package: names.insert(names.end(), {"design.copyPath", "-", "design.addClass"}); break;
    case ObjectMenu::Class: names.push_back("design.copyPath"); break;
    case ObjectMenu::Object:
        names.insert(names.end(), {"design.editInPlace", "design.copyPath", "-", "edit.cut", "edit.copy",
                                   "edit.paste", "edit.delete", "-", "layout.align", "layout.sameSize",
                                   "layout.lineUp", "layout.spacing", "layout.snap", "layout.lock"});
        if (isAlone && object.Class().item) names.insert(names.end(), {"-", "design.insertChild"});
        names.insert(names.end(), {"-", "view.syncProject", "design.properties"});
    }
    commands.ShowContextMenu(names, screenPoint);
}

bool IsMenuKey(const QKeyEvent& key) {
    return key.key() == Qt::Key_F10 && key.modifiers() == Qt::ShiftModifier;
}

bool IsEnterKey(const QKeyEvent& key) {
    return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
}

void FinishComposing(const QWidget& field) {
    if (!field.hasFocus()) return;
    QGuiApplication::inputMethod()->commit();
    QGuiApplication::inputMethod()->reset(); // some give their text away only now
}

bool IsWithin(const QWidget* widget, const QWidget& outer) {
    while (widget && widget != &outer) widget = widget->parentWidget();
    return widget != nullptr;
}
