#include "engine/lang/code_dump.h"
#include "tests/lang/compile_support.h"

#include <gtest/gtest.h>

TEST(CodeDump, ListsEachKindOfInstruction) {
    OzrAsmCode nested;
    nested.Write(Op::Unlink);
    OzrData null, date;
    null.SetNull();
    OzrAsmCode code;
    code.Write(Op::DefSym, 2);
    code.WriteItem("next");
    code.WriteItem("x");
    code.Write(Op::Psh, 5);
    code.Write(Op::Psh, null);
    code.Write(Op::Psh, OzrData());
    code.Write(Op::Psh, std::string_view("a"));
    code.PushCode(nested);
    code.Write(Op::CrtFnc, 1);
    code.Write(Op::PshRx);
    code.Write(Op::GetRef, 1);
    code.Write(Op::Jmp, 10);
    code.Write(Op::ExpTry, 3);
    code.EndSkip(code.Reserve());
    code.Write(Op::SrcRes, std::string_view("u"));
    code.Write(static_cast<Op>(56));
    OzrData value;
    value.SetBytecode(std::string(code.Bytes()));
    EXPECT_EQ(BytecodeListing(value, 0, 0x1234), "----- bytecode size=110 symbol table=00001234 -----\n"
                                                 "0000\tDEF_SYM\t2\n"
                                                 "0000\t   0000\tnext\n"
                                                 "0000\t   0001\tx\n"
                                                 "0025\tPSH\t\t(int)5\n"
                                                 "0033\tPSH\t\t(null)\n"
                                                 "0037\tPSH\t\t(type=0,size=0)\n"
                                                 "0041\tPSH\t\t(string)a\n"
                                                 "0050\tPSH\t\t(bytecode:size=2)\n"
                                                 "\t----- bytecode size=2 symbol table=0 -----\n"
                                                 "\t0000\tUNLINK\n"
                                                 "\t----- bytecode end -----\n"
                                                 "0059\tCRT_FNC\t0001\n"
                                                 "0067\tPSH    \tRX\n"
                                                 "0069\tGET_REF\t1\n"
                                                 "0077\tJMP\t10 (95)\n"
                                                 "0085\tEXP_TRY\t3,0 (99)\n"
                                                 "0099\tSRC_RES\tu\n"
                                                 "0108\t???\t0x0d 38\n"
                                                 "----- bytecode end -----\n");
    EXPECT_EQ(BytecodeListing(OzrData()),
              "----- bytecode size=0 symbol table=0 -----\n----- bytecode end -----\n");
}

TEST(CodeDump, ShowsValuesWhereInstructionsBelong) {
    OzrData code;
    std::string items;
    AppendItem(items, 5);
    AppendItem(items, "a");
    code.SetBytecode(items + '\x2A');
    EXPECT_EQ(BytecodeListing(code, 1), "\t----- bytecode size=14 symbol table=0 -----\n"
                                        "\t0000\ttype error 3 - \n\t(int)5\n"
                                        "\t0006\ttype error 6 - \n\t(string)a\n"
                                        "\t0013\tdamaged\n"
                                        "\t----- bytecode end -----\n");
}
