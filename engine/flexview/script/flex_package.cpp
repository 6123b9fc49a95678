#include "engine/flexview/script/flex_package.h"

#include "engine/controls/standard_package.h"
#include "engine/flexview/script/flex_classes.h"

#include <algorithm>
#include <vector>

namespace {

// The controls begin that package; they lie below the grid and cannot name its classes.
struct PackagesWithGrid {
    PackagesWithGrid() : all(FormPackages().begin(), FormPackages().end()) {
        const auto shared = std::ranges::find(all, std::string_view("Extension4"), &OzrPackageEntry::name);
        package = **shared;
        classes.assign(package.classes.begin(), package.classes.end());
        classes.insert(classes.end(), FlexClasses().begin(), FlexClasses().end());
        package.classes = classes;
        package.operators = FlexOperators();
        *shared = &package;
    }

    std::vector<const OzrPackageEntry*> all;
    OzrPackageEntry package{};
    std::vector<const OzrClassEntry*> classes;
};

} // namespace

std::span<const OzrPackageEntry* const> VisiblePackages() {
    static const PackagesWithGrid packages;
    return packages.all;
}
