// The methods that scripts call on a grid: their arguments, errors and results.
#pragma once

#include "engine/core/value/ozr_data.h"

#include <span>

class OzrFlexView;

// None: the method is not the grid's own.
std::optional<bool> CallFlexViewMethod(OzrFlexView& view, int id, std::span<OzrData> arguments,
                                       OzrData& result);
