#include "designer/project/scripts/script_support.h"

#include "designer/base/files/paths.h"
#include "designer/base/programs/wait.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/scripts/pj_package.h"
#include "designer/project/scripts/source_files.h"
#include "designer/script/run/class_model_builder.h"
#include "designer/script/run/ozr_executor.h"
#include "designer/script/run/read_script.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

namespace {

RuntimeTarget TargetOf(const CProject& project) {
    return {project.Settings().compatibleVersion, project.Settings().compatibleMode};
}

ArchiveInformation InformationOf(const OzaInfo& info) {
    return {FromNarrow(info.description), FromNarrow(info.company),    FromNarrow(info.copyright),
            FromNarrow(info.ozaVersion),  FromNarrow(info.ozrVersion), FromNarrow(info.comment),
            FromNarrow(info.version)};
}

// A class, then those of the items that only its objects hold.
void AddWithItems(const OzrClassManagerP& model, const CLSDATA& row, std::vector<CLSDATA>& rows) {
    if (std::ranges::count(rows, row.descriptor, &CLSDATA::descriptor)) return;
    rows.push_back(row);
    const OzrClassDescriptor* item = row.descriptor->item;
    if (!item || item->Flags().inForms) return;
    for (const CLSDATA& each : model.CollectClassData(*item)) AddWithItems(model, each, rows);
}

class ProjectClasses : public IProjectClasses {
public:
    explicit ProjectClasses(CProject& project) : project_(project) {}

    ClassModel Model() {
        if (!model_) model_ = OzrClassManagerP::BuiltIn(TargetOf(project_));
        return model_;
    }

    bool HaveArchivesChanged() const { return archives_ && archives_->HaveChanged(); }

    void Rebuild() override {
        archives_.emplace();
        for (const ARCREFERENCE& reference : project_.Settings().references)
            if (reference.use) archives_->Note(project_.Folder() + reference.url);
        IOutput& output = project_.Root().Output();
        const bool mayLoad = ProjectConsent(project_.Folder()).IsGiven();
        if (!project_.Settings().references.empty()) {
            output.Line({});
            output.Line(Tr("script.loadingArchives", project_.GetName()));
            if (!mayLoad) output.Line(Tr("consent.notLoaded"), OutputStyle::Failure);
        }
        const BuiltClassModel built = BuildClassModel(
            ScriptSupport::Of(project_.Root()).SettingsOf(project_, ScriptSupport::Purpose::ClassModel),
            output);
        model_ = built.model;
        auto loaded = built.loaded.begin();
        for (ARCREFERENCE& reference : project_.Settings().references) {
            if (mayLoad && reference.use && loaded == built.loaded.end()) ExplainIfNotAdded(reference.url);
            reference.loaded = reference.use && loaded != built.loaded.end();
            reference.information = reference.loaded ? InformationOf(*loaded++) : ArchiveInformation();
        }
    }

    // What the designer can add: to a form, or as the item of something there.
    std::vector<NameableClass> NameableClasses() override {
        const ClassModel model = Model();
        std::vector<CLSDATA> rows;
        for (const CLSDATA& row : model->CollectAllClassData())
            if (row.descriptor->Flags().inForms || row.descriptor->IsDerivedFrom("Dialog"))
                AddWithItems(*model, row, rows);
        std::vector<NameableClass> classes;
        for (const CLSDATA& row : rows)
            if (model->InfoOf(*row.descriptor).isShown)
                classes.push_back(
                    {FromUtf8(row.name), FromUtf8(row.description), Icon(row.iconName.c_str())});
        return classes;
    }

private:
    // Only the project's own files are served; for others the error speaks of the network.
    void ExplainIfNotAdded(const QString& url) {
        const QString path = project_.Folder() + url;
        if (QFileInfo(path).isFile() && !project_.FindFileNode(path))
            project_.Root().Output().Line(Tr("script.archiveNotAdded", url), OutputStyle::Failure);
    }

    CProject& project_;
    ClassModel model_;
    std::optional<SourceFiles> archives_;
};

// What a file imports may be added a moment after it. Its errors are told when somebody selects or opens it.
class Silence final : public IOutput {
    void Output(const OUTPUTMSG&) override {}
    void Clear(OutputPage) override {}
    void AddPage(OutputPage, QWidget*) override {}
    void ShowPage(OutputPage) override {}
};

std::optional<ScriptKind> DesignKindOf(const OzrClassDescriptor* objectClass, const QString& name) {
    if (objectClass && objectClass->IsDerivedFrom("Form")) return ScriptKind{NodeType::Form, name};
    if (objectClass && objectClass->IsDerivedFrom("Dialog")) return ScriptKind{NodeType::Dialog, name};
    return {};
}

// Also where the target has no packages: another one may be chosen later.
bool DefinesPackageFirst(const std::string& text) {
    const OzrClassManagerD everyWord({.apiWord = 0});
    const OzrScriptDocument document(everyWord, text);
    const Definition* first = document.FindFirstDefinition();
    return first && first->kind == Definition::Kind::Package;
}

} // namespace

