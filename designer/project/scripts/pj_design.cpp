#include "designer/project/scripts/pj_design.h"

#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/base/output.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/documents/ozr_doc.h"
#include "designer/project/files/legacy_design.h"
#include "designer/project/files/stored_text.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "platform/base/files/real_place.h"

#include <QFileInfo>

namespace {

std::string SizeLines(QSize size, const std::string& indent) {
    return indent + "Width = " + std::to_string(size.width()) + ";\r\n" + indent +
           "Height = " + std::to_string(size.height()) + ";\r\n";
}

} // namespace

QSize NewDesignSize(const ProjectSettings& settings, bool isDialog) {
    constexpr int captionHeight = 19;
    if (!settings.useProfile) return {234, isDialog ? 260 : 278};
    const PROFILESET& profile = settings.profile;
    const QSize screen = profile.initialHorizontal ? QSize(profile.horizontalWidth, profile.horizontalHeight)
                                                   : QSize(profile.verticalWidth, profile.verticalHeight);
    const auto hiddenBars = [&](int shown) {
        return RoomOfHiddenBars(profile.osType, settings.compatibleVersion, shown, profile.commandBarHeight);
    };
    if (!isDialog) return screen + QSize(0, hiddenBars(profile.menuMode));
    return screen + QSize(0, profile.osType == OsType::Android
                                 ? -profile.commandBarHeight
                                 : hiddenBars(profile.menuMode | DeviceBar::status) - captionHeight);
}

// New texts

std::string CPjDesign::InitialBlock() const {
    return "\tif ( !$DESIGNTIME ) {\r\n\t\t/* " + ToNarrow(Tr("design.writeInitialCode")) + " */\r\n\t}\r\n";
}

std::string CPjForm::NewContent() {
    return "Form " + ToNarrow(GetName()) + " {\r\n\tX = 0;\r\n\tY = 0;\r\n" +
           SizeLines(NewDesignSize(Project().Settings(), false), "\t") + InitialBlock() + "}\r\n";
}

std::string CPjDialog::NewContent() {
    const std::string name = ToNarrow(GetName());
    return "Dialog " + name + " {\r\n\tTitle = \"" + name + "\";\r\n\tForm Form1 {\r\n" +
           SizeLines(NewDesignSize(Project().Settings(), true), "\t\t") + "\t}\r\n" + InitialBlock() +
           "}\r\n";
}

std::optional<std::string> CPjDesign::ConvertLegacyDesign(std::string_view bytes, bool isOpening) {
    LegacyDesignFile design = ReadLegacyDesign(bytes);
    if (design.outcome != LegacyDesignFile::Read) {
        if (isOpening) ReportUnreadableDesign(design.outcome);
        return {};
    }
    SetName(design.name);
    legacySettings_ = {{design.usesGrid, design.gridStep}, design.isLocked};
    return std::move(design.text);
}

// The workspace files and the tree

void CPjDesign::SetGrid(DesignGrid grid) {
    constexpr int finest = 2, coarsest = 1 << 15; // no sum with a place overflows
    for (int* step : {&grid.step.rwidth(), &grid.step.rheight()})
        *step = *step < finest ? DesignGrid().step.width() : std::min(*step, coarsest);
    grid_ = grid;
}

void CPjDesign::ReadXml(const StoredElement& element, WorkspaceFile file) {
    CPjOzrFile::ReadXml(element, file);
    if (file != WorkspaceFile::Side) return;
    SetGrid({element.Value("usegrid") == "true", {element.Number("xgrid"), element.Number("ygrid")}});
    isLocked_ = element.Value("editlock") == "true";
}

StoredAttributes CPjDesign::OwnAttributes(WorkspaceFile file) const {
    if (file != WorkspaceFile::Side) return {};
    return {{"usegrid", StoredBool(grid_.isOn)},
            {"xgrid", QString::number(grid_.step.width())},
            {"ygrid", QString::number(grid_.step.height())},
            {"editlock", StoredBool(isLocked_)}};
}

