#include "engine/vm/code/prepared_code.h"

#include "engine/vm/code/code_builder.h"

#include <algorithm>

PreparedCode::PreparedCode(const OzrBytecode& code, CodeForm form) : code_(code) {
    CodeBuilder(head, normal_, code.bytes, form).Build();
}

const CodeStream& PreparedCode::ForBinding() const {
    std::call_once(bindingOnce_, [this] {
        CodeHead known; // the head is the same in both forms
        CodeBuilder(known, binding_, code_.bytes, CodeForm::Binding).Build();
    });
    return binding_;
}

int32_t CodeStream::PositionOf(const Instruction& instruction) const {
    const auto behind =
        std::upper_bound(marks.begin(), marks.end(), IndexOf(instruction),
                         [](size_t index, const Mark& mark) { return index < mark.instruction; });
    return behind == marks.begin() ? InFrame : std::prev(behind)->offset;
}

uint32_t CodeStream::ByteOffsetOf(const Instruction& instruction) const {
    return byteOffsets[IndexOf(instruction)];
}

OzrData PreparedCode::Source() const {
    OzrData code;
    code.SetBytecode(code_.bytes);
    return code;
}
