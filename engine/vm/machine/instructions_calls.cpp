// Calls of functions, methods, static methods and classes; imports. A script's function runs in the same loop
// as its caller; only native code that calls back nests.
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/context/property_writing.h"
#include "engine/vm/machine/going_on.h"
#include "engine/vm/machine/script_class.h"
#include "engine/vm/machine/value_resolution.h"

#include <algorithm>

namespace {

struct MethodLimits {
    const char* name;
    int least, most; // -1: no limit
};

// Methods of arrays that no class lists.
std::optional<MethodLimits> ArrayMethod(const OzrObject& object, int id) {
    const bool isArray = object.IsArray();
    switch (id) {
    case MethodId::GetCsv: return isArray ? std::optional<MethodLimits>({"GetCSV", 0, -1}) : std::nullopt;
    case MethodId::Truncate: return isArray ? std::optional<MethodLimits>({"truncate", 0, -1}) : std::nullopt;
    case MethodId::Insert:
        return isArray || object.Kind() == NodeKind::Element ? std::optional<MethodLimits>({"insert", 0, -1})
                                                             : std::nullopt;
    default: return std::nullopt;
    }
}

MethodLimits LimitsOf(const OzrMethodEntry& method) {
    return {method.name, method.minArguments, method.maxArguments};
}

MethodLimits LimitsOf(const OzrObject& object, const OzrMethodEntry* method, int id) {
    if (method) return LimitsOf(*method);
    return ArrayMethod(object, id).value_or(MethodLimits{"", 0, -1});
}

// The error of a call with so many arguments, or 0.
int ArgumentError(const MethodLimits& limits, size_t count) {
    const int given = static_cast<int>(count);
    if (!*limits.name) return OzrErrors::NotCallable;
    if (given < limits.least) return OzrErrors::TooFewArguments;
    return limits.most >= 0 && given > limits.most ? OzrErrors::TooManyArguments : 0;
}

// The hidden method that loads the start script goes by the name of the one that scripts know.
std::string ProfileName(ProfileMode mode, const OzrObject& object, int id, const char* name) {
    const char* method = id == MethodId::Post ? "Get" : name;
    if (mode == ProfileMode::ByClass) return object.Class().Name() + "::" + method;
    return object.GetPathOrDefault("[" + object.Class().Name() + "]") + "." + method;
}

// Stands in the list of the receivers whose native methods run.
class Receiver {
public:
    Receiver(std::vector<OzrObject*>& all, OzrObject& object) : all_(all) { all_.push_back(&object); }
    ~Receiver() { all_.pop_back(); }
    Receiver(const Receiver&) = delete;
    Receiver& operator=(const Receiver&) = delete;

private:
    std::vector<OzrObject*>& all_;
};

// With the answer of the user interface, when the method asked for one.
bool RunMethod(Interpreter& in, OzrObject& object, int id, const char* name, std::span<OzrData> arguments,
               OzrData& output) {
    using Clock = std::chrono::steady_clock;
    const ProfileMode profile = in.context.GetProfileMode();
    const auto start = profile == ProfileMode::Off ? Clock::time_point() : Clock::now();
    bool isDone = object.CallMethod(id, arguments, output);
    if (in.IsWaiting()) isDone = in.TakeAnswer(isDone, output);
    if (profile != ProfileMode::Off)
        in.context.Profiler()->AddSample(ProfileName(profile, object, id, name), 1, Clock::now() - start);
    return isDone;
}

bool IsScriptConstructor(const OzrObject& function) {
    return static_cast<const OzrFunctionObject&>(function).origin.isConstructor && function.ParentObject() &&
           IsScriptClass(&function.ParentObject()->Class());
}

} // namespace

int CallError(const OzrData& callee) {
    if (callee.IsReference(ReferenceKind::Descriptor) || callee.IsReference(ReferenceKind::StaticMethod))
        return 0;
    if (!callee.IsReference()) return OzrErrors::NotCallable;
    if (!callee.Node()) return OzrErrors::NoFunction;
    if (callee.Kind() == ReferenceKind::Method) return 0;
    const OzrObject& object = *AsObject(callee.Node());
    if (callee.Kind() != ReferenceKind::Object || !object.Class().IsFunction()) return OzrErrors::NotCallable;
    return IsScriptConstructor(object) ? OzrErrors::ConstructorCalled : 0;
}

