#include "engine/controls/standard_package.h"

#include "engine/classes/packages.h"
#include "engine/classes/runtime/runtime_package.h"
#include "engine/classes/system/system_package.h"
#include "engine/controls/buttons/ozr_image_button.h"
#include "engine/controls/choices/ozr_check_box.h"
#include "engine/controls/choices/ozr_list_box.h"
#include "engine/controls/choices/ozr_option_button.h"
#include "engine/controls/choices/ozr_pulldown_list.h"
#include "engine/controls/fields/ozr_date_edit.h"
#include "engine/controls/fields/ozr_edit_box.h"
#include "engine/controls/fields/ozr_mask_edit.h"
#include "engine/controls/fields/ozr_number_edit.h"
#include "engine/controls/fields/ozr_text_box.h"
#include "engine/controls/labels/ozr_group_box.h"
#include "engine/controls/labels/ozr_image_label.h"
#include "engine/controls/labels/placeholders.h"
#include "engine/controls/tabs/ozr_tab_frame.h"
#include "engine/display/container/ozr_dialog.h"
#include "engine/display/container/ozr_form.h"
#include "engine/display/object/ozr_root_base.h"
#include "engine/display/picture/ozr_image_list.h"
#include "svg/document/svg_document.h"

#include <algorithm>
#include <vector>

namespace {

constexpr const OzrClassEntry* classes[] = {
    &displayObjectClass, &containerObjectClass,
    &focusObjectClass,   &editObjectClass,
    &labelClass,         &buttonClass,
    &textBoxClass,       &editBoxClass,
    &optionButtonClass,  &optionItemClass,
    &checkBoxClass,      &checkItemClass,
    &listBoxClass,       &listItemClass,
    &pulldownListClass,  &pulldownItemClass,
    &formClass,          &rootClass,
    &dialogClass,
};

constexpr const OzrClassEntry* extension3Classes[] = {&numberEditClass, &dateEditClass, &tabFrameClass,
                                                      &tabFormClass};
constexpr const OzrClassEntry* extension4Classes[] = {&maskEditClass,   &groupBoxClass, &imageButtonClass,
                                                      &imageLabelClass, &imageClass,    &imageListClass};
constexpr const OzrClassEntry* extension5Classes[] = {&htmlViewClass, &canvasViewClass};

constexpr OzrPackageEntry extensionPackages[] = {
    {.name = "Extension3", .code = 0x5003, .classes = extension3Classes},
    {.name = "Extension4", .code = 0x5004, .classes = extension4Classes},
    {.name = "Extension5", .code = 0x5005, .classes = extension5Classes},
};

// Below this room the scanner's view is only a name.
const OzrPackageEntry& RuntimePackageWithView() {
    static std::vector<const OzrClassEntry*> all(runtimePackage.classes.begin(),
                                                 runtimePackage.classes.end());
    static OzrPackageEntry package = runtimePackage;
    std::ranges::replace_if(
        all,
        [](const OzrClassEntry* row) { return std::string_view(row->name) == codeScannerViewClass.name; },
        &codeScannerViewClass);
    package.classes = all;
    return package;
}

} // namespace

const OzrPackageEntry standardPackage{
    .name = "Standard", .code = 0x5001, .classes = classes, .constants = messageBoxStyles};

std::span<const OzrPackageEntry* const> FormPackages() {
    RegisterSvgNames(); // before any document that may become a background
    // The console's plain root gives way to the one that has a window.
    static const std::vector<const OzrPackageEntry*> packages = [] {
        std::vector<const OzrPackageEntry*> all(AllPackages().begin(), AllPackages().end());
        std::replace(all.begin(), all.end(), &plainRootPackage, &standardPackage);
        std::replace(all.begin(), all.end(), &runtimePackage, &RuntimePackageWithView());
        for (const OzrPackageEntry& extension : extensionPackages) all.push_back(&extension);
        return all;
    }();
    return packages;
}

bool RegisterControlClasses() {
    return OzrForm::RegisterFormClass();
}
