#include "engine/core/object/object_walkers.h"
#include "tests/core/test_context.h"

#include <gtest/gtest.h>

namespace {

std::string Visit(OzrNodeWalker&& walker) {
    std::string visited, left;
    walker.SetLeaveCallback([&](OzrObject& object) { left += object.Name(); });
    while (const OzrObject* object = walker.MoveNext()) visited += object->Name();
    return visited + " " + left;
}

class WalkerTest : public testing::Test {
protected:
    // form(a table[3](x y) b)
    TestContext context;
    OzrObject& form = context.Add("Form", "f");
    OzrObject& a = context.Add("Button", "a", -1, &form);
    OzrObject& table = context.Add("Record", "t", 3, &form);
    OzrObject& x = context.Add("Number", "x", -1, &table);
    OzrObject& y = context.Add("Number", "y", -1, &table);
    OzrObject& b = context.Add("Button", "b", -1, &form);
};

TEST_F(WalkerTest, EachGoesItsOwnWay) {
    EXPECT_EQ(Visit(OzrObjectWalker(&a)), "a a");
    EXPECT_EQ(Visit(OzrObjectWalker(&form)), "fatxytxytxytxyb axyxytxytxyttbf");
    EXPECT_EQ(Visit(OzrObjectChildWalker(&form)), "attttb tttf");
    EXPECT_EQ(Visit(OzrObjectTypeWalker(&form)), "fatxyb axyxytxytxyttbf");
    EXPECT_EQ(Visit(OzrObjectVisualWalker(&form)), "ab tttf");
    EXPECT_EQ(Visit(OzrObjectClassWalker(&form, "button")), "ab tttf");
    EXPECT_EQ(Visit(OzrObjectArrayWalker(&table)), "ttt t");
    EXPECT_EQ(Visit(OzrObjectArrayWalker(&a)), " ");
    EXPECT_EQ(Visit(OzrObjectClassArrayWalker(&form, "Record")), "ttt t");
}

TEST_F(WalkerTest, WalksBackwardsAndRoundAndRound) {
    OzrObjectClassWalker walker(&form, "Button");
    EXPECT_EQ(walker.MovePrevious(), nullptr);
    EXPECT_EQ(walker.MoveNext(), &a);
    EXPECT_EQ(walker.MovePrevious(), &b);
    EXPECT_EQ(walker.MovePrevious(), &a);

    context.Objects().SyncViews(*context.Root());
    OzrObjectFocusWalker focus(&form);
    EXPECT_EQ(focus.NextObject(), &a);
    EXPECT_EQ(focus.NextObject(), &b);
    EXPECT_EQ(focus.NextObject(), &a);
    EXPECT_EQ(focus.PreviousObject(), &b);
}

TEST_F(WalkerTest, MembersOfArraysAreWalkedInPairs) {
    const auto count = [](OzrObject& declared, const std::function<void(OzrObject&)>& check) {
        int visits = 0;
        ForEachElement(declared, [&](OzrObject& each) { return check(each), ++visits; });
        return visits;
    };
    EXPECT_EQ(count(a, [](OzrObject&) {}), 0);
    EXPECT_EQ(count(x,
                    [&](OzrObject& each) {
                        EXPECT_EQ(&CounterpartOf(each, x, y), each.Parent()->LastChild());
                        EXPECT_EQ(&CounterpartOf(each, x, table), each.Parent());
                        EXPECT_EQ(&CounterpartOf(each, x, form), &form);
                    }),
              3);

    // Arrays inside the array pair their elements by place.
    OzrObject& p = context.Add("Number", "p", 2, &table);
    OzrObject& q = context.Add("Number", "q", 2, &table);
    EXPECT_EQ(count(p,
                    [&](OzrObject& each) {
                        const OzrObject& partner = CounterpartOf(each, p, q);
                        EXPECT_EQ(partner.Parent(), each.Parent());
                        EXPECT_EQ(partner.Kind(), each.Kind());
                        EXPECT_EQ(partner.PreviousElement() == nullptr, each.PreviousElement() == nullptr);
                    }),
              9);
}

TEST_F(WalkerTest, PropertiesAreReadOverWholeArrays) {
    int next = 1;
    for (OzrNode* element = table.FirstElement(); element; element = element->NextElement()) {
        OzrData value;
        value.SetInteger(next++);
        AsObject(element->FirstChild())->SetProperty(0, value, false);
    }
    const auto read = [](OzrObject& object) {
        OzrData reference, value;
        reference.SetReference(&object);
        std::string text;
        for (OzrPropertyIterator each(reference); each.Next(value);) text += value.GetText() + " ";
        return text;
    };
    EXPECT_EQ(read(x), "1 2 3 ");
    EXPECT_EQ(read(*AsObject(table.FirstElement()->FirstChild())), "1 ");
    context.Objects().DeleteObject(*AsObject(table.LivingElement(1)));
    EXPECT_EQ(read(x), "1 3 ");
    EXPECT_EQ(read(context.Add("Function", "g")), "");
}

} // namespace
