// Tables and the objects of others: arrays that are shown page by page, streams, readers of matrices.
#include "engine/classes/member_rows.h"
#include "engine/classes/packages.h"
#include "engine/vm/context/ozr_context.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

void Print(const OzrObject& object, const std::string& text) {
    ContextOf(object).Print(text);
}

std::string ValueOf(OzrObject& object) {
    OzrData value;
    object.GetProperty(PropertyId::Value, value);
    return value.GetText();
}

// Prints what the elements of its first child hold.
class Page : public OzrObject {
public:
    using OzrObject::OzrObject;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        if (id != 900) return OzrObject::CallMethod(id, arguments, result);
        std::string shown = "page";
        const OzrNode* array = FirstChild();
        for (OzrNode* element = array->FirstElement(); element; element = element->NextElement())
            for (OzrNode* cell = element->FirstChild(); cell; cell = cell->NextSibling())
                shown += " " + ValueOf(*AsObject(cell));
        Print(*this, shown);
        return true;
    }
};

// Reads the lines of its value, and prints what it is to write.
class Stream : public OzrObject {
public:
    using OzrObject::OzrObject;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        if (id == 902) {
            const std::string_view text = arguments[0].Text();
            Print(*this, "wrote " + std::to_string(std::ranges::count(text, '\n')) + " lines");
            return true;
        }
        if (id != 901) return OzrObject::CallMethod(id, arguments, result);
        const std::string text = ValueOf(*this);
        if (at_ > text.size()) return result.SetNull(), true;
        const size_t end = std::min(text.find('|', at_), text.size());
        result.SetString(text.substr(at_, end - at_));
        at_ = end + 1;
        return true;
    }

private:
    size_t at_ = 0;
};

// Two rows of two columns; its value says whether it knows their names.
class Matrix : public OzrObject {
public:
    using OzrObject::OzrObject;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        if (id == 31) return result.SetInteger(++row_ < 2), true;
        const std::string column = arguments[0].GetText();
        if (id == 32) return result.SetString(std::to_string(row_) + column), true;
        if (ValueOf(*this) != "named") return OzrObject::CallMethod(-1, arguments, result);
        result.SetString("name" + column);
        return true;
    }

private:
    int row_ = 0;
};

constexpr OzrPropertyEntry pageProperties[] = {{.name = "Value", .id = PropertyId::Value},
                                               {.name = "Number", .id = 112, .type = OzrDataType::Integer}};
constexpr OzrPropertyEntry keyProperties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::String},
    {.name = "Order", .id = 18, .type = OzrDataType::Integer}};
constexpr OzrPropertyEntry textProperties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::String}};
constexpr OzrPropertyEntry matrixProperties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::String},
    {.name = "columns", .id = 72, .type = OzrDataType::Integer}};

constexpr OzrMethodEntry pageMethods[] = {Changes("ShowPage", 900, "void")};
constexpr OzrMethodEntry streamMethods[] = {Reads("ReadLine", 901, "String"),
                                            Changes("WriteString", 902, "void", 1)};
constexpr OzrMethodEntry strictMethods[] = {Reads("Read", 901, "String", 1),
                                            Changes("WriteString", 902, "void", 2)};

constexpr OzrClassEntry pageClass{
    .name = "Page",
    .kind = ClassKind::Container,
    .flags = {.attachable = true, .topLevel = true, .innerDisplay = true, .arrayedChildren = true},
    .baseClass = "Object",
    .factory = MakeObject<Page>,
    .properties = pageProperties,
    .methods = pageMethods};
constexpr OzrClassEntry keyClass{
    .name = "Key",
    .flags = valueFlags,
    .baseClass = "Object",
    .factory = [](IOzrContext& context, const OzrClassDescriptor& itsClass,
                  std::string_view name) -> OzrObject* { return new OzrObject(context, itsClass, name); },
    .properties = keyProperties};
constexpr OzrClassEntry Readable(const char* name, OzrObjectFactory factory,
                                 std::span<const OzrPropertyEntry> properties,
                                 std::span<const OzrMethodEntry> methods) {
    return {.name = name,
            .flags = {.attachable = true},
            .baseClass = "Object",
            .factory = factory,
            .properties = properties,
            .methods = methods};
}
constexpr OzrClassEntry streamClass = Readable("Stream", MakeObject<Stream>, textProperties, streamMethods);
constexpr OzrClassEntry strictClass = Readable("Strict", MakeObject<Stream>, textProperties, strictMethods);
constexpr OzrClassEntry matrixClass = Readable("MatrixReader", MakeObject<Matrix>, matrixProperties, {});
constexpr const OzrClassEntry* classes[] = {&pageClass, &keyClass, &streamClass, &strictClass, &matrixClass};
constexpr OzrPackageEntry testPackage{.name = "Test", .classes = classes};

