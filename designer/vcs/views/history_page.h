// The page of a file's window that lists its revisions, with their differences and texts below.
#pragma once

#include "designer/editor/pane/sci_edit.h"
#include "designer/vcs/client/cvs_client.h"
#include "designer/vcs/client/cvs_output.h"

#include <QSplitter>

class CPjFile;
class QTreeWidget;

using CCVSEditView = CSciEdit;

class CCVSListView : public QWidget {
public:
    CCVSListView(const CvsClient& client, CPjFile& file, CCVSEditView& output);

    bool LoadLog(); // false when there is no history to show
    void ShowRevisions(const std::vector<CvsRevision>& revisions);

private:
    QStringList SelectedRevisions() const; // from the top
    void OnDiff();
    void OnViewSource();
    QString FetchRevisionText();
    void ShowFailure(const CapturedRun& run);

    const CvsClient& client_;
    CPjFile& file_;
    CCVSEditView& output_;
    QTreeWidget* list_;
};

class HistoryPage : public QSplitter {
public:
    HistoryPage(const CvsClient& client, CPjFile& file);

    CCVSListView& List() const { return *list_; }

private:
    CCVSListView* list_;
};
