// The commands that a pane of the text editor answers beyond cut, copy and their kin.
#pragma once

#include <string_view>
#include <vector>

class CScintilla;

struct PaneCommand {
    std::string_view name;
    unsigned needs;
    void (*run)(CScintilla& pane);

    bool IsEnabled(CScintilla& pane) const;
    void Execute(CScintilla& pane) const;
};

const PaneCommand* FindPaneCommand(std::string_view name);

const std::vector<std::string_view>& EditorContextMenu();
