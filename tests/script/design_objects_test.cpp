#include "designer/base/files/encodings.h"
#include "designer/script/objects/design_classes.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "platform/base/files/files.h"
#include "platform/ui/window/capture.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/testinput.h"
#include "tests/script/script_fixture.h"

#include <QApplication>
#include <QDialog>
#include <QTimer>
#include <filesystem>
#include <gtest/gtest.h>
#include <netinet/in.h>

namespace {

// A script whose objects have windows.
struct Shown : OpenScript<>, IScriptListener {
    explicit Shown(std::string first) : OpenScript(std::move(first)) {
        plat::HostWidget(window)->resize(400, 300);
        plat::HostWidget(window)->show();
        script.SetDesignWindow(window);
        script.AddListener(*this);
        settings.palette.assign(116, plat::RGB(1, 2, 3));
        settings.palette[4] = plat::RGB(200, 100, 50);
        EXPECT_TRUE(script.FollowEditor()) << output.text;
    }
    ~Shown() override {
        script.SetDesignWindow({});
        plat::DestroyWindow(window);
    }
    void OnExtentChanged(int width, int height) override { extent = {width, height}; }

    OzrDisplayObjectBase& View(const NamePath& path) {
        return static_cast<OzrDisplayObjectBase&>(Object(path));
    }
    bool Shows(const NamePath& path) { return plat::IsWindowVisible(View(path).GetWindowHandle()); }
    QImage Picture() {
        QApplication::processEvents();
        return plat::Grab(window);
    }

