#include "designer/editor/editor_room.h"

#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/editor/documents/generic_file_doc.h"
#include "designer/editor/search/find_in_files.h"

#include <QAction>

namespace {

constexpr auto Check = CommandRow::Check, Submenu = CommandRow::Submenu;

constexpr CommandRow rows[] = {
    {"edit.findNext", "find-next", "F3", "edit:412"},
    {"edit.findPrevious", "find-previous", "Shift+F3", "edit:414"},
    {"edit.findWord", "", "Ctrl+F3"},
    {"edit.findWordBack", "", "Ctrl+Shift+F3"},
    {"edit.findInFiles", "find-in-files", "Ctrl+Shift+F", "edit:430", "standard:420"},
    {"edit.goTo", "", "Ctrl+G", "edit:440"},

    {"edit.advanced", "", "", "edit:510", "", Submenu},
    {"edit.goToBrace", "", "Ctrl+E", "edit.advanced:110"},
    {"edit.selectToBrace", "", "Ctrl+Shift+E", "edit.advanced:120"},
    {"edit.upperCase", "", "", "edit.advanced:210"},
    {"edit.lowerCase", "", "", "edit.advanced:220"},
    {"edit.comment", "comment", "F2", "edit.advanced:230", "editor:110"},
    {"edit.uncomment", "uncomment", "Shift+F2", "edit.advanced:240", "editor:120"},
    {"edit.docComment", "", "Ctrl+F2", "edit.advanced:250"},
    {"edit.toggleBookmark", "marker", "", "edit.advanced:310", "editor:210"},
    {"edit.nextBookmark", "marker-next", "", "edit.advanced:320", "editor:220"},
    {"edit.previousBookmark", "marker-previous", "", "edit.advanced:330", "editor:230"},
    {"edit.clearBookmarks", "marker-clear", "", "", "editor:240"},

    {"edit.encoding", "", "", "edit:520", "", Submenu},
    {"encoding.shiftJis", "", "", "edit.encoding:110", "", Check},
    {"encoding.jis", "", "", "edit.encoding:120", "", Check},
    {"encoding.euc", "", "", "edit.encoding:130", "", Check},
    {"encoding.utf8", "", "", "edit.encoding:140", "", Check},
    {"encoding.utf16", "", "", "edit.encoding:150", "", Check},

    {"edit.parameterHint", "", "Ctrl+I", "edit:610"},
    {"edit.completeMember", "", "Ctrl+Space; Alt+/", "edit:620"},
    {"edit.completeWord", "", "Ctrl+Return; Ctrl+Enter", "edit:630"},
    {"edit.paletteInput", "", "", "edit:640"},
    {"edit.projectPalette", "", "", "edit:650"},

    {"edit.foldAll", "", "", "view:810"},
    {"edit.fold", "", "", "view:820"},

    {"run.fromFile", "", "Ctrl+F5", "run:120"},
    {"run.toggleBreakpoint", "breakpoint", "F9", "run:510", "editor:310"},
    {"run.clearBreakpoints", "breakpoint-clear", "Shift+F9", "run:520"},
    {"run.checkSyntax", "check-syntax", "F7", "run:610", "editor:320"},

    {"image.zoomOut", "zoom-out", "Ctrl+-"},
    {"image.zoomIn", "zoom-in", "Ctrl++; Ctrl+="},
    {"image.actualSize", "zoom-actual"},
};

} // namespace

EditorRoom::EditorRoom(const Services& services) : context_{services} {
    services.commands.Add(rows);
    // Many input methods keep the first key for themselves, so the menu names both.
    QAction& complete = *services.commands.Action("edit.completeMember");
    complete.setText(complete.text() + '\t' +
                     QKeySequence::listToString(complete.shortcuts(), QKeySequence::NativeText));
    services.commands.Bind("edit.findInFiles", [this] {
        constexpr int longestText = 100;
        auto* document = qobject_cast<CGenericFileDoc*>(context_.services.documents.Active());
        FindInFiles(context_, document ? document->GetSelectionText(longestText) : QString(),
                    document ? document->SearchFolder() : QString());
    });
}
