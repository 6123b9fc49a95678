#include "tests/core/test_context.h"

#include <gtest/gtest.h>

namespace {

OzrData Text(std::string_view text) {
    OzrData value;
    value.SetString(text);
    return value;
}

OzrData Number(double number) {
    OzrData value;
    value.SetNumber(number);
    return value;
}

class ObjectTest : public testing::Test {
protected:
    std::string Read(OzrObject& object, int property) {
        OzrData value;
        return object.GetProperty(property, value) ? value.GetText() : "none";
    }
    // What a call gives, or the error that it raises.
    std::string Call(OzrObject& object, int method, std::vector<OzrData> arguments = {}) {
        context.lastError = 0;
        OzrData result;
        if (!object.CallMethod(method, arguments, result))
            return "error " + std::to_string(context.lastError);
        if (!result.IsReference()) return result.GetText();
        return result.Node() ? result.Node()->GetPath() : "nothing";
    }
    static OzrData Reference(OzrObject& object) {
        OzrData value;
        value.SetReference(&object);
        return value;
    }

    TestContext context;
};

TEST_F(ObjectTest, PropertiesKeepTheirTypes) {
    OzrObject& number = context.Add("Number", "n");
    OzrObject& date = context.Add("Date", "d");
    OzrObject& string = context.Add("String", "s");
    context.changes.clear();
    struct Case {
        OzrObject& object;
        int property;
        OzrData stored;
        const char* read;
        bool changes;
    };
    const Case cases[] = {
        {number, 0, Text("12"), "12", true},
        {number, 0, Number(12), "12", false},
        {string, 0, Number(12), "12", true},
        {string, 0, Text("12"), "12", false},
        {string, 50, Text("9.9"), "9.9", true},
        {number, 24, Number(5), "1", true}, // true is true
        {number, 24, Number(7), "1", false},
        {number, 24, Number(0), "0", true},
        {number, 60, Text("a"), "a", true}, // takes anything, and is changed by every store
        {number, 60, Text("a"), "a", true},
        {number, 60, Number(3), "3", true},
        {number, 61, Number(3), "0", true}, // volatile
        {date, 0, Text("2021/12/14"), "2021/12/14", true},
    };
    for (const Case& each : cases) {
        context.changes.clear();
        ASSERT_TRUE(each.object.SetProperty(each.property, each.stored, false));
        EXPECT_EQ(Read(each.object, each.property), each.read) << each.property;
        EXPECT_EQ(!context.changes.empty(), each.changes) << each.property << " " << each.stored.GetText();
    }
    EXPECT_FALSE(number.SetProperty(999, Number(1), false));
}

TEST_F(ObjectTest, ScriptsMayOnlyDoWhatPropertiesAllow) {
    OzrObject& object = context.Add("Number", "n");
    const auto store = [&](int property) {
        context.lastError = 0;
        object.SetPropertyFromScript(property, Number(1));
        return context.lastError;
    };
    EXPECT_EQ(store(63), 0);
    EXPECT_EQ(store(64), 145);
    object.Create();
    EXPECT_EQ(store(63), 144);
    EXPECT_EQ(context.errorTexts, "Number|Early");
    EXPECT_EQ(store(999), 355);
    OzrData value;
    context.lastError = 0;
    EXPECT_FALSE(object.GetPropertyFromScript(63, value));
    EXPECT_EQ(context.lastError, 110);
    EXPECT_FALSE(object.GetPropertyFromScript(999, value)); // an error is pending already
    EXPECT_EQ(context.lastError, 110);
}

TEST_F(ObjectTest, ChangesAreToldByEventsAndBindings) {
    OzrObject& object = context.Add("Number", "n");
    object.SetProperty(PropertyId::UseChange, Number(1), false);
    context.changes.clear();
    object.SetProperty(0, Number(4), true);
    ASSERT_EQ(context.events.size(), 2u);
    EXPECT_EQ(Read(*context.events[0], 0), "3");
    EXPECT_EQ(Read(*context.events[0], PropertyId::EventProperty), "0");
    EXPECT_EQ(Read(*context.events[1], 0), "11");
    EXPECT_TRUE(context.changes.empty());
    object.SetProperty(0, Number(4), true); // no real change
    EXPECT_EQ(context.events.size(), 2u);
    object.SetProperty(0, Number(5), false);
    EXPECT_EQ(context.changes, std::vector<std::string>{"root.n:0"});
    object.SetPropertyFromView(0, Number(6));
    EXPECT_FALSE(object.GetPropertyEntry(0)->isPending);
}

TEST_F(ObjectTest, CopiesAreIndependent) {
    OzrObject& object = context.Add("String", "s");
    object.SetProperty(0, Text("one"), false);
    object.SetProperty(50, Text("f"), false);
    const auto copy = NodeRef<OzrObject>::Adopt(AsObject(object.Clone()));
    object.SetProperty(0, Text("two"), false);
    object.SetProperty(50, Text("g"), false);
    EXPECT_EQ(Read(*copy, 0) + Read(*copy, 50), "onef");
    EXPECT_FALSE(context.Make("Array")->Clone()); // no copy without its own fields
}

TEST_F(ObjectTest, EveryObjectHasTheCommonMethods) {
    OzrObject& form = context.Add("Form", "form");
    OzrObject& inner = context.Add("Record", "inner", -1, &form);
    OzrObject& name = context.Add("String", "name", -1, &inner);
    name.SetProperty(0, Text("Ann"), false);
    context.Add("Function", "OnClicked", -1, &inner);
    OzrData recordClass;
    recordClass.SetClass(context.Classes().FindClass("Record"));

    EXPECT_EQ(Call(inner, MethodId::FindChild, {Text("NAME")}), "root.form.inner.name");
    EXPECT_EQ(Call(form, MethodId::FindChild, {recordClass}), "root.form.inner");
    EXPECT_EQ(Call(form, MethodId::FindChild, {Text("name")}), "nothing");
    EXPECT_EQ(Call(name, MethodId::FindObject, {Text("form"), Number(1)}), "root.form");
    EXPECT_EQ(Call(inner, MethodId::FindObject, {Text("inner"), Number(2)}), "root.form.inner");
    EXPECT_EQ(Call(form, MethodId::FindObject, {Text("form"), Number(3)}), "root.form");
    EXPECT_EQ(Call(name, MethodId::FindObject, {Text("OnClicked"), Number(3)}), "root.form.inner.OnClicked");

    OzrData result, key = Text("name");
    ASSERT_TRUE(inner.CallMethod(MethodId::GetChildObjects, {}, result));
    OzrObject& list = *AsObject(result.Node());
    OzrData item;
    const OzrOperatorEntry& index = *list.Class().indexOperator;
    ASSERT_TRUE(index.function(context, index, list, key, item));
    EXPECT_EQ(item.HandleTarget().Node(), &name);
    key = Text("OnClicked");
    index.function(context, index, list, key, item);
    EXPECT_TRUE(item.HandleTarget().IsNull());

    EXPECT_EQ(Call(inner, MethodId::ClearChild), "undefined");
    EXPECT_EQ(Read(name, 0), "");
    EXPECT_EQ(Call(inner, MethodId::DeleteChild), "undefined");
    EXPECT_TRUE(name.IsDeleted());
    EXPECT_EQ(Call(inner, 777), "error 337");

    TestContext design(Edition::Design);
    OzrObject& kept = design.Add("Record", "kept");
    EXPECT_FALSE(kept.CallMethod(MethodId::Delete, {}, result));
    EXPECT_EQ(design.lastError, 337);
    EXPECT_EQ(design.errorTexts, "Delete");
}

TEST_F(ObjectTest, AppendTakesAnObjectIntoTheTreeOnce) {
    OzrObject& form = context.Add("Form", "form");
    const auto record = context.Make("Record"), other = context.Make("Record");
    EXPECT_EQ(Call(form, MethodId::Append, {Number(1)}), "error 334");
    EXPECT_EQ(Call(form, MethodId::Append, {Reference(*record), Text("r")}), "undefined");
    EXPECT_EQ(record->GetPath(), "root.form.r");
    EXPECT_EQ(Call(form, MethodId::Append, {Reference(*record)}), "error 336");
    EXPECT_EQ(Call(form, MethodId::Append, {Reference(*record), Text("x")}), "error 357");
    EXPECT_EQ(Call(form, MethodId::Append, {Reference(*other), Text("R")}), "error 335");
    EXPECT_EQ(other->Name(), "");
    EXPECT_EQ(Call(*other, MethodId::Append, {Reference(*other), Text("self")}), "error 336");

    // One made with elements keeps just these.
    const auto array = NodeRef<OzrObject>::Adopt(context.Objects().CreateArrayObject("String", "", 4));
    context.Objects().AppendElements(*array, nullptr, 4);
    EXPECT_EQ(Call(form, MethodId::Append, {Reference(*array), Text("a")}), "undefined");
    EXPECT_EQ(array->CountLivingElements(), 4u);
    EXPECT_EQ(Call(*array, MethodId::Insert), "undefined");
    EXPECT_EQ(Call(*AsObject(array->LivingElement(0)), MethodId::Insert, {Number(2)}), "undefined");
    EXPECT_EQ(array->CountLivingElements(), 7u);
    EXPECT_EQ(Call(*array, MethodId::Truncate), "undefined");
    EXPECT_EQ(array->CountLivingElements(), 0u);
    EXPECT_EQ(Call(form, MethodId::Truncate), "error 337");
}

TEST_F(ObjectTest, FunctionsHideEachOther) {
    OzrClassManager& classes = context.Classes();
    const OzrClassDescriptor& record = *classes.FindClass("Record");
    const auto& package = classes.RegisterPackage(std::make_unique<OzrPackageDescriptor>());
    const auto& base = classes.RegisterClass(package, std::make_unique<OzrClassDescriptor>("Base", record));
    const auto& derived =
        classes.RegisterClass(package, std::make_unique<OzrClassDescriptor>("Derived", base));
    OzrObject& object = context.Add("Record", "o");
    const auto add = [&](const OzrClassDescriptor* owner, uint32_t module) {
        auto& function = static_cast<TestFunction&>(context.Add("Function", "f", -1, &object));
        function.origin = {owner, module, owner != nullptr};
        return &function;
    };
    const auto found = [&] { return context.Objects().FindChildObject(object, "F"); };
    OzrObject* ofDerived = add(&derived, 2);
    add(&base, 3);
    EXPECT_EQ(found(), ofDerived);
    OzrObject* own = add(nullptr, 1);
    EXPECT_EQ(found(), own);
    OzrObject* newer = add(nullptr, 4);
    add(nullptr, 3);
    EXPECT_EQ(found(), newer);
    context.Objects().DeleteObject(*newer);
    EXPECT_NE(found(), newer);
    EXPECT_EQ(context.Objects().FindConstructor(object, derived), ofDerived);
    EXPECT_EQ(context.Objects().FindObjectByPath("root.o.Derived::f").get(), ofDerived);
}

TEST_F(ObjectTest, MembersAreResolvedInOrder) {
    OzrObject& array = context.Add("Number", "a", 2);
    context.Add("Record", "Format", -1, &array);
    struct Case {
        OzrObject& object;
        const char* name;
        ReferenceKind kind;
        int id;
    };
    OzrObject& element = *AsObject(array.FirstElement());
    OzrObject& string = context.Add("String", "s");
    const Case cases[] = {{array, "format", ReferenceKind::Object, 0},
                          {array, "length", ReferenceKind::Property, 15},
                          {array, "Truncate", ReferenceKind::Method, 3},
                          {element, "INDEX", ReferenceKind::Property, 16},
                          {element, "insert", ReferenceKind::Method, 2},
                          {string, "length", ReferenceKind::Object, 0},
                          {string, "value", ReferenceKind::Property, 0},
                          {string, "Name", ReferenceKind::Property, 1},
                          {string, "Class", ReferenceKind::Property, 31},
                          {string, "append", ReferenceKind::Method, 18},
                          {string, "fromCharCode", ReferenceKind::StaticMethod, 131}};
    for (const Case& each : cases) {
        const OzrData member = context.Objects().ResolveMember(each.object, each.name);
        EXPECT_EQ(member.Kind(), each.kind) << each.name;
        EXPECT_EQ(member.Index(), each.id) << each.name;
    }
    EXPECT_EQ(context.Objects().ResolveMember(string, "length").Node(), nullptr);
    TestContext old(Edition::Run, 512);
    EXPECT_FALSE(old.Objects().ResolveMember(old.Add("String", "s"), "ClassName").Node());
}

TEST_F(ObjectTest, PathsLeadToObjects) {
    OzrObject& form = context.Add("Form", "form");
    OzrObject& rows = context.Add("Record", "rows", 4, &form);
    context.Add("String", "title", -1, &rows);
    context.Objects().DeleteObject(*AsObject(rows.LivingElement(1)));
    OzrObject& package = context.Add("Record", "Tools", -1, context.Global());
    context.Add("Number", "n", -1, &package);
    char handle[32];
    std::snprintf(handle, sizeof handle, "0x%8.8x.title", rows.LivingElement(0)->Identity());
    context.frameLocal = Number(7);

    const std::pair<std::string, const OzrObject*> cases[] = {
        {"", context.Root()},
        {"root", context.Root()},
        {"root.", context.Root()},
        {"//.form", &form},
        {"root.form.rows", &rows},
        {"root.form.rows[]", &rows},
        {"root.form.rows[2]", AsObject(rows.LastElement())}, // the second one is deleted
        {"root.form.rows[2].title", AsObject(rows.LastElement()->FirstChild())},
        {"root.form." + std::to_string(rows.Identity()), &rows},
        {"Tools.n", AsObject(package.FirstChild())},
        {handle, AsObject(rows.FirstElement()->FirstChild())},
        {"root.form.rows[9]", nullptr},
        {"root..form", nullptr},
        {"root.form.rows title", nullptr},
        {"nowhere.x", nullptr},
    };
    for (const auto& [path, object] : cases)
        EXPECT_EQ(context.Objects().FindObjectByPath(path).get(), object) << path;
    const auto wrapped = context.Objects().FindObjectByPath("0x00000001:3");
    ASSERT_TRUE(wrapped);
    EXPECT_EQ(wrapped->Class().Name() + Read(*wrapped, 0), "Number7");
}

TEST_F(ObjectTest, EventsAndExceptionsAreObjects) {
    OzrObjectManager& objects = context.Objects();
    OzrObject& form = context.Add("Form", "form");
    const auto name = [&](OzrObject* target, int code) {
        const auto event = NodeRef<OzrObject>::Adopt(objects.CreateEventObject(target, code));
        return Read(*event, PropertyId::EventName);
    };
    EXPECT_EQ(name(&form, 22), "Clicked");
    EXPECT_EQ(name(&form, 5003), "UserEvent003");
    EXPECT_EQ(name(nullptr, 7), "SystemEvent007");
    EXPECT_EQ(name(&form, 7), "");
    const auto exception = NodeRef<OzrObject>::Adopt(objects.CreateExceptionObject("App", 12));
    EXPECT_EQ(Read(*exception, 0) + Read(*exception, 19), "App-12 12");
    EXPECT_FALSE(objects.CreateObjectByClassName("Row", ""));
    EXPECT_EQ(context.lastError, 305);
    EXPECT_FALSE(objects.CreateObjectByClassName("Nobody", ""));
    EXPECT_EQ(context.lastError, 304);
}

TEST_F(ObjectTest, PlacesAreChecked) {
    OzrObject& form = context.Add("Form", "form");
    OzrObject& button = context.Add("Button", "b", -1, &form);
    OzrObject& list = context.Add("List", "l", -1, &form);
    OzrObject& record = context.Add("Record", "r", -1, &form);
    OzrObject& gone = context.Add("Record", "gone", -1, &form);
    context.Objects().DeleteObject(gone);
    const auto loose = context.Make("Record");
    struct Case {
        OzrObject& parent;
        const char* child;
        int arrayIndex;
        const char* value;
        int error;
    };
    const Case cases[] = {
        {form, "Button", -1, nullptr, 0},     {form, "Button", 3, nullptr, 0},
        {form, "Row", -1, nullptr, 141},      {form, "Row", 2, nullptr, 0},
        {gone, "String", -1, nullptr, 166},   {form, "Object", -1, nullptr, 363},
        {record, "Button", -1, nullptr, 127}, {button, "Button", -1, nullptr, 127},
        {*loose, "Form", -1, nullptr, 391},   {*context.Global(), "Button", -1, nullptr, 383},
        {form, "Item", -1, nullptr, 138},     {list, "Button", -1, nullptr, 138},
        {list, "Item", -1, nullptr, 0},       {list, "Item", 2, nullptr, 167},
        {form, "Number", -1, "String", 176},  {form, "Number", -1, "Number", 0},
        {form, "Button", -1, "Record", 137},
    };
    OzrClassManager& classes = context.Classes();
    for (const Case& each : cases) {
        context.lastError = 0;
        const OzrClassDescriptor* value = each.value ? classes.FindClass(each.value) : nullptr;
        const bool allowed = context.Objects().CheckChildAllowed(each.parent, *classes.FindClass(each.child),
                                                                 value, each.arrayIndex);
        EXPECT_EQ(context.lastError, each.error) << each.parent.Name() << " " << each.child;
        EXPECT_EQ(allowed, each.error == 0);
    }
    context.Add("Item", "i", -1, &list);
    EXPECT_FALSE(context.Objects().CheckChildAllowed(list, *classes.FindClass("Item"), nullptr, -1));
    EXPECT_EQ(context.lastError, 169);

    std::string className = "Number", valueType;
    EXPECT_TRUE(context.Objects().NormalizeChildClassName(list.Class(), className, valueType));
    EXPECT_EQ(className + valueType, "ItemNumber");
}

TEST_F(ObjectTest, ViewsFollowTheTree) {
    OzrObjectManager& objects = context.Objects();
    OzrObject& root = *context.Root();
    OzrObject& form = context.Add("Form", "form");
    const char* names[] = {"b3", "b1", "b2"};
    for (const char* name : names) {
        OzrObject& button = context.Add("Button", name, -1, &form);
        button.SetProperty(PropertyId::TabIndex, Number(name[1] - '0'), false);
    }
    OzrObject& text = context.Add("String", "s", -1, &form);
    OzrObject& array = context.Add("Button", "a", 3, &form);
    ASSERT_TRUE(objects.SyncViews(root));
    EXPECT_TRUE(text.IsCreated() && form.IsCreated() && AsObject(array.FirstElement())->IsCreated());
    EXPECT_FALSE(array.IsCreated() || root.IsChanged() || text.IsChanged());
    EXPECT_EQ(form.FirstChild(), &text); // what does not show comes first
    EXPECT_EQ(text.NextSibling(), &array);
    EXPECT_EQ(array.NextSibling()->Name(), "b1");
    EXPECT_EQ(form.LastChild()->Name(), "b3");

    const NodeRef<OzrObject> held(&text);
    objects.DeleteObject(text);
    objects.DeleteObject(*AsObject(array.FirstElement()));
    EXPECT_EQ(text.Parent(), &form);
    EXPECT_EQ(objects.FindChildObject(form, "s"), nullptr);
    EXPECT_TRUE(root.IsChanged());
    ASSERT_TRUE(objects.SyncViews(root));
    EXPECT_EQ(text.Parent(), nullptr);
    EXPECT_FALSE(text.IsCreated());
    EXPECT_EQ(array.FirstElement()->NextElement(), array.LastElement());
    objects.DeleteObject(form);
    ASSERT_TRUE(objects.SyncViews(root));
    EXPECT_EQ(objects.CollectGarbage(0, true), 3u); // root, global and the text in our hands
}

TEST_F(ObjectTest, DumpNamesPropertiesAndPlace) {
    OzrObject& button = context.Add("Button", "ok");
    button.SetProperty(PropertyId::X, Number(5), false);
    char* text = nullptr;
    size_t size = 0;
    std::FILE* file = open_memstream(&text, &size);
    button.Dump(file);
    std::fclose(file);
    const std::string dump(text, size);
    std::free(text);
    char node[64];
    std::snprintf(node, sizeof node, "node:\tname:ok addr:%8.8x rc:1 tp:0 s:0 sc:0\n", button.Identity());
    EXPECT_TRUE(dump.starts_with(node)) << dump;
    EXPECT_NE(dump.find("class:\tButton\ndsp: x:5 y:0 w:0 h:0\nprop:\t6 Value \nprop:\t3 X 5\n"),
              std::string::npos)
        << dump;
}

} // namespace
