#pragma once

#include <QVariant>

class CPjNodeBase;

// A node's text, icon, font, colour or tool tip, by the role of an item view.
QVariant LooksOf(CPjNodeBase& node, int role);
