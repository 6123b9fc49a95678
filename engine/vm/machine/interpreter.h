// The machine's inside: registers, frames, and what its instructions share.
#pragma once

#include "engine/core/value/ozr_exception.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/machine/deleted_objects.h"
#include "engine/vm/machine/ozr_call_frame.h"
#include "engine/vm/machine/ozr_function_object.h"
#include "engine/vm/machine/value_stack.h"

enum class NameIs : uint8_t { Free, Member };

// Where a member lies that may hold a number or text: in an object of its own, or in a field of the folded
// object that it belongs to.
struct MemberPlace {
    OzrObject* object = nullptr; // null: something else
    int32_t field = -1;

    const OzrData* Value() const { // null: reading it takes more
        if (!object) return nullptr;
        return field < 0 ? object->PlainValue() : object->ValueInField(field);
    }
};

// What one `new` of a code makes: nothing of it changes while the same classes are there.
struct NewOrder {
    const Instruction* place = nullptr;
    uint32_t code = 0; // the place may serve another one later
    Shape classes = 0;
    const OzrClassDescriptor* wanted = nullptr;
    int32_t arrayCount = 0, argumentCount = 0;
};

class Interpreter : private OzrNodeManager::IUser {
public:
    using Next = const Instruction*;

    Interpreter(OzrMachine& itsMachine, OzrContext& itsContext, IMachineDriver& itsDriver);
    ~Interpreter();

    OzrMachine& machine;
    OzrContext& context;

    // The registers of the running frame.
    OzrData result; // R0
    OzrData* top;   // behind the last value of the stack
    OzrData* locals = nullptr;
    OzrCallFrame* frame = nullptr;
    const Instruction* current = nullptr;
    bool WantsResult(const Instruction& i) const {
        return i.needsResult && (i.needsResultHere || frame->wanted != ResultWanted::None);
    }
    // At the next end of a statement.
    bool NeedsAttention() const { return machine.attention.load(std::memory_order_relaxed) != 0; }
    OzrData calledObject; // whose function is about to be called, until the function's frame holds it

    // ---- values (interpreter_values.cpp)
    void Push(const OzrData& value) {
        if (top >= limit_) ThrowFull();
        std::construct_at(top, value);
        top++;
    }
    void Push(OzrData&& value) {
        if (top >= limit_) ThrowFull();
        std::construct_at(top, std::move(value));
        top++;
    }
    void HoldPushed() { // what was written where the next value goes
        top++;
        if (top > limit_) [[unlikely]]
            ThrowFull();
    }
    OzrData Pop() {
        if (top == frame->floor) ThrowEmpty();
        --top;
        OzrData value(std::move(*top));
        std::destroy_at(top);
        return value;
    }
    void Require(int count) const { // so many values, before they are looked at where they lie
        if (top - frame->floor < count) ThrowEmpty();
    }
    void Drop(size_t count) {
        for (; count > 0; count--) std::destroy_at(--top);
    }
    void CutStack(OzrData* newTop) {
        while (top > newTop) std::destroy_at(--top);
    }

    // The operand as the code pushed it: a variable comes as a reference.
    OzrData Take(From from, Instruction::Operand operand);
    // The operand where it lies; what comes from the stack stays there until it is dropped.
    const OzrData& Look(From from, Instruction::Operand operand) const {
        switch (from) {
        case From::Variable: return locals[operand.slot];
        case From::Constant: return *operand.constant;
        case From::Result: return result;
        case From::Self: return frame->Self();
        default: return top[-1]; // names have no place of their own
        }
    }

    // A number where it lies. Null for all else, and on the stack, from where it would have to be taken.
    const OzrData* NumberAt(From from, Instruction::Operand operand) const {
        const OzrData* const value = from == From::Variable   ? &locals[operand.slot]
                                     : from == From::Constant ? operand.constant
                                     : from == From::Result   ? &result
                                                              : nullptr;
        return value && value->IsNumber() ? value : nullptr;
    }