    const plat::HWND window = plat::CreateHost(nullptr);
    QSize extent;
};

// A server that no designed script may reach.
class Bystander {
public:
    Bystander() {
        sockaddr_in address{
            .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof address;
        auto* plain = reinterpret_cast<sockaddr*>(&address);
        EXPECT_FALSE(bind(socket_, plain, size) || listen(socket_, 8) || getsockname(socket_, plain, &size));
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    }
    ~Bystander() {
        EXPECT_LT(accept(socket_, nullptr, nullptr), 0) << "somebody has called";
        close(socket_);
    }

    std::string url;

private:
    const int socket_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
};

// Where an object of a visible class can live: the classes around it, which are its names as well.
NamePath PathOf(const OzrClassDescriptor& shown) {
    const std::map<std::string, std::string> owners = {
        {"TabForm", "TabFrame"}, {"CheckItem", "CheckBox"}, {"OptionItem", "OptionButton"}};
    if (!shown.IsDisplay() || shown.Name() == "root" || shown.Name() == "Form") return {"Form"};
    if (shown.Flags().topLevel) return {shown.Name()};
    if (!owners.contains(shown.Name())) return {"Form", shown.Name()};
    return {"Form", owners.at(shown.Name()), shown.Name()};
}

std::string ScriptWithObjectOf(const OzrClassDescriptor& shown) {
    const NamePath path = PathOf(shown);
    std::string text;
    for (const std::string& name : path)
        text += name + ' ' + name + (name == shown.Name() && shown.Flags().arrayOnly ? "[1] {" : " {");
    return text + std::string(path.size(), '}');
}

} // namespace

// The designer's resolver answers with nothing for what lies outside of its projects.
TEST(DesignObjects, PicturesThatOnlyARunCanFetchStayEmpty) {
    OpenScript open(
        "Image one; ImageList several; one.LoadImage(\"/none.png\"); several.LoadImage(\"/none.png\");");
    open.files->byPath["/none.png"] = "";
    EXPECT_TRUE(open.script.FollowEditor()) << open.output.text;
    EXPECT_EQ(open.ValueOf({"one"}, "Width") + open.ValueOf({"several"}, "IconCount"), "01");

    OpenScript other("Image one; one.LoadImage(\"/text.png\");");
    other.files->byPath["/text.png"] = "no picture";
    EXPECT_FALSE(other.script.FollowEditor());
}

TEST(DesignObjects, ShowWhateverTheScriptHides) {
    Shown open("Form F { X = 10; Y = 20; Width = 300; Height = 200;\n"
               "Button b { Visible = $FALSE; Active = $FALSE; X = 200; }\n"
               "Label filled { Visible = $FALSE; BgColor = 5; Width = 40; Height = 40; }\n"
               "Label empty { X = 50; Width = 40; Height = 40; } }");
    EXPECT_EQ(open.extent, QSize(318, 228));
    EXPECT_TRUE(open.Shows({"F", "b"}) && plat::IsWindowEnabled(open.View({"F", "b"}).GetWindowHandle()));
    const QImage picture = open.Picture();
    EXPECT_EQ(picture.pixel(30, 40), qRgb(200, 100, 50));
    EXPECT_NE(picture.pixel(70, 20), picture.pixel(71, 20)); // the dots around the empty label

    ASSERT_TRUE(open.Set({"F", "filled"}, "Y", "100") && open.Set({"F"}, "Width", "320"));
    EXPECT_EQ(open.Picture().pixel(30, 140), qRgb(200, 100, 50));
    EXPECT_NE(open.Picture().pixel(30, 40), qRgb(200, 100, 50));
    EXPECT_EQ(open.extent, QSize(338, 228));
}

TEST(DesignObjects, LetFormsUseWhatOnlyOtherDevicesHave) {
    Shown open("Form F { Width = 300; Height = 200; //.SetReLoginURL(\"http://a/\"); //.BackKeyMode = 1;\n"
               "//.SelectAllOnFocus = $TRUE; //.GetFocus();\n"
               "HtmlView h { Visible = $iOS != $ANDROID; } }");
    EXPECT_EQ(open.output.text, "");
    EXPECT_TRUE(open.Shows({"F"}) && open.Shows({"F", "h"}));
}

TEST(DesignObjects, HaveTheScrollBarsOfTheirProject) {
    Shown open("Form F { Width = 300; Height = 200; Label tall { Width = 280; Height = 400; }\n"
               "EditBox e; }");
    const auto client = [&](const NamePath& path) {
        return plat::GetClientRect(open.View(path).GetWindowHandle());
    };
    EXPECT_EQ(client({"F"}), (plat::RECT{0, 0, 284, 200}));
    const int textWidth = client({"F", "e"}).right;

    open.settings.scrollBarSize = 30; // the label no longer fits beside the bar
    open.script.SetDesignWindow({});
    open.script.SetDesignWindow(open.window);
    ASSERT_TRUE(open.script.FollowEditor());
    EXPECT_EQ(client({"F"}), (plat::RECT{0, 0, 270, 170}));
    EXPECT_EQ(client({"F", "e"}).right, textWidth - 14);
}

TEST(DesignObjects, HaveNoWindowsWithoutADesignWindow) {
    OpenScript open("Form F { Button b; }");
    ASSERT_TRUE(open.script.FollowEditor());
    EXPECT_FALSE(open.Object({"F", "b"}).IsCreated());
    EXPECT_FALSE(open.script.GetRootObject()->DesignPart()->IsEditable());
    EXPECT_EQ(open.script.GetTreeChildren(*open.script.GetRootObject()), std::vector{&open.Object({"F"})});
}

TEST(DesignObjects, ASelectedPageComesToTheFront) {
    Shown open("Form F { Width = 300; Height = 200; TabFrame t[2] { Width = 100; Height = 80; TabForm one;\n"
               "TabForm two { Visible = $FALSE; Button b; } } }");
    const auto shownPages = [&] {
        std::string names;
        for (OzrNode* frame = open.Object({"F", "t"}).FirstElement(); frame; frame = frame->NextElement())
            for (OzrDisplayObjectBase* page : static_cast<OzrDisplayObjectBase*>(frame)->DisplayChildren())
                if (plat::IsWindowVisible(page->GetWindowHandle())) names += page->Name() + ' ';
        return names;
    };
    EXPECT_EQ(shownPages(), "one one ");
    open.Select({{"F", "t", "two", "b"}});
    EXPECT_EQ(shownPages(), "two two ");
    ASSERT_TRUE(open.script.SetSelectionProperty("(Name)", {"c"})); // all objects are new
    EXPECT_EQ(shownPages(), "two two ");
}

TEST(DesignObjects, ListsGetTheirFirstItem) {
    Shown open("Form F {\n}");
    const auto add = [&](const char* name) {
        EXPECT_TRUE(open.script.InsertNewObject(*open.model->FindClass(name), {"F"}, {1, 1, 50, -1}))
            << open.output.text;
    };
    add("TabFrame");
    ASSERT_TRUE(open.script.SetSelectionProperty("Value", {"0"}));
    EXPECT_EQ(open.text, "Form F {\n\tTabFrame TabFrame1 {\n\t\tX = 1;\n\t\tY = 1;\n\t\tWidth = 50;\n"
                         "\t\tTabForm TabForm1;\n\t\tValue = 0;\n\t}\n}");
    for (const char* name : {"ListBox", "PulldownList", "CheckBox", "OptionButton", "FlexView"}) {
        add(name);
        EXPECT_EQ(open.script.GetTreeChildren(*open.script.Selection().First()).size(), 1u) << name;
    }
    EXPECT_NE(open.text.find("\t\tListItem ListItem1[0];\n"), std::string::npos);
}

TEST(DesignObjects, ADialogFollowsItsForm) {
    Shown open("Dialog D { X = 50; Width = 900; Title = \"Ask\"; Form F { Width = 200; Height = 100; } }");
    const plat::RECT dialog = open.View({"D"}).RectInRoot(), form = open.View({"D", "F"}).RectInRoot();
    EXPECT_EQ(dialog, (plat::RECT{0, 0, form.right + form.left, form.bottom + form.left}));
    EXPECT_EQ(QSize(form.Width(), form.Height()), QSize(200, 100));
    EXPECT_NE(open.Picture().pixel(150, 10), open.Picture().pixel(150, 80)); // its caption
    ASSERT_TRUE(open.Set({"D", "F"}, "Width", "250"));
    EXPECT_EQ(open.extent, QSize(dialog.right + 58, dialog.bottom + 8));
}

// What the table names exists, and what can be declared on a form has the designer's side, copies included.
TEST(DesignObjects, EveryVariantIsMadeAndCopied) {
    OpenScript open("Form F;");
    open.settings.target.apiWord = 0;
    ASSERT_TRUE(open.script.FollowEditor());
    DesignContext& context = *open.script.Context();
    for (const auto& each : DesignFactories())
        EXPECT_TRUE(context.Classes().FindClass(each.className)) << each.className;
    context.Classes().ForEachClass([&](const OzrClassDescriptor& each) {
        const bool isNamed =
            std::ranges::count(DesignFactories(), each.Name(), &OzrClassCatalog::Override::className);
        if (!each.factory || (!isNamed && !each.IsDisplay())) return;
        const auto made = NodeRef<OzrObject>::Adopt(context.Objects().CreateObject(each, "made"));
        ASSERT_TRUE(made->DesignPart()) << each.Name();
        const auto copy = NodeRef<>::Adopt(made->Clone());
        EXPECT_TRUE(each.Flags().topLevel || (copy && typeid(*copy) == typeid(*made))) << each.Name();
    });
}

TEST(DesignObjects, NoMethodReachesOutside) {
    const plat::TempFolder folder;
    const std::string file = folder.Name() + "/file", program = folder.Name() + "/program";
    ASSERT_FALSE(plat::WriteFile(file, "kept") || plat::WriteFile(program, "#!/bin/sh\nrm " + file + '\n'));
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    int dialogs = 0;
    QTimer watcher;
    QObject::connect(&watcher, &QTimer::timeout, [&] {
        if (auto* box = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            box && box->inherits("QMessageBox"))
            dialogs++, box->reject();
    });
    watcher.start(20);

    const Bystander server;
    Shown open("Form F;");
    std::set<const OzrMethodEntry*> called;
    open.model->ForEachClass([&](const OzrClassDescriptor& each) {
        const std::string& name = each.Name();
        if (!each.factory) return;
        ASSERT_TRUE(open.script.ApplySource(ScriptWithObjectOf(each)));
        DesignContext& context = *open.script.Context();
        if (!each.IsDisplay()) { // scripts get many of them only as results
            const auto made = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName(name, "o"));
            context.Root()->InsertBefore(*made, nullptr);
        }
        const std::string receiver = name == "root"     ? "//."
                                     : each.IsDisplay() ? GetObjectPath(PathOf(each)) + '.'
                                                        : "o.";
        std::string text, last;
        for (const auto* table : {&each.Members().methods, &each.Members().staticMethods})
            for (const OzrMethodEntry* method : table->Rows())
                for (const std::string& first : {file, program, "file://" + file, server.url + '/'}) {
                    std::string arguments;
                    for (int i = 0; i < std::max<int>(method->minArguments, method->maxArguments != 0); i++)
                        arguments += i == 0 ? '"' + first + '"' : ", 2";
                    (method->id == MethodId::Delete ? last : text) +=
                        "try { " + receiver + method->name + '(' + arguments + "); } catch (e) { }\n";
                    called.insert(method);
                }
        context.Run(text + last, open.GetScriptUrl());
        open.script.Unload();
    });
    open.model->ForEachClass([&](const OzrClassDescriptor& each) {
        for (const auto* table : {&each.Members().methods, &each.Members().staticMethods})
            for (const OzrMethodEntry* method : table->Rows())
                EXPECT_TRUE(called.contains(method)) << each.Name() << '.' << method->name;
    });
    EXPECT_EQ(dialogs, 0);
    EXPECT_EQ(plat::ReadFile(file), "kept");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Name()), {}), 2);
    EXPECT_EQ(open.output.text, ""); // every script ran to its end
}

// Sessions send nothing in a design context.
TEST(DesignObjects, EveryRequestGoesToTheResolver) {
    const char* const requests[] = {
        "import @;",
        "F.Get(@);",
        "F.label.SetImage(@);",
        "F.image.loadImage(@);",
        "var table = new CSVDocument(); table.get(@);",
        "var tree = new JSONDocument(); tree.get(@);",
    };
    const Bystander server;
    Shown open("Form F;");
    open.settings.previewUrl = server.url + "/app/";
    for (int number = 0; const char* request : requests) {
        const std::string path = "/asked" + std::to_string(number++) + ".ozr";
        open.script.ApplySource(
            "Form F { Image image; ImageLabel label; }" +
            QString(request).replace('@', FromUtf8('"' + server.url + path + '"')).toStdString());
        EXPECT_TRUE(open.files->asked.contains(path)) << request << '\n' << open.output.Take();
    }
}
