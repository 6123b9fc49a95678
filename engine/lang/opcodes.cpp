#include "engine/lang/opcodes.h"

#include <array>

namespace {

struct Row {
    int opcode;
    OpInfo info;
};

using enum OperandForm;
constexpr Row rows[] = {
    {33, {"DEF_SYM", Symbols, 1, false}},
    {34, {"DEF_PKG", None, 0, true}},
    {35, {"DEF_CLS", None, 0, true}},
    {36, {"NEW_OBJ", None, 0, true}},
    {37, {"CRT_OBJ", None, 0, true}},
    {38, {"CRT_FNC", Hex, 1, true}},
    {39, {"CRT_EHL", None, 0, true}},
    {40, {"CRT_EPK", None, 0, true}},
    {41, {"CRT_ITERATOR", None, 0, true}},
    {42, {"PSH", Value, 1, false}},
    {43, {"PSH    \tRX", Register, 0, false}},
    {44, {"POP    \tRX", Register, 0, false}},
    {45, {"PSH    \tR0", Register, 0, false}},
    {46, {"POP    \tR0", Register, 0, false}},
    {47, {"PSH    \tR1", Register, 0, false}},
    {48, {"POP    \tR1", Register, 0, false}},
    {49, {"MVR    \tR1,R0", Register, 0, false}},
    {50, {"MVR    \tR0,R1", Register, 0, false}},
    {51, {"MVR    \tRX,R0", Register, 0, false}},
    {52, {"MVR    \tR0,RX", Register, 0, false}},
    {53, {"SET_VAL", None, 0, true}},
    {54, {"GET_VAL", None, 0, false}},
    {55, {"SET_STM", None, 0, true}},
    {57, {"SET_REF", None, 0, true}},
    {58, {"SET_NUL", None, 0, true}},
    {59, {"GET_VAR", None, 0, false}},
    {60, {"GET_REF", Number, 1, false}},
    {61, {"GET_PRP", Number, 1, false}},
    {62, {"GET_IDX", None, 0, false}},
    {63, {"GET_ROOT", None, 0, false}},
    {64, {"GET_PARENT", None, 0, false}},
    {65, {"LINK", Number, 1, false}},
    {66, {"UNLINK", None, 0, false}},
    {67, {"CALL", None, 0, true}},
    {68, {"IMPORT", None, 0, true}},
    {69, {"IMPORTV", None, 0, true}},
    {70, {"JEQ", Jump, 1, false}},
    {71, {"JNE", Jump, 1, false}},
    {72, {"JMP", Jump, 1, false}},
    {73, {"JREF", Jump, 1, false}},
    {74, {"NOP", None, 0, false}},
    {75, {"NEG", None, 0, false}},
    {76, {"NOT", None, 0, false}},
    {77, {"ISOF", None, 0, false}},
    {78, {"SUPR", Number, 1, true}},
    {79, {"SUPRC", None, 0, true}},
    {80, {"MUL", None, 0, false}},
    {81, {"DIV", None, 0, false}},
    {82, {"MOD", None, 0, false}},
    {83, {"ADD", None, 0, false}},
    {84, {"SUB", None, 0, false}},
    {85, {"GT", None, 0, false}},
    {86, {"GE", None, 0, false}},
    {87, {"LT", None, 0, false}},
    {88, {"LE", None, 0, false}},
    {89, {"NE", None, 0, false}},
    {90, {"AND", None, 0, false}},
    {91, {"OR", None, 0, false}},
    {92, {"CMP", None, 0, false}},
    {93, {"INCL", None, 0, true}},
    {94, {"DECL", None, 0, true}},
    {95, {"INCR", None, 0, true}},
    {96, {"DECR", None, 0, true}},
    {97, {"MULEQ", None, 0, true}},
    {98, {"DIVEQ", None, 0, true}},
    {99, {"MODEQ", None, 0, true}},
    {100, {"EQEQAND", None, 0, false}},
    {101, {"NEAND", None, 0, false}},
    {102, {"EXP_TRY", Try, 2, false}},
    {103, {"EXP_TRW", None, 0, false}},
    {104, {"CLR_VAL", Number, 1, true}},
    {105, {"OBJ_VAL", None, 0, false}},
    {112, {"SELECT", None, 0, false}},
    {160, {"SRC_POS", Number, 1, false}},
    {161, {"SRC_RES", Text, 1, false}},
    {162, {"SRC_RID", Text, 1, false}},
    {163, {"SRC_EOS", Number, 1, false}},
};

constexpr auto MakeOpcodeTable() {
    std::array<OpInfo, 164> opcodeTable{};
    for (const Row& row : rows) opcodeTable[row.opcode] = row.info;
    return opcodeTable;
}

constexpr auto opcodeTable = MakeOpcodeTable();

} // namespace

const OpInfo& GetOpInfo(int opcode) {
    static constexpr OpInfo unknown{nullptr, None, 0, false};
    return opcode >= 0 && opcode < static_cast<int>(opcodeTable.size()) ? opcodeTable[opcode] : unknown;
}
