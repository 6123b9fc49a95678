// JSON text as arrays, there and back.
#include "engine/classes/documents/json_arrays.h"
#include "engine/classes/packages.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>

namespace {

class Silence : public OzrShell {
    bool PostShellMessage(std::unique_ptr<ShellMessage>) override { return true; }
};

class Json : public testing::Test {
protected:
    NodeRef<OzrArrayObject> NewArray() {
        OzrObject* made = context_.Objects().CreateObjectByClassName("Array", {});
        return NodeRef<OzrArrayObject>::Adopt(static_cast<OzrArrayObject*>(made));
    }
    std::string Rewrite(std::u16string_view text) {
        const auto array = NewArray();
        const JsonReadResult result = ReadJsonInto(*array, text);
        if (result.error != JsonError::None)
            return std::to_string(static_cast<int>(result.error)) + " at " + std::to_string(result.position);
        return plat::Utf8FromNarrow(WriteJson(*array).value_or("too deep"));
    }

    Silence shell_;
    OzrClassManager classes_{OzrClassCatalog::Get(Edition::Run, 0, AllPackages())};
    OzrContext context_{shell_, classes_};
};

} // namespace

TEST_F(Json, ComesBackAsItWasRead) {
    const std::pair<const char16_t*, const char*> cases[] = {
        {u"", "{  }"},
        {u" {} ", "{  }"},
        {u"[\r\n]", "[  ]"},
        {u"[12-3, 4e]", "[ 12, 4 ]"},
        {u"[1,-2.5e1,true,false,null,1e5]", "[ 1, -25, 1, 0, null, 100000 ]"},
        {uR"({"b":[{}],"a":{"x":"y",},"10":1,"2":2})",
         R"({ "10" : 1, "2" : 2, "a" : { "x" : "y" }, "b" : [ {  } ] })"},
        {uR"(["A\u3042ソ\\\"\/\b\f\n\r\t\u001f"])", R"([ "Aあソ\\\"/\b\f\n\r\t\u001f" ])"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(Rewrite(text), expected);
}

TEST_F(Json, HalfACharacterTakesNothingAlong) {
    const std::pair<const char*, const char*> cases[] = {
        {"a\x82", R"("a?")"},
        {"\x82\"b", R"("?\"b")"},
        {"\xE4\xBC\x9A", "\"\xE4\xBC\x9A\""}, // UTF-8, converted for a service
        {"\xE4\xBC\x9A\"", "\"\xE4\xBC\x9A\\\"\""},
    };
    for (const auto& [value, expected] : cases) {
        JsonWriter writer;
        writer.Value(OzrData::OfText(value));
        EXPECT_EQ(writer.text, expected);
    }
}

TEST_F(Json, SaysWhatIsWrongAndWhere) {
    const std::pair<const char16_t*, JsonError> cases[] = {
        {u"5", JsonError::UnexpectedSymbol},     {u"[1] 2", JsonError::UnexpectedSymbol},
        {u"[1", JsonError::ArrayNotComplete},    {u"[1,]", JsonError::InvalidValue},
        {u"[1 2]", JsonError::ArrayNotComplete}, {u"{\"a\":1", JsonError::ObjectNotComplete},
        {u"{1:1}", JsonError::InvalidName},      {u"{\"a\" 1}", JsonError::NoColon},
        {u"{\"a\":}", JsonError::InvalidValue},  {u"[\"a\tb\"]", JsonError::InvalidValue},
        {u"[\"\\x\"]", JsonError::InvalidValue}, {u"[\"\\u12g4\"]", JsonError::InvalidValue},
        {u"[\"open", JsonError::InvalidValue},   {u"[1e999]", JsonError::InvalidValue},
    };
    for (const auto& [text, error] : cases) {
        const auto array = NewArray();
        EXPECT_EQ(ReadJsonInto(*array, text).error, error) << plat::Utf8FromWide(text);
    }
    const auto array = NewArray();
    EXPECT_EQ(ReadJsonInto(*array, u"[\"ああ\", x]").position, 7u) << "counts characters";
    EXPECT_EQ(array->elements.Length(), 1) << "what was read stays";
}

TEST_F(Json, NestsOnlySoDeep) {
    const auto nested = [](size_t levels) {
        return std::u16string(levels, '[') + std::u16string(levels, ']');
    };
    EXPECT_EQ(Rewrite(nested(512)).substr(0, 6), "[ [ [ ");
    EXPECT_EQ(Rewrite(nested(513)).substr(0, 5), "2 at ");

    const auto array = NewArray();
    array->elements.Make(0).Store(OzrData::OfReference(array.get()));
    EXPECT_EQ(WriteJson(*array), std::nullopt);
    array->elements.Clear();
}

TEST_F(Json, WritesWhatScriptsStore) {
    const auto array = NewArray();
    OzrData date, fixed;
    date.SetDate(2021, 12, 14, 10, 20, 30);
    fixed.SetFixed(12500);
    array->elements.Make(0).Store(date);
    array->elements.Make(2).Store(fixed);
    array->elements.Make(3).Store(OzrData());
    array->elements.Make(4).Store(OzrData::OfReference(nullptr));
    const auto number =
        NodeRef<OzrObject>::Adopt(context_.Objects().CreateValueObject(OzrData::OfInteger(7)));
    array->elements.Make(5).Store(OzrData::OfReference(number.get()));
    EXPECT_EQ(WriteJson(*array), R"([ "2021/12/14 10:20:30", null, 1.25, null, null, 7 ])");

    array->elements.Make(100).Store(OzrData::OfInteger(1));
    EXPECT_EQ(WriteJson(*array)->substr(0, 3), "{ \"") << "mostly holes";
}
