// A context without a machine, for tests of objects and of what is built on them: a small package of classes,
// the error that was reported last, the events that were posted.
#pragma once

#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/object/ozr_object_manager.h"
#include "engine/core/value/ozr_locale.h"

#include <map>

// Object, Function, Number, String, Date, Fixed, Event, Exception, Array, Record; root, Form, Button, List,
// Item.
extern const OzrPackageEntry testPackage;

class TestContext : public IOzrContext, public IOzrErrors, public IOzrMessages, public IOzrBindings {
public:
    explicit TestContext(Edition edition = Edition::Run, uint16_t apiWord = 0);
    ~TestContext() override;

    int lastError = 0; // 0: none is pending
    std::string errorTexts;
    std::vector<NodeRef<OzrObject>> events;
    std::vector<std::string> changes; // what bindings heard of: "path:property"
    bool keepsChanges = true;

    // A counted object that hangs under the parent, or under the root.
    OzrObject& Add(std::string_view className, std::string_view name, int32_t arrayIndex = -1,
                   OzrObject* parent = nullptr);
    NodeRef<OzrObject> Make(std::string_view className, std::string_view name = {});

    OzrClassManager& Classes() override { return classes_; }
    OzrObjectManager& Objects() override { return objects_; }
    IOzrErrors& Errors() override { return *this; }
    IOzrMessages& Messages() override { return *this; }
    IOzrBindings& Bindings() override { return *this; }
    const OzrLocale& Locale() const override { return locale_; }
    OzrObject* Root() const override { return root_.get(); }
    OzrObject* Global() const override { return global_.get(); }
    SourcePosition CurrentPosition() const override { return {}; }
    bool IsOnVmThread() const override { return true; }
    bool ResolveReference(OzrData& value) override;
    bool ToString(OzrData& value) override;
    bool ToInteger(OzrData& value) override;
    bool PostEvent(OzrObject& event) override;
    bool CallContextMethod(OzrObject&, int, std::span<OzrData>, OzrData&) override { return true; }
    OzrData FrameLocal(uint32_t, int32_t) const override { return frameLocal; }
    uint32_t CurrentModule() const override { return currentModule; }
    void DebugOutput(int, std::string_view) override {}
    bool HasDebugger() const override { return false; }

    void SetError(std::string_view package, int code, MessageArguments arguments) override;
    void SetErrorAt(std::string_view package, int code, const SourcePosition&,
                    MessageArguments arguments) override {
        SetError(package, code, arguments);
    }
    void SetException(OzrObject&) override {}
    void Clear() override { lastError = 0; }
    bool IsClear() const override { return lastError == 0; }
    std::string Format(std::string_view catalogue, int code, MessageArguments arguments) override;

    void NotifyChange(OzrObject& object, int property) override;
    void NotifyAdded(OzrObject&) override {}
    void NotifyDeleted(OzrObject&) override {}
    void NotifyMoved(OzrObject&) override {}
    bool OpenScope() override { return false; }
    void CloseScope(bool) override {}

    OzrData frameLocal;
    uint32_t currentModule = 0;

private:
    OzrLocale locale_;
    OzrClassManager classes_;
    OzrObjectManager objects_;
    NodeRef<OzrObject> root_, global_;
};

class TestFunction : public OzrObject {
public:
    using OzrObject::OzrObject;
    const FunctionOrigin* Origin() const override { return &origin; }
    OzrNode* Clone() const override { return new TestFunction(*this); }
    FunctionOrigin origin;
};
