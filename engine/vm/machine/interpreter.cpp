// Frames: how they begin, run and end, and what becomes of errors.
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/machine/going_on.h"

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
    throw OzrException("machine: stack is full", {}, 0, "OZR", OzrErrors::TooDeep);
}

void Interpreter::ThrowEmpty() const {
    throw OzrException("machine: stack is empty", {}, 0, "OZR", OzrErrors::StackFailed, "value");
}

bool Interpreter::MayCall() const {
    return Depth() < static_cast<size_t>(maxDepth_);
}

// While nothing runs. Frames that stand ready are used without asking for their number.
void Interpreter::SetMaxDepth(int frames) {
    maxDepth_ = frames > 0 ? frames : DefaultDepth;
    if (frames_.size() > static_cast<size_t>(maxDepth_)) frames_.resize(static_cast<size_t>(maxDepth_));
    if (!frames_.empty()) frames_.back()->above = nullptr;
}

OzrCallFrame& Interpreter::NextFrame() {
    if (Depth() < frames_.size()) return *frames_[Depth()];
    OzrCallFrame& made = *frames_.emplace_back(std::make_unique<OzrCallFrame>(frame));
    if (frame) frame->above = &made;
    return made;
}

// On top of the stack. The first one holds the place of the former variables, and there are none.
inline void Interpreter::MakeVariables(int32_t count) {
    OzrData *place = top, *const end = top + 1 + count;
    locals = place;
    std::construct_at(place)->PutInteger(0);
    while (++place < end) std::construct_at(place);
    top = end;
}

// The frame takes over the part of the stack from `bottom` on: its arguments, and behind them its variables.
inline void Interpreter::Begin(OzrCallFrame& added, const PreparedCode& code, OzrData* bottom) {
    added.identity = ++lastFrame_;
    added.offset = 0;
    added.prepared = &code;
    added.stream = &code.Normal();
    added.bottom = bottom;
    added.locals = locals;
    added.floor = top;
    added.firstTry = tries.size();
    frame = &added;
}

inline OzrCallFrame& Interpreter::PushFrame(const PreparedCode& code, OzrData* bottom) {
    while (top - bottom < -ptrdiff_t(code.head.lowestSlot)) Push(OzrData());
    if (limit_ - top <= code.head.localCount) ThrowFull(); // before anything of the frame is there
    OzrCallFrame& added = NextFrame();
    locals = bottom;
    if (code.head.localCount >= 0) MakeVariables(code.head.localCount);
    Begin(added, code, bottom);
    if (code.head.movesLocals) added.floor = bottom;
    deepest_ = std::max(deepest_, added.depth);
    return added;
}

inline void Interpreter::PopFrame() {
    OzrCallFrame& last = *frame;
    if (last.isEntry && !last.isTopLevel) nestedRuns_--;
    CutStack(last.bottom);
    if (tries.size() > last.firstTry) tries.resize(last.firstTry);
    if (!last.MayKeepSelf()) last.ForgetSelf();
    last.DropExtras();
    frame = last.below;
    if (!frame) {
        isStopping_ = false;
        calledObject.SetUndefined(); // its member may have been no function
        return ForgetKeptObjects();
    }
    locals = frame->locals;
    current = frame->next - 1;
}

