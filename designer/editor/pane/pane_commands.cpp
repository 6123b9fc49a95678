#include "designer/editor/pane/pane_commands.h"

#include "designer/base/extensions/extensions.h"
#include "designer/base/files/encodings.h"
#include "designer/base/output.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/aids/doc_comment.h"
#include "designer/editor/pane/braces.h"
#include "designer/editor/pane/comments.h"
#include "designer/editor/pane/markers.h"
#include "designer/editor/pane/scintilla.h"
#include "designer/editor/script_file.h"
#include "designer/editor/search/go_line_dlg.h"
#include "designer/script/run/missing_texts.h"

namespace {

enum Need : unsigned {
    Nothing = 0,
    Writing = 1 << 0,
    Change = 1 << 1 | Writing, // at once, so a guarded text asks first
    Selection = 1 << 2,
    Script = 1 << 3,
    SourceFile = 1 << 4,
    Bookmark = 1 << 5,
    Breakpoints = 1 << 6,
    CallTips = 1 << 7,
    Completion = 1 << 8,
    NoRun = 1 << 9,
    Generator = 1 << 10,
};

const DocumentGenerator* CommentGenerator(const SharedText& shared) {
    const Services& services = shared.context.services;
    const DocumentGenerator* chosen = services.extensions.Generator(services.settings.documentExtension);
    return chosen && chosen->HasComment() ? chosen : nullptr;
}

void GoToAskedLine(CScintilla& pane) {
    if (const auto line = CGoLineDlg::Ask(pane, pane.GetCurrentLine() + 1, pane.GetLineCount()))
        pane.GotoLine(*line - 1);
}

void CheckSyntax(CScintilla& pane) {
    constexpr int darkBlue = 12;
    SharedText& shared = pane.Shared();
    shared.sourceFile->ReportMissingMark();
    if (!shared.sourceFile->ApplySourceText(std::string(pane.Text()), false)) return;
    if (LacksTexts(shared.sourceFile->GetRootObject())) return;
    pane.MarkerDeleteAll(Marker::Position); // of the error that is mended
    shared.context.services.output.Line(Tr("editor.noErrors"), darkBlue);
}

void InsertDocComment(CScintilla& pane) {
    const SharedText& shared = pane.Shared();
    IScriptFile& file = *shared.sourceFile;
    const auto request = RequestDocComment(file, pane.Text(), static_cast<size_t>(pane.Caret()));
    if (!request) return;
    const std::string comment = CommentGenerator(shared)->Comment(
        file.GetProjectInfo(), file.KindName(), shared.host.DocumentPath(), FromUtf8(request->xml));
    if (comment.empty() || !pane.MayChange()) return;
    InsertCommentLines(pane, pane.LineFromPosition(static_cast<int>(request->position)),
                       FromUtf8(comment).toStdString());
}

void FoldAll(CScintilla& pane) {
    pane.Send(Sci::SCI_FOLDALL, Sci::SC_FOLDACTION_TOGGLE);
}

void FoldAtCaret(CScintilla& pane) {
    pane.Send(Sci::SCI_TOGGLEFOLD, pane.GetCurrentLine());
}

template <auto Change>
void ChangeBreakpoints(CScintilla& pane) {
    Change(pane, *pane.Shared().breakpointHost, pane.Shared().context.CountsUtf16());
}

using Pane = CScintilla;

constexpr PaneCommand paneCommands[] = {
    {"edit.find", Nothing, [](Pane& pane) { pane.Search().ShowFindDialog(); }},
    {"edit.replace", Writing, [](Pane& pane) { pane.Search().ShowReplaceDialog(); }},
    {"edit.findNext", Nothing, [](Pane& pane) { pane.Search().FindAgain(false); }},
    {"edit.findPrevious", Nothing, [](Pane& pane) { pane.Search().FindAgain(true); }},
    {"edit.findWord", Nothing, [](Pane& pane) { pane.Search().FindWord(false); }},
    {"edit.findWordBack", Nothing, [](Pane& pane) { pane.Search().FindWord(true); }},
    {"edit.goTo", Nothing, GoToAskedLine},
    {"edit.goToBrace", Nothing, [](Pane& pane) { GoToMatchingBrace(pane, pane.Shared().language, false); }},
    {"edit.selectToBrace", Nothing,
     [](Pane& pane) { GoToMatchingBrace(pane, pane.Shared().language, true); }},
    {"edit.upperCase", Change | Selection, [](Pane& pane) { pane.Send(Sci::SCI_UPPERCASE); }},
    {"edit.lowerCase", Change | Selection, [](Pane& pane) { pane.Send(Sci::SCI_LOWERCASE); }},
    {"edit.comment", Change | Script, [](Pane& pane) { CommentSelection(pane); }},
    {"edit.uncomment", Change | Script, [](Pane& pane) { UncommentSelection(pane); }},
    {"edit.docComment", Writing | SourceFile | Generator, InsertDocComment},
    {"edit.toggleBookmark", Nothing, [](Pane& pane) { ToggleBookmark(pane); }},
    {"edit.nextBookmark", Bookmark, [](Pane& pane) { GoToBookmark(pane, true); }},
    {"edit.previousBookmark", Bookmark, [](Pane& pane) { GoToBookmark(pane, false); }},
    {"edit.clearBookmarks", Bookmark, [](Pane& pane) { pane.MarkerDeleteAll(Marker::Bookmark); }},
    {"edit.parameterHint", Writing | SourceFile | CallTips,
     [](Pane& pane) { pane.Aids().ShowParameterHint(); }},
    {"edit.completeMember", Writing | SourceFile | Completion,
     [](Pane& pane) { pane.Aids().CompleteMember(); }},
    {"edit.completeWord", Writing | Completion, [](Pane& pane) { pane.Aids().CompleteWord(); }},
    {"edit.foldAll", Nothing, FoldAll},
    {"edit.fold", Nothing, FoldAtCaret},
    {"run.toggleBreakpoint", Breakpoints, ChangeBreakpoints<ToggleBreakpoint>},
    {"run.clearBreakpoints", Breakpoints, ChangeBreakpoints<ClearAllBreakpoints>},
    {"run.checkSyntax", SourceFile | NoRun, CheckSyntax},
};

} // namespace

