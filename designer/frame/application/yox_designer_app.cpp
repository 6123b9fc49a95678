#include "designer/frame/application/yox_designer_app.h"

#include "designer/base/files/paths.h"
#include "designer/base/programs/wait.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/last_word.h"
#include "designer/frame/application/plain_style.h"
#include "designer/frame/application/splash_wnd.h"
#include "designer/frame/window/extension_commands.h"
#include "designer/frame/window/main_frame.h"
#include "designer/frame/wiring/rooms.h"
#include "engine/lang/ozr_lang_context.h"
#include "platform/base/files/descriptor.h"
#include "platform/ui/services/system.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QDir>
#include <QFileInfo>
#include <QSessionManager>
#include <QSlider>
#include <QStandardPaths>
#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr int done = 0, failed = 1;
constexpr int handingMs = 200;

QString UserDataFolder() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
}

Places FindPlaces(const QString& programFolder) {
    const passwd* account = getpwuid(geteuid());
    const QString dataFolder = UserDataFolder() + "/yox/designer";
    return {.programFolder = programFolder,
            .dataFolder = dataFolder,
            .cvsPasswordFile = dataFolder + "/ydcvs.sys",
            .userName = account ? QString(account->pw_name) : QString::number(geteuid()),
            .computerName = QSysInfo::machineHostName()};
}

bool Refuse(const QString& text) {
    ShowBox(text, plat::MB_ICONSTOP);
    return false;
}

} // namespace

CYoxDesignerApp::CYoxDesignerApp(const QString& programFolder) : places_(FindPlaces(programFolder)) {
    SetTextLanguage(LanguageId::OfUser());
    plat::SetLocaleId(LanguageId::OfUser());
    RefineFallbackStyle();
    TakeLastWordOnce(*this);
    qApp->installEventFilter(this);
    QApplication::setWindowIcon(Icon("designer"));
    QApplication::setDesktopFileName(designerName);
    connect(&handing_, &QTimer::timeout, this, &CYoxDesignerApp::OpenHandedFiles);
    connect(&instance_, &SingleInstance::Started, this, [this](const QStringList& files) {
        if (frame_) frame_->BringToFront();
        handedFiles_ += files;
        handing_.start(0);
    });
}

CYoxDesignerApp::~CYoxDesignerApp() {
    if (!frame_) return;
    settings_.Save();
    rooms_.reset();
    frame_.reset();
    // What waits to be deleted may be an extension's, whose library goes next.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

std::optional<int> CYoxDesignerApp::InitInstance(const QStringList& arguments) {
    QStringList files;
    for (const QString& argument : arguments)
        files << QDir::cleanPath(QFileInfo(argument).absoluteFilePath());
    QString whyFailed;
    const SingleInstance::Role role = instance_.Claim(files, whyFailed);
    if (role == SingleInstance::Role::HandedOver) return done;
    if (role == SingleInstance::Role::Failed) Refuse(whyFailed);
    if (role == SingleInstance::Role::Failed || !PrepareFolders()) return failed;
    instance_.Listen(places_.workFolder);
    extensions_.LoadExtensions(places_.programFolder + "/extension");
    association_.emplace(UserDataFolder(), places_.programFolder + '/' + designerName);
    settings_.Load(static_cast<int>(extensions_.generators.size()));
    OpenWindow(files);
    return std::nullopt;
}

// A wheel that turns over a closed list, a number or a slider scrolls what is around it, and changes nothing.
bool CYoxDesignerApp::eventFilter(QObject* receiver, QEvent* event) {
    if (event->type() != QEvent::Wheel) return false;
    const bool isField = qobject_cast<QComboBox*>(receiver) || qobject_cast<QAbstractSpinBox*>(receiver) ||
                         qobject_cast<QSlider*>(receiver);
    if (isField) event->ignore();
    return isField;
}

bool CYoxDesignerApp::PrepareFolders() {
    if (!OzrLangContext().Load("lang", TextLanguage(), places_.programFolder.toStdString()))
        return Refuse(Tr("start.noLanguage"));
    try {
        places_.workFolder = QString::fromStdString(workFolder_.emplace().Name());
    } catch (const std::system_error&) {
        return Refuse(Tr("start.noWorkFolder"));
    }
    (void)CreateFolderTree(places_.dataFolder); // opening tells
    const plat::Descriptor passwords(
        open(places_.cvsPasswordFile.toUtf8(), O_RDONLY | O_CREAT | O_CLOEXEC, 0600));
    if (!passwords) return Refuse(Tr("start.noDataFolder", places_.dataFolder));
    fchmod(passwords.Get(), 0600);
    return true;
}

void CYoxDesignerApp::OpenWindow(const QStringList& files) {
    frame_ = std::make_unique<CMainFrame>(settings_, extensions_, places_);
    AddExtensionCommands(*frame_);
    rooms_ = std::make_unique<Rooms>(*frame_);
    frame_->ShowAsLeft();
    if (files.isEmpty()) (new CSplashWnd(*frame_))->show();
    if (!settings_.openProject) settings_.projects.clear();
    frame_->ReopenWorkspaces(QStringList(settings_.projects));
    frame_->OpenNamed(files);
    connect(qApp, &QGuiApplication::commitDataRequest, this, [this](QSessionManager& session) {
        if (session.allowsInteraction() && !frame_->close()) session.cancel();
    });
}

void CYoxDesignerApp::EndAtOnce() {
    frame_->Hooks().prepareToEndAtOnce();
    workFolder_.reset();
    std::_Exit(done);
}

void CYoxDesignerApp::OpenHandedFiles() {
    if (!frame_ || !frame_->isVisible() || IsWaiting() || QApplication::activeModalWidget() ||
        QApplication::activePopupWidget())
        return handing_.start(handingMs);
    handing_.stop();
    frame_->OpenNamed(std::exchange(handedFiles_, {}));
}
