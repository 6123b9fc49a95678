// Frames: how they begin, run and end, and what becomes of errors.
#include "engine/vm/machine/interpreter.h"

#include "platform/base/system/native_stack.h"

#include <new>

namespace {

// Native code between two scripts may need this much.
constexpr size_t nativeStackReserve = 256 * 1024;

} // namespace

Interpreter::Interpreter(OzrMachine& itsMachine, OzrContext& itsContext, IMachineDriver& itsDriver)
    : machine(itsMachine), context(itsContext), driver_(itsDriver), limit_(stack_.Limit()) {
    top = stack_.Bottom();
    context.Objects().user = this;
    KeepReserve();
}

void Interpreter::KeepReserve() {
    constexpr size_t bytes = 2 << 20;
    if (!reserve_) reserve_.reset(new (std::nothrow) char[bytes]);
}

Interpreter::~Interpreter() {
    context.Objects().user = nullptr;
    CutStack(stack_.Bottom());
}

// Keeps what the running frame needs while native code that it called runs script code in turn.
class Interpreter::Suspension {
public:
    explicit Suspension(Interpreter& interpreter)
        : in_(interpreter), current_(interpreter.current), result_(std::move(interpreter.result)) {
        if (in_.frame) in_.frame->next = current_ + 1;
    }
    ~Suspension() {
        in_.current = current_;
        in_.result = std::move(result_);
    }
    Suspension(const Suspension&) = delete;
    Suspension& operator=(const Suspension&) = delete;

private:
    Interpreter& in_;
    const Instruction* current_;
    OzrData result_;
};

void Interpreter::ThrowFull() const {
    throw OzrException("machine: stack is full", {}, 0, "OZR", 384);
}

void Interpreter::ThrowEmpty() const {
    throw OzrException("machine: stack is empty", {}, 0, "OZR", 120, "value");
}

bool Interpreter::HasRoom() const {
    return depth_ < static_cast<size_t>(maxDepth) && plat::NativeStackLeft() > nativeStackReserve;
}

OzrCallFrame& Interpreter::NextFrame() {
    if (depth_ == frames_.size()) frames_.push_back(std::make_unique<OzrCallFrame>());
    return *frames_[depth_];
}

// The frame takes over the part of the stack from `bottom` on: its arguments.
inline OzrCallFrame& Interpreter::PushFrame(const PreparedCode& code, OzrData* bottom) {
    const CodeHead& head = code.head;
    while (top - bottom < -ptrdiff_t(head.lowestSlot)) Push(OzrData());
    if (limit_ - top <= head.localCount) ThrowFull(); // before anything of the frame is there
    OzrCallFrame& added = NextFrame();
    deepest_ = std::max(deepest_, ++depth_);
    added.identity = ++lastFrame_;
    added.offset = 0;
    added.prepared = &code;
    added.stream = &code.Normal();
    added.bottom = bottom;
    added.locals = bottom;
    if (head.localCount >= 0) {
        OzrData* const end = top + 1 + head.localCount;
        added.locals = top;
        std::construct_at(top)->PutInteger(0);
        while (++top < end) std::construct_at(top);
    }
    added.floor = head.movesLocals ? bottom : top;
    added.firstTry = tries.size();
    frame = &added;
    locals = added.locals;
    return added;
}

inline void Interpreter::PopFrame() {
    OzrCallFrame& last = *frame;
    if (last.isEntry && !last.isTopLevel) nestedRuns_--;
    CutStack(last.bottom);
    if (tries.size() > last.firstTry) tries.resize(last.firstTry);
    last.LeaveSelf();
    last.DropExtras();
    frame = --depth_ ? frames_[depth_ - 1].get() : nullptr;
    if (!frame) {
        isStopping_ = false;
        calledObject.SetUndefined(); // its member may have been no function
        return ForgetKeptObjects();
    }
    locals = frame->locals;
    current = frame->next - 1;
}

