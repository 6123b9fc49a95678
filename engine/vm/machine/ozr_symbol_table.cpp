#include "engine/vm/machine/ozr_symbol_table.h"

#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/value/ozr_exception.h"

#include <algorithm>

void OzrLookupAnswer::Store(OzrData& value) const {
    switch (kind) {
    case ReferenceKind::Constant:
        value = OzrClassManager::MakeConstantValue(*static_cast<const OzrConstantEntry*>(target));
        return;
    case ReferenceKind::Descriptor: value.SetClass(static_cast<const OzrClassDescriptor*>(target)); return;
    case ReferenceKind::StaticMethod:
        value.SetStaticMethod(static_cast<const OzrClassDescriptor*>(target), index);
        return;
    case ReferenceKind::Member: value.SetReference(&AsObject(Node())->MakeMember(index)); return;
    default: value.SetReference(Node(), kind, index);
    }
}

void OzrLookupCache::Store(const OzrObject& scope, OzrLookupAnswer answer) {
    if (answer.target == static_cast<const OzrNode*>(&scope)) {
        answer.target = nullptr;
    } else if (answer.kind == ReferenceKind::Object && IsOfCopies(scope.GetShape())) {
        constexpr int32_t farthest = 16; // the others are found by their hash
        answer.index = PositionOfChild(*answer.Node());
        if (answer.index > farthest) return;
        answer.target = nullptr;
    }
    std::move_backward(entries_.begin(), entries_.end() - 1, entries_.end());
    entries_[0] = {scope.GetShape(), answer};
}

OzrvmSymbolTable::OzrvmSymbolTable(const void* owner, std::vector<OzrvmSymbol> symbols, std::string origin)
    : symbols_(std::move(symbols)), origin_(std::move(origin)), owner_(owner) {
    static std::atomic<uint32_t> last{0};
    module_ = ++last;
}

void OzrvmSymbolTable::ThrowMissing() {
    throw OzrException("symbol table: no such symbol");
}
