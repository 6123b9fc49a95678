#include "engine/controls/standard_package.h"

#include "engine/classes/csv_package.h"
#include "engine/classes/json_package.h"
#include "engine/classes/runtime_package.h"
#include "engine/classes/system_package.h"
#include "engine/controls/ozr_button.h"
#include "engine/controls/ozr_edit_box.h"
#include "engine/controls/ozr_label.h"
#include "engine/display/ozr_form.h"
#include "engine/display/ozr_root_base.h"

namespace {

constexpr const OzrClassEntry* classes[] = {
    &displayObjectClass, &focusObjectClass, &containerObjectClass,
    &editObjectClass,    &labelClass,       &buttonClass,
    &editBoxClass,       &formClass,        &rootClass,
};

} // namespace

const OzrPackageEntry standardPackage{.name = "Standard", .code = 0x5001, .classes = classes};

std::span<const OzrPackageEntry* const> FormPackages() {
    static constexpr const OzrPackageEntry* packages[] = {&systemPackage, &runtimePackage, &csvPackage,
                                                          &jsonPackage, &standardPackage};
    return packages;
}

bool RegisterControlClasses() {
    return OzrForm::RegisterFormClass();
}
