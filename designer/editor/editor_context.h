// What all editors share, and what they need of the rooms above.
#pragma once

#include "designer/base/services.h"
#include "designer/editor/search/search_state.h"

#include <functional>

class IFileNode;

class IEditorRuns {
public:
    virtual bool IsRunActive() const = 0;
    virtual bool CountsUtf16() const = 0;               // the active link's positions; else narrow bytes
    virtual QString PausedTip(const QString& word) = 0; // empty unless a run stands at a breakpoint
    virtual bool CanRunFromFile() const = 0;
    virtual void RunFromFile(IFileNode& node, const QString& pathInProject) = 0;

protected:
    ~IEditorRuns() = default;
};

struct EditorContext {
    const Services& services;

    IEditorRuns* runs = nullptr; // set by the test runs

    // Set by the projects, for editor extensions.
    std::function<bool(const QString& path)> openFile{};
    std::function<void(const QString& url)> renewPreviewOfUrl{};

    SearchState search{};
    ViewerSearchState viewerSearch{};

    bool CountsUtf16() const { return runs && runs->CountsUtf16(); }
};
