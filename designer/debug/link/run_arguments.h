// What a runtime is told at the start of a test run.
#pragma once

#include <QStringList>

struct ProjectSettings;

struct RunPlan {
    const ProjectSettings& project;
    QString previewUrl, startFile;
    QString runtimeVersion; // "5,1,0,0"
    QString workFolder;
    int httpPort = 0, maxCallStack = 0;
    int profile = 0; // 0: none; 1 by class, 2 by instance
    bool logsEvents = false;
    QString importScript = {}; // as the start file, below the preview URL
    QString stranger = {};     // the key of a project that is not the user's own
};

// The warnings name what the runtime is too old for, or what does not fit.
QStringList LocalArguments(const RunPlan& plan, QStringList& warnings);
QString RemoteStartUrl(const RunPlan& plan, QStringList& warnings);
