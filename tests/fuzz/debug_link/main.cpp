#include "designer/debug/link/debug_reply.h"
#include "engine/debug/debug_protocol.h"
#include "engine/debug/reply_text.h"
#include "tests/fuzz/fuzzer.h"

namespace {

const std::string stack = R"(<?xml version="1.0" encoding="utf-8"?><ozrdebug><stacklist>)"
                          R"(<stack url="a&amp;b" id="1" position="5"><var name="x" offset="-1" value="あ"/>)"
                          R"(<stack id="2"></stack></stack></stacklist></ozrdebug>)";
const FuzzCase::Texts markup = {"<stack>",    "</stack>",     "<",    "\"",  "&#0;",
                                "&#x10FFFF;", "<!DOCTYPE a>", "\xFF", "\x01"};
const FuzzCase::Texts words = {EncodeWord(0), EncodeWord(3), EncodeWord(0xFFFFFFFF), std::string(300, 'x')};

bool RecordComesBack(std::string bytes) {
    bytes.resize(DebugCommand::size);
    const DebugCommand command = DebugCommand::Decode(bytes);
    const auto record = command.Encode();
    return record && DebugCommand::Decode(*record) == command;
}

// What is read, in whatever pieces, is the beginning of what was sent.
bool FramesComeBack(const std::string& bytes) {
    NotificationReader reader;
    std::string read;
    for (size_t at = 0, piece = 1; at < bytes.size(); at += piece++) {
        reader.Add(std::string_view(bytes).substr(at, piece));
        while (const auto next = reader.Next()) read += next->Encode();
    }
    return bytes.starts_with(read);
}

bool FindsWhatItNames(const std::string& bytes) {
    const std::optional<ReplyNode> reply = ReadDebugReply(bytes);
    const ReplyNode* frame = reply ? reply->Find("stack") : nullptr;
    if (frame) frame->Number("position");
    return !frame || frame->name == "stack";
}

// No value of a script may make a reply unreadable.
bool AnyValueCanBeRead(const std::string& value) {
    ReplyText text;
    text.AddWithText(ReplyElement("message").With("value", value), value);
    const std::optional<ReplyNode> reply = ReadDebugReply(text.Finish());
    return reply && reply->Find("message") &&
           reply->Find("message")->text == (*reply->Find("message"))["value"];
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    return {{"Record", {*DebugCommand{14, "root.a", "12", 1, 2, true}.Encode()}, words, RecordComesBack},
            {"Frames",
             {DebugNotification{6, stack}.Encode() + DebugNotification{4, "x"}.Encode()},
             words,
             FramesComeBack},
            {"Reply", {stack}, markup, FindsWhatItNames},
            {"Value", {"a\tb\r\n\x82\xa0]]>"}, markup, AnyValueCanBeRead}};
}