void Interpreter::ForgetKeptObjects() {
    for (size_t i = depth_; i < deepest_; i++) frames_[i]->ForgetSelf();
    deepest_ = depth_;
}

void Interpreter::StartProfile(OzrCallFrame& added) {
    added.isProfiled = added.function;
    if (added.isProfiled) added.Use().profiledSince = std::chrono::steady_clock::now();
}

// Missing arguments are undefined, surplus ones dropped.
void Interpreter::FitArguments(OzrData* wantedTop) {
    CutStack(wantedTop);
    while (top < wantedTop) Push(OzrData());
}

// `arguments`: their place on the stack, up to its top; they become the frame's.
inline OzrCallFrame& Interpreter::PushFunction(OzrFunctionObject& function, OzrData* arguments) {
    OzrCallFrame& caller = *frame;
    caller.next = current + 1;
    const ResultWanted wanted = !WantsResult(*current) ? ResultWanted::None
                                : current->readsValue  ? ResultWanted::Value
                                                       : ResultWanted::Any;
    if (top != arguments + function.parameterCount) [[unlikely]]
        FitArguments(arguments + function.parameterCount);
    OzrCallFrame& added = PushFrame(function.Prepared(), arguments);
    added.function = &function;
    added.symbols = function.symbols.get();
    added.bodyClass = function.origin.owningClass;
    added.underConstruction = nullptr;
    added.event = caller.event;
    added.binding = nullptr;
    added.isEntry = added.isTopLevel = added.isProfiled = false;
    added.constructor = ConstructorState::None;
    added.wanted = wanted;
    if (added.prepared->head.readsResult) result.SetUndefined();
    if (context.GetProfileMode() != ProfileMode::Off) [[unlikely]]
        StartProfile(added);
    return added;
}

// `holder`: where the caller holds the object for as long as the call lasts, if it does.
Interpreter::Next Interpreter::EnterFunction(OzrFunctionObject& function, OzrObject* self, OzrData* arguments,
                                             const OzrData* holder) {
    if (!self) return Fail(131);
    if (depth_ >= static_cast<size_t>(maxDepth)) return Fail(384);
    const OzrData& callersSelf = frame->Self();
    if (callersSelf.IsReference(ReferenceKind::Object) && callersSelf.Node() == self) holder = &callersSelf;
    const bool isKept = !holder && NextFrame().HasKept(*self);
    OzrData held; // before R0 lets go of it
    if (!holder && !isKept) held.SetReference(self);
    OzrCallFrame& added = PushFunction(function, arguments);
    if (holder)
        added.BorrowSelf(*holder);
    else if (isKept)
        added.UseKeptSelf();
    else
        added.SetSelf(std::move(held));
    calledObject.SetUndefined();
    return added.stream->instructions.data();
}

// The base classes have had their turn, unless the constructor calls theirs.
inline OzrCallFrame& Interpreter::PushConstructor(OzrFunctionObject& function, OzrData* arguments) {
    OzrCallFrame& added = PushFunction(function, arguments);
    added.constructor = function.callsBaseItself ? ConstructorState::AwaitsBase : ConstructorState::HasBase;
    added.wanted = ResultWanted::None;
    return added;
}

// Of a new object, which the caller then finds in R0.
Interpreter::Next Interpreter::EnterConstructor(OzrFunctionObject& function, NodeRef<OzrObject> made,
                                                OzrData* arguments) {
    if (depth_ >= static_cast<size_t>(maxDepth)) return Fail(384);
    OzrCallFrame& added = PushConstructor(function, arguments);
    added.SetSelf(OzrData::OfReference(std::move(made)));
    return added.stream->instructions.data();
}

