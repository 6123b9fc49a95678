// ozrform: runs a script with its forms, but without a screen, and can write the first form as an SVG file.
#include "engine/classes/member_rows.h"
#include "engine/controls/image/form_image.h"
#include "engine/controls/standard_package.h"
#include "engine/display/container/ozr_form.h"
#include "engine/display/object/ozr_root_base.h"
#include "engine/display/print/ozr_typesetter.h"
#include "engine/flexview/script/flex_package.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/files/files.h"
#include "platform/base/system/allocator.h"
#include "platform/base/system/process.h"
#include "tools/console/console_program.h"

#include <QApplication>
#include <QLoggingCategory>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

constexpr char usageText[] = "usage: ozrform [--image OUT.svg] FILE|URL\n";

// Its window is never shown.
class UnseenRoot : public OzrRootBase {
public:
    using OzrRootBase::OzrRootBase;

    DisplayPalette& Palette() override { return palette_; }
    FontCache& Fonts() override { return fonts_; }

    bool Create() override {
        constexpr char windowClass[] = "UnseenRoot";
        if (!plat::GetClassProc(windowClass)) plat::RegisterClassEx({.lpszClassName = windowClass});
        return BindWindow(plat::CreateWindowEx(0, windowClass, {}, plat::WS_POPUP, 0, 0, 1, 1, {})) &&
               OzrObject::Create();
    }
    bool Update() override { return true; }
    bool OnCreate() override { return true; }

private:
    DisplayPalette palette_;
    FontCache fonts_;
};

std::shared_ptr<const OzrClassCatalog> Classes() {
    static constexpr OzrClassCatalog::Override factories[] = {
        {.className = "root", .factory = MakeObject<UnseenRoot>}};
    static std::vector<const OzrPackageEntry*> packages(VisiblePackages().begin(), VisiblePackages().end());
    packages.push_back(&typesetterPackage);
    return OzrClassCatalog::Get(Edition::Design, 0, packages, factories);
}

OzrForm* FirstForm(OzrContext& context) {
    for (OzrDisplayObjectBase* child : static_cast<UnseenRoot*>(context.Root())->DisplayChildren())
        if (auto* form = dynamic_cast<OzrForm*>(child)) return form;
    return nullptr;
}

bool Complain(const std::string& name, const std::string& what) {
    std::fflush(stdout);
    std::fprintf(stderr, "%s: %s\n", name.c_str(), what.c_str());
    return false;
}

bool StoreImage(OzrContext& context, const std::string& script, const std::string& file) {
    OzrForm* form = FirstForm(context);
    if (!form) return Complain(script, "has no form");
    SvgExportHook hook(fs::absolute(file).parent_path());
    const std::optional<std::string> image = WriteFormImage(hook, *form);
    std::error_code error = image ? plat::WriteFile(file, *image) : std::error_code();
    if (image && !error) return true;
    Complain(file,
             "cannot be written: " + (image ? error.message() : "a picture of the form cannot be stored"));
    for (const std::string& picture : hook.writtenPictures) fs::remove(picture, error);
    return false;
}

} // namespace

int main(int count, char** words) {
    plat::KeepFreedMemory();
    plat::RaiseFileLimit();
    const bool wantsImage = count == 4 && words[1] == std::string_view("--image") && *words[2];
    ConsoleRun run{.script = count == 2 || wantsImage ? words[count - 1] : ""};
    if (run.script.empty() || run.script.starts_with("--"))
        return std::fputs(usageText, stderr), WrongSwitches;
    if (wantsImage)
        run.afterwards = [&](OzrContext& context) { return StoreImage(context, words[3], words[2]); };

    QLoggingCategory::setFilterRules("*.warning=false"); // about a desktop that nobody needs here
    char platformSwitch[] = "-platform", withoutScreen[] = "offscreen";
    char* qtWords[] = {words[0], platformSwitch, withoutScreen, nullptr};
    int qtCount = 3;
    const QApplication application(qtCount, qtWords);
    std::setlocale(LC_NUMERIC, "C");
    RegisterControlClasses();
    return RunOnConsole(std::move(run), Classes());
}
