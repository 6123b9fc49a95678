// What members answer for a plain value is what the value's object answers.
#include "engine/classes/packages.h"
#include "engine/vm/context/ozr_context.h"

#include <gtest/gtest.h>

namespace {

class Silence : public OzrShell {
    bool PostShellMessage(std::unique_ptr<ShellMessage>) override { return true; }
};

class ValueMembers : public testing::Test {
protected:
    static OzrData Number(double value) {
        OzrData data;
        data.SetNumber(value);
        return data;
    }
    static OzrData Fixed(int64_t value) {
        OzrData data;
        data.SetFixed(value);
        return data;
    }
    static std::string Shown(const OzrData& value) {
        return std::to_string(static_cast<int>(value.Type())) + " " + value.GetText();
    }

    // The object's own answer; empty when it fails.
    std::string Ask(OzrObject& object, const OzrMethodEntry& method, std::vector<OzrData> arguments) {
        OzrData result;
        const bool isDone = object.CallMethod(method.id, arguments, result);
        context_.Errors().Clear();
        return isDone ? Shown(result) : "";
    }

    // How many answers the plain value gave.
    int Compare(const OzrData& value, const std::vector<std::vector<OzrData>>& lists) {
        const auto object = NodeRef<OzrObject>::Adopt(context_.Objects().CreateValueObject(value));
        int answers = 0;
        for (const OzrMethodEntry& method : object->Class().Row().methods) {
            if (!method.valueMethod) continue;
            for (const std::vector<OzrData>& arguments : lists) {
                const auto count = static_cast<int>(arguments.size());
                if (count < method.minArguments || count > method.maxArguments) continue;
                OzrData result;
                if (!method.valueMethod(context_, value, arguments, result)) continue;
                answers++;
                object->GetPropertyEntry(PropertyId::Value)->value = value; // some methods change it
                EXPECT_EQ(Shown(result), Ask(*object, method, arguments))
                    << value.GetText() << "." << method.name << " with " << count << " arguments, "
                    << (count ? arguments[0].GetText() : "");
            }
        }
        return answers;
    }

    Silence shell_;
    OzrClassManager classes_{OzrClassCatalog::Get(Edition::Run, 0, AllPackages())};
    OzrContext context_{shell_, classes_};
};

} // namespace

TEST_F(ValueMembers, OfTextsAnswerLikeTheObject) {
    std::vector<std::vector<OzrData>> lists{{}};
    const OzrData values[] = {
        OzrData::OfInteger(-2),      OzrData::OfInteger(0),    OzrData::OfInteger(2), OzrData::OfInteger(4),
        OzrData::OfText(""),         OzrData::OfText("a"),     OzrData::OfText("AB"), OzrData::OfText("abab"),
        OzrData::OfText("\x82\xA0"), OzrData::OfText("\0abc"), Number(1.5),           OzrData()};
    for (const OzrData& first : values) {
        lists.push_back({first});
        for (const OzrData& second : values) lists.push_back({first, second});
    }
    int answers = 0;
    for (const char* text : {"", "a", "abab", "ab ba ab", "\x82\xA0 a", "\xB1"})
        answers += Compare(OzrData::OfText(text), lists);
    EXPECT_GT(answers, 400);
}

TEST_F(ValueMembers, OfNumbersAnswerLikeTheObject) {
    const std::vector<std::vector<OzrData>> lists{{},
                                                  {OzrData::OfInteger(-1)},
                                                  {OzrData::OfInteger(0)},
                                                  {OzrData::OfInteger(2)},
                                                  {OzrData::OfInteger(15)},
                                                  {OzrData::OfInteger(16)},
                                                  {Number(2.5)},
                                                  {OzrData::OfText("2")}};
    int answers = 0;
    for (const OzrData& value : {Number(0), Number(-7), Number(0.125), Number(1e300), Fixed(-15000)})
        answers += Compare(value, lists);
    EXPECT_GE(answers, 4 * 7 + 1);
}

TEST_F(ValueMembers, LengthCountsOnlyWhatIsAscii) {
    const OzrPropertyEntry* row = classes_.FindClass(NameKey("String"))->FindProperty(NameKey("length"));
    OzrData length;
    EXPECT_TRUE(row->readValue(context_, OzrData::OfText("abc"), {}, length));
    EXPECT_FALSE(row->readValue(context_, OzrData::OfText("\x82\xA0"), {}, length));
    EXPECT_EQ(length.Integer(), 3);
}
