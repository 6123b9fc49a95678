// What the compiler asks of its surroundings, and what it hands back besides the code.
#pragma once

#include "engine/core/classes/class_rows.h"
#include "engine/core/object/context_services.h"

#include <optional>
#include <vector>

class CompilerHost {
public:
    virtual ~CompilerHost() = default;

    virtual uint16_t ApiWord() const = 0;
    virtual bool HasClassKeywords() const = 0;                 // package, class, extends, instanceof
    virtual OzrData Constant(std::string_view name) const = 0; // undefined when there is none
    virtual const OzrLiteralTypeEntry* LiteralType(std::string_view tag) const = 0; // "<csv>"

    // The text behind "$$name", of the resource file beside the script.
    virtual std::optional<std::string> ResourceText(std::string_view /*scriptUrl*/,
                                                    std::string_view /*name*/) {
        return std::nullopt;
    }
    virtual double AgentVersion() const { return 0; } // 0: not checked
    virtual bool HasDebugger() const { return false; }
    virtual bool ShouldStop() const { return false; } // asked at each statement; ends without an error
};

// A compile error as data: the caller turns it into the context's pending script error.
struct CompileError {
    std::string package = "OZR";
    int code = 0;
    std::string arguments[2];
    SourcePosition position; // the offset is in bytes of the compiled text
};

// Which variable a name means at which place; made only for a debugger.
struct ScriptDebugInfo {
    struct Variable {
        std::string name;
        int32_t slot = 0;
        int32_t from = 0, to = 0; // source offsets
    };
    struct Function {
        int32_t from = 0, to = 0;
        std::vector<Variable> variables;
    };
    std::string resourceId;
    std::string url;
    std::vector<Function> functions; // inner ones before outer ones; the script itself comes last
};
