#include "designer/project/files/legacy_design.h"

#include <gtest/gtest.h>

namespace {

std::string Number(uint32_t value, int size = 4) {
    std::string bytes;
    for (int i = 0; i < size; i++) bytes += static_cast<char>(value >> 8 * i);
    return bytes;
}

std::string Text(const std::string& text) {
    return Number(text.size(), 1) + text;
}

struct Entry {
    int kind;
    std::string name;
    std::vector<std::tuple<int, bool, std::string>> fields = {};
    std::vector<Entry> children = {};
    std::string event = {}, initialCode = {}, item = {}, comment = {};
    bool isDropped = false;

    std::string Bytes() const {
        std::string bytes = Number(children.size()) + Number(kind, 2) + Number(0) + Text(name) +
                            Number(isDropped) + std::string(6, 0) + Number(fields.size(), 2);
        for (const auto& [index, isBound, value] : fields)
            bytes += Number(index, 2) + Number(1) + Number(isBound) + Text(value);
        bytes +=
            event.empty() ? Number(0) : Number(1) + Text("Touch") + Text("$TOUCH") + Text(event) + Number(1);
        bytes += Text(initialCode) + (item.empty() ? Number(0) : Number(1) + Text(item) + Text("1")) +
                 Text(comment);
        for (const Entry& child : children) bytes += child.Bytes();
        return bytes;
    }
};

std::string Design(const Entry& root, uint32_t fileVersion = 1283) {
    return std::string("YDF\0", 4) + Number(fileVersion) + Number(0x10002) + Number(1) +
           std::string(31 * 4, 0) + Number(48, 2) + Number(1) + Number(8) + Number(4) + std::string(200, 0) +
           Text("") + Number(0) + std::string(6, 0) + Text("Order") + Number(UINT32_MAX) + root.Bytes();
}

const Entry sample{
    .kind = 48,
    .name = "Order",
    .fields = {{12, false, "400"}, {10, false, "0"}, {11, false, "5"}, {24, false, "not of a form"}},
    .children = {{.kind = 10, .name = "gone", .isDropped = true},
                 {.kind = 10,
                  .name = "sum",
                  .fields = {{1, false, "$NUMBER"}, {2, true, "a +\r\nb"}},
                  .event = "x();\r\n"},
                 {.kind = 9,
                  .name = "list",
                  .fields = {{22, false, "$NONE"}},
                  .children = {{.kind = 27, .name = "rows", .fields = {{42, false, "3"}}}},
                  .item = "one"}},
    .initialCode = "Start();",
    .comment = "\x93\xfa\r\nsecond"};

TEST(LegacyDesignFile, BecomesAScript) {
    const LegacyDesignFile design = ReadLegacyDesign(Design(sample));
    EXPECT_EQ(design.name, "Order");
    EXPECT_TRUE(design.usesGrid && design.isLocked && design.gridStep == QSize(8, 4));
    EXPECT_EQ(QString::fromStdString(design.text).replace("\r\n", "\n").toStdString(), R"(/*
日
second
*/
Form:String Order {
	Width = 400;
	Y = 5;
	Label:Number sum {
		Value &= a +
			b;
		/* --------Touch-------- */
		CatchEvent ($TOUCH) {
			x();
		}
	}

	PulldownList list {
		PulldownItem:String rows[3] {
		}

		/* --------以下はアイテムエディタの出力です-------- */
		rows << ( rows.Title, rows.Value ) {
			one, 1
		};
	}

	if ( !$DESIGNTIME ) {
		/* --------イニシャライズ-------- */
		Start();
	}
}

)");
}

TEST(LegacyDesignFile, RefusesWhatIsOldCutUnknownOrTooDeep) {
    EXPECT_EQ(ReadLegacyDesign(Design(sample, 1282)).outcome, LegacyDesignFile::TooOld);
    const std::string whole = Design(sample);
    for (size_t length = 0; length < whole.size(); length++)
        EXPECT_EQ(ReadLegacyDesign(whole.substr(0, length)).outcome, LegacyDesignFile::Damaged) << length;
    EXPECT_EQ(ReadLegacyDesign(Design({88, "unknown"})).outcome, LegacyDesignFile::Damaged);
    Entry deep{2, "inner"};
    for (int level = 0; level < 300; level++) deep = {.kind = 2, .name = "outer", .children = {deep}};
    EXPECT_EQ(ReadLegacyDesign(Design(deep)).outcome, LegacyDesignFile::Damaged);
}

} // namespace
