// The text dump of a context after a fatal error: versions, classes, events, objects, frames.
#pragma once

#include <cstdio>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>

class OzrContext;

class CoreDump {
public:
    explicit CoreDump(OzrContext& context) : context_(context) {}

    void Write();         // from any thread, after a fatal error
    void OfEndingError(); // once for each error, when the host wants such dumps
    std::string Path() const;
    std::string TakeNotice(); // for the report of the error that caused it

    // A host that sets it gets a dump at every error that ends the application. It is given the open file and
    // returns the stream that takes the text; closing the stream leaves the file open.
    std::function<std::FILE*(std::FILE* file)> sink;

private:
    OzrContext& context_;
    mutable std::mutex mutex_;
    std::string path_;
    bool isNew_ = false;
};

// The words of a command line, each of which ends with a zero byte, as one text: without the name and
// password that a "user" switch asks for.
std::string CommandLineForDump(std::string_view words);
