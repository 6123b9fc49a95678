#include "designer/script/classes/ozr_class_manager_d.h"

#include "designer/script/objects/design_classes.h"

OzrClassManagerD::OzrClassManagerD(RuntimeTarget target)
    : OzrClassManagerD(
          OzrClassCatalog::Get(Edition::Design, target.apiWord, DesignPackages(), DesignFactories()),
          target) {}

OzrClassManagerD::OzrClassManagerD(std::shared_ptr<const OzrClassCatalog> catalog, RuntimeTarget target)
    : OzrClassManager(catalog), builtIn_(std::move(catalog)) {
    mobile = target.isCompatibleMode && (target.apiWord & 0x4000);
}

OzrClassDescriptor& OzrClassManagerD::RegisterClass(const OzrPackageDescriptor& package,
                                                    std::unique_ptr<OzrClassDescriptor> added) {
    if (added->origin == ClassOrigin::Plugin) added->factory = CreatePluginObjectD;
    return OzrClassManager::RegisterClass(package, std::move(added));
}
