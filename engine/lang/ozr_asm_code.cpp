#include "engine/lang/ozr_asm_code.h"

#include "engine/core/value/ozr_exception.h"

#include <algorithm>
#include <cstring>

namespace {

template <class T>
void AppendRaw(std::string& bytes, T value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof(value));
}

void AppendCounted(std::string& bytes, std::string_view text) {
    AppendRaw(bytes, static_cast<uint32_t>(text.size()));
    bytes += text;
}

} // namespace

void AppendItem(std::string& bytes, const OzrData& value) {
    AppendRaw(bytes, static_cast<int16_t>(value.Type()));
    switch (value.Type()) {
    case OzrDataType::Undefined:
    case OzrDataType::Null: break;
    case OzrDataType::Boolean: AppendRaw(bytes, static_cast<int16_t>(value.Integer())); break;
    case OzrDataType::Integer: AppendRaw(bytes, value.Integer()); break;
    case OzrDataType::Number:
    case OzrDataType::Date: AppendRaw(bytes, value.Number()); break;
    case OzrDataType::Fixed: AppendRaw(bytes, value.Fixed()); break;
    case OzrDataType::String:
    case OzrDataType::Object: AppendCounted(bytes, value.Text()); break;
    default: throw OzrException("asm error: type miss match");
    }
}

void AppendItem(std::string& bytes, int32_t value) {
    AppendRaw(bytes, static_cast<int16_t>(OzrDataType::Integer));
    AppendRaw(bytes, value);
}

void AppendItem(std::string& bytes, std::string_view value) {
    AppendRaw(bytes, static_cast<int16_t>(OzrDataType::String));
    AppendCounted(bytes, value);
}

void OzrLabels::Place(int label, const OzrAsmCode& code) {
    offsets_[static_cast<size_t>(label)] = static_cast<int32_t>(code.Size());
}

void OzrAsmCode::ResultToStack() {
    if (!endsWithPush_) Write(Op::PshR0);
}

void OzrAsmCode::ResultToR0() {
    if (endsWithPush_) Write(Op::PopR0);
}

void OzrAsmCode::Write(Op op) {
    AppendRaw(bytes_, static_cast<int16_t>(op));
    endsWithPush_ = op == Op::PshRx || op == Op::PshR0 || op == Op::PshR1;
}

void OzrAsmCode::PushCode(OzrAsmCode nested) {
    // The last byte is not written: readers put a zero there.
    if (nested.IsEmpty() || nested.bytes_.back() != 0) nested.Write(Op::Nop);
    nested.bytes_.pop_back();

    std::string head;
    AppendRaw(head, static_cast<int16_t>(Op::Psh));
    AppendRaw(head, static_cast<int16_t>(OzrDataType::Bytecode));
    AppendRaw(head, static_cast<uint32_t>(nested.Size()));
    nested.Prepend(head);
    ++nested.nesting_;
    nested.endsWithPush_ = true;
    Append(std::move(nested));
}

void OzrAsmCode::Append(OzrAsmCode&& other) {
    const size_t size = Size();
    for (Jump& jump : other.jumps_) jump.position += size;
    jumps_.insert(jumps_.end(), other.jumps_.begin(), other.jumps_.end());
    endsWithPush_ = other.endsWithPush_;
    usesSuper |= other.usesSuper;
    nesting_ = std::max(nesting_, other.nesting_);
    if (size < other.Size()) {
        other.Prepend(Bytes());
        std::swap(bytes_, other.bytes_);
        std::swap(start_, other.start_);
    } else {
        bytes_ += other.Bytes();
    }
}

void OzrAsmCode::Prepend(std::string_view bytes) {
    if (start_ < bytes.size()) {
        const size_t room = bytes.size() + Size();
        bytes_.insert(0, room, '\0');
        start_ += room;
    }
    start_ -= bytes.size();
    std::copy(bytes.begin(), bytes.end(), bytes_.begin() + static_cast<ptrdiff_t>(start_));
}

size_t OzrAsmCode::Reserve(Op op) {
    Write(op);
    return Reserve();
}

size_t OzrAsmCode::Reserve() {
    AppendItem(bytes_, 0);
    return Size() - sizeof(int32_t);
}

void OzrAsmCode::SetReserved(size_t position, int32_t value) {
    std::memcpy(&bytes_[start_ + position], &value, sizeof(value));
}

void OzrAsmCode::SetDistance(size_t position, size_t target) {
    SetReserved(position, static_cast<int32_t>(target - position - sizeof(int32_t)));
}

void OzrAsmCode::WriteJump(Op op, int label) {
    jumps_.push_back({Reserve(op), label});
}

bool OzrAsmCode::HasJumpTo(int label, JumpScope scope) const {
    return std::any_of(jumps_.begin() + static_cast<ptrdiff_t>(scope.firstJump), jumps_.end(),
                       [label](const Jump& jump) { return jump.label == label; });
}

bool OzrAsmCode::ResolveJumps(const OzrLabels& labels, JumpScope scope) {
    const auto resolve = [&](const Jump& jump) {
        if (jump.label < scope.firstLabel || labels.Offset(jump.label) == OzrLabels::notPlaced) return false;
        SetDistance(jump.position, static_cast<size_t>(labels.Offset(jump.label)));
        return true;
    };
    const auto first = jumps_.begin() + static_cast<ptrdiff_t>(scope.firstJump);
    jumps_.erase(std::remove_if(first, jumps_.end(), resolve), jumps_.end());
    return jumps_.size() == scope.firstJump;
}
