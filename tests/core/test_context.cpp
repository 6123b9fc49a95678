#include "tests/core/test_context.h"

#include "engine/core/object/object_class.h"

namespace {

class TestArray : public OzrObject {
public:
    using OzrObject::OzrObject;
    void ReleaseReferences() override {
        items.clear();
        OzrObject::ReleaseReferences();
    }
    std::map<std::string, OzrData> items; // handles
};

template <class Made>
OzrObject* Create(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name) {
    return new Made(context, itsClass, name);
}

bool IndexArray(IOzrContext&, const OzrOperatorEntry&, OzrObject& array, const OzrData& key,
                OzrData& result) {
    OzrData& item = static_cast<TestArray&>(array).items[key.GetText()];
    if (item.Type() != OzrDataType::Handle) item.SetHandle();
    result = item;
    return true;
}

class ValueObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new ValueObject(*this); }
    bool Initialize(std::span<OzrData> arguments) override {
        return arguments.empty() || SetProperty(PropertyId::Value, arguments[0], false);
    }
};

constexpr uint8_t readOnly = PropertyFlag::Readable;
constexpr OzrConstantEntry off[] = {{.name = "0"}, {.name = "$OFF"}, {.name = "$ON", .integer = 1}};
constexpr OzrPropertyEntry valueProperties[] = {
    {.name = "Value", .id = 0},
    {.name = "Format", .id = 50, .type = OzrDataType::String},
    {.name = "UseChange", .id = 24, .type = OzrDataType::Boolean, .constants = off},
    {.name = "Any", .id = 60},
    {.name = "Once", .id = 61, .type = OzrDataType::Integer, .flags = 0x17},
    {.name = "Link", .id = 62, .type = OzrDataType::Reference},
    {.name = "Early", .id = 63, .type = OzrDataType::Integer, .flags = PropertyFlag::Initialised},
    {.name = "Count", .id = 64, .type = OzrDataType::Integer, .flags = readOnly},
};
constexpr OzrPropertyEntry eventProperties[] = {
    {.name = "Reason", .id = 0, .type = OzrDataType::Integer},
    {.name = "EventName", .id = 30, .type = OzrDataType::String},
    {.name = "From", .id = 21, .type = OzrDataType::Reference},
    {.name = "_Enum", .id = 22},
};
constexpr OzrPropertyEntry exceptionProperties[] = {
    {.name = "message", .id = 0, .type = OzrDataType::String},
    {.name = "method", .id = 33, .type = OzrDataType::String},
    {.name = "code", .id = 19, .type = OzrDataType::Integer},
};
constexpr OzrPropertyEntry displayProperties[] = {
    {.name = "Value", .id = 0},
    {.name = "X", .id = 2, .type = OzrDataType::Integer},
    {.name = "Y", .id = 3, .type = OzrDataType::Integer},
    {.name = "TabIndex", .id = 8, .type = OzrDataType::Integer},
};
constexpr OzrEventEntry displayEvents[] = {{.name = "Clicked", .code = 22, .handler = "OnClicked"}};
constexpr OzrMethodEntry formMethods[] = {
    {.name = "SetTimer", .id = 55, .maxArguments = 1},
    {.name = "SetTimer", .id = 55, .minArguments = 2, .maxArguments = 2, .isOverload = true},
    {.name = "delete", .id = 500},
};
constexpr OzrMethodEntry stringStatics[] = {{.name = "fromCharCode", .id = 131, .returnType = "String"}};

constexpr OzrClassEntry::Flags free{.attachable = true, .arrayedChildren = true};
constexpr OzrClassEntry ValueClass(const char* name, OzrDataType type) {
    return {.name = name,
            .valueType = type,
            .flags = free,
            .baseClass = "Object",
            .factory = Create<ValueObject>,
            .properties = valueProperties};
}

constexpr OzrClassEntry function{
    .name = "Function", .kind = ClassKind::Function, .flags = free, .factory = Create<TestFunction>};
constexpr OzrClassEntry number = ValueClass("Number", OzrDataType::Number);
constexpr OzrClassEntry string = [] {
    OzrClassEntry row = ValueClass("String", OzrDataType::String);
    row.staticMethods = stringStatics;
    return row;
}();
constexpr OzrClassEntry date = ValueClass("Date", OzrDataType::Date);
constexpr OzrClassEntry fixed = ValueClass("Fixed", OzrDataType::Fixed);
constexpr OzrClassEntry record = ValueClass("Record", OzrDataType::Number);
constexpr OzrClassEntry event{.name = "Event",
                              .valueType = OzrDataType::Integer,
                              .baseClass = "Object",
                              .factory = CreatePlainObject,
                              .properties = eventProperties};
