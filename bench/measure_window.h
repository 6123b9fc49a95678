// Measures what the user of a window waits for.
#pragma once

#include "bench/measure.h"

#include <QCoreApplication>

// Once, with the painting that follows.
template <class Work>
void MeasurePainted(std::string_view name, const Work& work, Clock now = ProcessorTime) {
    const auto all = [&] {
        work();
        for (int round = 0; round < 3; ++round) QCoreApplication::processEvents();
    };
    Measure(name, 1, all, now);
}