QString CPjDesign::ItemText() const {
    return HasPath() ? (IsBroken() ? "[X]" : "") + GetName() + '(' + RelativeUrlPath() + ')' : GetName();
}

// Runs

OzrObject* CPjDesign::ChooseMainObject(std::span<OzrObject* const> objects) const {
    const auto found =
        std::ranges::find_if(objects, [](const OzrObject* each) { return each->Class().IsDisplay(); });
    return found == objects.end() ? nullptr : *found;
}

OzrObject* CPjDesign::ChooseFirstSelection(OzrObject& main) const {
    if (GetNodeType() == NodeType::Dialog)
        for (OzrNode* child = main.FirstChild(); child; child = child->NextSibling())
            if (AsObject(child)->IsKindOfClassName("Form")) return AsObject(child);
    return &main;
}

OzrObject* CPjDesign::GetMainForm() {
    OzrObject* main = Script().GetMainObject();
    return main ? ChooseFirstSelection(*main) : nullptr;
}

bool CPjDesign::CheckMainObject(OzrObject* main) {
    const bool isDialog = GetNodeType() == NodeType::Dialog;
    if (main && main->IsKindOfClassName(isDialog ? "Dialog" : "Form")) return true;
    if (IsOpen())
        GetOutput().Line(Tr("design.wrongMain", Path(), isDialog ? "Dialog/Form" : "Form"),
                         OutputStyle::Failure);
    return false;
}

void CPjDesign::OnObjectsReplaced() {
    CPjOzrFile::OnObjectsReplaced();
    if (const OzrObject* main = Script().GetMainObject()) {
        SetName(FromNarrow(main->Name()));
        if (const auto converted = std::exchange(legacySettings_, std::nullopt)) {
            SetGrid(converted->first);
            isLocked_ = converted->second;
        }
    } else if (IsBroken() && GetName().isEmpty()) {
        SetName("????");
    }
    if (IsOpen()) ScriptDocument()->RefreshTitle();
}

// The document

void CPjDesign::AddPages(CChildFrameBase& frame) {
    CPjOzrFile::AddPages(frame);
    frame.AddPage(views_.MakeDesignPage(*this));
}

void CPjDesign::AttachDocument() {
    CPjOzrFile::AttachDocument();
    if (Script().GetRootObject()) ScriptDocument()->ShowDesignView();
}

// The objects go with the page that holds their windows.
void CPjDesign::OnDocumentClosed() {
    views_.OnDesignClosing(*this);
    CPjOzrFile::OnDocumentClosed();
    if (std::exchange(isPictureUnsaved_, false)) QFile::remove(PicturePath());
    Forget();
}

// Previews

QString CPjDesign::PicturePath() const {
    if (!HasPath()) return {};
    if (!MayHaveFile(Project(), Path())) return {}; // the picture would show its text in the project's folder
    const QString path = PathInside(Project().GetImageCacheFolder()) + ".png";
    // The folder may have come with the project, as a link to another one.
    const bool isInside =
        plat::LeadsIntoFolder(GetFolderOfPath(path).toStdString(), Project().Folder().toStdString());
    return isInside ? path : QString();
}

QString CPjDesign::MakePreviewImage(bool force, bool inBackground) {
    if (!force && !Project().Settings().filePreview) return {};
    const QString path = PicturePath();
    if (path.isEmpty()) return {};
    if (IsBroken() && IsObjectViewLoaded()) return QFile::remove(path), QString();
    const QFileInfo picture(path);
    // Files written within a few milliseconds have the same time.
    if (!force && picture.exists() && picture.lastModified() > LastWritten()) return path;
    if (!CreateFolderTree(GetFolderOfPath(path))) return {};
    isPictureUnsaved_ = IsOpen() && GetDocument()->IsModified();
    views_.WritePreview(*this, path, inBackground);
    return path;
}

QString CPjDesign::PreviewFile() {
    return MakePreviewImage(false, true);
}

void CPjDesign::UpdatePreviewImage() {
    MakePreviewImage(true, true);
}

QString CPjDesign::PreviewForDocument(const DocumentRequest& request) {
    return MakePreviewImage(request.regeneratesImages, false);
}
