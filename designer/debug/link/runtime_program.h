// The program that does test runs on this machine, and what it says of itself.
#pragma once

#include <QString>

struct ProgramVersion {
    QString text; // "4,1,0,0"; empty: it has not said
    bool servesEveryProduct = false;
};

ProgramVersion ProgramVersionOfLine(const QString& line); // product name, blank, file version
ProgramVersion AskProgramVersion(const QString& program); // takes two seconds at most; on any thread
