#include "device/external/invoker_protocol.h"

#include "engine/archive/little_endian.h"
#include "engine/net/http/ozr_http_settings.h"
#include "platform/base/text/codepage.h"

#include <bit>

using namespace ExternalTag;

namespace {

enum Status : int32_t { Thrown = 0xEFF, Refused = 0xFFF, WithValue = 0x1000, WithoutValue = 0x2000 };

template <class Number>
std::string MessageOf(Number number) {
    std::string message;
    AppendLittle(message, number);
    return message;
}

struct Garbled {};

class AnswerReader {
public:
    AnswerReader(plat::MsgQueue& queue, const plat::StopSignal* stop) : queue_(queue), stop_(stop) {}

    InvokerAnswer Answer(const InvokerCommand& command) {
        using enum InvokerCommand::Reply;
        const int32_t status = Int();
        if (status == Refused) return {InvokerAnswer::Outcome::Refused, Text()};
        InvokerAnswer answer;
        if (command.reply == Message) return Text(), answer;
        if (command.reply == NewObject)
            answer.value = {.tag = Object, .integer = Int()};
        else if (status == WithValue)
            answer.value = Value();
        else if (status == WithoutValue)
            Text();
        else
            return Exception(status);
        if (command.reply != Result) OutValues(command.valueCount, answer);
        return answer;
    }

private:
    template <class Number>
    Number Fixed() {
        const std::string message = queue_.Read(stop_);
        if (message.size() != sizeof(Number)) throw Garbled();
        return ReadLittle<Number>(message, 0);
    }
    int32_t Int() { return static_cast<int32_t>(Fixed<uint32_t>()); }

    std::string Bytes() {
        const uint32_t length = Fixed<uint32_t>();
        if (length > HttpLimits().longestBody) throw Garbled();
        std::string bytes;
        while (bytes.size() < length) bytes += queue_.Read(stop_);
        if (bytes.size() != length) throw Garbled();
        return bytes;
    }

    std::string Text() {
        const std::string bytes = Bytes();
        std::u16string wide(bytes.size() / 2, u'\0');
        for (size_t i = 0; i < wide.size(); i++) wide[i] = ReadLittle<uint16_t>(bytes, 2 * i);
        return plat::ToNarrow(wide);
    }

    ExternalValue Value() { return Payload(Int()); }

    ExternalValue Payload(int32_t tag) {
        ExternalValue value{.tag = tag};
        switch (value.Type()) {
        case Int32:
        case Boolean:
        case Int16:
        case UInt16:
        case Byte:
        case SByte:
        case Char:
        case IntPtr: value.integer = Int(); break;
        case UInt32:
        case UIntPtr: value.integer = Fixed<uint32_t>(); break;
        case Int64:
        case UInt64: value.integer = static_cast<int64_t>(Fixed<uint64_t>()); break;
        case Single:
        case Double: value.number = std::bit_cast<double>(Fixed<uint64_t>()); break;
        case String:
        case DateTime: value.text = Text(); break;
        case ByteArray: value.text = Bytes(); break;
        case Object: value.integer = Int(), value.second = Text(); break;
        case Enumeration: value.text = Text(), value.second = Text(); break;
        case Undefined:
        case Null: break;
        default: throw Garbled();
        }
        return value;
    }

    InvokerAnswer Exception(int32_t status) {
        if (status != Thrown) throw Garbled();
        std::string message = Text();
        if (Int() != Object) throw Garbled();
        return {InvokerAnswer::Outcome::Thrown, std::move(message), Payload(Object)};
    }

    void OutValues(size_t sent, InvokerAnswer& answer) {
        for (int32_t left = Int(); left > 0; left--) {
            const size_t place = Fixed<uint32_t>();
            if (place >= sent) throw Garbled();
            answer.outValues.emplace_back(place, Value());
        }
    }

    plat::MsgQueue& queue_;
    const plat::StopSignal* stop_;
};

} // namespace

InvokerAnswer InvokerAnswer::Read(plat::MsgQueue& queue, const InvokerCommand& command,
                                  const plat::StopSignal* stop) {
    try {
        return AnswerReader(queue, stop).Answer(command);
    } catch (const Garbled&) {
        return {Outcome::Garbled};
    }
}

InvokerCommand& InvokerCommand::Int(int32_t number) {
    messages.push_back(MessageOf(number));
    return *this;
}

void InvokerCommand::Bytes(std::string_view bytes) {
    Int(static_cast<int32_t>(bytes.size()));
    for (size_t at = 0; at < bytes.size(); at += plat::MsgQueue::longestMessage)
        messages.emplace_back(bytes.substr(at, plat::MsgQueue::longestMessage));
}

InvokerCommand& InvokerCommand::Text(std::string_view narrow) {
    std::string bytes;
    for (const char16_t unit : plat::FromNarrow(narrow)) AppendLittle<uint16_t>(bytes, unit);
    Bytes(bytes);
    return *this;
}

InvokerCommand& InvokerCommand::Value(const ExternalValue& value) {
    Int(value.tag);
    switch (value.Type()) {
    case Int64:
    case UInt64: messages.push_back(MessageOf(value.integer)); break;
    case Single:
    case Double: messages.push_back(MessageOf(std::bit_cast<uint64_t>(value.number))); break;
    case String:
    case DateTime: Text(value.text); break;
    case ByteArray: Bytes(value.text); break;
    case Enumeration: Text(value.text).Text(value.second); break;
    case Undefined:
    case Null: break;
    default: Int(static_cast<int32_t>(value.integer));
    }
    return *this;
}

InvokerCommand& InvokerCommand::Values(const std::vector<ExternalValue>& values) {
    valueCount = values.size();
    Int(static_cast<int32_t>(values.size()));
    for (const ExternalValue& value : values) Value(value);
    return *this;
}
