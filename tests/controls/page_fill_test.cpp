// Inside a page, a table fills a list only as far as it shows. No class of the product is such a page.
#include "engine/classes/member_rows.h"
#include "engine/controls/standard_package.h"
#include "engine/display/object/ozr_root_base.h"
#include "engine/vm/context/ozr_context.h"

#include <gtest/gtest.h>

namespace {

class Root : public OzrRootBase {
public:
    using OzrRootBase::OzrRootBase;
    DisplayPalette& Palette() override { return palette_; }
    FontCache& Fonts() override { return fonts_; }

private:
    DisplayPalette palette_;
    FontCache fonts_;
};

// Prints the titles of the items in its control.
class Page : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        if (id != 900) return OzrDisplayObjectMethod::CallMethod(id, arguments, result);
        std::string titles;
        for (OzrNode* item = FirstChild()->FirstChild()->FirstElement(); item; item = item->NextElement())
            if (OzrData title; AsObject(item)->GetProperty(DisplayId::Title, title))
                titles += title.GetText();
        ContextOf(*this).Print(titles + "|");
        return true;
    }
};

constexpr OzrPropertyEntry pageProperties[] = {{.name = "Value", .id = PropertyId::Value},
                                               {.name = "Number", .id = 112, .type = OzrDataType::Integer}};
constexpr OzrMethodEntry pageMethods[] = {Changes("ShowPage", 900, "void")};
constexpr OzrClassEntry pageClass{
    .name = "Page",
    .kind = ClassKind::Container,
    .flags = {.attachable = true, .topLevel = true, .innerDisplay = true, .arrayedChildren = true},
    .baseClass = "Object",
    .factory = MakeObject<Page>,
    .properties = pageProperties,
    .methods = pageMethods};
constexpr const OzrClassEntry* classes[] = {&pageClass};
constexpr OzrPackageEntry pagePackage{.name = "Test", .classes = classes};
constexpr OzrClassCatalog::Override factories[] = {{.className = "root", .factory = MakeObject<Root>}};

std::span<const OzrPackageEntry* const> PackagesWithPage() {
    static std::vector<const OzrPackageEntry*> all(FormPackages().begin(), FormPackages().end());
    if (all.back() != &pagePackage) all.push_back(&pagePackage);
    return all;
}

class PageFill : public testing::Test, public OzrShell {
protected:
    bool PostShellMessage(std::unique_ptr<ShellMessage> message) override {
        if (const auto* error = dynamic_cast<ShellError*>(message.get())) ADD_FAILURE() << error->text;
        return true;
    }
    void TearDown() override { context_.StopVm(); }

    std::string PagesOf(const std::string& control) {
        std::string printed;
        context_.printOutput = [&](std::string_view line) { printed += line; };
        const std::string source =
            "Page page { " + control + " }\n" +
            "page.c.items << csv (Title) {\na\nb\nc\nd\ne\nf\ng\n};\npage.ShowPage();\n";
        context_.RunSource(source, {.url = "test", .resourceId = "id"})
            ->WaitFor(std::chrono::milliseconds(0));
        return printed;
    }

    OzrClassManager classes_{OzrClassCatalog::Get(Edition::Run, 0, PackagesWithPage(), factories)};
    OzrContext context_{*this, classes_};
};

} // namespace

TEST_F(PageFill, TurnsWhenACheckBoxIsFull) {
    EXPECT_EQ(PagesOf("CheckBox c { Height = 65; CheckItem items[] { Height = 20; } }"), "abc|def|g|");
}

TEST_F(PageFill, TurnsWhenAListBoxIsFull) {
    EXPECT_EQ(PagesOf("ListBox c { Height = 56; ListItem items[]; }"), "abc|def|g|");
}
