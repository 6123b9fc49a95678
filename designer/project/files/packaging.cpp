#include "designer/project/files/packaging.h"

#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/base/programs/wait.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/project/files/missing_marks.h"
#include "designer/project/files/names_alike.h"
#include "designer/project/files/stored_text.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/model/project_reach.h"
#include "designer/project/model/runtime_targets.h"
#include "engine/archive/arc_packer.h"
#include "engine/archive/comment_cutter.h"
#include "engine/archive/dos_time.h"
#include "engine/lang/runtime_versions.h"
#include "engine/net/loader/ozr_archive_target.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/plain_files.h"
#include "platform/base/text/codepage.h"
#include "xml/dom/xml_dom.h"

#include <QFileInfo>
#include <sys/stat.h>

namespace {

constexpr char manifestName[] = "project.xml";

class Packaging {
public:
    Packaging(CProject& project, const PackingSettings& packing) : project_(project), packing_(packing) {}

    bool Run() { return AddFiles() && Pack() && Write(); }
    bool LacksStartup() const { return !hasManifest_ && project_.Settings().startupScript.isEmpty(); }
    const QStringList& Unreachable() const { return unreachable_; }

private:
    // Shared files are fine, but a link to a private one must not go along unseen.
    bool AddFiles() {
        for (CPjFile* file : project_.Files()) file->FollowLetterCase();
        ProjectConsent consent(project_.Folder());
        if (HasFilesOutside(project_)) consent.Ask(project_.GetName());
        const ProjectReach reach(project_.Folder(), consent.IsGiven());
        for (const CPjFile* file : project_.Files()) {
            if (!file->HasPath()) continue;
            const bool mayHave = reach.MayHave(file->Path());
            if (!mayHave && QFileInfo(file->Path()).isFile()) {
                LeaveOut(*file);
                continue;
            }
            if (!mayHave || !AddFile(*file)) return CannotOpen(file->RelativeUrlPath());
            if (file->LiesBeside()) unreachable_ << OnOneLine(file->RelativeUrlPath());
        }
        hasManifest_ = FindOwnManifest(project_);
        if (!hasManifest_)
            packer_.AddFile(manifestName, BuildOzaManifest(project_.Settings(), project_.Folder()),
                            DosDateTime(std::time(nullptr)));
        return true;
    }

    void LeaveOut(const CPjFile& file) const {
        project_.Root().Output().Line(Tr("project.notPackedOutside", OnOneLine(file.RelativeUrlPath())),
                                      OutputStyle::Failure);
    }

    bool AddFile(const CPjFile& file) {
        const std::string path = file.Path().toStdString();
        std::optional<std::string> bytes = plat::ReadPlainFile(path);
        struct stat status;
        if (!bytes || stat(path.c_str(), &status) != 0) return false;
        ReportMissingMark(file, *bytes);
        if (packing_.stripComments && file.IsScript()) StripBlockComments(*bytes);
        packer_.AddFile(
            plat::NarrowName(file.RelativeUrlPath().toStdString(), project_.Folder().toStdString()),
            std::move(*bytes), DosDateTime(status.st_mtime));
        return true;
    }

    bool Pack() {
        const std::optional<std::string> key = plat::ToNarrowExact(packing_.key.toStdU16String());
        if (!key) return false;
        packer_.SetPassword(*key);
        const int level = packing_.encryptionLevel;
        packer_.SetMode(level == 0   ? ArchiveMode::rc4
                        : level == 1 ? ArchiveMode::rc2
                                     : ArchiveMode::blowfish);
        return packer_.Pack([this](PackStage stage, const CArcCentralDir& entry) {
            Report(stage, entry);
            return true;
        });
    }

    void Report(PackStage stage, const CArcCentralDir& entry) const {
        const uint64_t size = entry.uncompressedSize;
        CAppRootNode& root = project_.Root();
        if (stage == PackStage::Compressing)
            root.Output().Text(QString::fromStdString(plat::Utf8FromName(entry.name)) + "\tcompress...");
        if (stage == PackStage::Compressed)
            root.Output().Line(
                QString("done(%1%)").arg(size ? entry.compressedSize * uint64_t{100} / size : 0));
        if (stage == PackStage::Failed) root.Output().Line("Error!", OutputStyle::Failure);
    }

    bool Write() const {
        return !plat::WriteFile(packing_.path.toStdString(), packer_.Image()) || CannotOpen(packing_.path);
    }

    bool CannotOpen(const QString& path) const {
        project_.Root().Output().Line(Tr("project.cannotOpen", path), OutputStyle::Failure);
        return false;
    }

