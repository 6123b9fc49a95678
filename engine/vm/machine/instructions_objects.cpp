// What scripts define and make: packages, classes, named objects, functions, event handlers, new objects,
// iterators.
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/machine/instructions.h"
#include "engine/vm/machine/interpreter.h"
#include "engine/vm/machine/script_class.h"

#include <algorithm>

namespace {

constexpr ApiRange anyVersion{}; // what scripts define exists for every target
constexpr int32_t noArray = -1;

bool OnlyDeclares(const OzrClassDescriptor* scriptClass) {
    const OzrData& body = ScriptPart(*scriptClass).body;
    return body.Type() != OzrDataType::Bytecode || PreparedCode::Of(*body.Code()).head.onlyDeclares;
}

std::string_view BaseName(const OzrClassDescriptor& descriptor) {
    return descriptor.base ? std::string_view(descriptor.base->Name()) : std::string_view();
}

} // namespace

bool IsExtensible(const OzrClassDescriptor& descriptor) {
    if (descriptor.IsDisplay()) return descriptor.factory && descriptor.Flags().attachable;
    return descriptor.IsCreatableByNew() || NameKey("Object").Names(descriptor.Name());
}

NodeRef<OzrObject> Interpreter::CreateForNew(const OzrClassDescriptor& wanted, int32_t arrayCount) {
    const auto refuse = [&](int error) { return RaiseError(error, {wanted.Name()}), NodeRef<OzrObject>(); };
    const bool isArray = arrayCount >= 0;
    if (wanted.IsDisplay() || !wanted.IsCreatableByNew()) return refuse(OzrErrors::NotMadeByNew);
    if (!isArray && wanted.Flags().arrayOnly) return refuse(OzrErrors::NotAsElement);
    if (isArray && wanted.Flags().notAsElement) return refuse(OzrErrors::ArrayNotMadeByNew);
    if (wanted.Flags().structured || wanted.item) return refuse(OzrErrors::StructureNotMadeByNew);
    OzrObjectManager& objects = context.Objects();
    return NodeRef<OzrObject>::Adopt(isArray ? objects.CreateArrayObject(wanted.Key(), {}, arrayCount)
                                             : objects.CreateObject(wanted, {}));
}

bool Interpreter::RunClassBody(OzrObject& object, const OzrClassDescriptor& bodyClass) {
    const OzrScriptClass& part = ScriptPart(bodyClass);
    if (part.body.Type() != OzrDataType::Bytecode) return true;
    RunRequest request;
    request.code = part.body;
    request.self.SetReference(&object);
    request.symbols = part.symbols;
    request.bodyClass = &bodyClass;
    request.underConstruction = &object;
    request.event = frame ? frame->event : nullptr;
    const ProfileMode profile = context.GetProfileMode();
    const auto start = profile == ProfileMode::Off ? std::chrono::steady_clock::time_point()
                                                   : std::chrono::steady_clock::now();
    OzrData ignored;
    const bool isDone = Run(request, ignored, nullptr);
    if (profile != ProfileMode::Off) {
        const std::string& name = bodyClass.Name();
        const std::string owner = profile == ProfileMode::ByClass
                                      ? name + "::"
                                      : object.GetPathOrDefault("[" + object.Class().Name() + "]") + ".";
        const auto time = std::chrono::steady_clock::now() - start;
        const int calls = context.Objects().FindConstructor(object, bodyClass) ? 0 : 1; // it counts its own
        context.Profiler()->AddSample(owner + name, calls, time);
    }
    return isDone;
}

// Nobody could see the children come one by one, unless a debugger stops in between. Bindings follow only
// what is in the tree.
bool Interpreter::CanFold(const OzrObject& object) const {
    const bool isAlone = object.Kind() == NodeKind::Plain && !object.Parent() && !object.FirstChild();
    if (!isAlone || context.GetProfileMode() != ProfileMode::Off) return false;
    const auto mayStopIn = [&](const OzrClassDescriptor& bodyClass) {
        const OzrData& body = ScriptPart(bodyClass).body;
        return body.Type() == OzrDataType::Bytecode && driver_.MayStopIn(PreparedCode::Of(*body.Code()));
    };
    if (context.HasDebugger())
        for (const OzrClassDescriptor* each = &object.Class(); IsScriptClass(each); each = each->base)
            if (mayStopIn(*each)) return false;
    return true;
}

