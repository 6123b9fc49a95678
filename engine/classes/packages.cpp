#include "engine/classes/packages.h"

#include "engine/classes/converters/converters.h"
#include "engine/classes/converters/crypt_objects.h"
#include "engine/classes/documents/csv_package.h"
#include "engine/classes/documents/json_package.h"
#include "engine/classes/http/http_package.h"
#include "engine/classes/runtime/external_package.h"
#include "engine/classes/runtime/runtime_package.h"
#include "engine/classes/system/system_package.h"
#include "engine/classes/xml/xml_package.h"

std::span<const OzrPackageEntry* const> AllPackages() {
    static constexpr const OzrPackageEntry* packages[] = {
        &xmlPackage,       &xpathPackage,    &systemPackage,   &runtimePackage,
        &httpPackage,      &csvPackage,      &jsonPackage,     &securityPackage,
        &converterPackage, &externalPackage, &databasePackage, &plainRootPackage,
    };
    return packages;
}
