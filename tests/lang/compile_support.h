// Helpers of the compiler's tests: a host without class manager, and code as one short line.
#pragma once

#include "engine/lang/ozr_compiler.h"

#include <map>

class TestHost : public CompilerHost {
public:
    uint16_t ApiWord() const override { return apiWord; }
    bool HasClassKeywords() const override {
        if (apiWord == 0xFFFF) return false;
        return apiWord == 0 || apiWord >= (apiWord & 0x8000 ? 0x8100 : 0x4100);
    }
    OzrData Constant(std::string_view name) const override;
    const OzrLiteralTypeEntry* LiteralType(std::string_view tag) const override;
    std::optional<std::string> ResourceText(std::string_view url, std::string_view name) override;
    double AgentVersion() const override { return agentVersion; }
    bool HasDebugger() const override { return hasDebugger; }
    bool ShouldStop() const override {
        return statementsLeft == 0 || (statementsLeft > 0 && --statementsLeft == 0);
    }

    uint16_t apiWord = 0;
    double agentVersion = 0;
    bool hasDebugger = false;
    bool hasLiteralTypes = true;
    mutable int statementsLeft = -1; // no limit
};

// The code as text: "PSH 1; PSH 'a'; GET_REF name; PSH { nested }", jumps with their distances.
std::string Listing(std::string_view code, bool withPositions = false);

// The code between the head and UNLINK, or "error CODE FIRST SECOND".
std::string CompileBody(TestHost& host, std::string_view text, bool withPositions = false);
inline std::string CompileBody(std::string_view text) {
    TestHost host;
    return CompileBody(host, text);
}

// "" when the text compiles, else "CODE", "CODE first" or "CODE first|second".
std::string ErrorOf(TestHost& host, std::string_view text);
inline std::string ErrorOf(std::string_view text) {
    TestHost host;
    return ErrorOf(host, text);
}
