// The commands that belong to no room: files, the clipboard, views, windows and help.
#pragma once

class CMainFrame;
class Commands;
class QMenu;

void AddFrameCommands(CMainFrame& frame);

// A switch for each pane and bar that has content.
void AddViewCommands(CMainFrame& frame);
void FillBarMenu(QMenu& menu, Commands& commands);
