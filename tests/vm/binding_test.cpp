// Bindings against a plain model, which computes everything anew after every step.
#include "tests/vm/test_host.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// Fields 0 to 5 and the rows of a table. What is bound reads only what stands behind it: fields 4 and 5, then
// the rows, then fields 3 to 0.
class Model {
public:
    struct Row {
        int p = 0, m = 0;
        int rule = none; // its m &= ...
        int factor = 0;
        size_t place = 0; // whose p a binding of its own reads
    };
    static constexpr int none = 0, first = 1, last = 3, own = 4;

    Model(unsigned seed, size_t rows) : random_(seed), rows_(rows) {}

    // One statement, which is also done here.
    std::string Step() {
        const int field = Pick(6), value = Pick(10), row = rows_.empty() ? -1 : Pick(int(rows_.size()));
        const std::string name = "f" + std::to_string(field);
        switch (row < 0 ? Pick(5) : Pick(12)) {
        case 0:
        case 1:
            rules_[field] = none, fields_[field] = value;
            return name + " = " + std::to_string(value) + ";";
        case 2: return field < 4 ? BindField(field, name) : "";
        case 3: // whoever reads the field goes on with the next one of that name
            rules_[field] = none, fields_[field] = value;
            return name + ".Delete(); Number " + name + "; " + name + " = " + std::to_string(value) + ";";
        case 4: rows_.push_back(common_); return "rows.Insert();";
        case 5: rows_.insert(rows_.begin() + row, common_); return At(row) + ".Insert();";
        case 6: rows_.erase(rows_.begin() + row); return At(row) + ".Delete();";
        case 7: rows_[row].p = value; return At(row) + ".p = " + std::to_string(value) + ";";
        case 8:
            rows_[row].m = value, rows_[row].rule = none;
            return At(row) + ".m = " + std::to_string(value) + ";";
        case 9:
            rows_[row].rule = own, rows_[row].factor = 4 + value % 2, rows_[row].place = size_t(row);
            return At(row) + ".m &= " + At(row) + ".p + f" + std::to_string(4 + value % 2) + ";";
        case 10: {
            common_.m = value, common_.rule = none;
            for (Row& each : rows_) each.m = value, each.rule = none;
            return "rows.m = " + std::to_string(value) + ";";
        }
        default: return BindRows(first + value % last, 4 + value % 2);
        }
    }

    std::string State() {
        for (size_t i = 0; i < rows_.size(); i++) rows_[i].m = Compute(int(i));
        for (int i = 3; i >= 0; i--) fields_[i] = Compute(i, rules_[i]);
        std::string text;
        for (const int& each : fields_) text += std::to_string(each) + (&each == &fields_[5] ? "\n" : " ");
        for (const Row& each : rows_) text += std::to_string(each.p) + " " + std::to_string(each.m) + "\n";
        return text;
    }

private:
    int Pick(int count) { return int(random_() % unsigned(count)); }
    static std::string At(int row) { return "rows[" + std::to_string(row) + "]"; }

    std::string BindField(int field, const std::string& name) {
        rules_[field] = first + Pick(4);
        const std::string a = "f" + std::to_string(field + 1), b = "f" + std::to_string(5 - field / 2);
        switch (rules_[field]) {
        case 1: return name + " &= " + a + " + " + b + ";";
        case 2: return name + " &= " + a + " != 0 ? 0 / " + a + " + " + b + " : SUM(rows.p);";
        case 3: return name + " &= SUM(rows.m) + rows.length;";
        default: return name + " &= rows.length > 1 ? rows[1].m + 0 : " + b + ";";
        }
    }
    int Compute(int field, int rule) const {
        const int a = fields_[field + 1], b = fields_[5 - field / 2];
        int ofP = 0, ofM = int(rows_.size());
        for (const Row& each : rows_) ofP += each.p, ofM += each.m;
        switch (rule) {
        case none: return fields_[field];
        case 1: return a + b;
        case 2: return a != 0 ? b : ofP;
        case 3: return ofM;
        default: return rows_.size() > 1 ? rows_[1].m : b;
        }
    }

    std::string BindRows(int rule, int factor) {
        common_.rule = rule, common_.factor = factor;
        for (Row& each : rows_) each.rule = rule, each.factor = factor;
        const std::string f = "//.f" + std::to_string(factor);
        const char* const rules[] = {"p * 2 + ", "index + ",
                                     "(index > 0 ? ^.rows[index - 1].m + p : p) + 0 * "};
        return "rows { m &= " + (rules[rule - first] + f) + "; }";
    }
    int Compute(int row) const {
        const Row& at = rows_[size_t(row)];
        switch (at.rule) {
        case none: return at.m;
        case 1: return at.p * 2 + fields_[at.factor];
        case 2: return row + fields_[at.factor];
        case 3: return at.p + (row > 0 ? rows_[size_t(row) - 1].m : 0);
        default: return (at.place < rows_.size() ? rows_[at.place].p : 0) + fields_[at.factor];
        }
    }

    std::mt19937 random_;
    int fields_[6] = {}, rules_[6] = {};
    std::vector<Row> rows_;
    Row common_;
};

} // namespace

TEST(Bindings, FollowWhatTheyReadAfterEveryStep) {
    constexpr int rounds = 100, steps = 40;
    for (int round = 0; round < rounds; round++) {
        TestHost host;
        const size_t rows = round % 2 ? 20 : 0; // the numbers of many rows are kept for the next sum
        Model model(static_cast<unsigned>(round), rows);
        std::string script = "Number f0, f1, f2, f3, f4, f5; Record rows[" + std::to_string(rows) +
                             "] { Number p, m; }\n"
                             "function Show() { print(f0, f1, f2, f3, f4, f5);"
                             " for (var i = 0; i < rows.length; i++) print(rows[i].p, rows[i].m); }\n",
                    expected;
        for (int step = 0; step < steps; step++) {
            script += model.Step() + " Show();\n";
            expected += model.State();
        }
        ASSERT_EQ(host.Run(script), expected) << "round " << round << "\n" << script;
        ASSERT_TRUE(host.Errors().empty());
    }
}

TEST(Bindings, NeitherSeeNorTakeAwayAnErrorAroundThem) {
    TestHost host;
    host.Run("Record source, total, quotient, rows[2]; source = 1; rows = 3;"
             "total &= SUM(rows) + source; quotient &= 10 / source;");
    ASSERT_TRUE(host.Errors().empty());
    OzrContext& context = *host.context;
    const OzrContext::Locked locked(context);
    const auto valueOf = [&](const char* name) -> OzrData& {
        OzrObject& object = *context.Objects().FindChildObject(*context.Root(), NameKey(name));
        return object.GetPropertyEntry(PropertyId::Value)->value;
    };
    context.Errors().SetError("App", 7);
    valueOf("source").SetInteger(0);
    context.Bindings().RunChangesNow(*context.Objects().FindChildObject(*context.Root(), NameKey("source")),
                                     PropertyId::Value);
    EXPECT_EQ(valueOf("total").ToInteger(), 6);
    EXPECT_EQ(valueOf("quotient").ToInteger(), 10);
    const std::optional<OzrError> pending = context.Errors().Get();
    ASSERT_TRUE(pending);
    EXPECT_EQ(pending->package + std::to_string(pending->code), "App7");
    context.Errors().Clear();
}