    CProject& project_;
    const PackingSettings& packing_;
    CArcPacker packer_;
    bool hasManifest_ = false; // of the project's own
    QStringList unreachable_;  // a script's "../" leads out of the archive
};

// What a packed application goes by before its first form: its manifest's paths, and the scripts there.
QString StartTexts(CProject& project) {
    const CPjFile* own = FindOwnManifest(project);
    const auto manifest = ParseXml(own ? plat::ReadPlainFile(own->Path().toStdString()).value_or("")
                                       : BuildOzaManifest(project.Settings(), project.Folder()));
    QString texts;
    if (!manifest) return texts;
    for (const xmlNode* source : manifest->SelectNodes("/project/*/@src")) {
        const std::string script =
            plat::SpellAsOnDisk(project.Folder().toStdString() + plat::DiskName(source->GetNodeValue()));
        texts += FromNarrow(source->GetNodeValue()) + '\n' +
                 FromUtf8OrNarrow(plat::ReadPlainFile(script).value_or("")) + '\n';
    }
    return texts;
}

// The statements without which the packed application lacks classes: only a test run hands the archives to
// the runtime by itself.
QString MissingImports(CProject& project) {
    const QString start = StartTexts(project);
    QStringList imports;
    for (const ARCREFERENCE& archive : project.Settings().references)
        if (archive.use && !start.contains(archive.url)) imports << "import \"" + archive.url + "\";";
    return imports.join(' ');
}

} // namespace

std::string BuildOzaManifest(const ProjectSettings& settings, const QString& folder) {
    StoredText text("utf-8");
    text.Comment("Generated by yoxdesigner");
    text.Open("project", {{"xmlns", "http://vyrn.example/Ozr/2003/project"},
                          {"xmlns:xlink", "http://www.w3.org/1999/xlink"}});
    if (!settings.importScript.isEmpty())
        text.Empty("import", {{"src", UrlPathOf(settings.importScript, folder)}});
    if (!settings.startupScript.isEmpty())
        text.Empty("startup", {{"src", UrlPathOf(settings.startupScript, folder)}});
    text.Open("ozainfo");
    const ArchiveInformation& about = settings.information;
    const StoredAttributes parts = {
        {"description", about.description},  {"company", about.company},
        {"copyright", about.copyright},      {"ozaversion", "1.0.0.0"},
        {"ozrversion", about.scriptVersion}, {"comment", about.comment},
        {"version", about.version},
    };
    for (const auto& [element, value] : parts)
        if (!value.isEmpty()) text.WithText(element, value);
    if (!settings.projectReference.isEmpty())
        text.Empty("project_reference", {{"lang", "ja"}, {"xlink:href", settings.projectReference}});
    return text.Finish();
}

CPjFile* FindOwnManifest(CProject& project) {
    for (CPjFile* file : project.Files())
        if (file->RelativeUrlPath().compare(manifestName, Qt::CaseInsensitive) == 0 &&
            MayHaveFile(project, file->Path()))
            return file;
    return nullptr;
}

bool PackageAsOza(CProject& project, const PackingSettings& packing) {
    const WaitCursor waiting;
    CAppRootNode& root = project.Root();
    root.Output().Line(Tr("project.packing", project.GetName(), packing.path), OutputStyle::Success);
    if (!packing.key.isEmpty())
        root.Output().Line(EncryptionModeText(packing.encryptionLevel), OutputStyle::Success);
    Packaging packaging(project, packing);
    if (!packaging.Run()) {
        root.Output().Line(Tr("project.notPacked"), OutputStyle::Failure);
        return false;
    }
    root.Output().Line(Tr("project.packed"), OutputStyle::Success);
    ReportNamesAlike(project);
    if (const QStringList& files = packaging.Unreachable(); !files.isEmpty()) {
        root.Output().Line(Tr("project.packedUnreachable", files.join(", ")), OutputStyle::Failure);
        root.Output().Line(Tr("project.linkFolder"));
    }
    if (packaging.LacksStartup()) root.Output().Line(Tr("project.packedNoStartup"));
    if (const QString imports = MissingImports(project); !imports.isEmpty())
        root.Output().Line(Tr("project.packedArchives", imports));
    // F5 says it to the runtime by itself.
    if (const uint16_t target = project.Settings().compatibleVersion; target >= runtimeCodes)
        root.Output().Line(Tr("project.packedForTarget", RuntimeProducts()[ProductOfCode(target)].name,
                              SwitchesOfTarget(target).join(' ') + ' ' + GetFileNameOfPath(packing.path)));
    project.Settings().packing = packing;
    project.SaveProjectFile();
    return true;
}

QString EncryptionModeText(int level) {
    return Tr(level == 0 ? "project.packMode1" : level == 1 ? "project.packMode2" : "project.packMode3");
}
