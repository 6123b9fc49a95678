// Programs that scripts have started, until they end: then their objects hear EndProcess.
#pragma once

#include "engine/classes/runtime/runtime_messages.h"

#include <QTimer>

class ProcessWatches {
public:
    ProcessWatches();

    void Add(std::unique_ptr<ShellWatch> watch);
    void Clear() { watches_.clear(); }

private:
    void WatchProcesses();

    std::vector<std::unique_ptr<ShellWatch>> watches_;
    QTimer clock_;
};
