// Which targets know what, where no row of a class says it: TargetsWith::archives.Holds(word).
#pragma once

#include "engine/core/classes/api_range.h"

namespace TargetsWith {

// The language.
constexpr ApiRange classKeywords{.low = 0x81004100}; // package, class, extends, instanceof
constexpr ApiRange returnBlocks{.low = 0x81010450};  // return object { ... }
constexpr ApiRange encodingDirective{.low = 0x82104100};
constexpr ApiRange classMember{.low = 0x8FFF0200}; // object.Class
constexpr ApiRange classNameMember{.low = 0x300};  // object.ClassName
constexpr ApiRange ustring{.low = 0x83024100};     // the older name of String

// Texts: positions are characters, URLs are UTF-8. Between the two, phones still counted bytes.
constexpr ApiRange characters{.low = 0x8100};
constexpr ApiRange charactersButOnPhones{.low = 0x4100};

// Devices.
constexpr ApiRange phones{.low = 0x200, .high = 0x4000};
constexpr ApiRange phonesByChoice{.low = 0x4100}; // of the project

// Files.
constexpr ApiRange archives{.low = 0x81010400}; // by their extension
constexpr ApiRange runtimeOfFileSystem{.low = 0x322};
constexpr ApiRange runtimeOfText{.low = 0x200, .high = 0x4000};

// What users see.
constexpr ApiRange plainUnderlineStyle{.low = 0x81004100}; // the style is there, but draws no line
constexpr ApiRange flatEdges{.low = 0x82004100};
constexpr ApiRange fittedCaptions{.low = 0x82000450};
constexpr ApiRange disabledScrollBars{.low = 0x300}; // they stay where they were
constexpr ApiRange rawLineEnds{.low = 1, .high = 0x4000};

} // namespace TargetsWith