    // Each is false with an error pending. A reference to a variable becomes what the variable holds, one to
    // a property the property's value; ReadValue also reads objects and makes a text of nothing. Who gives a
    // `list` may need no more than the beginning of a text that is joined from many: then the object stays,
    // and is named there.
    [[nodiscard]] bool ResolveReference(OzrData& value);
    [[nodiscard]] bool ReadValue(OzrData& value, OzrObject** list = nullptr);
    [[nodiscard]] bool ReadBoolean(const OzrData& value, bool& truth);
    OzrData& Variable(int32_t slot) const;
    // For an operator: a binding also hears of what it reads.
    [[nodiscard]] bool ReadOperand(OzrData& value, OzrObject** list = nullptr);
    // What holds null stays a reference: to a comparison, the operand null itself means something else.
    bool ReadUnlessNull(OzrData& found);
    [[nodiscard]] bool TakeOperand(From from, Instruction::Operand operand, OzrData& value,
                                   OzrObject** list = nullptr);
    void TellBinding(const OzrData& read) {
        if (frame->binding) frame->binding->Read(read);
    }

    // ---- errors (interpreter.cpp)
    Next Fail(int code, MessageArguments arguments = {}) { return RaiseError(code, arguments), nullptr; }
    void RaiseError(int code, MessageArguments arguments = {});
    SourcePosition Position() const;

    // ---- frames (interpreter.cpp)
    bool Run(const RunRequest& request, OzrData& output, OzrTrigger* binding);
    // The arguments, from the given place on the stack to its top, become the frame's.
    Next EnterFunction(OzrFunctionObject& function, OzrObject* self, OzrData* arguments,
                       const OzrData* holder = nullptr);
    // The same with as many arguments as parameters, each a value of its own.
    Next EnterReady(OzrFunctionObject& function, const OzrData& holder, OzrData* arguments);
    // Where something holds the object for as long as a call lasts that begins now; null: it must be held.
    const OzrData* HolderOf(const OzrObject& self) const {
        const OzrData& callers = frame->Self();
        if (callers.IsReference(ReferenceKind::Object) && callers.Node() == &self) return &callers;
        return frame->above ? frame->above->KeptSelf(self) : nullptr;
    }
    // The object in R0 goes to the frame of the function that is about to be called; null: there is none yet.
    const OzrData* HoldResultForCall();
    Next EnterConstructor(OzrFunctionObject& function, NodeRef<OzrObject> made, OzrData* arguments);
    Next EnterBaseConstructor(OzrFunctionObject& function, OzrData* arguments);
    Next LeaveFrame();
    Next AtStatementEnd(const Instruction& end);
    size_t Depth() const { return frame ? frame->depth : 0; }
    void SetMaxDepth(int frames); // 0: the machine's own limit
    std::span<const std::unique_ptr<OzrCallFrame>> Frames() const { return {frames_.data(), Depth()}; }
    std::vector<OzrTryEntry> tries;
    bool WillBeCaught() const;
    // What stands in place of a value that could not be computed, where perhaps nobody wants it.
    static OzrData FailureOf(const OzrData& exception) {
        return OzrData::OfReference(exception.Node(), ReferenceKind::Method, noMethod);
    }
    static bool IsFailure(const OzrData& value) {
        return value.IsReference(ReferenceKind::Method) && value.Index() == noMethod;
    }
    bool MaySweep() const { return nestedRuns_ == 0; }
    bool IsStopping() const { return isStopping_; }
    void MakeUncatchable() { isUncatchable_ = true; } // the error about to be reported

    // A plain value whose member is asked for gets an object for that moment. One that nobody kept or changed
    // serves the next value.
    NodeRef<OzrObject> Box(const OzrData& value);
    void ForgetBox(const OzrObject& changed);
    // Many members of plain values answer without an object: those of the class, when nobody listens.
    OzrObject* ClassSample(const OzrData& value);
    void ForgetBoxes();
    void ForgetKeptObjects();                            // by frames that have ended
    void AppendText(OzrData& text, const OzrData& more); // where nothing needs R0 any more
    void ForgetResult();                                 // what it counts, before it takes a number

