#include "engine/classes/packages.h"

#include "engine/classes/converters.h"
#include "engine/classes/crypt_objects.h"
#include "engine/classes/http_package.h"
#include "engine/classes/runtime_package.h"
#include "engine/classes/system_package.h"

std::span<const OzrPackageEntry* const> AllPackages() {
    static constexpr const OzrPackageEntry* packages[] = {&systemPackage,    &runtimePackage,
                                                          &httpPackage,      &securityPackage,
                                                          &converterPackage, &plainRootPackage};
    return packages;
}
