#include "engine/core/value/ozr_exception.h"
#include "engine/lang/code_reader.h"
#include "engine/lang/ozr_asm_code.h"

#include <gtest/gtest.h>

#include <random>

namespace {

std::string Hex(std::string_view bytes) {
    std::string out;
    char digits[4];
    for (const char c : bytes) {
        std::snprintf(digits, sizeof(digits), "%02X ", static_cast<unsigned char>(c));
        out += digits;
    }
    return out;
}

} // namespace

TEST(AsmCode, WritesItemsByteForByte) {
    OzrAsmCode code;
    code.Write(Op::Psh, 5);
    EXPECT_EQ(Hex(code.Bytes()), "2A 00 03 00 05 00 00 00 ");
    code = {};
    code.Write(Op::Psh, std::string_view("ab"));
    EXPECT_EQ(Hex(code.Bytes()), "2A 00 06 00 02 00 00 00 61 62 ");
    code = {};
    code.Write(Op::Unlink);
    EXPECT_EQ(Hex(code.Bytes()), "42 00 ");
    OzrAsmCode outer;
    outer.PushCode(std::move(code));
    EXPECT_EQ(Hex(outer.Bytes()), "2A 00 08 00 01 00 00 00 42 "); // the last zero stays away
}

TEST(AsmCode, ReadsBackWhatItWrote) {
    std::vector<OzrData> values(8);
    values[1].SetNull();
    values[2].SetBoolean(true);
    values[3].SetInteger(-7);
    values[4].SetDouble(1.5);
    values[5].SetDateSerial(2.25);
    values[6].SetString("a\xE0\x5C");
    values[7].SetFixed(-12500);
    OzrAsmCode code;
    for (const OzrData& value : values) code.Write(Op::Psh, value);
    OzrAsmCode nested;
    nested.Write(Op::Supr, -1); // ends in another byte than zero
    code.PushCode(nested);

    CodeReader reader(code.Bytes());
    OzrData item;
    for (const OzrData& value : values) {
        ASSERT_EQ(reader.Next(item), CodeReader::Result::Item);
        EXPECT_EQ(item.Type(), OzrDataType::Operator);
        ASSERT_EQ(reader.Next(item), CodeReader::Result::Item);
        EXPECT_EQ(item.Type(), value.Type());
        EXPECT_EQ(item.GetText(), value.GetText());
    }
    reader.Next(item);
    ASSERT_EQ(reader.Next(item), CodeReader::Result::Item);
    nested.Write(Op::Nop);
    EXPECT_EQ(item.Code()->bytes, nested.Bytes());
    EXPECT_EQ(reader.Next(item), CodeReader::Result::End);
    EXPECT_THROW(code.Write(Op::Psh, item), OzrException); // code goes through PushCode
}

TEST(CodeReader, RefusesWhatIsDamaged) {
    using namespace std::string_view_literals;
    const std::string_view damaged[] = {
        "\x2A"sv,                   // half a tag
        "\x03\0\1\0"sv,             // half an integer
        "\x06\0\xFF\xFF\xFF\xFF"sv, // a length beyond the end
        "\x08\0\x02\0\0\0a"sv,      // the same for code
        "\x0A\0\0\0\0\0\0\0\0\0"sv, // addresses never come out of code
        "\x0B\0\0\0\0\0"sv,
        "\x0C\0\0\0\0\0"sv,
    };
    for (const std::string_view bytes : damaged) {
        OzrData item;
        EXPECT_EQ(CodeReader(bytes).Next(item), CodeReader::Result::Damaged) << Hex(bytes);
    }
    OzrData item;
    CodeReader unknown("\x08\x01\x4A\0"sv); // not the tag 8
    EXPECT_EQ(unknown.Next(item), CodeReader::Result::Item);
    EXPECT_EQ(item.Integer(), 0x108);
    EXPECT_EQ(unknown.Next(item), CodeReader::Result::Item);
    EXPECT_EQ(item.Integer(), int(Op::Nop));
}

TEST(AsmCode, ResolvesJumpsAtTheLevelOfTheirLabel) {
    OzrLabels labels;
    OzrAsmCode code, loop;
    const int head = labels.Add(), end = labels.Add();
    labels.Place(head, code);
    code.Write(Op::Psh, std::string_view("longer than the loop that follows it"));

    const JumpScope scope = loop.OpenJumps(labels);
    const int inner = labels.Add();
    labels.Place(inner, loop);
    loop.WriteJump(Op::Jmp, end);
    loop.WriteJump(Op::Jmp, head); // placed already, but in the other buffer
    loop.WriteJump(Op::Jmp, inner);
    EXPECT_FALSE(loop.ResolveJumps(labels, scope));

    const size_t begin = code.Size();
    code.Append(std::move(loop));
    labels.Place(end, code);
    EXPECT_TRUE(code.ResolveJumps(labels));
    ASSERT_EQ(begin, 44u);
    EXPECT_EQ(Hex(code.Bytes().substr(begin)),
              "48 00 03 00 10 00 00 00 48 00 03 00 C4 FF FF FF 48 00 03 00 E8 FF FF FF ");
}

// Pieces are joined at the cost of the shorter one; the order must not depend on that.
TEST(AsmCode, KeepsTheOrderOfPieces) {
    std::mt19937 random(1);
    for (int round = 0; round < 200; ++round) {
        std::vector<std::pair<OzrAsmCode, std::string>> pieces(1 + random() % 12);
        for (auto& [code, expected] : pieces) {
            const std::string text(random() % 40, static_cast<char>('a' + random() % 26));
            code.Write(Op::Psh, std::string_view(text));
            expected = std::string(code.Bytes());
        }
        while (pieces.size() > 1) {
            const size_t i = random() % (pieces.size() - 1);
            pieces[i].first.Append(std::move(pieces[i + 1].first));
            pieces[i].second += pieces[i + 1].second;
            pieces.erase(pieces.begin() + static_cast<ptrdiff_t>(i) + 1);
        }
        ASSERT_EQ(pieces[0].first.Bytes(), pieces[0].second);
    }
}
