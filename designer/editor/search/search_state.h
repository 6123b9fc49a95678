// What was sought last. The histories of the editors are part of the settings.
#pragma once

#include "designer/base/settings/designer_settings.h"

struct SearchOptions {
    bool upwards = false;
    bool matchCase = false;
    bool isExpression = false;
    bool hasEscapes = false;
    bool wholeWord = false;
    bool wraps = true;
};

// One for all text editors and for find in files.
struct SearchState {
    QString findText, replaceText; // as typed
    SearchOptions options;
    bool includesSubfolders = true;
};

// One for all Unicode viewers.
struct ViewerSearchState {
    QString findText;
    History history;
    SearchOptions options;
};