constexpr OzrClassEntry exception{.name = "Exception",
                                  .valueType = OzrDataType::String,
                                  .flags = free,
                                  .baseClass = "Object",
                                  .factory = CreatePlainObject,
                                  .properties = exceptionProperties};
constexpr OzrClassEntry array{.name = "Array",
                              .valueType = OzrDataType::String,
                              .flags = free,
                              .baseClass = "Object",
                              .factory = Create<TestArray>};

constexpr OzrClassEntry VisibleClass(const char* name, ClassKind kind, OzrClassEntry::Flags flags,
                                     const char* item = nullptr) {
    flags.attachable = true;
    return {.name = name,
            .kind = kind,
            .flags = flags,
            .itemClass = item,
            .baseClass = "Object",
            .factory = CreatePlainObject,
            .properties = displayProperties,
            .methods = formMethods,
            .events = displayEvents};
}
constexpr OzrClassEntry root =
    VisibleClass("root", ClassKind::Container, {.topLevel = true, .arrayedChildren = true});
constexpr OzrClassEntry form = VisibleClass(
    "Form", ClassKind::Container, {.topLevel = true, .innerDisplay = true, .arrayedChildren = true});
constexpr OzrClassEntry button = VisibleClass("Button", ClassKind::Control, {.focusable = true});
constexpr OzrClassEntry list = VisibleClass("List", ClassKind::Container, {.singleChild = true}, "Item");
constexpr OzrClassEntry item = VisibleClass("Item", ClassKind::Control, {.itemOnly = true});
constexpr OzrClassEntry row{
    .name = "Row", .flags = {.attachable = true, .arrayOnly = true}, .baseClass = "Object"};

constexpr const OzrClassEntry* classes[] = {&objectClass, &function, &number,    &string, &date, &fixed,
                                            &record,      &event,    &exception, &array,  &root, &form,
                                            &button,      &list,     &item,      &row};
constexpr OzrConstantEntry constants[] = {{.name = "$TRUE", .integer = 1},
                                          {.name = "UserEvent", .integer = 5000}};
constexpr OzrOperatorEntry operators[] = {
    {.opcode = OperatorCode::Index, .className = "Array", .operand = "[]", .function = IndexArray}};

std::string Joined(MessageArguments arguments) {
    std::string text;
    for (const MessageArgument& each : arguments) {
        if (!text.empty()) text += '|';
        if (const auto* part = std::get_if<std::string>(&each.Value())) text += *part;
    }
    return text;
}

} // namespace

const OzrPackageEntry testPackage{
    .name = "Test", .classes = classes, .constants = constants, .operators = operators};

TestContext::TestContext(Edition edition, uint16_t apiWord)
    : classes_(OzrClassCatalog::Get(edition, apiWord,
                                    std::initializer_list<const OzrPackageEntry*>{&testPackage})),
      objects_(*this),
      root_(Make("root", "root")),
      global_(Make("Record", "global")) {}

TestContext::~TestContext() {
    events.clear();
    frameLocal.SetUndefined();
    root_ = global_ = {};
    objects_.FreeAllNodes();
}

NodeRef<OzrObject> TestContext::Make(std::string_view className, std::string_view name) {
    return NodeRef<OzrObject>::Adopt(objects_.CreateObjectByClassName(className, name));
}

OzrObject& TestContext::Add(std::string_view className, std::string_view name, int32_t arrayIndex,
                            OzrObject* parent) {
    const auto object = Make(className, name);
    objects_.AttachChild(parent ? *parent : *root_, *object, arrayIndex);
    return *object;
}

bool TestContext::ResolveReference(OzrData& value) {
    if (value.Type() == OzrDataType::Handle) value = OzrData(value.HandleTarget());
    return true;
}

bool TestContext::ToString(OzrData& value) {
    value.SetString(std::string(value.GetText()));
    return true;
}

bool TestContext::ToInteger(OzrData& value) {
    value.SetInteger(value.ToInteger());
    return true;
}

bool TestContext::PostEvent(OzrObject& event) {
    events.push_back(NodeRef<OzrObject>::Adopt(&event));
    return true;
}

void TestContext::SetError(std::string_view, int code, MessageArguments arguments) {
    lastError = code;
    errorTexts = Joined(arguments);
}

std::string TestContext::Format(std::string_view catalogue, int code, MessageArguments arguments) {
    return std::string(catalogue) + '-' + std::to_string(code) + ' ' + Joined(arguments);
}

void TestContext::NotifyChange(OzrObject& object, int property) {
    if (keepsChanges) changes.push_back(object.GetPath() + ':' + std::to_string(property));
}
