// What the picture of a NumberEdit lets the user type, and how a number looks in it.
#pragma once

#include "platform/base/types.h"

struct OzrLocale;

// A number as it is typed.
struct TypedNumber {
    bool isNegative = false;
    std::string whole; // without leading zeros
    bool hasPoint = false;
    std::string decimals;

    static TypedNumber Parse(std::string_view text); // all but digits, point and minus is passed over
    double Value() const;
};

class NumberEditFormat {
public:
    NumberEditFormat() = default;
    NumberEditFormat(std::string picture, int maxDigits);

    bool AllowsSign() const { return allowsSign_; }
    bool AllowsPoint() const { return allowsPoint_; }
    bool HasBlankZero() const { return hasBlankZero_; }

    enum class Room { Free, WholeFull, Full };
    Room DigitRoom(const TypedNumber& number) const;

    // Without the decimals that the picture does not show.
    TypedNumber Fitted(double value) const;

    struct Shown {
        plat::Text text;
        // Where the number begins, its decimals are due, and its digits end.
        int first = 0, point = 0, last = 0;
    };
    Shown Format(const OzrLocale* locale, const TypedNumber& number, bool isNull) const;

private:
    static constexpr int mostDigits = 15; // that a number keeps

    void CountPlaces();
    void SetMaxDigits(int count);

    std::string picture_ = "@";
    bool allowsSign_ = true, allowsPoint_ = true, hasBlankZero_ = false;
    int wholePlaces_ = 0, decimalPlaces_ = 0, maxDigits_ = mostDigits;
};
