// Runs compiled code: frames, value stack, instructions. It stands apart from its thread (ozr_vm.h): whoever
// holds the context's lock may run code with it.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/vm/events/ozr_event_object.h"

class OzrContext;
class OzrCallFrame;
class OzrFunctionObject;
class OzrTrigger;
class OzrvmSymbolTable;
class PreparedCode;

// A constructor runs after those of the base classes: by themselves, or because it calls them.
enum class ConstructorState : uint8_t {
    None, // something else runs
    AwaitsBase,
    MayLackBase, // so does one that a derived class calls, but nobody asks in the end
    HasBase,
};

// Code to run as a frame of its own.
struct RunRequest {
    OzrData code;
    OzrData self; // RX: an object or a package
    std::shared_ptr<const OzrvmSymbolTable> symbols;
    SourcePosition position;
    OzrEventObject* event = nullptr;
    OzrFunctionObject* function = nullptr;
    const OzrClassDescriptor* bodyClass = nullptr;
    OzrObject* underConstruction = nullptr; // whose class body the code is
    ConstructorState constructor = ConstructorState::None;
    std::vector<OzrData> arguments;
    // Start code, handlers of queued events, and what they load: no native code below goes on with plain
    // pointers to objects, so dead ones may be deleted while it runs.
    bool isTopLevel = false;
};

// Turns an answer of the user interface into the result of the call that waited for it.
using ReplyHandler = std::function<bool(OzrObject& waiting, ShellMessage& answer, OzrData& result)>;

// For the debugger and dumps.
struct FrameView {
    uint32_t identity;
    SourcePosition position;
    const OzrFunctionObject* function;
    OzrData self;
};

// What the machine needs of the thread that drives it.
class IMachineDriver {
public:
    virtual ~IMachineDriver() = default;
    // Called at a statement end when `attention` is not 0. False: unwind everything.
    virtual bool OnAttention(OzrCallFrame& frame) = 0;
    // Waits for the answer to the message while other events stay queued. Null: stopped.
    virtual NodeRef<OzrEventObject> WaitForAnswer(const ShellMessage& message) = 0;
    // Whether that code has to run for the sake of a debugger that may stop in it.
    virtual bool MayStopIn(const PreparedCode&) { return false; }
    // An error that nothing will catch, while all frames still stand.
    virtual void OnUncaught(const SourcePosition&) {}
};

class OzrMachine {
public:
    OzrMachine(OzrContext& context, IMachineDriver& driver);
    ~OzrMachine();

    // Runs to the end, with everything that it calls. False: an error is pending, or the machine was stopped.
    bool Run(const RunRequest& request, OzrData& result, OzrTrigger* binding = nullptr);

    void SetMaxDepth(int frames); // 0: the machine's own limit

    // Function, method, static method or class.
    bool Call(const OzrData& callee, std::span<OzrData> arguments, OzrData& result);

    bool Assign(const OzrData& target, const OzrData& value, bool notify);
    bool ResolveReference(OzrData& value); // in the current frame

    // Suspends the running call until the answer comes; false when the frame waits already.
    bool WaitForShell(OzrObject& waiting, const ShellMessage& message, ReplyHandler reply);

    bool TakeAnswer(OzrData& result); // at once, in place of the end of the call

    void RuntimeError(int code, MessageArguments arguments = {});
    SourcePosition CurrentPosition() const;
    OzrEventObject* CurrentEvent() const;
    OzrObject* CurrentThis() const;
    const OzrPackageDescriptor* CurrentPackage() const;
    const OzrvmSymbolTable* CurrentSymbols() const;
    bool HasFrame() const;
    bool RunsBinding() const;
    bool RunsTopLevel() const; // no native code has a frame waiting but the first
    OzrData FrameLocal(uint32_t frameIdentity, int32_t index) const;
    std::vector<FrameView> Frames() const;
    bool WillBeCaught() const;
    void DumpFrames(std::FILE* file) const;
    void DropSpareObjects(); // those that stand ready for plain values: scripts never made them

    // Asks for a call of the driver at the next statement end.
    enum Attention : uint32_t {
        Command = 1,
        Job = 2,
        Step = 4,
        Breakpoints = 8,
        LockWanted = 16,
        Abort = 32,
        Sweep = 64, // for the machine itself: many dead objects wait
    };
    std::atomic<uint32_t> attention{0};

private:
    std::unique_ptr<class Interpreter> interpreter_;
};