void Interpreter::ForgetKeptObjects() {
    for (size_t i = Depth(); i < deepest_; i++) frames_[i]->ForgetSelf();
    deepest_ = Depth();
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

// What the frame of a called function has besides its values.
inline void Interpreter::BeginCall(OzrCallFrame& added, OzrFunctionObject& function, ResultWanted wanted) {
    added.function = &function;
    added.symbols = function.symbols.get();
    added.bodyClass = function.origin.owningClass;
    added.event = added.below->event;
    added.wanted = wanted;
    if (added.isSimple) return; // the last one here was, too
    added.isSimple = true;
    added.underConstruction = nullptr;
    added.binding = nullptr;
    added.isEntry = added.isTopLevel = added.isProfiled = false;
    added.constructor = ConstructorState::None;
}

inline ResultWanted Interpreter::WantedBy(const Instruction& call) const {
    if (!WantsResult(call)) return ResultWanted::None;
    return call.readsValue ? ResultWanted::Value : ResultWanted::Any;
}

// `arguments`: their place on the stack, up to its top; they become the frame's.
inline OzrCallFrame& Interpreter::PushFunction(OzrFunctionObject& function, OzrData* arguments) {
    frame->next = current + 1;
    const ResultWanted wanted = WantedBy(*current);
    if (top != arguments + function.parameterCount) [[unlikely]]
        FitArguments(arguments + function.parameterCount);
    OzrCallFrame& added = PushFrame(function.Prepared(), arguments);
    BeginCall(added, function, wanted);
    if (added.prepared->head.readsResult) result.SetUndefined();
    if (context.GetProfileMode() != ProfileMode::Off) [[unlikely]]
        StartProfile(added);
    return added;
}

// `holder`: where the caller holds the object for as long as the call lasts, if it does.
Interpreter::Next Interpreter::EnterFunction(OzrFunctionObject& function, OzrObject* self, OzrData* arguments,
                                             const OzrData* holder) {
    if (!self) return Fail(OzrErrors::FunctionWithoutObject);
    if (!MayCall()) return Fail(OzrErrors::TooDeep);
    if (!holder) holder = HolderOf(*self);
    OzrData held; // before R0 lets go of it
    if (!holder) held.SetReference(self);
    OzrCallFrame& added = PushFunction(function, arguments);
    if (holder)
        added.BorrowSelf(*holder);
    else
        added.SetSelf(std::move(held));
    calledObject.SetUndefined();
    return added.stream->instructions.data();
}

// The usual call, of a function that needs no more. Its few variables may lie in the reserve of the stack.
Interpreter::Next Interpreter::EnterReady(OzrFunctionObject& function, const OzrData& holder,
                                          OzrData* arguments) {
    OzrCallFrame* const added = frame->above;
    const PreparedCode* const code = function.CodeForArguments();
    const bool isUsual = added && code && top < limit_ && !calledObject.IsCounted() &&
                         context.GetProfileMode() == ProfileMode::Off;
    if (!isUsual) [[unlikely]]
        return EnterFunction(function, AsObject(holder.Node()), arguments, &holder);
    frame->next = current + 1;
    const ResultWanted wanted = WantedBy(*current);
    MakeVariables(code->head.localCount);
    Begin(*added, *code, arguments);
    BeginCall(*added, function, wanted);
    added->BorrowSelf(holder);
    const Next first = added->stream->instructions.data();
    return NeedsAttention() ? first : Instructions::GoTo(*this, first + added->stream->endsAtStart);
}

const OzrData* Interpreter::HoldResultForCall() {
    if (!frame->above) return nullptr;
    frame->above->SetSelf(std::move(result));
    return &frame->above->Self();
}

// The base classes have had their turn, unless the constructor calls theirs.
inline OzrCallFrame& Interpreter::PushConstructor(OzrFunctionObject& function, OzrData* arguments) {
    OzrCallFrame& added = PushFunction(function, arguments);
    added.isSimple = false;
    added.constructor = function.callsBaseItself ? ConstructorState::AwaitsBase : ConstructorState::HasBase;
    added.wanted = ResultWanted::None;
    return added;
}

// Of a new object, which the caller then finds in R0.
Interpreter::Next Interpreter::EnterConstructor(OzrFunctionObject& function, NodeRef<OzrObject> made,
                                                OzrData* arguments) {
    if (!MayCall()) return Fail(OzrErrors::TooDeep);
    OzrCallFrame& added = PushConstructor(function, arguments);
    added.SetSelf(OzrData::OfReference(std::move(made)));
    return added.stream->instructions.data();
}

// From the constructor of a derived class, whose R0 stays as it is.
Interpreter::Next Interpreter::EnterBaseConstructor(OzrFunctionObject& function, OzrData* arguments) {
    if (!MayCall()) return Fail(OzrErrors::TooDeep);
    const OzrData& self = frame->Self();
    OzrData former = std::move(result);
    OzrCallFrame& added = PushConstructor(function, arguments);
    if (function.callsBaseItself) added.constructor = ConstructorState::MayLackBase;
    added.BorrowSelf(self);
    added.Use().resultBehind = std::move(former);
    return added.stream->instructions.data();
}

Interpreter::Next Interpreter::LeaveFrame() {
    OzrCallFrame& last = *frame;
    if (!last.isSimple || !last.MayKeepSelf() || result.IsReference(ReferenceKind::Variable)) [[unlikely]]
        return LeaveSpecialFrame();
    for (; top > last.bottom; top--)
        if (top[-1].IsCounted()) return LeaveValues();
    frame = last.below;
    locals = frame->locals;
    return Instructions::GoTo(*this, frame->next);
}

// A function of its own, so that numbers need none of what it takes to let go of texts and objects.
Interpreter::Next Interpreter::LeaveValues() {
    CutStack(frame->bottom);
    return LeaveFrame();
}

Interpreter::Next Interpreter::LeaveSpecialFrame() {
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
    added.isSimple = false;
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
    if (!MayCall() || plat::NativeStackLeft() <= nativeStackReserve)
        return RaiseError(OzrErrors::TooDeep), false;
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
    if (!frame && std::exchange(owesMemoryError_, false)) RaiseError(OzrErrors::OutOfMemory);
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

// Until one has nothing to go on with. An error that one coped with is not left to those that follow.
void Interpreter::RunInstructions(Next next) {
    OzrErrorReporter& errors = context.Errors();
    const auto isClear = [&] { return errors.OzrErrorReporter::IsClear(); }; // without a virtual call
    const bool forgets = isClear(); // else this runs while something fails
    try {
        while (next) {
            current = next;
            next = next->run(*this, *next);
            if (!isClear() && forgets && (next || hasLeft_)) [[unlikely]]
                errors.Clear();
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
            RaiseError(OzrErrors::OutOfMemory);
        else
            RaiseError(OzrErrors::StackFailed, {error.what()});
    } catch (const std::exception&) {
        isStopping_ = owesMemoryError_ = true;
    }
}

namespace {

// A dialog whose body ends before its first form is whole would take all input, and have no way out. What
// else has been made so far stays.
void DropHalfDialogs(OzrObjectManager& objects, OzrObject* innermost, const OzrNode* whole) {
    const auto isShown = [](const OzrNode& child) { return AsObject(&child)->Class().IsDisplay(); };
    const OzrObject* ending = nullptr;
    for (OzrObject* each = innermost; each && each != whole; ending = each, each = each->ParentObject()) {
        if (!each->Class().Flags().topLevel || !each->Parent() || each->IsCreated()) continue;
        const OzrNode* form = each->FirstChild();
        while (form && (form == ending || !isShown(*form))) form = form->NextSibling();
        if (!form) objects.DeleteObject(*each);
    }
}

} // namespace

// Looks for a handler in the frames down to the one that native code waits for. Without one that frame is
// gone afterwards, and the error still pending.
Interpreter::Next Interpreter::HandleFailure() {
    const bool isWatched = context.HasDebugger() || context.coreDump.sink;
    if (isWatched && !isStopping_ && !WillBeCaught()) driver_.OnUncaught(Position());
    bool canBeCaught = !isStopping_ && !std::exchange(isUncatchable_, false);
    for (;;) {
        if (canBeCaught && tries.size() > frame->firstTry) {
            for (size_t i = tries.size(); i-- > frame->firstTry;)
                if (Catches(tries[i])) {
                    const OzrData& self = tries[i].self;
                    DropHalfDialogs(context.Objects(), This(),
                                    self.IsReference(ReferenceKind::Object) ? self.Node() : nullptr);
                    return EnterCatch(tries[i]);
                }
        }
        const bool isEntry = frame->isEntry;
        if (frame->isProfiled) frame->function->AddCall(context, frame->Look().profiledSince);
        canBeCaught = !isStopping_; // to callers it is an error like others
        const OzrNode* whole = frame->function ? frame->function->Parent() : nullptr;
        if (!isStopping_ && !frame->binding) DropHalfDialogs(context.Objects(), This(), whole);
        PopFrame();
        result.SetNull();
        if (isEntry) return nullptr;
    }
}

// What no binding may contain is an error in any part of it.
bool Interpreter::Catches(const OzrTryEntry& entry) const {
    constexpr int firstRefusal = OzrErrors::VariableBound, lastRefusal = OzrErrors::VoidCallInBinding;
    if (!entry.Covers(*current) || entry.top > top) return false;
    const std::optional<OzrError> error = entry.variable ? std::nullopt : context.Errors().Get();
    return !error || error->package != "OZR" || error->code < firstRefusal || error->code > lastRefusal;
}

// The entry stays, for errors in the handler of an inner one.
Interpreter::Next Interpreter::EnterCatch(const OzrTryEntry& entry) {
    frame->offset = Position().offset;
    CutStack(entry.top);
    OzrData error = context.Errors().Pending();
    if (!entry.variable) {
        Push(FailureOf(error));
        context.Errors().Clear();
        return entry.handler;
    }
    *entry.variable = error;
    std::vector<HandledError>& handled = frame->Use().handled;
    std::erase_if(handled, [&](const HandledError& each) { return each.handler == entry.handler; });
    handled.push_back({entry.handler, std::move(error)});
    locals = frame->locals = entry.locals;
    frame->SetSelf(entry.self);
    result.SetNull();
    if (context.HasDebugger()) {
        context.DebugOutput(0, context.Messages().Format("DEBUG", 9004));
        context.DebugOutput(0, context.Errors().GetErrorText());
        context.DebugOutput(0, "\n");
    }
    context.Errors().Clear();
    context.coreDump.TakeNotice(); // a dump made for this error is no later one's
    return entry.handler;
}

bool Interpreter::WillBeCaught() const {
    const Instruction* at = current;
    size_t end = tries.size();
    for (const OzrCallFrame* each = frame; each; each = each->below) {
        for (size_t i = each->firstTry; i < end; i++)
            if (tries[i].Covers(*at)) return true;
        if (each->binding && each->binding->isRunning)
            return true; // after a change, nobody hears of its errors
        if (each->below) at = each->below->next - 1;
        end = each->firstTry;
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
    for (const auto& each : Frames())
        if (each->function) held.emplace_back(each->function);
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
