// One runtime for each user, program file and display. Others, and any program of that user, speak to it
// through a socket: one line of "raise", "open URL" or "call NUMBER".
#pragma once

#include "platform/base/files/descriptor.h"

#include <functional>
#include <list>
#include <memory>
#include <string>

class QSocketNotifier;

class SingleInstance {
public:
    // Without its ending; empty when the user has no private folder for it.
    static std::string UsualName();

    explicit SingleInstance(std::string name);
    ~SingleInstance();

    // False: another runtime has the name, and has been given the line. One that takes none for ten seconds
    // is passed over.
    bool ClaimOrSend(const std::string& line);

    // Needs the application's event loop.
    void Listen(std::function<void(const std::string& line)> onLine);
    void StopListening(); // others wait for the program's end, and then start by themselves

private:
    struct Caller;

    bool Claim();
    void Accept();
    void Read(Caller& caller);

    const std::string name_;
    plat::Descriptor lock_, listener_;
    std::unique_ptr<QSocketNotifier> notifier_;
    std::list<Caller> callers_;
    std::function<void(const std::string& line)> onLine_;
};
