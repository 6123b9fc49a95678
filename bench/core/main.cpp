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

    Measure("push and pop an integer", [&](int i) {
        stack[static_cast<size_t>(i) & 15].SetInteger(i);
        Use(stack);
    });
    Measure("copy an integer", [&](int) { Use(OzrData(two)); });
    Measure("copy a text", [&](int) { Use(OzrData(text)); });
    Measure("integer + integer", [&](int) { Use(two.Add(two)); });
    Measure("number + number", [&](int) { Use(half.Add(tenth)); });
    Measure("number - number", [&](int) { Use(half.Subtract(tenth)); });
    Measure("integer * number", [&](int) { Use(two.Multiply(half)); });
    Measure("integer / number", [&](int) { Use(two.Divide(half)); });
    Measure("integer % integer", [&](int) { Use(two.Modulo(two)); });
    Measure("integer < integer", [&](int) { Use(two.IsLess(two)); });
    Measure("text == text", [&](int) { Use(text.IsEqual(digits)); });
    Measure("text + number", [&](int) { Use(digits.Add(half)); });
    OzrData growing = Make("");
    Measure("append one character", [&](int) { growing.AppendText("x"); });
    Measure("integer as text", [&](int i) { Use(Make(i).GetText()); });
    Measure("number as text", [&](int i) { Use(Make(i + 0.25).GetText()); });
    Measure("number through 9,999,990.00",
            [&](int i) { Use(Make(i + 0.25).Format(nullptr, "9,999,990.00")); });
    Measure("text as number", [&](int) { Use(digits.ToDouble()); });
    Measure("date from its parts", [&](int i) { Use(MakeDateSerial(2021, 12, i % 28 + 1, 10, 20, 30)); });
    Measure("date into its parts", [&](int i) { Use(SplitDateSerial(40000.25 + i % 1000)); });
    Measure("date through YYYY/MM/DD HH24:MI:SS",
            [&](int i) { Use(FormatDateSerial(nullptr, 40000.25 + i, "YYYY/MM/DD HH24:MI:SS")); });
    Measure("date from text", [&](int) { Use(ParseDateText(nullptr, "2021/12/14 10:20:30")); });
}