    // ---- names (instructions_names.cpp)
    OzrLookupAnswer LookupMember(OzrObject& object, const OzrvmSymbol& symbol) {
        OzrLookupAnswer answer;
        const bool isKnown = frame->symbols->IsOwnedBy(&machine) && symbol.members.Find(object, answer);
        return isKnown ? answer : SeekMember(object, symbol);
    }
    OzrLookupAnswer LookupName(OzrObject* scope, const OzrvmSymbol& symbol) {
        if (scope)
            if (const OzrLookupAnswer member = LookupMember(*scope, symbol); member.IsFound()) return member;
        return LookupAround(scope, symbol);
    }
    OzrLookupAnswer LookupFromThis(const OzrvmSymbol& symbol) {
        const OzrData& self = frame->Self();
        const bool isObject = self.IsReference(ReferenceKind::Object) && self.Node();
        return isObject ? LookupName(AsObject(self.Node()), symbol) : OzrLookupAnswer();
    }
    OzrLookupAnswer SeekMember(OzrObject& object, const OzrvmSymbol& symbol);
    OzrLookupAnswer LookupAround(OzrObject* scope, const OzrvmSymbol& symbol) {
        const bool isAlone = scope && !scope->Parent() && scope->Name().empty();
        if (isAlone) scope = nullptr; // most objects that scripts make: to all of them a name means the same
        const OzrvmSymbol::Around& known = symbol.around;
        const bool isKnown = frame->symbols->IsOwnedBy(&machine) && known.scope == scope &&
                             known.last == lastShape.load(std::memory_order_relaxed);
        return isKnown ? known.answer : SeekAround(scope, symbol);
    }
    OzrLookupAnswer SeekAround(OzrObject* scope, const OzrvmSymbol& symbol);
    OzrLookupAnswer FindAround(OzrObject* scope, const OzrvmSymbol& symbol);
    // What the name designates, seen from the base or as its member. False only when the base cannot be read.
    bool FindName(OzrData base, Instruction::Name name, NameIs what, OzrData& output);
    void TellBindingOfName(const OzrObject& object, const OzrvmSymbol& symbol, const OzrLookupAnswer& answer);
    void SetNotFound(Instruction::Name name, const OzrObject* object, bool wasSought, OzrData& output);
    // The value of what was found.
    bool ReadAnswer(const OzrLookupAnswer& answer, OzrData& value, OzrObject** list);
    static OzrObject& ObjectOf(const OzrLookupAnswer& answer); // a child or member
    // The number in an object or field, where it lies; null when there is none, or reading it takes more.
    static const OzrData* NumberOf(const OzrLookupAnswer& answer) {
        if (answer.kind == ReferenceKind::Object) return AsObject(answer.Node())->PlainNumber();
        if (answer.kind != ReferenceKind::Member) return nullptr;
        const OzrData* const value = AsObject(answer.Node())->FieldValue(answer.index);
        return value && value->IsNumber() ? value : nullptr;
    }
    [[gnu::always_inline]] const OzrData* LookAtNumber(From from, Instruction::Operand operand) {
        return from == From::Name ? NumberNamed(Symbol(operand.name.symbol)) : NumberAt(from, operand);
    }
    // The object that an operand refers to, when that can be told without a counted reference.
    OzrObject* LookAtObject(From from, Instruction::Operand operand) {
        if (from == From::Stack) return nullptr; // it would have to be taken
        return from == From::Name ? ObjectNamed(Symbol(operand.name.symbol)) : ObjectIn(Look(from, operand));
    }
    static OzrObject* ObjectIn(const OzrData& value) { // null: the value is none
        return value.IsReference(ReferenceKind::Object) ? AsObject(value.Node()) : nullptr;
    }

    // The number or text that reading the object gives, where it lies; null: reading it takes more.
    static const OzrData* ValueIn(const OzrObject& object) {
        const OzrData& own = object.OwnValue();
        const bool isPlain = own.IsNumber() || own.Type() == OzrDataType::String;
        return isPlain && object.Class().Flags().plainValue ? &own : nullptr;
    }

