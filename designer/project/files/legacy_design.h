// A binary design of the earlier designer, turned into a script.
#pragma once

#include <QSize>
#include <QString>
#include <string>
#include <string_view>

struct LegacyDesignFile {
    enum Outcome { Read, Damaged, TooOld } outcome = Damaged;
    QString name;
    bool usesGrid = false, isLocked = false;
    QSize gridStep;
    std::string text; // UTF-8
};

LegacyDesignFile ReadLegacyDesign(std::string_view bytes);
void ReportUnreadableDesign(LegacyDesignFile::Outcome why);
