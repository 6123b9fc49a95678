#include "engine/core/object/ozr_node_manager.h"
#include "engine/core/value/ozr_data.h"
#include "engine/core/value/ozr_exception.h"
#include "engine/core/value/ozr_fixed.h"

#include <gtest/gtest.h>

#include <cmath>
#include <thread>

namespace {

using Type = OzrDataType;

OzrData Int(int32_t value) {
    OzrData data;
    data.SetInteger(value);
    return data;
}
OzrData Bool(bool value) {
    OzrData data;
    data.SetBoolean(value);
    return data;
}
OzrData Double(double value) {
    OzrData data;
    data.SetDouble(value);
    return data;
}
OzrData Date(double serial) {
    OzrData data;
    data.SetDateSerial(serial);
    return data;
}
OzrData Text(std::string_view text, Type type = Type::String) {
    OzrData data;
    data.SetTextTyped(text, type);
    return data;
}
OzrData Fixed(const char* text) {
    OzrData data;
    data.SetFixed(ParseFixed(text));
    return data;
}
OzrData Null() {
    OzrData data;
    data.SetNull();
    return data;
}
OzrData Pointer(void* pointer) {
    OzrData data;
    data.SetPointer(pointer);
    return data;
}
OzrData Operator(int code) {
    OzrData data;
    data.SetOperator(code);
    return data;
}
OzrData HandleOf(const OzrData& target) {
    OzrData data;
    data.SetHandle(&target);
    return data;
}

// A value with its type: "3:15", "6:abc".
std::string Show(const OzrData& data) {
    return std::to_string(static_cast<int>(data.Type())) + ":" + data.GetText();
}

class DataWithNodes : public testing::Test {
protected:
    OzrNode* MakeNode() {
        auto* node = new OzrNode("n");
        manager_.Register(*node);
        return node;
    }
    OzrNodeManager manager_;
};

TEST(Data, StoresNumbersAsIntegersWhereTheyFit) {
    const struct {
        double value;
        Type type;
    } cases[] = {{3, Type::Integer},
                 {3.5, Type::Number},
                 {4294967296.0, Type::Number},
                 {2147483647, Type::Integer},
                 {-2147483648.0, Type::Integer},
                 {2147483648.0, Type::Number},
                 {-0.0, Type::Integer},
                 {NAN, Type::Integer},
                 {HUGE_VAL, Type::Number}};
    for (const auto& row : cases) {
        OzrData data;
        data.SetNumber(row.value);
        EXPECT_EQ(data.Type(), row.type) << row.value;
    }
    EXPECT_EQ(Show(OzrData().AssignDouble(NAN)), "3:0");
    EXPECT_EQ(Show(OzrData().AssignBool(true)), "3:1"); // not a boolean
}

TEST_F(DataWithNodes, CountsWhatItRefersTo) {
    OzrNode* node = MakeNode();
    const int own = node->RefCount();
    {
        OzrData data;
        data.SetReference(node);
        EXPECT_EQ(node->RefCount(), own + 1);
        OzrData copy(data), other;
        other = copy;
        EXPECT_EQ(node->RefCount(), own + 3);
        other = other.Node() == node ? data : copy;
        copy.SetReference(node, ReferenceKind::Method, 3);
        EXPECT_EQ(node->RefCount(), own + 3);
        const OzrData moved(std::move(copy));
        EXPECT_TRUE(copy.IsUndefined()); // NOLINT
        EXPECT_EQ(node->RefCount(), own + 3);
        other.SetReference(node, ReferenceKind::Unresolved); // of the kinds that count nothing
        EXPECT_EQ(node->RefCount(), own + 2);
        data.SetInteger(1);
        EXPECT_EQ(node->RefCount(), own + 1);
        other.SetReference(nullptr);
        EXPECT_FALSE(other.ToBoolean());
        EXPECT_EQ(Show(other), "12:object reference");
    }
    EXPECT_EQ(node->RefCount(), own);
    node->Release();
}

TEST(Data, HandlesShareTheirBox) {
    OzrData handle = HandleOf(Int(5));
    OzrData copy = handle;
    const OzrData text = Text("x");
    copy.SetHandleTargetValue(&text);
    EXPECT_EQ(Show(handle.HandleTarget()), "6:x");
    EXPECT_EQ(Show(handle), "11:handle");
    EXPECT_EQ(Show(handle.Add(HandleOf(handle))), "6:xx");

    copy.DeleteHandleTarget();
    EXPECT_EQ(Show(copy.HandleTarget()), "1:null");
    EXPECT_EQ(Show(handle.HandleTarget()), "6:x");
    handle.SetHandleTargetValue(&handle); // no box holds itself
    EXPECT_EQ(Show(handle.HandleTarget()), "6:x");
    handle.SetHandleTargetValue(nullptr);
    EXPECT_EQ(Show(handle.HandleTarget()), "1:null");

    handle.SetHandle(&text);
    handle = handle.HandleTarget(); // frees the box that the new content comes from
    EXPECT_EQ(Show(handle), "6:x");
}

TEST(Data, AppendsWithoutTouchingCopies) {
    OzrData text = Text("ab");
    const OzrData copy = text;
    for (int i = 0; i < 1000; ++i) text.AppendText("cd");
    text.AppendText(text.Text());
    EXPECT_EQ(text.Text().size(), 4004U);
    EXPECT_EQ(text.Text().substr(2000, 6), "cdabcd");
    EXPECT_EQ(copy.Text(), "ab");
    text.SetString(text.Text().substr(1, 3)); // a part of itself
    EXPECT_EQ(text.Text(), "bcd");
    EXPECT_TRUE(text.IsAsciiText());
    text.AppendText("\x83\x41");
    EXPECT_FALSE(text.IsAsciiText());
    OzrData empty = Text("");
    empty.AppendText("a");
    EXPECT_EQ(Show(empty), "6:a");
    EXPECT_EQ(Show(Text(std::string_view("a\0b", 3), Type::ByteString)), "21:N/A");
    EXPECT_EQ(Show(Pointer(nullptr)), "10:N/A");
}

TEST(Data, TextsGrowApartFromOneBeginning) {
    const std::string beginning(100, 'a');
    OzrData text = Text(beginning);
    text.AppendText("b"); // now there is room behind the end
    const OzrData kept = text;
    {
        OzrData first = text.Add(Text("\x83\x41"));
        const OzrData second = text.Add(Text("cd"));
        first.AppendText("!");
        EXPECT_EQ(first.Text(), beginning + "b\x83\x41!");
        EXPECT_EQ(second.Text(), beginning + "bcd");
        EXPECT_FALSE(first.IsAsciiText());
        EXPECT_TRUE(second.IsAsciiText());
        EXPECT_TRUE(first.IsNotEqual(second));
    }
    EXPECT_TRUE(text.IsEqual(kept));
    text = text.Add(Text("e"));
    EXPECT_EQ(text.Text(), beginning + "be");
    EXPECT_TRUE(text.IsNotEqual(kept));
    EXPECT_EQ(kept.Text(), beginning + "b");
    EXPECT_FALSE(text.Add(Text("\x83\x41")).IsAsciiText());
    text.AppendText("f"); // over the bytes of the one that has gone
    EXPECT_EQ(text.Text(), beginning + "bef");
    EXPECT_TRUE(text.IsAsciiText());
}

// With the thread sanitizer this also tells whether two ever write to the same place.
TEST(Data, ThreadsAppendToOneTextAtOnce) {
    OzrData shared = Text(std::string(1000, 'a'));
    shared.AppendText("b");
    std::vector<std::jthread> threads;
    std::vector<OzrData> texts(4);
    for (size_t i = 0; i < texts.size(); i++)
        threads.emplace_back(
            [&shared, &text = texts[i], letter = std::string(1, static_cast<char>('0' + i))] {
                text = shared;
                for (int round = 0; round < 100; round++) text = text.Add(Text(letter));
                EXPECT_TRUE(text.IsAsciiText());
            });
    threads.clear();
    for (size_t i = 0; i < texts.size(); i++)
        EXPECT_EQ(texts[i].Text().substr(1000), "b" + std::string(100, static_cast<char>('0' + i)));
}

TEST(Data, ResetsToTheFirstValueOfItsType) {
    const std::pair<OzrData, const char*> cases[] = {
        {Bool(false), "2:true"}, {Int(7), "3:0"},     {Double(1.5), "4:0"}, {Date(9), "5:"},
        {Text("x"), "6:"},       {Fixed("1"), "9:0"}, {Null(), "1:null"},   {Operator(3), "13:operator"},
    };
    for (auto [data, want] : cases) {
        data.ResetToTypeDefault();
        EXPECT_EQ(Show(data), want);
    }
    OzrData reference;
    reference.SetVariable(4);
    reference.ResetToTypeDefault();
    EXPECT_TRUE(reference.IsReference(ReferenceKind::Object));
    EXPECT_EQ(reference.Index(), 0);
}

TEST(Data, ReadsSerialisedItems) {
    const std::string_view bytes(
        "\x03\0\x05\0\0\0"                       // integer 5
        "\x06\0\x02\0\0\0hi"                     // "hi"
        "\x02\0\x01\0\x01\0\x00\0"               // true, null, undefined
        "\x04\0\0\0\0\0\0\0\xF8\x3F"             // 1.5
        "\x09\0\x3E\0\x0D\0\x40\0"               // operators 9, 62 and 64
        "\x08\0\x01\0\0\0z\x07\0\0\0\0\0\x0A\0", // code, an empty literal, operator 10
        55);
    const OzrData literal = Text(bytes, Type::Object);
    size_t at = 0;
    std::string items;
    while (at < bytes.size()) items += Show(literal.ReadValueAt(at)) + " ";
    EXPECT_EQ(
        items,
        "3:5 6:hi 2:true 1:null 0:undefined 4:1.5 13:operator 13:operator 13:operator 8:bytecode 7:object "
        "13:operator ");
    EXPECT_TRUE(literal.ReadValueAt(at).IsUndefined());
    EXPECT_EQ(at, bytes.size());

    // Cut short, too long, or with addresses of another run.
    for (const std::string_view damaged :
         {std::string_view("\x03\0\x05", 3), std::string_view("\x06\0\xFF\xFF\xFF\xFFx", 7),
          std::string_view("\x0C\0\0\0\0\0", 6), std::string_view("\x03", 1)}) {
        at = 0;
        EXPECT_THROW(Text(damaged, Type::Object).ReadValueAt(at), OzrException);
    }
}

TEST_F(DataWithNodes, ConvertsEveryType) {
    OzrData reference;
    OzrNode* node = MakeNode();
    reference.SetReference(node);
    const struct {
        OzrData value;
        bool truth;
        int32_t integer;
        double number;
        int64_t fixed;
        double date;
    } cases[] = {
        {OzrData(), false, 0, 0, 0, 0},
        {Null(), false, 0, 0, 0, 0},
        {Bool(true), true, 1, 0, 0, 0},
        {Int(-7), true, -7, -7, -70000, -7},
        {Double(-2.75), true, -2, -2.75, -27500, -2.75},
        {Double(4294967298.0), true, 2, 4294967298.0, 42949672980000, 4294967298.0},
        {Double(NAN), false, 0, NAN, 0, NAN},
        {Date(1.5), true, 1, 1.5, 15000, 1.5},
        {Text("12.34567x"), true, 12, 12.34567, 123456, 0},
        {Text("1900/1/2"), true, 1900, 1900, 19000000, 2},
        {Text(""), false, 0, 0, 0, 0},
        {Fixed("-1.5"), true, -1, -1.5, -15000, -1.5},
        {Pointer(this), true, 0, 0, 0, 0},
        {Pointer(nullptr), false, 0, 0, 0, 0},
        {reference, true, 0, 0, 0, 0},
        {HandleOf(Int(1)), false, 0, 0, 0, 0},
        {Operator(1), false, 0, 0, 0, 0},
        {Text("1", Type::ByteString), false, 0, 0, 0, 0},
    };
    const auto same = [](double a, double b) { return a == b || (std::isnan(a) && std::isnan(b)); };
    for (const auto& row : cases) {
        const std::string name = Show(row.value);
        EXPECT_EQ(row.value.ToBoolean(), row.truth) << name;
        EXPECT_EQ(row.value.ToInteger(), row.integer) << name;
        EXPECT_TRUE(same(row.value.ToDouble(), row.number)) << name;
        EXPECT_EQ(row.value.ToFixed(), row.fixed) << name;
        EXPECT_TRUE(same(row.value.ToDateValue(nullptr), row.date)) << name;
    }
    node->Release();
}

TEST(Data, ComputesByTheTypesOfBothSides) {
    const struct {
        OzrData left;
        char sign;
        OzrData right;
        const char* result;
    } cases[] = {
        {Int(7), '/', Int(2), "4:3.5"},
        {Int(6), '/', Int(2), "3:3"},
        {Int(5), '/', Int(0), "3:0"},
        {Int(5), '%', Int(0), "3:0"},
        {Int(-7), '%', Int(2), "3:-1"},
        {Int(INT32_MIN), '%', Int(-1), "3:0"},
        {Int(2147483647), '+', Int(1), "4:2147483648"},
        {Int(INT32_MIN), '-', Int(1), "4:-2147483649"},
        {Int(65536), '*', Int(65536), "4:4294967296"},
        {Double(5.5), '%', Int(2), "4:1.5"},
        {Text("12"), '+', Int(3), "3:15"},
        {Text("ab"), '+', Int(3), "3:3"},
        {Text("ab"), '+', Text("cd"), "6:abcd"},
        {Text("ab"), '-', Text("cd"), "6:"},
        {Text("2"), '*', Text("3"), "6:"},
        {Text("7"), '/', Text("2"), "4:3.5"},
        {Text("7"), '%', Text("4"), "3:3"},
        {Text("7"), '/', Text("x"), "3:0"},
        {Date(44000), '+', Int(1), "3:44001"},
        {Date(1.5), '-', Date(1), "5:0000/00/00 12:00"},
        {Date(3), '/', Date(2), "4:1.5"},
        {Bool(true), '+', Bool(true), "0:undefined"},
        {Bool(true), '/', Bool(true), "3:0"},
        {Bool(true), '+', Int(1), "3:2"},
        {Bool(true), '+', Fixed("0.5"), "9:1.5"},
        {OzrData(), '/', Int(1), "0:undefined"},
        {Int(1), '+', Null(), "0:undefined"},
        {Operator(1), '+', Int(1), "0:undefined"},
        {Operator(1), '/', Int(1), "3:0"},
        {HandleOf(HandleOf(Int(4))), '*', HandleOf(Int(2)), "3:8"},
        {Fixed("1.5"), '*', Fixed("1.5"), "9:2.25"},
        {Fixed("1.5"), '+', Int(1), "9:2.5"},
        {Fixed("1.5"), '+', Double(0.25), "4:1.75"},
        {Fixed("1.5"), '+', Text("1"), "4:2.5"},
        {Fixed("1"), '/', Int(3), "9:0.3333"},
        {Fixed("1"), '/', Fixed("0"), "3:0"},
        {Fixed("-7"), '%', Int(2), "9:-1"},
    };
    for (const auto& row : cases) {
        const OzrData result = row.sign == '+'   ? row.left.Add(row.right)
                               : row.sign == '-' ? row.left.Subtract(row.right)
                               : row.sign == '*' ? row.left.Multiply(row.right)
                               : row.sign == '/' ? row.left.Divide(row.right)
                                                 : row.left.Modulo(row.right);
        EXPECT_EQ(Show(result), row.result) << Show(row.left) << row.sign << Show(row.right);
    }
    EXPECT_EQ(Double(0.3).Subtract(Double(0.1)).Number(), 0.2);
    EXPECT_EQ(Double(-0.3).Subtract(Double(-0.1)).Number(), -0.2);
    EXPECT_EQ(Double(123456789012345.67).Subtract(Double(0.25)).Number(), 123456789012346); // of 15 digits
    EXPECT_EQ(Double(0.1).Add(Double(0.2)).Number(), 0.30000000000000004);
    EXPECT_EQ(Double(1e300).Subtract(Double(0.5)).Number(), 1e300);
    EXPECT_EQ(Double(HUGE_VAL).Subtract(Double(0.5)).Number(), HUGE_VAL);
}

TEST(Data, NegatesAndJoins) {
    const std::pair<OzrData, const char*> negated[] = {
        {Int(5), "3:-5"},
        {Int(INT32_MIN), "3:-2147483648"},
        {Double(1.5), "4:-1.5"},
        {Fixed("2.5"), "9:-2.5"},
        {Date(1), "0:undefined"},
        {Text("1"), "0:undefined"},
        {HandleOf(Int(1)), "0:undefined"},
    };
    for (const auto& [value, want] : negated) EXPECT_EQ(Show(value.Negate()), want) << Show(value);

    const std::pair<OzrData, const char*> joined[] = {
        {Text("a"), "6:a!"},        {Text(""), "6:!"},       {Int(5), "6:5!"},
        {HandleOf(Int(5)), "6:5!"}, {Bool(true), "6:true!"}, {Null(), "0:undefined"},
        {OzrData(), "0:undefined"},
    };
    for (const auto& [value, want] : joined) EXPECT_EQ(Show(value.Concat("!")), want) << Show(value);
}

TEST_F(DataWithNodes, ComparesEveryPairOfTypes) {
    OzrNode* node = MakeNode();
    OzrData nullReference, reference, literal = Text("3", Type::Object);
    nullReference.SetReference(nullptr);
    reference.SetReference(node);
    const OzrData values[] = {OzrData(),     Null(),        Bool(false),  Bool(true),   Int(3),
                              Double(3.5),   Date(3),       Text("3.25"), Fixed("3.5"), Pointer(nullptr),
                              Pointer(node), nullReference, reference,    literal};
    // Rows are left sides: - less, = equal, + greater, 9 unequal without an order, x not comparable.
    const char* const table[] = {
        // undefined null false true 3 3.5 date "3.25" fixed 0 pointer 0 node literal
        "==9999999=9=9x", "==9999999=9=9x", // undefined, null
        "9999999999999x", "999=999999999x", // booleans
        "9999=-=--9999x",                   // 3
        "9999+=++=9999x",                   // 3.5
        "9999=-=+-9999x",                   // the date 3: "3.25" is no date, and so less
        "9999+--=-9999x",                   // "3.25"
        "9999+=++=9999x",                   // fixed 3.5
        "999999999=999x", "9999999999=99x", // pointers
        "==999999999=9x", "999999999999=x", // references
        "xxxxxxxxxxxxxx",
    };
    for (size_t left = 0; left < std::size(values); ++left)
        for (size_t right = 0; right < std::size(values); ++right) {
            const auto order = HandleOf(values[left]).Compare(values[right]);
            const char got = !order                              ? 'x'
                             : *order == OzrData::Order::Less    ? '-'
                             : *order == OzrData::Order::Equal   ? '='
                             : *order == OzrData::Order::Greater ? '+'
                                                                 : '9';
            EXPECT_EQ(got, table[left][right]) << Show(values[left]) << " and " << Show(values[right]);
        }
    node->Release();
}

TEST(Data, OrdersTextsByBytesAndDatesByTime) {
    EXPECT_TRUE(Text("ab").IsLess(Text("abc")));
    EXPECT_TRUE(Text("abc").IsLess(Text("abz")));
    EXPECT_TRUE(Text("B").IsLess(Text("a")));
    EXPECT_TRUE(Text("\x83").IsGreater(Text("z"))); // bytes have no sign
    EXPECT_TRUE(Text("").IsEqual(Text("")));
    EXPECT_TRUE(Text("1900/1/3").IsEqual(Date(3)));
    EXPECT_TRUE(Date(3).IsLessOrEqual(Text("1900/1/4")));
    EXPECT_TRUE(Fixed("0.3").IsEqual(Double(0.3)));

    const OzrData literal = Text("a", Type::Object);
    EXPECT_FALSE(literal.IsEqual(literal));
    EXPECT_FALSE(literal.IsNotEqual(literal));
    EXPECT_TRUE(Bool(false).IsNotEqual(Bool(false)));
    EXPECT_FALSE(Bool(false).IsGreaterOrEqual(Bool(false)));
    EXPECT_TRUE(Int(1).IsNotEqual(Pointer(nullptr)));
    EXPECT_TRUE(Double(NAN).IsNotEqual(Double(NAN)));
}

TEST(Fixed, ReadsCutsAndWraps) {
    const std::pair<const char*, int64_t> texts[] = {
        {"12.34567", 123456}, {"-0.5", -5000}, {"1.2.3", 12000}, {" 1", 0}, {"+1", 0}, {"", 0},
        {".07", 700},         {"-", 0}};
    for (const auto& [text, want] : texts) EXPECT_EQ(ParseFixed(text), want) << text;
    EXPECT_EQ(FixedFromDouble(4.35), 43500); // although 4.35 lies just below that
    EXPECT_EQ(FixedFromDouble(0.0003), 3);
    EXPECT_EQ(FixedFromDouble(-1.23459), -12345);
    EXPECT_EQ(FixedFromDouble(1e300), 0);
    EXPECT_EQ(FixedMultiply(-15000, 15000), -22500);
    EXPECT_EQ(FixedDivide(ParseFixed("900000000000000"), ParseFixed("100000000000000.0001")), 89999);
    EXPECT_EQ(FixedDivide(INT64_MIN, -10000), INT64_MIN); // wraps around
    EXPECT_THROW(FixedDivide(1, 0), OzrException);
    EXPECT_EQ(FixedModulo(-70000, 20000), -10000);
    EXPECT_EQ(FixedModulo(ParseFixed("900000000000000.5"), ParseFixed("0.0003")), 2);
    EXPECT_EQ(FixedModulo(INT64_MIN, -1), 0);
}

} // namespace

