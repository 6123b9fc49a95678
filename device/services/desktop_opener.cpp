#include "device/services/desktop_opener.h"

#include "engine/classes/runtime/runtime_object.h"
#include "engine/text/ignore_case.h"
#include "platform/base/files/file_associations.h"
#include "platform/base/system/process.h"

#include <QMimeDatabase>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

constexpr const char* programEndings[] = {
    // of other systems
    "lnk", "exe", "cpl", "js", "jse", "vbe", "vbs", "vbx", "wsf", "wsh", "bat", "cmd", "msi",
    // scripts
    "sh", "bash", "csh", "ksh", "zsh", "fish", "py", "pyc", "pyw", "pl", "rb", "lua", "tcl", "php",
    // of this system: scripts, archives and projects
    "ozr", "ozx", "oza", "ypm", "ydp", "ylm",
    // programs and packages
    "jar", "jnlp", "appimage", "run", "deb", "rpm", "apk", "snap", "flatpak", "flatpakref", "flatpakrepo",
    // documents that their programs run: commands before a connection, calculations, drawings, music, games
    "remmina", "m", "sce", "sci", "tst", "dem", "sod", "bin", "cos", "cosf", "xcos", "zcos", "grc", "kig",
    "kigz", "pd", "love"};

constexpr const char* programTypes[] = {"application/x-executable", "application/x-sharedlib",
                                        "application/x-desktop", "application/x-java-archive",
                                        "application/x-ms-dos-executable",
                                        // calculations and music without an ending
                                        "text/x-matlab", "text/x-puredata"};

bool HasProgramEnding(const fs::path& path) {
    const std::string name = path.filename().string();
    const size_t point = name.rfind('.');
    if (point == std::string::npos) return false;
    const std::string ending = name.substr(point + 1);
    return RunsByItself(ending) || std::ranges::any_of(programEndings, [&](const char* each) {
               return EqualsIgnoreCase(ending, each);
           });
}

QMimeType TypeOf(const fs::path& path) {
    return QMimeDatabase().mimeTypeForFile(QString::fromStdString(path.string()));
}

bool Start(const std::optional<plat::Opener>& opener, const std::string& target) {
    return opener && plat::Process::Start(opener->program, opener->ArgumentsFor({target}));
}

} // namespace

bool IsProgramFile(const std::string& diskName) {
    std::error_code error;
    const fs::path real = fs::weakly_canonical(diskName, error);
    const fs::file_status status = fs::status(real, error);
    if (fs::is_directory(status)) return false;
    if (HasProgramEnding(diskName) || HasProgramEnding(real)) return true;
    if (!fs::is_regular_file(status)) return false;
    constexpr fs::perms run = fs::perms::owner_exec | fs::perms::group_exec | fs::perms::others_exec;
    if ((status.permissions() & run) != fs::perms::none) return true;
    const QMimeType type = TypeOf(real);
    return std::ranges::any_of(programTypes, [&](const char* each) { return type.inherits(each); });
}

bool OpenWithDesktop(const std::string& diskName) {
    std::error_code error;
    const fs::path path = fs::canonical(diskName, error);
    if (error) return false;
    if (fs::is_directory(path, error)) return Start(plat::FindOpenerOfType("inode/directory"), path);
    return Start(path.has_extension() ? plat::FindOpenerOfEnding(path.extension().string().substr(1))
                                      : plat::FindOpenerOfType(TypeOf(path).name().toStdString()),
                 path);
}

bool OpenDeviceLink(const std::string& link) {
    return Start(plat::FindOpenerOfType("x-scheme-handler/" + LowerCase(link.substr(0, link.find(':')))),
                 link);
}
