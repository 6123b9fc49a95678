// How long objects take to make, find and drop: run the release build.
#include "bench/measure.h"
#include "tests/core/test_context.h"

int main() {
    TestContext context;
    context.keepsChanges = false;
    OzrObjectManager& objects = context.Objects();
    const OzrClassManager& classes = context.Classes();
    const OzrClassDescriptor& number = *classes.FindClass("Number");
    OzrObject& small = context.Add("Record", "small");
    OzrObject& large = context.Add("Record", "large");
    for (int i = 0; i < 5; i++) context.Add("Number", "n" + std::to_string(i), -1, &small);
    for (int i = 0; i < 5000; i++) context.Add("Number", "n" + std::to_string(i), -1, &large);
    OzrData value;

    MeasureOperation("make and drop a Number", [&](int i) {
        value.SetInteger(i);
        const auto object = NodeRef<OzrObject>::Adopt(objects.CreateObject(number, {}));
        object->Initialize({&value, 1});
        if (i % 1000 == 0) objects.CollectGarbage(80, false);
    });
    objects.CollectGarbage(0, true);
    MeasureOperation("make, append and delete a child", [&](int i) {
        const auto object = NodeRef<OzrObject>::Adopt(objects.CreateObject(number, "child"));
        objects.AttachChild(small, *object, -1);
        small.RemoveChild(*object);
        if (i % 1000 == 0) objects.CollectGarbage(80, false);
    });
    objects.CollectGarbage(0, true);
    MeasureOperation("count a reference up and down", [&](int) { Use(NodeRef<OzrObject>(&small)); });
    MeasureOperation("find one child of 5", [&](int) { Use(objects.FindChildObject(small, "n3")); });
    MeasureOperation("find one child of 5,000", [&](int) { Use(objects.FindChildObject(large, "n4321")); });
    const NameKey known("n4321");
    MeasureOperation("find one child of 5,000, hash known",
                     [&](int) { Use(objects.FindChildObject(large, known)); });
    MeasureOperation("resolve a property", [&](int) { Use(objects.ResolveMember(small, "value")); });
    MeasureOperation("resolve a method", [&](int) { Use(objects.ResolveMember(small, "FindChild")); });
    MeasureOperation("read a property", [&](int) { Use(small.GetProperty(0, value)); });
    MeasureOperation("write a property", [&](int i) {
        value.SetInteger(i);
        small.SetProperty(0, value, false);
    });
    MeasureOperation("find a class", [&](int) { Use(classes.FindClass("exception")); });
    MeasureOperation("find a constant", [&](int) { Use(classes.GetConstant("UserEvent")); });
    MeasureOperation("make and drop a class manager", [&](int) {
        const OzrPackageEntry* const packages[] = {&testPackage};
        Use(OzrClassManager(OzrClassCatalog::Get(Edition::Run, 0, packages)));
    });
}
