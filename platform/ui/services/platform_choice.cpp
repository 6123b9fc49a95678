#include "platform/ui/services/platform_choice.h"

#include <QCoreApplication>
#include <QDir>
#include <algorithm>

namespace {

constexpr const char* variable = "QT_QPA_PLATFORM";

bool HasWaylandPart() {
    return std::ranges::any_of(QCoreApplication::libraryPaths(), [](const QString& folder) {
        return !QDir(folder + "/platforms").entryList({"libqwayland*"}).isEmpty();
    });
}

} // namespace

plat::PlatformChoice::PlatformChoice()
    : isOurs_(!qEnvironmentVariableIsSet(variable) && !qEnvironmentVariableIsEmpty("DISPLAY") &&
              !HasWaylandPart()) {
    if (isOurs_) qputenv(variable, "xcb");
}

plat::PlatformChoice::~PlatformChoice() {
    if (isOurs_) qunsetenv(variable);
}
