// Depreciation, annuities and rates as spreadsheets have them. No value: the inputs lie outside of what the
// formula can say.
#pragma once

#include <optional>
#include <vector>

using Amount = std::optional<double>;

// Rates are per period: 0.01 is one per cent.
Amount PeriodsToGrow(double rate, double futureValue, double presentValue);
Amount RateToGrow(double futureValue, double presentValue, double periods);

// Depreciation in one period of an asset's life.
Amount StraightLineDepreciation(double cost, double salvage, double life);
Amount SumOfYearsDepreciation(double cost, double salvage, double life, int period);
Amount DecliningDepreciation(double cost, double salvage, double life, int period);
Amount DoubleDecliningDepreciation(double cost, double salvage, double life, int period);

// Regular payments; a due of 1: at the beginning of each period.
Amount FutureValue(double payment, double rate, double periods, int due);
Amount PresentValue(double payment, double rate, double periods, int due);
Amount Payment(double principal, double rate, double periods, int due);
Amount PeriodsToSave(double payment, double rate, double futureValue, int due);

// The interest in one payment of a loan that is paid back in equal parts, or by equal payments.
Amount InterestOfEqualParts(double principal, double rate, double periods, double period);
Amount InterestOfEqualPayments(double principal, double rate, double periods, double period);

// Of one cash flow at the end of each period.
Amount NetPresentValue(double rate, const std::vector<double>& flows);
Amount InternalRate(double guess, const std::vector<double>& flows); // between 0 and 1
