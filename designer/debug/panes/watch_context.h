// What the views of the watch pane share.
#pragma once

#include "designer/debug/link/test_run.h"
#include "designer/script/classes/ozr_class_manager_p.h"

#include <QIcon>

class Commands;
struct WATCHITEM;

class WatchContext {
public:
    WatchContext(TestRun& testRun, Commands& allCommands) : run(testRun), commands(allCommands) {}

    DebugLink& Link() const { return run.GetActiveDebugLink(); }
    // Older runtimes only list: the whole tree, and the properties of one path.
    bool Evaluates() const { return Link().Supports(DebugCommand::Evaluate); }
    void AskAboutClass(const QString& name) const; // the answer opens a window at the pointer

    void SetClassManager(ClassModel classes);
    QIcon IconOfClass(const QString& name, const QString& baseClass = {});

    TestRun& run;
    Commands& commands;
    std::function<void(const QString& path)> showPath;
    std::function<void()> requestWatchUpdate;
    std::function<const WATCHITEM*(const QString& name)> findVariable; // of the current frame, or null

private:
    ClassModel classes_;
    QHash<QString, QIcon> icons_;
};

QString UpToBlank(const QString& name); // what a node's name gives to a path