// From the base classes down. What they make of the first object serves for all of its class, when they only
// declare.
bool Interpreter::RunClassBodies(OzrObject& object) {
    const OzrClassDescriptor& objectClass = object.Class();
    if (!IsScriptClass(&objectClass)) return true;
    OzrObjectManager& objects = context.Objects();
    const bool canFold = CanFold(object);
    const ObjectLayout* layout = canFold ? objects.FindLayout(objectClass) : nullptr;
    if (!layout) {
        std::vector<const OzrClassDescriptor*> classes;
        for (const OzrClassDescriptor* each = &objectClass; IsScriptClass(each); each = each->base)
            classes.push_back(each);
        for (size_t i = classes.size(); i-- > 0;)
            if (!RunClassBody(object, *classes[i])) return false;
        if (!canFold || objects.HasSoughtLayout(objectClass)) return true;
        layout = objects.KeepLayout(
            objectClass, std::ranges::all_of(classes, OnlyDeclares) ? ObjectLayout::Of(object) : nullptr);
    }
    if (layout) object.Fold(*layout);
    return true;
}

// All class bodies, then the nearest constructor.
bool Interpreter::Construct(OzrObject& object, std::span<OzrData> arguments) {
    if (!RunClassBodies(object)) return false;
    if (OzrFunctionObject* constructor = FindConstructor(object, &object.Class()))
        return RunConstructor(*constructor, object, arguments) && RaiseIfNotConstructed(*constructor);
    return Initialize(object, arguments);
}

bool Interpreter::Initialize(OzrObject& object, std::span<OzrData> arguments) {
    if (object.Initialize(arguments)) return true;
    if (context.Errors().IsClear() && !IsStopping())
        RaiseError(OzrErrors::ConstructorFailed, {object.Class().Name()});
    return false;
}

// Where declarations go: to "this", or in a package to the object that holds what it declares.
OzrObject* Interpreter::DeclarationParent(int errorWithout) {
    if (OzrObject* self = This()) return self;
    const OzrPackageDescriptor* package = frame->Self().Package();
    OzrObject* global = context.Global();
    if (!package || !global) return RaiseError(errorWithout), nullptr;
    if (OzrNode* known = global->FindChild(package->name)) return AsObject(known);
    const auto made =
        NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName("Record", package->name));
    const bool isLinked = made && context.Objects().AttachChild(*global, *made, noArray);
    return isLinked ? made.get() : nullptr;
}

// A function is a namesake only of those that the same class body, or none, declares.
bool Interpreter::HasNamesake(const OzrObject& parent, const NameKey& name,
                              const OzrClassDescriptor* owner) const {
    for (OzrNode* each = parent.FindChild(name); each; each = parent.FindNextNamesake(*each)) {
        const FunctionOrigin* origin = AsObject(each)->Origin();
        if (!each->IsDeleted() && (!origin || origin->owningClass == owner)) return true;
    }
    return false;
}

namespace Instructions {

namespace {

// What a definition takes, one after the other: from the code, or from the stack.
class Operands {
public:
    Operands(Interpreter& in, const Instruction& i)
        : in_(in), constants_(i.rightFrom == From::Constant ? i.right.constants : nullptr) {}

