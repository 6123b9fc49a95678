// Pictures of designs, with one pixel for each of their units.
#pragma once

#include "platform/ui/window/window.h"

#include <QImage>

class CPjDesign;
class OzrObject;

void ScrollRoot(plat::HWND host, QPoint place); // that point of the root window comes into the host's corner

// Of a main object in that host, cut at 2048 pixels each way; null without one. Afterwards the host has the
// picture's size, and its root is scrolled to it.
QImage CaptureDesign(plat::HWND host, OzrObject* main);

// Runs the design's text in a host that is never shown. Null when it fails; nobody is told.
QImage CaptureUnseen(CPjDesign& design);
