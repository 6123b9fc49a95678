#include "engine/debug/debug_protocol.h"
#include "engine/debug/debugged_scripts.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

TEST(DebugProtocol, ARecordHasItsFieldsAtFixedPlaces) {
    const DebugCommand command{14, std::string(1023, 't'), std::string(260, 'u'), -2, 0x01020304, true};
    const std::string record = command.Encode().value();
    EXPECT_EQ(record, "\x0e\0\0\0"s + command.text + '\0' + command.url + "\0\0\0\0"s + "\xfe\xff\xff\xff" +
                          "\x04\x03\x02\x01" + '\x01' + std::string(11, '\0'));
    EXPECT_EQ(DebugCommand::Decode(record), command);
    EXPECT_FALSE((DebugCommand{.text = std::string(1024, 't')}.Encode()));
    EXPECT_FALSE((DebugCommand{.url = std::string(261, 'u')}.Encode()));
    EXPECT_EQ(DebugCommand::Decode(std::string(DebugCommand::size, 'x')).text.size(), 1023u);
    EXPECT_EQ(ProofOf(1), 0x4F5A5245u);
}

TEST(DebugProtocol, NotificationsArriveInAnyPieces) {
    const std::vector<DebugNotification> sent{{4, "a\0b"s}, {15, ""}, {99, "unknown codes pass"}};
    EXPECT_EQ(sent[0].Encode(), "\4\0\0\0\3\0\0\0a\0b"s);
    NotificationReader reader;
    std::vector<DebugNotification> got;
    for (const DebugNotification& each : sent)
        for (const char byte : each.Encode()) {
            reader.Add({&byte, 1});
            while (auto next = reader.Next()) got.push_back(*next);
        }
    EXPECT_EQ(got, sent);
}

TEST(DebugProtocol, APeerMayNotSendTheDesignersCodesNorEndlessTexts) {
    for (const auto& [code, length] : {std::pair{3u, 0u}, {12u, 0u}, {13u, 0u}, {4u, (256u << 20) + 1}}) {
        NotificationReader reader;
        reader.Add(EncodeWord(code) + EncodeWord(length) + DebugNotification{4, "x"}.Encode());
        EXPECT_FALSE(reader.Next());
        EXPECT_TRUE(reader.IsBroken()) << code;
    }
}

TEST(DebuggedScripts, ReadsTheBreakpointsOfAHeader) {
    const std::pair<const char*, std::vector<int>> cases[] = {
        {"3,4 12,13", {3, 4, 12, 13}}, {"5,3", {}},      {"0,0", {}},
        {"4,5x 7,8", {4, 5}},          {"5,3 1,1", {1}}, {"-1,2", {}},
        {"1,99999999999", {}}};
    for (const auto& [text, expected] : cases) {
        DebuggedScripts scripts;
        scripts.AddBreakpointsFromText("id", text);
        std::vector<int> stops;
        for (int offset = 0; offset < 20; offset++)
            if (scripts.IsBreakpoint("id", offset)) stops.push_back(offset);
        EXPECT_EQ(stops, expected) << text;
        EXPECT_FALSE(scripts.IsBreakpoint("ID", 4));
    }
}

TEST(DebuggedScripts, KeepsARangeOnce) {
    DebuggedScripts scripts;
    scripts.AddBreakpointsFromText("id", "1,2 1,2");
    scripts.RemoveBreakpointRange("id", 1, 3);
    EXPECT_TRUE(scripts.HasBreakpoints());
    scripts.RemoveBreakpointRange("id", 1, 2);
    EXPECT_FALSE(scripts.HasBreakpoints());
}