    // What a name remembers for the object; null: nothing. Other threads may write into names that are not
    // the machine's own.
    template <class Meaning>
    const Meaning* Remembered(const OzrObject& object, const MeaningByShape<Meaning>& known) const {
        return frame->symbols->IsOwnedBy(&machine) ? known.Find(object.GetShape()) : nullptr;
    }
    // The number or object that the name meant last time, or else what is found now.
    const OzrData* KnownNumber(OzrObject& object, const OzrvmSymbol& symbol) const { // null: look for it
        const OzrvmSymbol::Member* const member = Remembered(object, symbol.member);
        if (!member) return nullptr;
        return member->child ? member->child->PlainNumber() : object.NumberInField(member->field);
    }
    const OzrData* NumberNamed(const OzrvmSymbol& symbol) {
        OzrObject* const self = ObjectIn(frame->Self());
        const OzrData* const known = self ? KnownNumber(*self, symbol) : nullptr;
        return known ? known : SeekNumber(self, symbol);
    }
    OzrObject* ObjectNamed(const OzrvmSymbol& symbol) {
        OzrObject* const self = ObjectIn(frame->Self());
        const OzrvmSymbol::Member* const member = self ? Remembered(*self, symbol.member) : nullptr;
        if (!member) return SeekObject(self, symbol);
        OzrObject* const known = member->child ? member->child : self->ObjectInField(member->field);
        return known ? known : SeekObject(self, symbol);
    }
    MemberPlace KnownPlace(OzrObject& object, const OzrvmSymbol& symbol) const { // none: look for it
        const OzrvmSymbol::Member* const member = Remembered(object, symbol.member);
        if (!member) return {};
        OzrObject* const own = member->child ? member->child : object.ObjectInField(member->field);
        return own ? MemberPlace{own} : MemberPlace{&object, member->field};
    }
    MemberPlace PlaceOf(OzrObject& object, const OzrvmSymbol& symbol) {
        const MemberPlace known = KnownPlace(object, symbol);
        return known.object ? known : SeekPlace(object, symbol);
    }
    MemberPlace SeekPlace(OzrObject& object, const OzrvmSymbol& symbol);
    // The operand where it lies, also as a member of the object itself; null: elsewhere.
    const OzrData* LookAtPlain(From from, Instruction::Operand operand) {
        if (from != From::Name) return &Look(from, operand);
        OzrObject* const self = ObjectIn(frame->Self());
        return self ? PlaceOf(*self, Symbol(operand.name.symbol)).Value() : nullptr;
    }
    const OzrData* SeekNumber(OzrObject* self, const OzrvmSymbol& symbol);
    OzrObject* SeekObject(OzrObject* self, const OzrvmSymbol& symbol);
    OzrLookupAnswer SeekToRemember(OzrObject* self, const OzrvmSymbol& symbol);
    bool IsWorthRemembering(const OzrObject& object, const OzrLookupAnswer& answer) const;
    void RememberMember(const OzrObject& object, const OzrvmSymbol& symbol, const OzrLookupAnswer& answer);
    void TellDebugger(std::string_view text,
                      int32_t position = CodeStream::InFrame); // with the position in front
    const OzrvmSymbol& Symbol(int32_t index) const {
        if (!frame->symbols) [[unlikely]]
            ThrowNoSymbols();
        return frame->symbols->At(index);
    }
    OzrObject* This() const;
    std::shared_ptr<const OzrvmSymbolTable> SharedSymbols() const;

    // ---- assignment (instructions_assignment.cpp)
    static bool IsWritable(const OzrData& target) {
        return target.IsReference() || target.Type() == OzrDataType::Handle;
    }
    static bool IsValue(const OzrData& value) { // else it leads elsewhere, or is a literal block to be built
        return value.IsPlain() && value.Type() != OzrDataType::Object;
    }
    bool Assign(const OzrData& target, const OzrData& value, bool notify);
    bool Store(const MemberPlace& place, const OzrData& value); // false: it is done the long way
    bool ReadForAssignment(OzrData& value);
    bool AssignProperty(OzrObject& object, int id, const OzrData& value, bool notify);
    void TellOfLostChange(const OzrObject& temporary);
    bool ApplyStreamOperator(const OzrData& target, const OzrData& right);
    bool Bind(const OzrData& target, const OzrData& value);

    // ---- calls (instructions_calls.cpp)
    bool Call(const OzrData& callee, std::span<OzrData> arguments, OzrData& output);
    bool CallMethod(OzrObject& object, int id, std::span<OzrData> arguments, OzrData& output);
    bool CallStaticMethod(const OzrClassDescriptor& owner, int id, std::span<OzrData> arguments,
                          OzrData& output);
    bool CallClass(const OzrClassDescriptor& called, std::span<OzrData> arguments, OzrData& output);
    bool CallFunction(OzrFunctionObject& function, std::span<OzrData> arguments, OzrData& output);
    RunRequest RequestFor(OzrFunctionObject& function, OzrObject& self, std::span<OzrData> arguments) const;
    bool PrepareArguments(std::span<OzrData> arguments) {
        for (const OzrData& value : arguments)
            if (!IsValue(value) || value.IsUndefined()) return ReadArguments(arguments);
        return true;
    }
    bool ReadArguments(std::span<OzrData> arguments);

    // ---- constructors (instructions_constructors.cpp)
    bool RunBaseConstructors(const OzrFunctionObject& constructor, OzrObject& self, bool hasArguments);
    bool RunConstructor(OzrFunctionObject& constructor, OzrObject& self, std::span<OzrData> arguments);
    OzrFunctionObject* FindConstructor(const OzrObject& self, const OzrClassDescriptor* first) const;
    bool RaiseIfNotConstructed(const OzrFunctionObject& constructor);

