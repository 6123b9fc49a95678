#include "designer/script/objects/design_classes.h"

#include "designer/script/objects/declared_members.h"
#include "designer/script/objects/declared_packages.h"
#include "designer/script/objects/designed.h"
#include "engine/classes/member_rows.h"
#include "engine/flexview/script/flex_package.h"

namespace {

template <ObjectMenu menu>
class DefinitionObject : public Designed<OzrObject> {
public:
    using Designed::Designed;
    OzrNode* Clone() const override { return new DefinitionObject(*this); }
    ObjectMenu GetContextMenuId() const override { return menu; }
};
using OzrPkgObject = DefinitionObject<ObjectMenu::Package>;
using OzrClassObject = DefinitionObject<ObjectMenu::Class>;

constexpr OzrClassEntry packageClass{.name = "Package", .factory = MakeObject<OzrPkgObject>};
constexpr OzrClassEntry classClass{.name = "Class", .factory = MakeObject<OzrClassObject>, .number = 1};
constexpr const OzrClassEntry* designerClasses[] = {&packageClass, &classClass};
constexpr OzrPackageEntry designerPackage{.name = "Designer", .classes = designerClasses};

const OzrClassDescriptor& DesignerClass(const char* name) {
    static constexpr const OzrPackageEntry* packages[] = {&designerPackage};
    static const OzrClassCatalog catalog(Edition::Design, 0, packages, {});
    return *catalog.FindClass(name);
}

} // namespace

const OzrClassDescriptor& PackageObjectClass() {
    return DesignerClass("Package");
}

const OzrClassDescriptor& ClassObjectClass() {
    return DesignerClass("Class");
}

std::span<const OzrPackageEntry* const> DesignPackages() {
    static const auto packages = [] {
        std::vector<const OzrPackageEntry*> all = WithDeclaredMembers(VisiblePackages());
        all.insert(all.end(), {&ftpPackage, &speechPackage});
        return all;
    }();
    return packages;
}

std::span<const OzrClassCatalog::Override> DesignFactories() {
    static const auto factories = [] {
        std::vector<OzrClassCatalog::Override> all;
        for (const auto share :
             {PlainObjectFactories(), WindowFactories(), ControlFactories(), GridFactories()})
            all.insert(all.end(), share.begin(), share.end());
        return all;
    }();
    return factories;
}