ScriptSupport::ScriptSupport(CAppRootNode& root) : root_(root) {
    WorkspaceHooks& hooks = root.Hooks();
    hooks.scripts = this;
    hooks.kinds[NodeType::OzrFile] = [](CProject& project) { return std::make_unique<CPjOzrFile>(project); };
    hooks.kinds[NodeType::Package] = [](CProject& project) { return std::make_unique<CPjPackage>(project); };
    // The new file may be what they wanted to import.
    connect(&root.Events(), &WorkspaceEvents::NodeAdded, this, [](CPjNodeBase* added) {
        CProject* project = added->OwningProject();
        if (!project) return;
        for (CPjFile* file : project->Files())
            if (auto* script = dynamic_cast<CPjOzrFile*>(file)) script->ReadAgainIfBroken();
    });
}

ScriptSupport& ScriptSupport::Of(CAppRootNode& root) {
    return static_cast<ScriptSupport&>(*root.Hooks().scripts);
}

std::unique_ptr<IProjectClasses> ScriptSupport::MakeClasses(CProject& project) {
    return std::make_unique<ProjectClasses>(project);
}

ClassModel ScriptSupport::ClassesOf(CProject& project) {
    return static_cast<ProjectClasses&>(*project.Classes()).Model();
}

void ScriptSupport::FollowArchives() {
    const auto hasNew = [](CProject* project) {
        return static_cast<ProjectClasses&>(*project->Classes()).HaveArchivesChanged();
    };
    if (!root_.IsIdle() || IsWaiting() || std::ranges::none_of(root_.Projects(), hasNew)) return;
    // What servers have sent still counts: they can be away.
    for (CProject* project : root_.Projects()) root_.TryWith(*project, [=] { project->RebuildClassModel(); });
    Q_EMIT root_.Events().ClassesReloaded();
    for (CPjFile* file : root_.Files()) file->OnSettingsChanged();
}

ScriptSettings ScriptSupport::SettingsOf(CProject& project, Purpose purpose, Sources sources) const {
    const ProjectSettings& own = project.Settings();
    ScriptSettings settings;
    settings.target = TargetOf(project);
    settings.previewUrl = project.GetPreviewUrl().toStdString();
    const bool isForModel = purpose == Purpose::ClassModel;
    const bool mayLoad = isForModel && ProjectConsent(project.Folder()).IsGiven();
    for (const ARCREFERENCE& reference : own.references)
        if (reference.use && (isForModel ? mayLoad : reference.loaded))
            settings.imports.push_back(reference.url.toStdString());
    if (makeResolver) settings.resolver = makeResolver(project, purpose, std::move(sources));
    settings.maxCallDepth = project.Root().Settings().maxCallStack;
    settings.objectWarning = own.objectWarningThreshold;
    if (own.useProfile) {
        settings.standardFont = own.profile.standardFont.toStdString();
        settings.fixedFont = own.profile.fixedFont.toStdString();
    }
    for (const QRgb color : own.palette)
        settings.palette.push_back(plat::RGB(qRed(color), qGreen(color), qBlue(color)));
    settings.scrollBarSize = static_cast<int>(std::clamp(own.scrollBarSize, 10U, 100U)); // files can hold any
    settings.naming = own.naming;
    return settings;
}

void ScriptSupport::SetShownFile(CPjOzrFile* file) {
    shownFile_ = file;
    Q_EMIT ShownFileChanged(file);
}

// What the script makes when it runs; else what it declares.
std::optional<ScriptKind> ScriptSupport::DetectKind(CProject& project, const QString& path) {
    const std::optional<std::string> bytes = ReadFileToString(path);
    if (!bytes) return {};
    const ScriptSettings settings = SettingsOf(project);
    const std::string text = ReadScript(*bytes, settings.target);
    Silence silence;
    COzrExecutor executor(settings, silence);
    if (executor.RunScript(text,
                           settings.previewUrl + QDir(project.Folder()).relativeFilePath(path).toStdString()))
        for (const OzrNode* each = executor.Context().Root()->FirstChild(); each; each = each->NextSibling())
            if (const auto kind = DesignKindOf(&AsObject(each)->Class(), FromNarrow(each->Name())))
                return kind;
    const ScriptKind package{NodeType::Package, QFileInfo(path).fileName()};
    if (DefinesPackageFirst(text)) return package;
    const OzrScriptDocument document(executor.Context().Classes(), text);
    for (const Definition* each : document.Root().children) {
        if (each->kind == Definition::Kind::Package) return package;
        if (const auto kind = DesignKindOf(document.ClassOf(*each), FromUtf8(each->name))) return kind;
    }
    return {};
}

bool ScriptSupport::BeginsPackage(CProject& project, const QString& path) {
    const std::optional<std::string> bytes = ReadFileToString(path, true);
    return bytes && DefinesPackageFirst(ReadScript(*bytes, TargetOf(project)));
}
