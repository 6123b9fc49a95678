#pragma once

#include <QString>
#include <memory>
#include <vector>

namespace plat {
class Process;
}

// Tells the desktop, silently, that this program opens workspace files, unless it knows already.
class FileAssociation {
public:
    FileAssociation(const QString& userDataFolder, const QString& program);
    ~FileAssociation();

private:
    std::vector<std::shared_ptr<plat::Process>> updates_; // of the desktop's tables
};