// Such texts lie ready for everybody, and are told apart by where they lie.
TEST(Data, ShortTextsAreTheSameHoweverTheyAreMade) {
    OzrData appended = Text("");
    appended.AppendText("b");
    for (const OzrData& made : {Text("b"), appended, Text("").Add(Text("b")), Text("b").Add(Text("")),
                                Text("b").Concat(""), Text("").Concat("b")}) {
        EXPECT_TRUE(made.IsEqual(Text("b")));
        EXPECT_FALSE(made.IsNotEqual(Text("b")));
        EXPECT_TRUE(made.IsNotEqual(Text("")));
        EXPECT_TRUE(made.IsNotEqual(Text("bc")));
        OzrData longer = made;
        longer.AppendText("c");
        longer.AppendText(longer.Text());
        EXPECT_EQ(longer.Text(), "bcbc");
        EXPECT_EQ(made.Text(), "b") << "nobody appends to what others have too";
    }
}

TEST(Data, TextsOfCodeAreKeptOnce) {
    OzrData kept = Text("bcd"), again = Text("bcd"), longest = Text(std::string(1000, 'b'));
    for (OzrData* each : {&kept, &again, &longest}) each->KeepText();
    EXPECT_TRUE(kept.SharesText(again));
    EXPECT_FALSE(kept.IsCounted());
    EXPECT_EQ(longest.Text(), std::string(1000, 'b'));
    EXPECT_TRUE(kept.IsEqual(Text("bcd")));
    EXPECT_TRUE(Text("bcd").IsEqual(kept));
    EXPECT_TRUE(kept.IsNotEqual(Text("bce")));
    again.AppendText("e");
    again.AppendText("f");
    EXPECT_EQ(again.Text(), "bcdef");
    EXPECT_EQ(kept.Text(), "bcd") << "nobody appends to what others have too";
}
