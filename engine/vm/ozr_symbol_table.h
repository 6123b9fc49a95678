// The names that compiled code refers to by number, each with what it last meant where.
#pragma once

#include "engine/core/identity.h"
#include "engine/core/ozr_object.h"

#include <array>
#include <memory>
#include <vector>

// What a name means: an object, a member, a constant or a class.
struct OzrLookupAnswer {
    ReferenceKind kind = ReferenceKind::Unresolved;
    int32_t index = 0;            // of a member
    const void* target = nullptr; // the node, class or constant that the kind asks for

    bool IsFound() const { return kind != ReferenceKind::Unresolved; }
    OzrNode* Node() const { return static_cast<OzrNode*>(const_cast<void*>(target)); }
    bool IsFunction() const {
        return kind == ReferenceKind::Object && AsObject(Node())->Class().IsFunction();
    }
    void Store(OzrData& value) const; // as the reference, or the constant's value
};

// The answers for the last three objects on which a name was looked up. Each holds until the children of its
// object change; what the object's class offers never does.
class OzrLookupCache {
public:
    bool Find(const OzrObject& scope, OzrLookupAnswer& answer) {
        const uint32_t identity = scope.Identity(), version = scope.ChildrenVersion();
        for (size_t i = 0; i < entries_.size(); i++) {
            if (entries_[i].scope != identity || entries_[i].version != version) continue;
            if (i != 0) MoveToFront(i);
            answer = entries_[0].answer;
            return true;
        }
        return false;
    }
    void Store(const OzrObject& scope, const OzrLookupAnswer& answer);
    void Reset() { entries_ = {}; }

private:
    struct Entry {
        uint32_t scope = 0; // identities are never 0
        uint32_t version = 0;
        OzrLookupAnswer answer;
    };
    void MoveToFront(size_t position);

    std::array<Entry, 3> entries_;
};

struct OzrvmSymbol {
    explicit OzrvmSymbol(std::string_view text) : name(text), hash(HashName(name)) {}
    NameKey Key() const { return {name, hash}; }

    std::string name;
    uint32_t hash;
    mutable OzrLookupCache members, globals;
};

// Held by the frames, functions, classes and bindings whose code uses it.
class OzrvmSymbolTable : public std::enable_shared_from_this<OzrvmSymbolTable> {
public:
    // Only the machine that made the table keeps answers in it: classes are shared by contexts that run on
    // threads of their own.
    OzrvmSymbolTable(const void* owner, std::vector<OzrvmSymbol> symbols);

    const OzrvmSymbol& At(int32_t index) const { // throws when there is none
        if (static_cast<size_t>(index) >= symbols_.size()) [[unlikely]]
            ThrowMissing();
        return symbols_[static_cast<size_t>(index)];
    }
    size_t Size() const { return symbols_.size(); }
    bool IsOwnedBy(const void* machine) const { return owner_ == machine; }
    uint32_t Identity() const { return identity_.Get(); }
    uint32_t Module() const { return module_; } // later tables have higher numbers

private:
    [[noreturn]] static void ThrowMissing();

    std::vector<OzrvmSymbol> symbols_;
    const void* owner_;
    uint32_t module_;
    IdentityNumber identity_;
};
