// How long the daily operations on values take: run the release build.
#include "bench/measure.h"
#include "engine/core/value/ozr_data.h"
#include "engine/core/value/ozr_date.h"

#include <vector>

namespace {

OzrData Make(double value) {
    OzrData data;
    data.SetNumber(value);
    return data;
}
OzrData Make(const char* text) {
    OzrData data;
    data.SetString(text);
    return data;
}

} // namespace

int main() {
    const OzrData two = Make(2), half = Make(0.5), tenth = Make(0.1), text = Make("a text"),
                  digits = Make("1234.5");
    std::vector<OzrData> stack(16);

    MeasureOperation("push and pop an integer", [&](int i) {
        stack[static_cast<size_t>(i) & 15].SetInteger(i);
        Use(stack);
    });
    MeasureOperation("copy an integer", [&](int) { Use(OzrData(two)); });
    MeasureOperation("copy a text", [&](int) { Use(OzrData(text)); });
    MeasureOperation("integer + integer", [&](int) { Use(two.Add(two)); });
    MeasureOperation("number + number", [&](int) { Use(half.Add(tenth)); });
    MeasureOperation("number - number", [&](int) { Use(half.Subtract(tenth)); });
    MeasureOperation("integer * number", [&](int) { Use(two.Multiply(half)); });
    MeasureOperation("integer / number", [&](int) { Use(two.Divide(half)); });
    MeasureOperation("integer % integer", [&](int) { Use(two.Modulo(two)); });
    MeasureOperation("integer < integer", [&](int) { Use(two.IsLess(two)); });
    MeasureOperation("text == text", [&](int) { Use(text.IsEqual(digits)); });
    MeasureOperation("text + number", [&](int) { Use(digits.Add(half)); });
    OzrData growing = Make("");
    MeasureOperation("append one character", [&](int) { growing.AppendText("x"); });
    MeasureOperation("integer as text", [&](int i) { Use(Make(i).GetText()); });
    MeasureOperation("number as text", [&](int i) { Use(Make(i + 0.25).GetText()); });
    MeasureOperation("number through 9,999,990.00",
                     [&](int i) { Use(Make(i + 0.25).Format(nullptr, "9,999,990.00")); });
    MeasureOperation("text as number", [&](int) { Use(digits.ToDouble()); });
    MeasureOperation("date from its parts",
                     [&](int i) { Use(MakeDateSerial(2021, 12, i % 28 + 1, 10, 20, 30)); });
    MeasureOperation("date into its parts", [&](int i) { Use(SplitDateSerial(40000.25 + i % 1000)); });
    MeasureOperation("date through YYYY/MM/DD HH24:MI:SS",
                     [&](int i) { Use(FormatDateSerial(nullptr, 40000.25 + i, "YYYY/MM/DD HH24:MI:SS")); });
    MeasureOperation("date from text", [&](int) { Use(ParseDateText(nullptr, "2021/12/14 10:20:30")); });
}
