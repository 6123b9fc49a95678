// One exchange as a document: the request and the headers above, the answer's body below.
#pragma once

#include "designer/debug/server/access_log.h"
#include "designer/editor/documents/generic_file_doc.h"

class CSciEdit;
class QLabel;
class QPushButton;
class QTreeWidget;
struct Services;

class CLogView : public QWidget {
public:
    explicit CLogView(const Services& services);

    void Show(const CAccessLog& log);

    QPushButton* const reload;
    QPushButton* const reveal;

private:
    QTreeWidget *parameters_, *requestHeaders_, *responseHeaders_;
    CSciEdit* body_;
    QLabel* time_;
};

class CLogDoc : public CGenericFileDoc {
public:
    // Opens it in the middle of the window, which owns it. A body that has run is a script, whatever its URL.
    static CLogDoc& Open(EditorContext& context, std::shared_ptr<CAccessLog> log, bool hasRun);
    CLogDoc(EditorContext& context, std::shared_ptr<CAccessLog> log);

    const std::shared_ptr<CAccessLog>& Log() const { return log_; }
    CLogView& View() const { return *view_; }
    void FillFromAccessLog();

    void RefreshTitle() override;
    QString SaveQuestion() const override { return {}; }

private:
    std::shared_ptr<CAccessLog> log_;
    CLogView* view_;
    bool isScript_ = false;
};
