// Commands to the program that holds external objects, and its answers, as messages of its queues.
#pragma once

#include "platform/base/system/msg_queue.h"

#include <vector>

namespace ExternalTag {
enum : int32_t {
    Int32,
    UInt32,
    Boolean,
    Int16,
    UInt16,
    Byte,
    SByte,
    Single,
    Double,
    Char,
    IntPtr,
    UIntPtr,
    String,
    ByteArray,
    DateTime,
    Object,
    Enumeration,
    Undefined,
    Null,
    Int64,
    UInt64,
    TypeBits = 0xFFFF, // the others are flags
};
}

struct ExternalValue {
    int32_t tag = ExternalTag::Undefined;
    int64_t integer = 0; // also an object's number
    double number = 0;
    std::string text = {};   // in the engine's code page, or bytes
    std::string second = {}; // an enumeration's library; in answers, an object's type

    int32_t Type() const { return tag & ExternalTag::TypeBits; }
};

// Whole before any of it is sent.
class InvokerCommand {
public:
    // What follows the status.
    enum class Reply { Message, NewObject, Result, ResultAndOutValues };

    InvokerCommand(std::string_view keyword, Reply itsReply) : reply(itsReply) { Text(keyword); }

    InvokerCommand& Int(int32_t number);
    InvokerCommand& Text(std::string_view narrow);
    InvokerCommand& Value(const ExternalValue& value);
    InvokerCommand& Values(const std::vector<ExternalValue>& values); // with their count

    const Reply reply;
    std::vector<std::string> messages;
    size_t valueCount = 0;

private:
    void Bytes(std::string_view bytes);
};

struct InvokerAnswer {
    enum class Outcome { Done, Refused, Thrown, Garbled };

    // Throws what the queue throws.
    static InvokerAnswer Read(plat::MsgQueue& queue, const InvokerCommand& command,
                              const plat::StopSignal* stop);

    Outcome outcome = Outcome::Done;
    std::string message = {};
    ExternalValue value{.tag = ExternalTag::Null}; // the result, the new object or the exception
    std::vector<std::pair<size_t, ExternalValue>> outValues = {}; // by the place of their argument
};
