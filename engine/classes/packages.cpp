#include "engine/classes/packages.h"

#include "engine/classes/system_package.h"

std::span<const OzrPackageEntry* const> AllPackages() {
    static constexpr const OzrPackageEntry* packages[] = {&systemPackage, &plainRootPackage};
    return packages;
}