// From the constructor of a derived class, whose R0 stays as it is.
Interpreter::Next Interpreter::EnterBaseConstructor(OzrFunctionObject& function, OzrData* arguments) {
    if (depth_ >= static_cast<size_t>(maxDepth)) return Fail(384);
    const OzrData& self = frame->Self();
    OzrData former = std::move(result);
    OzrCallFrame& added = PushConstructor(function, arguments);
    if (function.callsBaseItself) added.constructor = ConstructorState::MayLackBase;
    added.BorrowSelf(self);
    added.Use().resultBehind = std::move(former);
    return added.stream->instructions.data();
}

Interpreter::Next Interpreter::LeaveFrame() {
    if (result.IsReference(ReferenceKind::Variable)) {
        // What no caller wants was perhaps never set, and is still a variable of the caller's own.
        if (frame->wanted == ResultWanted::None)
            result.SetUndefined();
        else if (!ResolveReference(result))
            return nullptr;
    }
    if (frame->isProfiled) frame->function->AddCall(context, frame->Look().profiledSince);
    if (frame->constructor != ConstructorState::None) return LeaveConstructor();
    hasLeft_ = frame->isEntry;
    PopFrame();
    return hasLeft_ ? nullptr : frame->next;
}

Interpreter::Next Interpreter::LeaveConstructor() {
    const OzrFunctionObject& constructor = *frame->function;
    isUnconstructed_ = frame->constructor == ConstructorState::AwaitsBase;
    result = frame->HasOwnSelf() ? frame->TakeSelf() : std::move(frame->Use().resultBehind);
    hasLeft_ = frame->isEntry;
    PopFrame();
    if (hasLeft_) return nullptr; // whoever waits asks
    return RaiseIfNotConstructed(constructor) ? frame->next : nullptr;
}

void Interpreter::SetUp(OzrCallFrame& added, const RunRequest& request, OzrTrigger* binding) {
    added.SetSelf(request.self);
    added.symbols = request.symbols.get();
    added.function = request.function;
    added.bodyClass = request.bodyClass;
    added.underConstruction = request.underConstruction;
    added.event = request.event;
    added.binding = binding;
    if (!added.prepared->head.sourceUrl) added.Use().sourceUrl = request.position.url;
    if (!added.prepared->head.resourceId) added.Use().resourceId = request.position.resourceId;
    added.offset = request.position.offset;
    added.isEntry = true;
    added.isTopLevel = request.isTopLevel;
    added.constructor = request.constructor;
    added.wanted = request.constructor == ConstructorState::None ? ResultWanted::Any : ResultWanted::None;
    added.isProfiled = false;
    if (!request.isTopLevel) nestedRuns_++;
    if (context.GetProfileMode() != ProfileMode::Off) StartProfile(added);
}

bool Interpreter::Run(const RunRequest& request, OzrData& output, OzrTrigger* binding) {
    if (request.code.Type() != OzrDataType::Bytecode) return output.SetUndefined(), true;
    if (!HasRoom()) return RaiseError(384), false;
    const Suspension outer(*this);
    OzrData* const bottom = top;
    try {
        const PreparedCode& code = PreparedCode::Of(*request.code.Code());
        const CodeStream& stream = binding ? code.ForBinding() : code.Normal();
        for (const OzrData& argument : request.arguments) Push(argument);
        SetUp(PushFrame(code, bottom), request, binding);
        frame->stream = &stream;
    } catch (const std::exception& error) {
        RaiseFromNative(error);
        CutStack(bottom);
        return false;
    }
    const bool isDone = Execute();
    if (!frame) request.isTopLevel ? deletedObjects_.LeaveTree() : deletedObjects_.Forget();
    if (isDone) return output = std::move(result), true;
    if (!frame && !reserve_) { // reporting takes memory too
        context.Objects().CollectGarbage(0, true);
        KeepReserve();
    }
    if (!frame && std::exchange(owesMemoryError_, false)) RaiseError(34);
    return output.SetNull(), false;
}

