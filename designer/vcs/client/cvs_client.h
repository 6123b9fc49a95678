// Runs the client with the user's settings, and tells the output pane.
#pragma once

#include "designer/base/programs/launcher.h"
#include "designer/base/services.h"
#include "designer/vcs/client/cvs_line.h"

#include <functional>
#include <optional>

class CvsClient {
public:
    explicit CvsClient(const Services& services) : services_(services) {}

    const Services& GetServices() const { return services_; }

    // Whoever made a working folder has chosen its repository, and perhaps the program that reaches it. Asks
    // the user; a line that may not run counts as not started.
    std::function<bool(const CvsLine& line, const QString& folder)> mayRun = [](auto&, auto&) {
        return true;
    };

    enum class Silence { Unremarked, Remarked }; // a success without output

    // A client that cannot be started has had its message afterwards.
    CapturedRun Run(const CvsLine& line, const QString& folder, Silence silence = Silence::Unremarked) const;
    CapturedRun Collect(const CvsLine& line, const QString& folder) const; // shows nothing

    void CreateRepository(const QString& folder) const;

    std::optional<bool> IsLoggedIn(const QString& root) const;      // no value after a message
    bool LogIn(const QString& root, const QString& password) const; // stores the password if it is right
    void LogOut(const QString& folder) const;

    void ReportFailure(const CapturedRun& run) const;

    // The designer's own CVS_RSH stands in for an empty setting, until the user has confirmed that as empty.
    void OnSettingsConfirmed() { inheritsShell_ = false; }

private:
    QStringList Compression(const CvsLine& line) const;
    void Echo(const CvsLine& line) const;
    CapturedRun Launch(const CvsLine& line, const QString& folder, OutputSource source,
                       const QString& passwordFile) const;
    std::optional<std::string> ReadPasswords() const;

    const Services& services_;
    bool inheritsShell_ = true;
};