bool PaneCommand::IsEnabled(CScintilla& pane) const {
    const SharedText& shared = pane.Shared();
    const auto lacks = [&](Need need, bool isThere) { return (needs & need) && !isThere; };
    return !(lacks(Writing, !pane.IsReadOnly() && !shared.isComposing) ||
             lacks(Selection, !pane.Selection().IsEmpty()) || lacks(Script, shared.language.isScript) ||
             lacks(SourceFile, shared.sourceFile) || lacks(Breakpoints, shared.breakpointHost) ||
             lacks(CallTips, shared.Settings().showCallTips) ||
             lacks(Completion, shared.Settings().autoComplete) ||
             lacks(NoRun, !shared.context.runs || !shared.context.runs->IsRunActive()) ||
             lacks(Generator, CommentGenerator(shared)) ||
             ((needs & Bookmark) && !HasMarkedLine(pane, Marker::Bookmark)));
}

void PaneCommand::Execute(CScintilla& pane) const {
    if ((needs & Change) != Change || pane.MayChange()) run(pane);
}

const PaneCommand* FindPaneCommand(std::string_view name) {
    const auto* found = std::ranges::find(paneCommands, name, &PaneCommand::name);
    return found == std::end(paneCommands) ? nullptr : found;
}

const std::vector<std::string_view>& EditorContextMenu() {
    static const std::vector<std::string_view> names = {"edit.cut",
                                                        "edit.copy",
                                                        "edit.paste",
                                                        "edit.delete",
                                                        "-",
                                                        "edit.selectAll",
                                                        "-",
                                                        "edit.advanced",
                                                        "edit.encoding",
                                                        "-",
                                                        "edit.parameterHint",
                                                        "edit.completeMember",
                                                        "edit.completeWord",
                                                        "-",
                                                        "run.toggleBreakpoint",
                                                        "-",
                                                        "edit.wrap",
                                                        "-",
                                                        "view.syncProject"};
    return names;
}