// The last one is read first.
bool Interpreter::ReadArguments(std::span<OzrData> arguments) {
    for (size_t i = arguments.size(); i-- > 0;) {
        OzrData& value = arguments[i];
        if (value.IsPlain()) {
            if (value.IsUndefined()) value.SetString({});
            if (value.Type() == OzrDataType::Object && !BuildLiteral(context, value)) return false;
            continue;
        }
        if (value.Type() == OzrDataType::Handle)
            value = OzrData(value.HandleTarget());
        else if (value.IsReference(ReferenceKind::Variable) && !ResolveReference(value))
            return false;
        if (frame->binding) frame->binding->ReadArgument(value);
    }
    return true;
}

bool Interpreter::Call(const OzrData& callee, std::span<OzrData> arguments, OzrData& output) {
    if (!callee.IsReference()) return RaiseError(OzrErrors::NotCallable), false;
    switch (callee.Kind()) {
    case ReferenceKind::Descriptor:
        if (const OzrClassDescriptor* called = callee.Class()) return CallClass(*called, arguments, output);
        break;
    case ReferenceKind::StaticMethod:
        return CallStaticMethod(*callee.Class(), callee.Index(), arguments, output);
    case ReferenceKind::Method:
        return CallMethod(*AsObject(callee.Node()), callee.Index(), arguments, output);
    case ReferenceKind::Object:
        if (callee.Node() && AsObject(callee.Node())->Class().IsFunction())
            return CallFunction(static_cast<OzrFunctionObject&>(*callee.Node()), arguments, output);
        break;
    default: break;
    }
    return RaiseError(OzrErrors::NotCallable), false;
}

bool Interpreter::CallFunction(OzrFunctionObject& function, std::span<OzrData> arguments, OzrData& output) {
    OzrObject* self = function.ParentObject();
    if (!self) return RaiseError(OzrErrors::FunctionWithoutObject), false;
    RunRequest request = RequestFor(function, *self, arguments);
    return Run(request, output, nullptr);
}

// Missing arguments are undefined, surplus ones dropped.
RunRequest Interpreter::RequestFor(OzrFunctionObject& function, OzrObject& self,
                                   std::span<OzrData> arguments) const {
    RunRequest request;
    request.code = function.code;
    request.self.SetReference(&self);
    request.symbols = function.symbols;
    request.event = frame ? frame->event : nullptr;
    request.function = &function;
    request.bodyClass = function.origin.owningClass;
    request.arguments.assign(arguments.begin(), arguments.end());
    request.arguments.resize(static_cast<size_t>(std::max(function.parameterCount, 0)));
    return request;
}

bool Interpreter::CallMethod(OzrObject& object, int id, std::span<OzrData> arguments, OzrData& output) {
    const OzrMethodEntry* method = object.Class().FindMethodByIndex(id);
    const MethodLimits limits = LimitsOf(object, method, id);
    const auto refuse = [&](int error) { return RaiseError(error, {limits.name}), false; };
    if (const int error = ArgumentError(limits, arguments.size())) return refuse(error);

    const bool changes = !method || !method->keepsObject;
    std::optional<IOzrBindings::ChangeScope> scope;
    if (changes) {
        scope.emplace(context.Bindings());
        if (method && method->changesAll)
            context.Bindings().NotifyChange(object, IOzrBindings::AllProperties);
        object.MarkChanged();
    }
    if (deletedObjects_.Watch(object, id)) OnManyDeadNodes();
    const Receiver held(receivers_, object);
    const bool isDone = RunMethod(*this, object, id, limits.name, arguments, output);
    if (!isDone) return context.Errors().IsClear() && !isStopping_ && refuse(OzrErrors::CallFailed);
    if (!changes) return true;
    scope->Finish();
    if (object.isTemporary) TellOfLostChange(object);
    return true;
}

bool Interpreter::CallStaticMethod(const OzrClassDescriptor& owner, int id, std::span<OzrData> arguments,
                                   OzrData& output) {
    OzrObject* global = context.Global();
    OzrNode* receiver = global ? global->FindChild(owner.Key()) : nullptr;
    const OzrMethodEntry* method = owner.FindStaticMethodByIndex(id);
    if (!receiver || !method) return RaiseError(OzrErrors::NotCallable), false;
    const auto refuse = [&](int error) { return RaiseError(error, {method->name}), false; };
    if (const int error = ArgumentError(LimitsOf(*method), arguments.size())) return refuse(error);
    bool isDone = AsObject(receiver)->CallMethod(id, arguments, output);
    if (IsWaiting()) isDone = TakeAnswer(isDone, output);
    if (!isDone) return context.Errors().IsClear() && !isStopping_ && refuse(OzrErrors::CallFailed);
    if (!method->keepsObject) context.RequestSync();
    return true;
}

