#include "designer/editor/documents/ozr_doc.h"

#include "designer/base/documents/document_area.h"
#include "designer/base/files/paths.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/editor_context.h"
#include "designer/editor/script_file.h"
#include "designer/editor/styles/language.h"
#include "engine/display/drawing/palette_table.h"

#include <QColorDialog>
#include <QScopedValueRollback>
#include <algorithm>

namespace {

QString Channels(const QColor& color) {
    return QString("%1, %2, %3").arg(color.red()).arg(color.green()).arg(color.blue());
}

} // namespace

COzrDoc::COzrDoc(EditorContext& context, IFileNode& node, IScriptFile& script, IBreakpoint& breakpoints)
    : CDocBase(context, node), script_(script) {
    SetFileInfo({}, false, encodingSjis);
    CreateEditor("ozr");
    Editor().SetBreakpointHost(&breakpoints);
    Editor().SetSourceFile(&script);
}

QString COzrDoc::NameInTitle() const {
    return FileNode().NodeName() + '(' + FileTitle() + ')';
}

bool COzrDoc::Shows(PageKind page) const {
    return Frame() && Frame()->CurrentPage() == page;
}

void COzrDoc::ShowDesignView() {
    if (Frame() && Frame()->Page(PageKind::Design)) Frame()->SelectPage(PageKind::Design);
}

// What runs again behind another document stays there, whatever its errors. The script takes over the keys of
// the drawing, but none from the pane in which somebody types.
void COzrDoc::ShowSourceView() {
    if (!Frame()) return;
    const bool drawingHasKeys =
        Shows(PageKind::Design) && Frame()->isAncestorOf(Frame()->window()->focusWidget());
    Frame()->SelectPage(PageKind::Script, drawingHasKeys && Context().services.documents.Active() == this);
}

bool COzrDoc::ApplyEdits(const TextEdits& edits) {
    if (!MayChangeText()) return false;
    Editor().ApplyEdits(edits);
    return true;
}

void COzrDoc::MarkPlace(size_t offset) {
    ShowSourceView();
    MarkLine({.position = static_cast<int>(offset),
              .byCharacter = true,
              .skipsLineEnds = true,
              .goesThere = !runsByItself_,
              .countsUtf8 = true});
}

void COzrDoc::JumpTo(size_t offset) {
    MarkPlace(offset);
    if (Frame()) Frame()->TakeKeys();
}

FileRequest COzrDoc::SaveRequest() const {
    FileRequest request = CDocBase::SaveRequest();
    request.filters = {Tr("editor.scriptFiles")};
    request.filter = 0;
    if (Path().isEmpty() && !Language::OfExtension(GetFileExtension(request.name).toStdString()).isScript)
        request.name += ".ozr";
    return request;
}

// An error is marked, but does not take the caret away.
void COzrDoc::RunText() {
    const QScopedValueRollback running(runsByItself_, true);
    Editor().SaveViewState();
    script_.ApplySourceText(GetText(), false);
    Editor().RestoreViewState();
}

void COzrDoc::OnReloaded() {
    RunText();
    CDocBase::OnReloaded();
}

void COzrDoc::OnSaved(const QString& path) {
    RunText();
    CDocBase::OnSaved(path);
}

std::optional<CommandState> COzrDoc::StateOf(std::string_view command) {
    const bool showsText = !Shows(PageKind::SourceControl);
    if (command == "edit.undo") return CommandState{showsText && Editor().CanUndo()};
    if (command == "edit.redo") return CommandState{showsText && Editor().CanRedo()};
    if (command == "edit.paletteInput" || command == "edit.projectPalette")
        return CommandState{Shows(PageKind::Script)};
    return CDocBase::StateOf(command);
}

void COzrDoc::Execute(std::string_view command) {
    if (command == "edit.paletteInput") return InsertChosenColor();
    if (command == "edit.projectPalette") return InsertProjectPalette();
    if (command != "edit.undo" && command != "edit.redo") return CDocBase::Execute(command);
    if (!MayChangeText()) return;
    if (command == "edit.undo")
        Editor().Undo();
    else
        Editor().Redo();
    FollowUndo();
}

void COzrDoc::FollowUndo() {
    if (Shows(PageKind::Design) && !script_.ApplySourceText(GetText(), true)) ShowSourceView();
}

void COzrDoc::InsertChosenColor() {
    QColorDialog dialog(&Context().services.window);
    dialog.setOption(QColorDialog::DontUseNativeDialog);
    if (RunDialog(dialog) && MayChangeText())
        Editor().AddText(("SetPalette(PalNo, " + Channels(dialog.currentColor()) + ')').toStdString());
}

void COzrDoc::InsertProjectPalette() {
    const std::vector<uint32_t> palette = FileNode().ProjectPalette();
    QString text;
    for (size_t i = 0; i < std::min(palette.size(), PaletteTable::firstColors.size()); ++i) {
        const QColor color = ColorFromReference(static_cast<int>(palette[i]));
        if (color != QColor(PaletteTable::firstColors[i]))
            text += QString("SetPalette(%1, %2);\r\n").arg(i).arg(Channels(color));
    }
    if (!text.isEmpty() && MayChangeText()) Editor().AddText(text.toStdString());
}
