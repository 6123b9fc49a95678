// Asks what to find in which files.
#pragma once

#include "designer/editor/search/search_dialog.h"

class CGrepDlg : public SearchDialog {
    Q_OBJECT

public:
    // An empty text or folder proposes the latest one.
    CGrepDlg(QWidget& parent, const QString& text, const QString& folder, const SearchState& state,
             const DesignerSettings& settings);

    QString FileTypes() const;
    QString Folder() const; // without "/" at its end
    bool IncludesSubfolders() const;

private:
    void AddBrowseButton();
    void Confirm();

    CHistoryCombo *fileTypes_, *folder_;
    QCheckBox* subfolders_;
};
