// What goes wrong while scripts load, yet raises no error: people hear of it in one line for each cause.
#pragma once

#include "engine/lang/ozr_message_catalog.h"

#include <atomic>
#include <functional>
#include <mutex>
#include <set>
#include <string>

class OzrContext;
class OzrUrl;

class LoadNotices {
public:
    // Messages of the catalogue "OZR".
    enum Code { OtherFileLoaded = 9021, LoadedInPart, BrokenTexts, NoSuchText, NoArchive, NoTextsCame };

    explicit LoadNotices(OzrContext& context) : context_(context) {}

    void Tell(Code code, MessageArguments arguments);
    bool LacksTexts() const { return lacksTexts_; } // it has told so
    void Clear();                                   // the next run hears everything again

    // Besides an attached debugger; on the thread that compiles or runs the script.
    std::function<void(const std::string& line)> output;

private:
    OzrContext& context_;
    std::atomic<bool> lacksTexts_{false};
    std::mutex lock_;
    std::set<std::string> told_;
};

// As people name it: a file by its path.
std::string ShownAddress(const OzrUrl& url);