bool Interpreter::Execute() {
    result.SetUndefined();
    Next next = frame->stream->instructions.data();
    do {
        RunInstructions(next);
        if (std::exchange(hasLeft_, false)) return true;
        next = HandleFailure();
    } while (next);
    return false;
}

// Until one has nothing to go on with.
void Interpreter::RunInstructions(Next next) {
    try {
        while (next) {
            current = next;
            next = next->run(*this, *next);
        }
    } catch (const std::exception& error) {
        RaiseFromNative(error);
    }
}

// The exception becomes a script error; when not even that is possible, the machine comes to an end.
void Interpreter::RaiseFromNative(const std::exception& error) {
    const bool lacksMemory = dynamic_cast<const std::bad_alloc*>(&error);
    if (lacksMemory) reserve_.reset();
    try {
        if (const auto* known = dynamic_cast<const OzrException*>(&error); known && known->HasMessage())
            known->RaiseInContext(context);
        else if (lacksMemory)
            RaiseError(34);
        else
            RaiseError(120, {error.what()});
    } catch (const std::exception&) {
        isStopping_ = owesMemoryError_ = true;
    }
}

// Looks for a handler in the frames down to the one that native code waits for. Without one that frame is
// gone afterwards, and the error still pending.
Interpreter::Next Interpreter::HandleFailure() {
    const bool isWatched = context.HasDebugger() || context.coreDumpSink;
    if (isWatched && !isStopping_ && !WillBeCaught()) driver_.OnUncaught(Position());
    bool canBeCaught = !isStopping_ && !std::exchange(isUncatchable_, false);
    for (;;) {
        if (canBeCaught && tries.size() > frame->firstTry) {
            for (size_t i = tries.size(); i-- > frame->firstTry;)
                if (Catches(tries[i])) return EnterCatch(tries[i]);
        }
        const bool isEntry = frame->isEntry;
        if (frame->isProfiled) frame->function->AddCall(context, frame->Look().profiledSince);
        canBeCaught = !isStopping_; // to callers it is an error like others
        PopFrame();
        result.SetNull();
        if (isEntry) return nullptr;
    }
}

// What no binding may contain is an error in any part of it.
bool Interpreter::Catches(const OzrTryEntry& entry) const {
    constexpr int firstRefusal = 148, lastRefusal = 164;
    if (!entry.Covers(*current) || entry.top > top) return false;
    const std::optional<OzrError> error = entry.variable ? std::nullopt : context.Errors().Get();
    return !error || error->package != "OZR" || error->code < firstRefusal || error->code > lastRefusal;
}

// The entry stays, for errors in the handler of an inner one.
Interpreter::Next Interpreter::EnterCatch(const OzrTryEntry& entry) {
    frame->offset = Position().offset;
    CutStack(entry.top);
    const OzrData error = context.Errors().Pending();
    if (!entry.variable) {
        Push(FailureOf(error));
        context.Errors().Clear();
        return entry.handler;
    }
    *entry.variable = error;
    std::vector<HandledError>& handled = frame->Use().handled;
    std::erase_if(handled, [&](const HandledError& each) { return each.handler == entry.handler; });
    handled.push_back({entry.handler, error});
    locals = frame->locals = entry.locals;
    frame->SetSelf(entry.self);
    result.SetNull();
    if (context.HasDebugger()) {
        context.DebugOutput(0, context.Messages().Format("DEBUG", 9004));
        context.DebugOutput(0, context.Errors().GetErrorText());
        context.DebugOutput(0, "\n");
    }
    context.Errors().Clear();
    context.TakeCoreDumpNotice(); // a dump made for this error is no later one's
    return entry.handler;
}

bool Interpreter::WillBeCaught() const {
    const Instruction* at = current;
    for (size_t i = depth_; i-- > 0;) {
        const size_t end = i + 1 < depth_ ? frames_[i + 1]->firstTry : tries.size();
        for (size_t each = frames_[i]->firstTry; each < end; each++)
            if (tries[each].Covers(*at)) return true;
        const OzrTrigger* binding = frames_[i]->binding;
        if (binding && binding->isRunning) return true; // after a change, nobody hears of its errors
        if (i > 0) at = frames_[i - 1]->next - 1;
    }
    return false;
}

