// The part of a compiler's host that a class manager answers.
#pragma once

#include "engine/core/classes/ozr_class_manager.h"
#include "engine/lang/compiler_host.h"

class ClassManagerHost : public CompilerHost {
public:
    explicit ClassManagerHost(const OzrClassManager& classes) : classes_(classes) {}
    uint16_t ApiWord() const override { return classes_.ApiWord(); }
    bool HasClassKeywords() const override { return classes_.HasClassKeywords(); }
    OzrData Constant(std::string_view name) const override {
        return classes_.GetConstant(name, HasDebugger());
    }
    const OzrLiteralTypeEntry* LiteralType(std::string_view tag) const override {
        return classes_.FindLiteralType(tag);
    }

private:
    const OzrClassManager& classes_;
};