bool Interpreter::CallClass(const OzrClassDescriptor& called, std::span<OzrData> arguments, OzrData& output) {
    const NodeRef<OzrObject> made = CreateForNew(called, -1);
    if (!made) return false;
    if (!Initialize(*made, arguments)) return false;
    output.SetReference(made.get());
    return true;
}

namespace Instructions {

Next CallValue(Interpreter& in, const Instruction& i, const OzrData& callee, int32_t count) {
    if (count < 0 || in.top - in.frame->floor < count) return in.Fail(OzrErrors::ArgumentsMissing);
    OzrData* const arguments = in.top - count;
    const std::span<OzrData> values(arguments, static_cast<size_t>(count));
    if (!in.PrepareArguments(values)) return nullptr;
    if (callee.IsReference(ReferenceKind::Object)) {
        auto& function = static_cast<OzrFunctionObject&>(*callee.Node());
        return in.EnterFunction(function, function.ParentObject(), arguments);
    }
    OzrData output;
    if (!in.Call(callee, values, output)) return nullptr;
    in.CutStack(arguments);
    in.result = std::move(output);
    return &i + 1;
}

namespace {

// What a binding may call: methods that have a result and change nothing.
int BindingError(Interpreter& in, const OzrData& callee) {
    if (!callee.IsReference(ReferenceKind::Method))
        return callee.IsReference(ReferenceKind::Object) ? OzrErrors::FunctionInBinding : 0;
    OzrObject& object = *AsObject(callee.Node());
    const OzrMethodEntry* method = object.Class().FindMethodByIndex(callee.Index());
    if (!method || !method->keepsObject) return OzrErrors::ChangingCallInBinding;
    if (NameKey("void").Names(method->returnType)) return OzrErrors::VoidCallInBinding;
    for (const int answered : {int(PropertyId::Value), Aspect::Children})
        in.frame->binding->AddDependency(object, answered);
    return 0;
}

Next CheckAndCall(Interpreter& in, const Instruction& i, OzrData callee, int32_t count) {
    const bool isClass =
        callee.IsReference(ReferenceKind::Descriptor) || callee.IsReference(ReferenceKind::StaticMethod);
    if (!isClass && !in.ResolveReference(callee)) return in.Fail(OzrErrors::NotCallable);
    if (const int error = CallError(callee)) return in.Fail(error);
    if (in.frame->binding)
        if (const int error = BindingError(in, callee)) return in.Fail(error);
    return CallValue(in, i, callee, count);
}

// All from the stack: the callee on top, then the number of arguments, then these.
Next CallFromStack(Interpreter& in, const Instruction& i) {
    OzrData callee = in.Pop();
    const OzrData count = in.Pop();
    if (count.Type() != OzrDataType::Integer) return in.Fail(OzrErrors::WrongArgumentCount);
    return CheckAndCall(in, i, std::move(callee), count.Integer());
}

// A function that scripts may call, and the object that it runs for.
OzrFunctionObject* FunctionOf(const OzrLookupAnswer& answer, OzrObject*& self) {
    if (answer.kind == ReferenceKind::Member) {
        self = AsObject(answer.Node());
        auto* function =
            static_cast<OzrFunctionObject*>(self->Layout()->Members()[answer.index].function.get());
        return function && !function->origin.isConstructor ? function : nullptr;
    }
    if (answer.kind != ReferenceKind::Object) return nullptr;
    OzrObject& object = *AsObject(answer.Node());
    if (!object.Class().IsFunction() || IsScriptConstructor(object)) return nullptr;
    self = object.ParentObject();
    return static_cast<OzrFunctionObject*>(&object);
}

// Calls what the look-up found, without a counted reference to it where none is needed.
Next CallAnswer(Interpreter& in, const Instruction& i, const OzrLookupAnswer& answer,
                const OzrData* holder = nullptr) {
    if (in.top - in.frame->floor < i.number) [[unlikely]]
        return in.Fail(OzrErrors::ArgumentsMissing);
    OzrObject* self = nullptr;
    if (OzrFunctionObject* function = FunctionOf(answer, self)) {
        OzrData* const arguments = in.top - i.number;
        if (!in.PrepareArguments({arguments, static_cast<size_t>(i.number)})) return nullptr;
        return in.EnterFunction(*function, self, arguments, holder);
    }
    if (answer.kind == ReferenceKind::Method && !in.frame->binding) {
        OzrData* const arguments = in.top - i.number;
        const std::span<OzrData> values(arguments, static_cast<size_t>(i.number));
        OzrData output;
        if (!in.PrepareArguments(values)) return nullptr;
        if (!in.CallMethod(*AsObject(answer.Node()), answer.index, values, output)) return nullptr;
        in.CutStack(arguments);
        in.result = std::move(output);
        return &i + 1;
    }
    OzrData callee;
    answer.Store(callee);
    return CheckAndCall(in, i, std::move(callee), i.number);
}

Next Import(Interpreter& in, const Instruction& i) {
    const OzrData what = in.Pop();
    const bool isDone = what.Type() == OzrDataType::String
                            ? in.context.ImportUrl(what.Text(), {})
                            : in.context.ImportPackage(in.Symbol(what.ToInteger()).name);
    return isDone ? &i + 1 : nullptr;
}

Next ImportVersion(Interpreter& in, const Instruction& i) {
    const OzrData version = in.Pop(), url = in.Pop();
    return in.context.ImportUrl(url.GetText(), version.GetText()) ? &i + 1 : nullptr;
}

// False: it takes an object.
bool CallOnValue(Interpreter& in, const Instruction& i, const OzrData& value) {
    OzrObject* sample = in.ClassSample(value);
    if (!sample) return false;
    const OzrLookupAnswer answer = in.LookupMember(*sample, in.Symbol(i.right.slot));
    if (answer.kind != ReferenceKind::Method) return false;
    const OzrMethodEntry* method = sample->Class().FindMethodByIndex(answer.index);
    if (!method || !method->valueMethod) return false;
    const std::span<const OzrData> arguments(in.top - i.number, static_cast<size_t>(i.number));
    if (ArgumentError(LimitsOf(*method), arguments.size())) return false;
    if (!method->valueMethod(in.context, value, arguments, in.result)) return false;
    in.Drop(arguments.size());
    return true;
}

// A function with that many parameters can be called as everything lies there.
bool HasReadyArguments(const Interpreter& in, const Instruction& call, const OzrFunctionObject& function) {
    const OzrData* const arguments = in.top - call.number;
    if (function.parameterCount != call.number || arguments < in.frame->floor) return false;
    return std::all_of(arguments, static_cast<const OzrData*>(in.top), [](const OzrData& each) {
        return each.IsReference(ReferenceKind::Object) || (Interpreter::IsValue(each) && !each.IsUndefined());
    });
}

[[gnu::noinline]] Next CallTaken(Interpreter& in, const Instruction& i) {
    return CheckAndCall(in, i, in.Take(i.leftFrom, i.left), i.number);
}

} // namespace

// Mostly a variable that holds a function.
Next Call(Interpreter& in, const Instruction& i) {
    OzrObject* const called =
        i.leftFrom == From::Variable ? Interpreter::ObjectIn(in.locals[i.left.slot]) : nullptr;
    if (!called || !called->Class().IsFunction()) return CallTaken(in, i);
    auto& function = static_cast<OzrFunctionObject&>(*called);
    const OzrObject* const self = function.origin.isConstructor ? nullptr : function.ParentObject();
    const OzrData* const holder = self && HasReadyArguments(in, i, function) ? in.HolderOf(*self) : nullptr;
    return holder ? in.EnterReady(function, *holder, in.top - i.number) : CallTaken(in, i);
}

namespace {

void RememberFunction(const Interpreter& in, OzrObject& object, const OzrvmSymbol& symbol,
                      const OzrLookupAnswer& answer) {
    if (!in.IsWorthRemembering(object, answer)) return;
    OzrObject* self = nullptr;
    if (OzrFunctionObject* function = FunctionOf(answer, self))
        symbol.function.Store(object.GetShape(), function);
}

// What the name meant last time, if it can be called as everything lies there. Null: it cannot.
OzrFunctionObject* KnownFunction(const Interpreter& in, const Instruction& i, const OzrObject& object,
                                 const OzrvmSymbol& symbol) {
    OzrFunctionObject* const* const known = in.Remembered(object, symbol.function);
    return known && HasReadyArguments(in, i, **known) ? *known : nullptr;
}

[[gnu::noinline]] Next CallSoughtName(Interpreter& in, const Instruction& i) {
    const OzrvmSymbol& symbol = in.Symbol(i.left.name.symbol);
    const OzrLookupAnswer answer = in.LookupFromThis(symbol);
    if (!answer.IsFound()) return CheckAndCall(in, i, in.Take(From::Name, i.left), i.number);
    RememberFunction(in, *in.This(), symbol, answer);
    return CallAnswer(in, i, answer);
}

// Class.method(). False: it is something else, or a binding has to hear of the names.
bool FindStaticMethod(Interpreter& in, const Instruction& i, OzrData& callee) {
    if (i.leftFrom != From::Name || in.frame->binding) return false;
    const OzrLookupAnswer answer = in.LookupFromThis(in.Symbol(i.left.name.symbol));
    if (answer.kind != ReferenceKind::Descriptor) return false;
    const auto* const owner = static_cast<const OzrClassDescriptor*>(answer.target);
    const OzrMethodEntry* const method = owner->FindStaticMethod(in.Symbol(i.right.slot).Key());
    if (method) callee.SetStaticMethod(owner, method->id);
    return method;
}

[[gnu::noinline]] Next CallSoughtMember(Interpreter& in, const Instruction& i, OzrObject* object) {
    const Instruction::Name name{i.right.slot, CodeStream::InFrame};
    if (i.leftFrom == From::Result && in.result.IsReference(ReferenceKind::Variable) && !in.frame->binding)
        object = Interpreter::ObjectIn(in.Variable(in.result.Index()));
    NodeRef<OzrObject> box;
    if (!object && i.leftFrom != From::Name)
        if (const OzrData& base = in.Look(i.leftFrom, i.left); IsBoxed(base.Type())) {
            if (CallOnValue(in, i, base)) return &i + 1;
            box = in.Box(base);
            object = box.get();
        }
    if (object) {
        const OzrvmSymbol& symbol = in.Symbol(name.symbol);
        const OzrLookupAnswer answer = in.LookupMember(*object, symbol);
        RememberFunction(in, *object, symbol, answer);
        // Nothing writes into the caller's variables meanwhile. But the function may be another object's.
        const bool isHeld = i.leftFrom == From::Variable && answer.IsMemberOf(*object);
        if (answer.IsFound()) return CallAnswer(in, i, answer, isHeld ? &in.locals[i.left.slot] : nullptr);
    }
    OzrData callee;
    if (!FindStaticMethod(in, i, callee) &&
        !in.FindName(in.Take(i.leftFrom, i.left), name, NameIs::Member, callee))
        return nullptr;
    return CheckAndCall(in, i, std::move(callee), i.number);
}

} // namespace

Next CallName(Interpreter& in, const Instruction& i) {
    const OzrData& self = in.frame->Self();
    const OzrObject* const object = Interpreter::ObjectIn(self);
    OzrFunctionObject* const function =
        object ? KnownFunction(in, i, *object, in.Symbol(i.left.name.symbol)) : nullptr;
    return function ? in.EnterReady(*function, self, in.top - i.number) : CallSoughtName(in, i);
}

Next CallMember(Interpreter& in, const Instruction& i) {
    OzrObject* const object = in.LookAtObject(i.leftFrom, i.left);
    OzrFunctionObject* const function =
        object ? KnownFunction(in, i, *object, in.Symbol(i.right.slot)) : nullptr;
    if (!function) return CallSoughtMember(in, i, object);
    const OzrData* holder = i.leftFrom == From::Variable ? &in.locals[i.left.slot] : in.HolderOf(*object);
    if (!holder && i.leftFrom == From::Result) holder = in.HoldResultForCall();
    return holder ? in.EnterReady(*function, *holder, in.top - i.number) : CallSoughtMember(in, i, object);
}

// ^.name(): the parent need not be counted while its function is sought.
Next CallOfParent(Interpreter& in, const Instruction& i) {
    const Instruction& call = (&i)[1];
    const OzrObject* const child = call.run == CallMember ? in.LookAtObject(i.leftFrom, i.left) : nullptr;
    const OzrObject* const parent = child ? child->ParentObject() : nullptr;
    OzrFunctionObject* const function =
        parent ? KnownFunction(in, call, *parent, in.Symbol(call.right.slot)) : nullptr;
    const OzrData* const holder = function ? in.HolderOf(*parent) : nullptr;
    if (!holder) return GetParent(in, i);
    in.current = &call;
    return in.EnterReady(*function, *holder, in.top - call.number);
}

InstructionHandler PlainCall(Op op) {
    switch (op) {
    case Op::Call: return CallFromStack;
    case Op::Import: return Import;
    case Op::ImportV: return ImportVersion;
    default: return nullptr;
    }
}

} // namespace Instructions
