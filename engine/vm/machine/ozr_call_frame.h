// One activation of compiled code: a script, a function, an event handler, a binding's expression, a class
// body.
#pragma once

#include "engine/vm/code/prepared_code.h"
#include "engine/vm/machine/ozr_machine.h"
#include "engine/vm/machine/ozr_symbol_table.h"

#include <chrono>

// Where a `try` block sends the errors that happen inside it.
struct alignas(64) OzrTryEntry { // so that they are counted fast
    const Instruction* start;
    const Instruction* handler;
    OzrData* top; // of the value stack
    OzrData* locals;
    OzrData* variable; // that takes the exception; without one it goes onto the stack
    OzrData self;

    bool Covers(const Instruction& instruction) const {
        return start <= &instruction && &instruction < handler;
    }
};

// While a `catch` block runs, and longer: a `throw` without a value in it throws the exception again.
struct HandledError {
    const Instruction* handler;
    OzrData exception;
};

// What a caller does with the result: a value that is read at once need not come as a reference.
enum class ResultWanted : uint8_t { None, Value, Any };

// The machine keeps its frames for the next calls, so every field is set when a frame begins. Simple calls
// mostly follow each other, and find some fields as they need them.
class OzrCallFrame {
public:
    explicit OzrCallFrame(OzrCallFrame* caller) : below(caller), depth(caller ? caller->depth + 1 : 1) {}

    OzrCallFrame* const below;
    OzrCallFrame* above = nullptr; // stands ready; null when there is none yet, or may be none
    const size_t depth;            // how many frames there are with this one

    SourcePosition PositionAt(const Instruction& instruction) const;
    SourcePosition Position() const {
        return PositionAt(next[-1]);
    } // of a frame that is not running just now
    std::string_view SourceUrl() const;
    std::string_view ResourceId() const;
    bool HasResourceId() const { return !ResourceId().empty(); } // code that a debugger knows

    uint32_t identity = 0;
    int32_t offset = 0; // the source position, where the code does not tell it
    const PreparedCode* prepared = nullptr;
    const CodeStream* stream = nullptr;
    const Instruction* next = nullptr; // where it goes on, while other frames run above it

    OzrData* bottom = nullptr; // of its part of the value stack; the arguments come first
    OzrData* floor = nullptr;  // what its instructions may take lies above: not its variables
    OzrData* locals = nullptr; // local variable 0, which holds the place of the former ones

    // The register RX: an object, a package or a variable with an object. A function may run for an object
    // that its caller holds for as long.
    const OzrData& Self() const { return *self_; }
    void SetSelf(OzrData value) {
        ownSelf_ = std::move(value);
        self_ = &ownSelf_;
    }
    void BorrowSelf(const OzrData& holder) { self_ = &holder; }
    void ForgetSelf() { ownSelf_.SetUndefined(); }
    // An object that has a parent stays until the frame runs for another one, which is rare, or nothing runs.
    bool MayKeepSelf() const {
        if (!ownSelf_.IsCounted()) return true; // mostly it was the caller's
        return ownSelf_.IsReference(ReferenceKind::Object) && ownSelf_.Node()->Parent();
    }
    const OzrData* KeptSelf(const OzrObject& object) const { // null: another one, or none
        const bool isKept = ownSelf_.IsReference(ReferenceKind::Object) && ownSelf_.Node() == &object;
        return isKept ? &ownSelf_ : nullptr;
    }
    bool HasOwnSelf() const { return self_ == &ownSelf_; }
    OzrData TakeSelf() { return std::move(ownSelf_); }

    const OzrvmSymbolTable* symbols = nullptr;
    OzrFunctionObject* function = nullptr;         // held by its object, and by the machine during sweeps
    const OzrClassDescriptor* bodyClass = nullptr; // whose body or function runs
    OzrObject* underConstruction = nullptr;        // whose class body runs
    OzrEventObject* event = nullptr;
    OzrTrigger* binding = nullptr; // whose expression is being evaluated

    size_t firstTry = 0;
    // A function was called, and nothing is to be done at its end but to drop its values. Then the flags
    // below are all false, there is no binding, and nothing is under construction.
    bool isSimple = false;
    bool isEntry = false; // native code waits for its end
    bool isTopLevel = false;
    bool isProfiled = false;
    ResultWanted wanted = ResultWanted::Any;
    ConstructorState constructor = ConstructorState::None;

    // What few frames use.
    struct Extras {
        OzrData register1;                                  // R1
        std::vector<HandledError> handled;                  // the last one of each `catch` block
        std::shared_ptr<const OzrvmSymbolTable> ownSymbols; // declared by the running code itself
        OzrData resultBehind;                               // of a base class's constructor: its caller's R0
        std::string_view sourceUrl, resourceId;             // when the code does not say them at its head
        std::chrono::steady_clock::time_point profiledSince;

        // While a dialog is open.
        const ShellMessage* awaited = nullptr;
        NodeRef<OzrObject> waiting;
        ReplyHandler reply;
    };
    Extras& Use() {
        isSimple = false;
        usesExtras_ = true;
        return extras_;
    }
    const Extras& Look() const { return extras_; } // empty unless something used them
    void DropExtras() {
        if (std::exchange(usesExtras_, false)) extras_ = {};
    }

private:
    const OzrData* self_ = &ownSelf_;
    OzrData ownSelf_;
    bool usesExtras_ = false;
    Extras extras_;
};
