// What travels on a debug link: records of a fixed size to the runtime, and framed notifications back.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct DebugCommand {
    enum Code : int32_t {
        AddBreakpoint = 1,
        RemoveBreakpoint,
        Pause,
        StepInto,
        Resume,
        Terminate,
        RequestNodeList,
        RequestPropertyList,
        SetEventLog,
        RequestStackList,
        StepOut,
        StepOver,
        RequestContextNodeList,
        Evaluate,
        RequestClassInfo,
        AttachRuntime,
    };
    static constexpr size_t size = 1312, longestText = 1023, longestUrl = 260;

    int32_t code = 0;
    std::string text{}; // a path or a class name
    std::string url{};  // a script's id, or the start URL
    int32_t value1 = 0, value2 = 0;
    bool flag = false;

    std::optional<std::string> Encode() const;           // no value when a text does not fit
    static DebugCommand Decode(std::string_view record); // of that size
    bool operator==(const DebugCommand&) const = default;
};

struct DebugNotification {
    enum Code : int32_t {
        VmStatus = 0,
        NodeList,
        PropertyList,
        ProcessEnded, // this one, Connected and Disconnected never travel
        PrintText,
        TraceText,
        StackList,
        Message,
        ContextNodeList,
        Evaluation,
        ClassInfo,
        SecurityLevel,
        Connected,
        Disconnected,
        Profile,
        WrongTarget,
    };

    int32_t code = 0;
    std::string payload{};

    std::string Encode() const;
    bool operator==(const DebugNotification&) const = default;
};

namespace VmStatus {
enum : int { Running = 0, Break = 1, Error = 2, CanStep = 4, CannotStep = 5 };
}

// Cuts the bytes from a runtime into notifications, however they arrive.
class NotificationReader {
public:
    void Add(std::string_view bytes);
    std::optional<DebugNotification> Next();
    bool HasBegun(DebugNotification::Code code) const; // and waits for the rest
    bool IsBroken() const { return isBroken_; }        // the peer has sent what no runtime may send

private:
    std::string bytes_;
    size_t at_ = 0;
    bool isBroken_ = false;
};

// Four bytes, the lowest first.
std::string EncodeWord(uint32_t word);
uint32_t DecodeWord(std::string_view bytes);
uint32_t ProofOf(uint32_t challenge); // the designer's answer in the handshake over TCP

std::string DebugSocketPath(const std::string& folder, const std::string& linkId);
