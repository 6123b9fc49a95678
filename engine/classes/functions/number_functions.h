// Rounding, pseudo-random numbers, what can be said of many numbers, and numbers in Japanese words.
#pragma once

#include "engine/classes/functions/global_function_types.h"

#include <optional>
#include <string>
#include <vector>

double AbsoluteValue(double x);
double IntegerPart(double x);
int SignOf(double x);

// To so many decimals; negative ones stand left of the point. Halves go up, and so do all with RoundUp.
double Round(double x, double decimals);
double RoundUp(double x, double decimals);
double RoundDown(double x, double decimals); // exact in decimals: 0.29 stays 0.29
// To a multiple: the nearest one, below 0 the one below, above 0 the one above.
Checked<double> RoundToMultiple(double x, double multiple, int mode);

// Between 0 and 1, without either. A state of 0 is seeded from the clock.
double NextRandom(uint32_t& state);

using Numbers = std::vector<double>;
double Sum(const Numbers& values);
double Average(const Numbers& values);
double Largest(const Numbers& values);
double Smallest(const Numbers& values);
double Variance(const Numbers& values); // of all that there are; the sample forms guess it from some of them
double SampleVariance(const Numbers& values);
double Deviation(const Numbers& values);
double SampleDeviation(const Numbers& values);
int RankOf(double x, int order,
           const Numbers& values); // from 0; order 0: the largest first; -1: not among them

double BitOr(int a, int b);
double BitAnd(int a, int b);
double BitXor(int a, int b);

// Mode 1 is the plain form, 2 the one of contracts, 3 writes digit by digit.
std::string KanjiNumeral(double x, std::optional<int> mode);
