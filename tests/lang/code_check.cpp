#include "tests/lang/code_check.h"

#include "engine/lang/code_reader.h"
#include "engine/lang/opcodes.h"

#include <map>
#include <set>
#include <vector>

namespace {

constexpr int unknown = -1;

struct State {
    std::vector<int> stack; // integers that were pushed as such, saved objects, unknown values
    int self = 0;           // the current object: 0, or where it was set
};

// Values that each instruction takes from the stack, besides those whose number it takes from there too.
int PopsOf(Op op) {
    switch (op) {
    case Op::DefPkg:
    case Op::CrtIterator:
    case Op::PopR0:
    case Op::PopR1:
    case Op::GetVar:
    case Op::GetRef:
    case Op::GetPrp:
    case Op::GetParent:
    case Op::Import:
    case Op::Neg:
    case Op::Not:
    case Op::Call:
    case Op::ObjVal: return 1;
    case Op::ImportV:
    case Op::GetIdx:
    case Op::SetVal:
    case Op::SetStm:
    case Op::SetRef:
    case Op::IsOf:
    case Op::NewObj: return 2;
    case Op::DefCls:
    case Op::CrtFnc:
    case Op::Select: return 3;
    case Op::CrtObj: return 4;
    default: return op >= Op::Mul && op <= Op::OtherRef ? 2 : 0;
    }
}

class CodeCheck {
public:
    explicit CodeCheck(std::string_view code) : code_(code) {}

    std::string Run() {
        ReadInstructions();
        Reach(0, {});
        while (error_.empty() && !open_.empty()) {
            const size_t at = *open_.begin();
            open_.erase(open_.begin());
            Execute(at, states_[at]);
        }
        return error_;
    }

private:
    struct Instruction {
        Op op;
        size_t next;
        std::vector<OzrData> operands;
    };

    void Fail(const std::string& text, size_t at) {
        if (error_.empty()) error_ = text + " at " + std::to_string(at);
    }

    void ReadInstructions() {
        CodeReader reader(code_);
        OzrData item;
        for (size_t at = 0; at < code_.size() && error_.empty(); at = reader.Offset()) {
            if (reader.Next(item) != CodeReader::Result::Item || item.Type() != OzrDataType::Operator)
                return Fail("no instruction", at);
            const OpInfo& info = GetOpInfo(item.Integer());
            if (!info.name) return Fail("unknown instruction", at);
            Instruction instruction{static_cast<Op>(item.Integer()), 0, {}};
            for (int left = info.operands; left > 0; --left) {
                if (reader.Next(item) != CodeReader::Result::Item) return Fail("missing operand", at);
                if (instruction.op == Op::DefSym && instruction.operands.empty()) left += item.Integer();
                if (item.Type() == OzrDataType::Bytecode) {
                    const std::string inner = CheckCode(item.Code()->bytes);
                    if (!inner.empty()) Fail(inner + ", in code", at);
                }
                instruction.operands.push_back(item);
            }
            instruction.next = reader.Offset();
            instructions_.emplace(at, std::move(instruction));
        }
    }

    void Reach(size_t at, const State& state) {
        if (at == code_.size()) return CheckEnd(at, state);
        if (!instructions_.contains(at)) return Fail("jump into an instruction", at);
        const auto [found, isNew] = states_.emplace(at, state);
        if (isNew) {
            open_.insert(at);
        } else if (found->second.stack.size() != state.stack.size()) {
            Fail("two depths of the stack", at);
        } else if (found->second.self != state.self) {
            Fail("two current objects", at);
        }
    }

    void CheckEnd(size_t at, const State& state) {
        if (!state.stack.empty()) Fail("values left on the stack", at);
        if (state.self != 0) Fail("another current object at the end", at);
    }

    int Pop(State& state, size_t at) {
        if (state.stack.empty()) {
            Fail("empty stack", at);
            return unknown;
        }
        const int value = state.stack.back();
        state.stack.pop_back();
        return value;
    }

    void PopCounted(State& state, size_t at) {
        const int count = Pop(state, at);
        if (count < 0) return Fail("no number of arguments", at);
        for (int i = 0; i < count; ++i) Pop(state, at);
    }

    void Execute(size_t at, State state) {
        const Instruction& instruction = instructions_.at(at);
        const Op op = instruction.op;
        for (int i = PopsOf(op); i > 0; --i) Pop(state, at);
        const int operand = instruction.operands.empty() ? 0 : instruction.operands.back().ToInteger();
        const size_t target = instruction.next + static_cast<size_t>(operand);
        switch (op) {
        case Op::Psh:
            state.stack.push_back(instruction.operands[0].Type() == OzrDataType::Integer ? operand : unknown);
            break;
        case Op::PshR0:
        case Op::PshR1: state.stack.push_back(unknown); break;
        case Op::PshRx: state.stack.push_back(state.self); break;
        case Op::PopRx: state.self = Pop(state, at); break;
        case Op::MvrR0Rx: state.self = static_cast<int>(at); break;
        case Op::Call:
        case Op::NewObj:
        case Op::Supr: PopCounted(state, at); break;
        case Op::Jeq:
        case Op::Jne:
        case Op::Jref:
        case Op::ExpTry: Reach(target, state); break;
        case Op::Jmp: return Reach(target, state);
        case Op::ExpTrw: return PopCounted(state, at);
        case Op::ObjVal: return; // a return, from whatever depth
        case Op::Unlink: return CheckEnd(at, state);
        default: break;
        }
        Reach(instruction.next, state);
    }

    std::string_view code_;
    std::map<size_t, Instruction> instructions_;
    std::map<size_t, State> states_;
    std::set<size_t> open_;
    std::string error_;
};

} // namespace

std::string CheckCode(std::string_view code) {
    return CodeCheck(code).Run();
}
