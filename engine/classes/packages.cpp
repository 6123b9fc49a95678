#include "engine/classes/packages.h"

#include "engine/classes/converters.h"
#include "engine/classes/crypt_objects.h"
#include "engine/classes/csv_package.h"
#include "engine/classes/external_package.h"
#include "engine/classes/http_package.h"
#include "engine/classes/json_package.h"
#include "engine/classes/runtime_package.h"
#include "engine/classes/system_package.h"
#include "engine/classes/xml_package.h"

std::span<const OzrPackageEntry* const> AllPackages() {
    static constexpr const OzrPackageEntry* packages[] = {
        &xmlPackage,       &xpathPackage,    &systemPackage,   &runtimePackage,
        &httpPackage,      &csvPackage,      &jsonPackage,     &securityPackage,
        &converterPackage, &externalPackage, &databasePackage, &plainRootPackage,
    };
    return packages;
}
