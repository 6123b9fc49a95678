#include "designer/project/files/missing_marks.h"

#include "designer/base/texts/texts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/script/run/read_script.h"
#include "platform/base/files/plain_files.h"

void ReportMissingMark(const CPjFile& file, std::string_view bytes) {
    const RuntimeTarget target{.apiWord = file.Project().Settings().compatibleVersion};
    if (file.IsScript() && LacksMark(bytes, target))
        file.Root().Output().Line(Tr("project.lacksMark", file.RelativeUrlPath()), OutputStyle::Failure);
}

void ReportMissingMarks(CProject& project) {
    for (const CPjFile* file : project.Files()) {
        if (!file->HasPath() || !file->IsScript()) continue;
        if (const auto bytes = plat::ReadPlainFile(file->Path().toStdString()))
            ReportMissingMark(*file, *bytes);
    }
}
