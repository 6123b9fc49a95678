// What the surface and the panes ask of designed objects and their classes.
#pragma once

#include "designer/script/run/edited_script.h"

#include <QPoint>

class CAppRootNode;
class Commands;
class OzrDisplayObjectBase;
class QKeyEvent;
class QWidget;

OzrDisplayObjectBase* AsDisplay(OzrObject* object); // null for any other
bool IsPageOfWindow(const OzrObject& object);       // the form of the root or of a dialog
std::vector<NamePath> SelectedPaths(EditedScript& script);
void SelectPaths(EditedScript& script, std::span<const NamePath> paths);
int IntegerOf(OzrObject& object, int property); // 0 when its class has none
QString PathText(const NamePath& path);         // "Form1.Button1"

void ShowHelpOfClass(const CAppRootNode& root, const ClassModel& model, const OzrClassDescriptor& described);
void ShowObjectMenu(Commands& commands, OzrObject& object, bool isAlone, const QPoint& screenPoint);

// Where a menu opens that was asked for with the keyboard.
constexpr QPoint keyboardMenuPlace(5, 5);
bool IsMenuKey(const QKeyEvent& key); // Shift+F10, of which Qt makes no menu event here
bool IsEnterKey(const QKeyEvent& key);
void FinishComposing(const QWidget& field); // unfinished Japanese text becomes part of it
bool IsWithin(const QWidget* widget, const QWidget& outer); // or in a list or a menu that belongs to it
