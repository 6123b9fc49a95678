// The instructions of compiled code, with the items that follow each: one table for the machine, the scan and
// the dump.
#pragma once

#include <cstdint>

enum class Op : uint8_t {
    DefSym = 33,
    DefPkg,
    DefCls,
    NewObj,
    CrtObj,
    CrtFnc,
    CrtEhl,
    CrtEpk,
    CrtIterator,
    Psh = 42,
    PshRx,
    PopRx,
    PshR0,
    PopR0,
    PshR1,
    PopR1,
    MvrR1R0,
    MvrR0R1,
    MvrRxR0,
    MvrR0Rx,
    SetVal = 53,
    GetVal,
    SetStm,
    SetRef = 57,
    SetNul,
    GetVar,
    GetRef,
    GetPrp,
    GetIdx,
    GetRoot,
    GetParent,
    Link = 65,
    Unlink,
    Call,
    Import,
    ImportV,
    Jeq,
    Jne,
    Jmp,
    Jref,
    Nop,
    Neg,
    Not,
    IsOf,
    Supr,
    SuprC,
    Mul = 80,
    Div,
    Mod,
    Add,
    Sub,
    Gt,
    Ge,
    Lt,
    Le,
    Ne,
    And,
    Or,
    Cmp,
    IncL = 93,
    DecL,
    IncR,
    DecR,
    MulEq,
    DivEq,
    ModEq,
    SameRef,
    OtherRef,
    ExpTry,
    ExpTrw,
    ClrVal,
    ObjVal,
    Select = 112,
    SrcPos = 160,
    SrcRes,
    SrcRid,
    SrcEos,
};

// How the code dump writes an instruction's operands.
enum class OperandForm : uint8_t { None, Symbols, Hex, Value, Number, Jump, Try, Text, Register };

struct OpInfo {
    const char* name; // null: no such instruction
    OperandForm form;
    uint8_t operands; // items that follow; DEF_SYM's count says how many names come after it
    bool hasSideEffects;
};

const OpInfo& GetOpInfo(int opcode);