std::span<const OzrPackageEntry* const> Packages() {
    static const std::vector<const OzrPackageEntry*> packages = [] {
        std::vector<const OzrPackageEntry*> all(AllPackages().begin(), AllPackages().end());
        all.push_back(&testPackage);
        return all;
    }();
    return packages;
}

class Documents : public testing::Test, public OzrShell {
protected:
    bool PostShellMessage(std::unique_ptr<ShellMessage>) override { return true; }
    void TearDown() override { context_.StopVm(); }

    std::string Run(const std::string& source) {
        std::string printed;
        context_.printOutput = [&](std::string_view line) { (printed += line) += '\n'; };
        const std::string guarded = "try {" + source + "} catch (e) { print(e.message); }";
        context_.RunSource(guarded, {.url = "test", .resourceId = "id"})
            ->WaitFor(std::chrono::milliseconds(0));
        return printed;
    }

    OzrClassManager classes_{OzrClassCatalog::Get(Edition::Run, 0, Packages())};
    OzrContext context_{*this, classes_};
};

constexpr const char* pages = R"(
Page page {
    Record rows[3] {
        Key group {
            Order = %1;
            function OnBeginBreak(event) { print("begin", Value, event.CurrentIndex); }
            function OnKeyBreak(event) { print("break", Value, event.CurrentIndex); %2 }
            function OnEndBreak(event) { print("end", Value, event.CurrentIndex); }
        }
        Key item;
    }
}
page.rows << {
a,1
a,2
b,3
b,4
c,5
};
page.ShowPage();
)";

std::string Pages(const std::string& order, const std::string& handler) {
    std::string script = pages;
    script.replace(script.find("%1"), 2, order);
    return script.replace(script.find("%2"), 2, handler);
}

} // namespace

TEST_F(Documents, FillPages) {
    EXPECT_EQ(Run(Pages("0", "")), "page a 1 a 2 b 3\npage b 4 c 5  \n");
}

TEST_F(Documents, TellWhereGroupsBegin) {
    EXPECT_EQ(Run(Pages("-1", "")), "begin a 0\nbreak b 2\npage a 1 a 2 b 3\nbreak c 1\npage b 4 c 5  \n");
}

TEST_F(Documents, TellWhereGroupsEnd) {
    EXPECT_EQ(Run(Pages("1", "event.CurrentIndex += 1;")),
              "break a 1\npage a 1 a 2  \nbreak b 1\npage b 3 b 4  \nend c 0\npage c 5    \n");
}

TEST_F(Documents, StayInReachOfTheArray) {
    EXPECT_EQ(Run(Pages("1", "event.CurrentIndex = 2147483647;")),
              "break a 1\npage a 1 a 2  \nbreak b 1\npage b 3 b 4  \nend c 0\npage c 5    \n");
}

TEST_F(Documents, ReadAndWriteStreams) {
    EXPECT_EQ(
        Run(R"(
        var t = new CSVDocument();
        var s = new Stream();
        s.Value = "1,2||3,4";
        t.load(s, "0!=");
        print(t.rows, t.getCell(1, 1));
        for (var i = 0; i < 23; i++) t.insertRow();
        t.save(s);
        t.save(s, "0==none");
        t.load(new Strict());)"),
        "2 4\nwrote 3 lines\nwrote 3 lines\nwrote 3 lines\nwrote 3 lines\nwrote 3 lines\nwrote 3 lines\n"
        "wrote 3 lines\nwrote 3 lines\nwrote 1 lines\n"
        "Object '' of class Strict can't support ReadLine() method\n");
    EXPECT_EQ(Run("var t = new CSVDocument(); t.save(new Strict());"),
              "Object '' of class Strict can't support WriteString(string) method\n");
    EXPECT_EQ(
        Run("var j = new JSONDocument(); j.parse(\"[1]\"); j.save(new Stream()); j.load(new Strict());"),
        "wrote 0 lines\nObject '' of class Strict can't support Read() method.\n");
}

TEST_F(Documents, ReadMatrices) {
    EXPECT_EQ(Run(R"(
        var t = new CSVDocument();
        var m = new MatrixReader();
        m.columns = 2;
        t << m;
        print(t.rows, t.getCell(0, 1), t.getCell(1, 0), "[" + t.getColumnName(1) + "]");
        m = new MatrixReader();
        m.columns = 2;
        m.Value = "named";
        t << m;
        print(t.getColumnName(1));)"),
              "2 01 10 []\nname1\n");
}
