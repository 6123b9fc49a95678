#include "designer/frame/application/file_association.h"

#include "designer/base/files/paths.h"
#include "designer/base/programs/launcher.h"
#include "designer/base/texts/built_in_files.h"
#include "designer/base/texts/texts.h"
#include "platform/base/system/process.h"

#include <QFileInfo>

namespace {

constexpr const char* desktopEntry = R"([Desktop Entry]
Type=Application
Name=yoxdesigner
%1
Icon=yoxdesigner
Terminal=false
Categories=Development;IDE;
MimeType=application/x-yoxdesigner-project;
)";

constexpr const char* mimeType = R"(<?xml version="1.0" encoding="UTF-8"?>
<mime-info xmlns="http://www.freedesktop.org/standards/shared-mime-info">
  <mime-type type="application/x-yoxdesigner-project">
    <comment>%1</comment>
    <icon name="yoxdesigner"/>
    <glob pattern="*.ypm"/>
  </mime-type>
</mime-info>
)";

// Quoted for the command line, and that once more for the file.
QString ExecLine(QString program) {
    for (const char* special : {"\\", "\"", "`", "$"}) program.replace(special, QString("\\") + special);
    return "Exec=\"" + program.replace("\\", "\\\\").replace("%", "%%").replace("\n", "\\n") + "\" %F";
}

bool Write(const QString& path, std::string_view bytes) {
    return CreateFolderTree(GetFolderOfPath(path)) && WriteSafeFile(path, bytes).isEmpty();
}

} // namespace

FileAssociation::FileAssociation(const QString& userDataFolder, const QString& program) {
    const QString entry = userDataFolder + "/applications/yoxdesigner.desktop";
    const QString type = userDataFolder + "/mime/packages/yoxdesigner.xml";
    const QString exec = ExecLine(program);
    const QStringList lines = QString::fromStdString(ReadFileToString(entry, true).value_or("")).split('\n');
    if (lines.contains(exec) && QFileInfo::exists(type)) return;
    Write(userDataFolder + "/icons/hicolor/scalable/apps/yoxdesigner.svg",
          ReadBuiltIn("designer/base/icons/designer.svg"));
    const auto update = [&](const char* tool, const char* folder) {
        // Its chatter is of no use to anybody.
        const auto process =
            plat::Process::Start(tool, {(userDataFolder + folder).toStdString()}, {.capturesOutput = true});
        if (process) updates_.push_back(process);
    };
    if (Write(type, FillInserts(mimeType, {Tr("start.fileType")}).toStdString()))
        update("update-mime-database", "/mime");
    if (Write(entry, FillInserts(desktopEntry, {exec}).toStdString()))
        update("update-desktop-database", "/applications");
}

FileAssociation::~FileAssociation() {
    for (const auto& update : updates_) update->WaitForExit(std::chrono::seconds(2));
}