Interpreter::Next Interpreter::AtStatementEnd(const Instruction& end) {
    frame->next = &end + 1;
    if (machine.attention & OzrMachine::Sweep) {
        machine.attention &= ~uint32_t(OzrMachine::Sweep);
        SweepObjects();
    }
    if (machine.attention == 0 || driver_.OnAttention(*frame)) return &end + 1;
    isStopping_ = true;
    return nullptr;
}

void Interpreter::HoldNodes(std::vector<NodeRef<>>& held) {
    for (size_t i = 0; i < depth_; i++)
        if (frames_[i]->function) held.emplace_back(frames_[i]->function);
    for (OzrObject* each : receivers_) held.emplace_back(each);
}

// A sweep asks every frame what it holds, so deep calls wait for more of them.
void Interpreter::OnManyDeadNodes() {
    if (context.Objects().CountDeadNodes() >= Frames().size() / 8) machine.attention |= OzrMachine::Sweep;
}

void Interpreter::SweepObjects() {
    constexpr int milliseconds = 80;
    if (!MaySweep()) return;
    {
        std::vector<NodeRef<>> held;
        HoldNodes(held);
        deletedObjects_.LeaveTree();
    }
    context.Objects().CollectGarbage(milliseconds, !reserve_); // all at once when memory is short
    KeepReserve();
}

bool Interpreter::WantsToStop() {
    if (!context.IsOnVmThread() || !frame || !(machine.attention & OzrMachine::Abort)) return false;
    return isStopping_ = true;
}

std::string_view OzrCallFrame::SourceUrl() const {
    if (extras_.sourceUrl.data()) return extras_.sourceUrl;
    return prepared->head.sourceUrl ? std::string_view(*prepared->head.sourceUrl) : "?";
}

std::string_view OzrCallFrame::ResourceId() const {
    if (extras_.resourceId.data()) return extras_.resourceId;
    return prepared->head.resourceId ? std::string_view(*prepared->head.resourceId) : "?";
}

SourcePosition OzrCallFrame::PositionAt(const Instruction& instruction) const {
    const int32_t known = stream->PositionOf(instruction);
    return {std::string(SourceUrl()), std::string(ResourceId()),
            known == CodeStream::InFrame ? offset : known};
}

SourcePosition Interpreter::Position() const {
    return frame ? frame->PositionAt(*current) : SourcePosition();
}

void Interpreter::RaiseError(int code, MessageArguments arguments) {
    if (frame)
        context.Errors().SetErrorAt("OZR", code, Position(), arguments);
    else
        context.Errors().SetError("OZR", code, arguments);
}

bool Interpreter::WaitForShell(OzrObject& waiting, const ShellMessage& message, ReplyHandler reply) {
    if (!frame || IsWaiting()) return false;
    OzrCallFrame::Extras& extras = frame->Use();
    extras.awaited = &message;
    extras.waiting = NodeRef<OzrObject>(&waiting);
    extras.reply = std::move(reply);
    return true;
}

// Other events stay in the queue until the answer has come.
bool Interpreter::TakeAnswer(bool isWanted, OzrData& output) {
    NodeRef<OzrEventObject> answer;
    OzrCallFrame::Extras& extras = frame->Use();
    if (isWanted) answer = driver_.WaitForAnswer(*extras.awaited);
    extras.awaited = nullptr;
    const NodeRef<OzrObject> waiting = std::move(extras.waiting);
    const ReplyHandler reply = std::exchange(extras.reply, nullptr);
    if (!isWanted) return false;
    if (answer && answer->message) return reply(*waiting, *answer->message, output);
    isStopping_ = true;
    return false;
}