    // ---- objects (instructions_objects.cpp)
    NewOrder& OrderAt(const Instruction& i) {
        return newOrders_[frame->stream->IndexOf(i) % newOrders_.size()];
    }
    NodeRef<OzrObject> CreateForNew(const OzrClassDescriptor& wanted, int32_t arrayCount);
    bool Construct(OzrObject& object, std::span<OzrData> arguments);
    bool Initialize(OzrObject& object, std::span<OzrData> arguments);
    bool RunClassBodies(OzrObject& object);
    bool RunClassBody(OzrObject& object, const OzrClassDescriptor& bodyClass);
    bool CanFold(const OzrObject& object) const;
    OzrObject* DeclarationParent(int errorWithout);
    bool HasNamesake(const OzrObject& parent, const NameKey& name, const OzrClassDescriptor* owner) const;

    // ---- waiting for the user interface
    bool WaitForShell(OzrObject& waiting, const ShellMessage& message, ReplyHandler reply);
    bool IsWaiting() const { return frame && frame->Look().awaited; }
    // When the frame waits. A method that failed after all does not want the answer.
    bool TakeAnswer(bool isWanted, OzrData& output);

private:
    static constexpr int DefaultDepth = 10000;
    int maxDepth_ = DefaultDepth;

    // Native code that runs script code: what the running frame had in its registers comes back afterwards.
    class Suspension;

    [[noreturn]] void ThrowFull() const;
    [[noreturn]] void ThrowEmpty() const;
    [[noreturn]] void ThrowNoSymbols() const;
    bool Execute();
    void RunInstructions(Next next);
    Next HandleFailure();
    Next EnterCatch(const OzrTryEntry& entry);
    bool Catches(const OzrTryEntry& entry) const;
    static constexpr int noMethod = -1;
    void RaiseFromNative(const std::exception& error);
    OzrCallFrame& NextFrame();
    void FitArguments(OzrData* wantedTop);
    void MakeVariables(int32_t count);
    void Begin(OzrCallFrame& added, const PreparedCode& code, OzrData* bottom);
    void BeginCall(OzrCallFrame& added, OzrFunctionObject& function, ResultWanted wanted);
    ResultWanted WantedBy(const Instruction& call) const;
    OzrCallFrame& PushFrame(const PreparedCode& code, OzrData* bottom);
    OzrCallFrame& PushFunction(OzrFunctionObject& function, OzrData* arguments);
    OzrCallFrame& PushConstructor(OzrFunctionObject& function, OzrData* arguments);
    void StartProfile(OzrCallFrame& added);
    [[gnu::noinline]] Next LeaveValues();
    [[gnu::noinline]] Next LeaveSpecialFrame();
    Next LeaveConstructor();
    void SetUp(OzrCallFrame& added, const RunRequest& request, OzrTrigger* binding);
    void PopFrame();
    bool MayCall() const; // not too deep yet
    void SweepObjects();
    void HoldNodes(std::vector<NodeRef<>>& held) override;
    void OnManyDeadNodes() override;
    bool WantsToStop() override;
    void KeepReserve();

    IMachineDriver& driver_;
    std::array<std::array<NodeRef<OzrObject>, 2>, 4> boxes_; // by type
    std::array<NodeRef<OzrObject>, 4> samples_;              // one of each class of plain values
    std::array<NewOrder, 16> newOrders_;                     // the last ones
    ValueStack stack_;
    OzrData* limit_;
    std::vector<std::unique_ptr<OzrCallFrame>> frames_; // the first ones, up to Depth(), run or wait
    size_t deepest_ = 0;                                // since nothing ran
    uint32_t lastFrame_ = 0;
    std::vector<OzrObject*> receivers_; // of the native methods that run, held during sweeps
    DeletedObjects deletedObjects_;
    int nestedRuns_ = 0;           // those below which native code goes on with plain pointers to objects
    bool hasLeft_ = false;         // the frame that native code waits for has ended
    bool isUnconstructed_ = false; // the constructor that ended last had not called that of its base class
    bool isStopping_ = false;      // nothing catches what happens now
    bool isUncatchable_ = false;
    bool owesMemoryError_ = false;    // there was no memory left even to tell of it
    std::unique_ptr<char[]> reserve_; // given back when memory runs out, so that the error can be made
};
