// Our texts as Qt's.
#pragma once

#include "platform/base/types.h"

#include <QString>

namespace plat {

inline QString ToQString(TextView text) {
    return QString::fromUtf16(text.data(), static_cast<qsizetype>(text.size()));
}

} // namespace plat
