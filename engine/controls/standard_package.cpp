#include "engine/controls/standard_package.h"

#include "engine/classes/packages.h"
#include "engine/classes/system/system_package.h"
#include "engine/controls/ozr_button.h"
#include "engine/controls/ozr_edit_box.h"
#include "engine/controls/ozr_label.h"
#include "engine/display/container/ozr_form.h"
#include "engine/display/object/ozr_root_base.h"

#include "engine/display/picture/ozr_image_list.h"

#include <algorithm>
#include <vector>

namespace {

constexpr const OzrClassEntry* classes[] = {
    &displayObjectClass, &focusObjectClass, &containerObjectClass,
    &editObjectClass,    &labelClass,       &buttonClass,
    &editBoxClass,       &formClass,        &rootClass,
};

constexpr const OzrClassEntry* extension4Classes[] = {&imageClass, &imageListClass};

} // namespace

const OzrPackageEntry standardPackage{
    .name = "Standard", .code = 0x5001, .classes = classes, .constants = messageBoxStyles};

constexpr OzrPackageEntry extension4Package{
    .name = "Extension4", .code = 0x5004, .classes = extension4Classes};

std::span<const OzrPackageEntry* const> FormPackages() {
    // The console's plain root gives way to the one that has a window.
    static const std::vector<const OzrPackageEntry*> packages = [] {
        std::vector<const OzrPackageEntry*> all(AllPackages().begin(), AllPackages().end());
        std::replace(all.begin(), all.end(), &plainRootPackage, &standardPackage);
        all.push_back(&extension4Package);
        return all;
    }();
    return packages;
}

bool RegisterControlClasses() {
    return OzrForm::RegisterFormClass();
}
