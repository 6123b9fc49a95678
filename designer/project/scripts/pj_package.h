// The node of a script that declares a package.
#pragma once

#include "designer/project/scripts/pj_ozr_file.h"

class CPjPackage : public CPjOzrFile {
public:
    explicit CPjPackage(CProject& project) : CPjOzrFile(NodeType::Package, project) {}

private:
    std::unique_ptr<EditedScript> MakeScript() override;
    std::string NewContent() override;
};
