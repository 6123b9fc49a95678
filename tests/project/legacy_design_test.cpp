#include "designer/project/files/legacy_design.h"
#include "tests/project/legacy_designs.h"

#include <gtest/gtest.h>

namespace {

using namespace legacy_designs;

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
