// The runtimes that a project can be made for, and their codes.
#pragma once

#include "engine/lang/runtime_versions.h"

#include <QStringList>
#include <cstdint>
#include <vector>

struct OfferedTarget {
    QString title;
    uint16_t code;
};

struct RuntimeProduct {
    QString name;
    uint16_t firstCode, lastCode;
    std::vector<OfferedTarget> targets; // the newest first
    bool hasSecurityLevel, hasCompatibleMode;
};

const std::vector<RuntimeProduct>& RuntimeProducts();
size_t ProductOfCode(uint16_t code); // a place in that list
QString TitleOfTarget(uint16_t code);

// What tells "yoxbrowser" to run as that target.
QString ProductWordOf(uint16_t code);
QStringList SwitchesOfTarget(uint16_t code);

// "4.5.2"
QString VersionOfCode(uint16_t code);