    const OzrData& Next() {
        if (constants_) return *constants_[taken_++];
        popped_.reserve(most);
        return popped_.emplace_back(in_.Pop());
    }
    const OzrData& NextName() { // damaged code may name things by no text
        static const OzrData none = OzrData::OfText({});
        const OzrData& name = Next();
        return name.Type() == OzrDataType::String ? name : none;
    }
    bool NextInteger(int32_t& number) {
        OzrData value = Next();
        if (value.Type() != OzrDataType::Integer && !in_.context.ToInteger(value)) return false;
        number = value.Integer();
        return true;
    }

private:
    static constexpr size_t most = 4;
    Interpreter& in_;
    const OzrData* const* constants_;
    std::vector<OzrData> popped_; // stay where they are
    size_t taken_ = 0;
};

Next DefinePackage(Interpreter& in, const Instruction& i) {
    Operands operands(in, i);
    const OzrData& name = operands.NextName();
    OzrClassManager& classes = in.context.Classes();
    const OzrPackageDescriptor* package = classes.FindPackage(name.Text());
    if (package && package->IsBuiltIn()) return in.Fail(OzrErrors::PackageExists, {name.Text()});
    if (!package) {
        auto added = std::make_unique<OzrPackageDescriptor>();
        added->name = name.Text();
        added->api = anyVersion;
        package = &classes.RegisterPackage(std::move(added));
    }
    in.result.SetPackage(package);
    return &i + 1;
}

// The class that a new one may be derived from; null with an error pending.
const OzrClassDescriptor* FindBase(Interpreter& in, std::string_view name, std::string_view baseName) {
    const auto refuse = [&](int error, MessageArguments texts) {
        return in.RaiseError(error, texts), nullptr;
    };
    const OzrClassManager& classes = in.context.Classes();
    const OzrClassDescriptor* base = classes.FindClass(baseName);
    if (!base) return refuse(OzrErrors::BaseClassMissing, {name, baseName});
    if (base->IsFunction()) return refuse(OzrErrors::FunctionDerived, {});
    if (!IsExtensible(*base)) return refuse(OzrErrors::NotDerivable, {base->Name()});
    if (classes.FindClass(name)) return refuse(OzrErrors::ClassExists, {name});
    if (classes.FindPackage(name)) return refuse(OzrErrors::PackageExists, {name});
    return base;
}

Next DefineClass(Interpreter& in, const Instruction& i) {
    Operands operands(in, i);
    const OzrData &name = operands.NextName(), &baseName = operands.NextName(), &body = operands.Next();
    const OzrPackageDescriptor* package = in.frame->Self().Package();
    if (!package) return in.Fail(OzrErrors::ClassOutsidePackage, {name.Text()});
    const OzrClassDescriptor* base = FindBase(in, name.Text(), baseName.Text());
    if (!base) return nullptr;

    auto added = std::make_unique<OzrClassDescriptor>(name.Text(), *base);
    auto part = std::make_unique<OzrScriptClass>();
    part->body = body;
    part->symbols = in.SharedSymbols();
    added->script = std::move(part);
    if (in.context.HasDebugger()) {
        const SourcePosition position = in.Position();
        added->definedIn = position.resourceId;
        added->definedAt = position.offset;
    }
    in.context.Classes().RegisterClass(*package, std::move(added));
    return &i + 1;
}

// What the `new` there asks for, as long as the same classes are there. Null with an error pending.
const NewOrder* FindOrder(Interpreter& in, const Instruction& i) {
    NewOrder& order = in.OrderAt(i);
    const uint32_t code = in.frame->prepared->Identity();
    const Shape classes = in.context.Classes().GetShape();
    if (order.place == &i && order.code == code && order.classes == classes) return &order;
    Operands operands(in, i);
    const OzrData& className = operands.NextName();
    order = {};
    if (!operands.NextInteger(order.arrayCount)) return nullptr;
    order.argumentCount = std::max(operands.Next().ToInteger(), 0);
    order.wanted = in.context.Classes().FindClass(className.Text());
    if (!order.wanted) return in.RaiseError(OzrErrors::UnknownClass, {className.Text()}), nullptr;
    if (i.rightFrom == From::Constant && !in.frame->prepared->head.isPlain)
        order.place = &i, order.code = code, order.classes = classes;
    return &order;
}

Next CreateNew(Interpreter& in, const Instruction& i) {
    const NewOrder* known = FindOrder(in, i);
    if (!known) return nullptr;
    const NewOrder order = *known; // class bodies and constructors order others
    NodeRef<OzrObject> made = in.CreateForNew(*order.wanted, order.arrayCount);
    if (!made) return nullptr;
    if (in.top - in.frame->floor < order.argumentCount) return in.Fail(OzrErrors::ArgumentsMissing);
    OzrData* const arguments = in.top - order.argumentCount;
    const std::span<OzrData> values(arguments, static_cast<size_t>(order.argumentCount));
    if (!in.PrepareArguments(values)) return nullptr;
    if (order.arrayCount > 0 && !made->FirstElement() &&
        !in.context.Objects().CreateElements(*made, order.arrayCount))
        return nullptr;
    if (!in.RunClassBodies(*made)) return nullptr;
    if (OzrFunctionObject* constructor = in.FindConstructor(*made, order.wanted)) {
        if (!in.RunBaseConstructors(*constructor, *made, !values.empty())) return nullptr;
        return in.EnterConstructor(*constructor, std::move(made), arguments);
    }
    if (!in.Initialize(*made, values)) return nullptr;
    in.CutStack(arguments);
    in.result = OzrData::OfReference(std::move(made));
    return &i + 1;
}

// A value that its class leaves untyped takes the type that the declaration names.
void SetValueType(OzrObject& object, const OzrClassDescriptor* valueClass) {
    if (!valueClass || object.Class().ValueType() != OzrDataType::Undefined ||
        valueClass->ValueType() == OzrDataType::String)
        return;
    if (OzrPropertySlot* slot = object.GetPropertyEntry(PropertyId::Value))
        slot->value = InitialValue(valueClass->ValueType());
}

bool AcceptsElements(OzrObject& parent, OzrObject& array) {
    for (OzrNode* each = array.FirstElement(); each; each = each->NextElement())
        if (!parent.CanAddChild(*AsObject(each), array.ArrayIndex())) return false;
    return true;
}

const OzrClassDescriptor* FindDeclaredClass(Interpreter& in, std::string_view name) {
    const OzrClassDescriptor* found = in.context.Classes().FindClass(name);
    if (!found) in.RaiseError(OzrErrors::NoSuchClass, {name});
    return found;
}

// What a declaration says about the new object.
struct Declaration {
    std::string_view name;
    const OzrClassDescriptor& objectClass;
    const OzrClassDescriptor* valueClass;
    int32_t arrayIndex;
};

// Null when the object cannot live there; then nothing of it is left.
NodeRef<OzrObject> MakeChild(Interpreter& in, OzrObject& parent, const Declaration& wanted) {
    OzrObjectManager& objects = in.context.Objects();
    const auto& [name, objectClass, valueClass, arrayIndex] = wanted;
    if (!objects.CheckChildAllowed(parent, objectClass, valueClass, arrayIndex)) return {};
    auto made = NodeRef<OzrObject>::Adopt(objects.CreateObject(objectClass, name));
    if (!made) return {};
    SetValueType(*made, valueClass);
    if (!parent.CanAddChild(*made, arrayIndex)) return {};
    const bool isReady = objects.AttachChild(parent, *made, arrayIndex) &&
                         (!IsScriptClass(&objectClass) || in.Construct(*made, {})) &&
                         (arrayIndex <= 0 || AcceptsElements(parent, *made));
    if (isReady) return made;
    in.context.Bindings().NotifyDeleted(*made); // what its class had bound already
    parent.RemoveChild(*made);
    return {};
}

Next CreateNamed(Interpreter& in, const Instruction& i) {
    Operands operands(in, i);
    const OzrData &name = operands.NextName(), &className = operands.NextName(),
                  &valueClassName = operands.NextName();
    int32_t arrayIndex = 0;
    if (!operands.NextInteger(arrayIndex)) return nullptr;
    const OzrClassDescriptor* wanted = FindDeclaredClass(in, className.Text());
    if (!wanted) return nullptr;
    const bool namesValue = !valueClassName.Text().empty();
    const OzrClassDescriptor* valueClass =
        namesValue ? FindDeclaredClass(in, valueClassName.Text()) : nullptr;
    if (namesValue && !valueClass) return nullptr;
    if (IsScriptClass(wanted) && arrayIndex >= 0)
        return in.Fail(OzrErrors::ScriptClassInArray, {BaseName(*wanted), wanted->Name()});

    OzrObject* parent = in.DeclarationParent(OzrErrors::ObjectOutOfPlace);
    if (!parent) return nullptr;
    if (in.HasNamesake(*parent, name.Text(), in.frame->bodyClass))
        return in.Fail(OzrErrors::NamesakeExists, {name.Text()});
    IOzrBindings::ChangeScope changes(in.context.Bindings());
    const NodeRef<OzrObject> made = MakeChild(in, *parent, {name.Text(), *wanted, valueClass, arrayIndex});
    if (!made) return nullptr;
    in.result.SetReference(made.get());
    changes.Finish();
    in.context.RequestSync();
    return &i + 1;
}

// A constructor may use "super" for other methods alone.
bool CallsBaseConstructor(const Interpreter& in, OzrFunctionObject& constructor) {
    const OzrClassDescriptor* base = constructor.origin.owningClass->base;
    return std::ranges::any_of(constructor.Prepared().head.superCalls, [&](int32_t name) {
        return name < 0 || (base && base->Key().Names(in.Symbol(name).name));
    });
}

// The one that the host lends, which has no module, serves applications without an own.
void DropLentErrorHandler(Interpreter& in, const OzrObject& parent, std::string_view name) {
    static const NameKey handlerName("OnException");
    if (&parent != in.context.Root() || !handlerName.Names(name)) return;
    OzrObject* known = in.context.Objects().FindChildObject(parent, handlerName);
    const FunctionOrigin* origin = known ? known->Origin() : nullptr;
    if (origin && origin->module == 0) in.context.Objects().DeleteObject(*known);
}

Next CreateFunction(Interpreter& in, const Instruction& i) {
    Operands operands(in, i);
    const OzrData &name = operands.NextName(), &parameterCount = operands.Next(), &code = operands.Next();
    OzrObject* parent = in.DeclarationParent(OzrErrors::FunctionOutOfPlace);
    if (!parent) return nullptr;
    const bool isInBody = parent == in.frame->underConstruction;
    const OzrClassDescriptor* owner = isInBody ? in.frame->bodyClass : nullptr;
    DropLentErrorHandler(in, *parent, name.Text());
    if (in.HasNamesake(*parent, name.Text(), owner)) return in.Fail(OzrErrors::NamesakeExists, {name.Text()});
    static const NameKey functionClass("Function");
    const auto made =
        NodeRef<OzrObject>::Adopt(in.context.Objects().CreateObjectByClassName(functionClass, name.Text()));
    if (!made) return nullptr;
    auto& function = static_cast<OzrFunctionObject&>(*made);
    function.SetCode(code, parameterCount.ToInteger());
    function.symbols = in.SharedSymbols();
    function.origin = {owner, in.frame->symbols ? in.frame->symbols->Module() : 0,
                       owner && function.IsNamed(owner->Key())};
    function.callsBaseItself =
        (i.number & 1) && (!function.origin.isConstructor || CallsBaseConstructor(in, function));
    if (!in.context.Objects().AttachChild(*parent, function, noArray)) return nullptr;
    in.result.SetReference(&function);
    return &i + 1;
}

template <bool peeks>
Next AddHandler(Interpreter& in, const Instruction& i) {
    const OzrData selector = in.Pop(), code = in.Pop();
    OzrObject* self = in.This();
    if (!self) return in.Fail(OzrErrors::HandlerOutOfPlace);
    self->AddEventHandler({selector, code, peeks, in.SharedSymbols()});
    return &i + 1;
}

Next CreateIterator(Interpreter& in, const Instruction& i) {
    OzrData value = in.Pop();
    if (!in.ResolveReference(value)) return in.Fail(OzrErrors::InvalidObject);
    if (!value.IsReference(ReferenceKind::Object)) return in.Fail(OzrErrors::NoObjectIterated);
    if (!value.Node()) return in.Fail(OzrErrors::InvalidObject);
    OzrObject& object = *AsObject(value.Node());
    const auto iterator = NodeRef<OzrObject>::Adopt(object.CreateIterator());
    if (!iterator) return in.Fail(OzrErrors::NotIterable, {object.Class().Name()});
    in.result.SetReference(iterator.get());
    return &i + 1;
}

} // namespace

InstructionHandler PlainObject(Op op) {
    switch (op) {
    case Op::DefPkg: return DefinePackage;
    case Op::DefCls: return DefineClass;
    case Op::NewObj: return CreateNew;
    case Op::CrtObj: return CreateNamed;
    case Op::CrtFnc: return CreateFunction;
    case Op::CrtEhl: return AddHandler<false>;
    case Op::CrtEpk: return AddHandler<true>;
    case Op::CrtIterator: return CreateIterator;
    default: return nullptr;
    }
}

} // namespace Instructions
