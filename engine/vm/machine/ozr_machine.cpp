#include "engine/vm/machine/ozr_machine.h"

#include "engine/lang/code_dump.h"
#include "engine/vm/machine/interpreter.h"

OzrMachine::OzrMachine(OzrContext& context, IMachineDriver& driver)
    : interpreter_(std::make_unique<Interpreter>(*this, context, driver)) {}

OzrMachine::~OzrMachine() = default;

bool OzrMachine::Run(const RunRequest& request, OzrData& result, OzrTrigger* binding) {
    return interpreter_->Run(request, result, binding);
}

void OzrMachine::SetMaxDepth(int frames) {
    interpreter_->SetMaxDepth(frames);
}

bool OzrMachine::Call(const OzrData& callee, std::span<OzrData> arguments, OzrData& result) {
    return interpreter_->Call(callee, arguments, result);
}

bool OzrMachine::Assign(const OzrData& target, const OzrData& value, bool notify) {
    return interpreter_->Assign(target, value, notify);
}

bool OzrMachine::ResolveReference(OzrData& value) {
    return interpreter_->ResolveReference(value);
}

bool OzrMachine::WaitForShell(OzrObject& waiting, const ShellMessage& message, ReplyHandler reply) {
    return interpreter_->WaitForShell(waiting, message, std::move(reply));
}

bool OzrMachine::TakeAnswer(OzrData& result) {
    return interpreter_->TakeAnswer(true, result);
}

void OzrMachine::RuntimeError(int code, MessageArguments arguments) {
    interpreter_->RaiseError(code, arguments);
}

bool OzrMachine::HasFrame() const {
    return interpreter_->frame != nullptr;
}

bool OzrMachine::RunsBinding() const {
    return HasFrame() && interpreter_->frame->binding;
}

bool OzrMachine::RunsTopLevel() const {
    return interpreter_->MaySweep();
}

SourcePosition OzrMachine::CurrentPosition() const {
    return HasFrame() ? interpreter_->Position() : SourcePosition{"- nothing -", {}, 0};
}

OzrEventObject* OzrMachine::CurrentEvent() const {
    return HasFrame() ? interpreter_->frame->event : nullptr;
}

OzrObject* OzrMachine::CurrentThis() const {
    return HasFrame() ? interpreter_->This() : nullptr;
}

const OzrPackageDescriptor* OzrMachine::CurrentPackage() const {
    return HasFrame() ? interpreter_->frame->Self().Package() : nullptr;
}

const OzrvmSymbolTable* OzrMachine::CurrentSymbols() const {
    return HasFrame() ? interpreter_->frame->symbols : nullptr;
}

bool OzrMachine::WillBeCaught() const {
    return interpreter_->WillBeCaught();
}

OzrData OzrMachine::FrameLocal(uint32_t frameIdentity, int32_t index) const {
    const auto frames = interpreter_->Frames();
    for (size_t i = 0; i < frames.size(); i++) {
        if (frames[i]->identity != frameIdentity) continue;
        const OzrData* end = i + 1 < frames.size() ? frames[i + 1]->bottom : interpreter_->top;
        const OzrData* local = frames[i]->locals + index;
        return local >= frames[i]->bottom && local < end ? *local : OzrData();
    }
    return {};
}

// The innermost frame first.
std::vector<FrameView> OzrMachine::Frames() const {
    std::vector<FrameView> views;
    const auto frames = interpreter_->Frames();
    for (size_t i = frames.size(); i-- > 0;) {
        const OzrCallFrame& frame = *frames[i];
        const Instruction& at = i + 1 == frames.size() ? *interpreter_->current : frame.next[-1];
        views.push_back({frame.identity, frame.PositionAt(at), frame.function, frame.Self()});
    }
    return views;
}

namespace {

void DumpCallFrame(std::FILE* file, const OzrCallFrame& frame, const Instruction& at, const OzrData& result) {
    const SourcePosition position = frame.PositionAt(at);
    std::fprintf(file, "-- vm context (%8.8x) --\n", frame.identity);
    std::fprintf(file, "resourceId:\t\t%s\nsource url:\t\t%s\nexecute offset:\t%d\n",
                 position.resourceId.c_str(), position.url.c_str(), position.offset);
    std::fputs(frame.event ? "event:\n" : "event:\t\t(null)\n", file);
    if (frame.event) frame.event->Dump(file);
    std::fprintf(file, "pc:\t%u\nfp:\t%d\n", frame.stream->ByteOffsetOf(at),
                 static_cast<int>(frame.locals - frame.bottom));
    std::fprintf(file, "reg0:\t%s\nreg1: %s\n", result.GetText().c_str(),
                 frame.Look().register1.GetText().c_str());
    const uint32_t table = frame.symbols ? frame.symbols->Identity() : 0;
    if (frame.symbols && frame.symbols->Size() > 0) {
        std::fprintf(file, "-- symbols (%8.8x) --\n", table);
        for (size_t i = 0; i < frame.symbols->Size(); i++)
            std::fprintf(file, "\t%.4d %s\n", static_cast<int>(i),
                         frame.symbols->At(static_cast<int32_t>(i)).name.c_str());
    }
    DumpBytecode(1, frame.prepared->Source(), file, table);
}

} // namespace

void OzrMachine::DropSpareObjects() {
    interpreter_->ForgetBoxes();
    interpreter_->ForgetKeptObjects();
}

// The current frame, then the others from the first call on.
void OzrMachine::DumpFrames(std::FILE* file) const {
    const auto frames = interpreter_->Frames();
    if (frames.empty()) return;
    DumpCallFrame(file, *frames.back(), *interpreter_->current, interpreter_->result);
    for (size_t i = 0; i + 1 < frames.size(); i++) DumpCallFrame(file, *frames[i], frames[i]->next[-1], {});
}
