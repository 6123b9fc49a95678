#include "designer/script/run/edited_package.h"

#include "designer/script/objects/design_classes.h"
#include "designer/script/run/design_context.h"

void EditedPackage::OnTextRan() {
    constexpr int cannotCreate = 305;
    viewRoot_ = NodeRef<OzrObject>::Adopt(Context()->Objects().CreateObjectByClassName("root", "root"));
    const Definition* first = Definitions()->FindFirstDefinition();
    if (!first || !viewRoot_) return;
    if (const Definition* unknown = FindUnknownObject(*first))
        ReportErrorAt(unknown->nameAt.begin, cannotCreate, unknown->className);
    else
        BuildPackageView(*first, *viewRoot_);
}

const OzrClassDescriptor* EditedPackage::ClassToShow(const Definition& definition) const {
    if (definition.kind == Definition::Kind::Package) return &PackageObjectClass();
    if (definition.kind == Definition::Kind::Class) return &ClassObjectClass();
    const OzrClassDescriptor* found = Definitions()->ClassOf(definition);
    return found && found->factory ? found : nullptr;
}

const Definition* EditedPackage::FindUnknownObject(const Definition& definition) const {
    if (definition.kind == Definition::Kind::Object && !ClassToShow(definition)) return &definition;
    for (const Definition* child : definition.children)
        if (const Definition* unknown = FindUnknownObject(*child)) return unknown;
    return nullptr;
}

void EditedPackage::BuildPackageView(const Definition& definition, OzrObject& parent) {
    const OzrClassDescriptor* shown = ClassToShow(definition);
    if (!shown) return;
    const auto made = NodeRef<OzrObject>::Adopt(Context()->Objects().CreateObject(*shown, definition.key));
    if (!made || !made->DesignPart() || !parent.InsertBefore(*made, nullptr)) return;
    for (const Definition* child : definition.children) BuildPackageView(*child, *made);
}
