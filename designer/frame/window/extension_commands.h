#pragma once

class CMainFrame;

// Gives each editor extension its tool bar, and its menu while one of its documents is the active one.
void AddExtensionCommands(CMainFrame& frame);
