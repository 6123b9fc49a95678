#pragma once

#include "designer/base/extensions/extensions.h"
#include "designer/base/services.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/frame/application/file_association.h"
#include "designer/frame/application/single_instance.h"
#include "platform/base/files/files.h"

#include <QTimer>

class CMainFrame;
class Rooms;

// The designer from its start to its exit. It needs a QApplication, whose loop is the caller's to run.
class CYoxDesignerApp : public QObject {
public:
    explicit CYoxDesignerApp(const QString& programFolder);
    ~CYoxDesignerApp() override; // writes the settings

    // The arguments are workspaces to open. No value when the window is up; otherwise the code to end with.
    std::optional<int> InitInstance(const QStringList& arguments);

    // For when there is no time for questions. What was not saved is offered at the next start.
    [[noreturn]] void EndAtOnce();

    CMainFrame& Frame() const { return *frame_; }
    Rooms& GetRooms() const { return *rooms_; }

private:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool PrepareFolders();
    void OpenWindow(const QStringList& files);
    void OpenHandedFiles();

    Places places_;
    std::optional<plat::TempFolder> workFolder_;
    SingleInstance instance_;
    std::optional<FileAssociation> association_;
    Extensions extensions_;
    DesignerSettings settings_;
    std::unique_ptr<CMainFrame> frame_;
    std::unique_ptr<Rooms> rooms_;
    QStringList handedFiles_; // they wait while a dialog is open
    QTimer handing_;
};
