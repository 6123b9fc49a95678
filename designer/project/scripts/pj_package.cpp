#include "designer/project/scripts/pj_package.h"

#include "designer/base/files/encodings.h"
#include "designer/script/run/edited_package.h"

#include <QFileInfo>

std::unique_ptr<EditedScript> CPjPackage::MakeScript() {
    return std::make_unique<EditedPackage>(static_cast<IScriptHost&>(*this));
}

std::string CPjPackage::NewContent() {
    return "Package " + ToNarrow(QFileInfo(GetName()).completeBaseName()) + " {\r\n}";
}
