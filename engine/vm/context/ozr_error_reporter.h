// The one pending script error of a context, as an object of class Exception; reported to the host when
// nobody catches it. Several threads raise errors, so it has a lock.
#pragma once

#include "engine/core/object/context_services.h"

#include <atomic>
#include <mutex>
#include <optional>

class OzrContext;

// An error as data, for hosts and tests.
struct OzrError {
    int code = 0;
    std::string package;
    std::string text;
    SourcePosition position;

    std::string Line() const; // URL[offset]: package code text
};

class OzrErrorReporter : public IOzrErrors {
public:
    explicit OzrErrorReporter(OzrContext& context) : context_(context) {}

    // An empty package name means "OZR".
    void SetError(std::string_view package, int code, MessageArguments arguments = {}) override;
    void SetErrorAt(std::string_view package, int code, const SourcePosition& position,
                    MessageArguments arguments = {}) override;
    void SetException(OzrObject& exception) override;
    void Clear() override;
    bool IsClear() const override { return !isPending_.load(std::memory_order_relaxed); }

    OzrData Pending() const; // a reference to the Exception object, or null
    std::optional<OzrError> Get() const;
    std::string GetErrorText() const; // as a line; empty when nothing is pending

    // Tells the debugger and the shell, and clears.
    std::optional<OzrError> Report();
    // For errors that somebody has dealt with: tells the debugger only, and clears.
    void Dismiss();

    // While a guard lives, the pending error stays as it is.
    class Guard {
    public:
        explicit Guard(OzrErrorReporter& reporter) : reporter_(reporter) { ++reporter_.locked_; }
        ~Guard() { --reporter_.locked_; }
        Guard(const Guard&) = delete;
        Guard& operator=(const Guard&) = delete;

    private:
        OzrErrorReporter& reporter_;
    };

private:
    OzrContext& context_;
    mutable std::recursive_mutex mutex_;
    OzrData pending_;
    std::atomic<bool> isPending_{false};
    std::atomic<int> locked_{0};
    bool isRaising_ = false;
};
