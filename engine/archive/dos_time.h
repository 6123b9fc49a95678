// Times as archives store them: MS-DOS date in the high half, time in the low, two seconds a step.
#pragma once

#include <cstdint>
#include <ctime>

// In local time; the format reaches from 1980 to 2107.
uint32_t DosDateTime(std::time_t time);
