// The names that compiled code refers to by number, each with what it last meant where.
#pragma once

#include "engine/core/object/copied_shape.h"
#include "engine/core/object/identity.h"
#include "engine/core/object/object_layout.h"
#include "engine/core/object/ozr_object.h"

#include <algorithm>
#include <array>
#include <memory>
#include <span>
#include <vector>

class OzrFunctionObject;

// What a name means: an object, a member, a constant or a class. A member of a folded object is no object
// yet.
struct OzrLookupAnswer {
    ReferenceKind kind = ReferenceKind::Unresolved;
    int32_t index = 0;            // of a member
    const void* target = nullptr; // the node, class or constant that the kind asks for

    bool IsFound() const { return kind != ReferenceKind::Unresolved; }
    OzrNode* Node() const { return static_cast<OzrNode*>(const_cast<void*>(target)); }
    bool IsFunction() const {
        if (kind == ReferenceKind::Member)
            return AsObject(Node())->Layout()->Members()[static_cast<size_t>(index)].function.get();
        return kind == ReferenceKind::Object && AsObject(Node())->Class().IsFunction();
    }
    // A child, or a member of the folded object itself.
    bool IsMemberOf(const OzrObject& object) const {
        return kind == ReferenceKind::Member ||
               (kind == ReferenceKind::Object && Node()->Parent() == &object);
    }
    void Store(OzrData& value) const; // as the reference, or the constant's value
};

// The last three answers for a name, by the shape of the object that was asked.
class OzrLookupCache {
public:
    bool Find(const OzrObject& scope, OzrLookupAnswer& answer) const {
        for (const Entry& entry : entries_) {
            if (entry.shape != scope.GetShape()) continue;
            answer = entry.answer;
            if (!answer.target && answer.kind == ReferenceKind::Object)
                answer = {answer.kind, 0, ChildAt(scope, answer.index)};
            else if (!answer.target)
                answer.target = static_cast<const OzrNode*>(&scope);
            return true;
        }
        return false;
    }
    void Store(const OzrObject& scope, OzrLookupAnswer answer);

private:
    struct Entry {
        Shape shape = 0;
        OzrLookupAnswer answer; // without a target: a member of the object itself, or its child at the index
    };

    std::array<Entry, 3> entries_;
};

// What a name last meant, by the shape of the object that was asked: a loop often meets objects of several
// classes.
template <class Meaning>
class MeaningByShape {
public:
    const Meaning* Find(Shape shape) const {
        for (const Entry& entry : entries_)
            if (entry.shape == shape) return &entry.meaning;
        return nullptr;
    }
    void Store(Shape shape, const Meaning& meaning) {
        auto place = std::ranges::find(entries_, shape, &Entry::shape);
        if (place == entries_.end()) {
            std::ranges::move_backward(entries_.begin(), entries_.end() - 1, entries_.end());
            place = entries_.begin();
        }
        *place = {shape, meaning};
    }

private:
    struct Entry {
        Shape shape = 0;
        Meaning meaning{};
    };
    std::array<Entry, 4> entries_;
};

struct OzrvmSymbol {
    explicit OzrvmSymbol(std::string_view text) : name(text), hash(HashName(name)) {}
    NameKey Key() const { return {name, hash}; }

    // What the name last meant among the members of an object, for all objects of that shape: the function
    // that was called, and the child or, of a folded object, the field.
    struct Member {
        OzrObject* child = nullptr;
        int32_t field = 0;
    };

    // What it last meant around an object, as long as there is no new shape at all.
    struct Around {
        const OzrObject* scope = nullptr; // none: there was nothing around
        Shape last = 0;
        OzrLookupAnswer answer;
    };

    std::string name;
    uint32_t hash;
    mutable OzrLookupCache members, globals;
    mutable Around around;
    mutable MeaningByShape<OzrFunctionObject*> function;
    mutable MeaningByShape<Member> member;
};

// Held by the frames, functions, classes and bindings whose code uses it.
class OzrvmSymbolTable : public std::enable_shared_from_this<OzrvmSymbolTable> {
public:
    // Only the machine that made the table keeps answers in it: classes are shared by contexts that run on
    // threads of their own.
    OzrvmSymbolTable(const void* owner, std::vector<OzrvmSymbol> symbols, std::string origin);
    // For code that is about to declare its own.
    static std::shared_ptr<const OzrvmSymbolTable> Empty(std::string origin) {
        return std::make_shared<OzrvmSymbolTable>(nullptr, std::vector<OzrvmSymbol>(), std::move(origin));
    }

    const OzrvmSymbol& At(int32_t index) const { // throws when there is none
        if (static_cast<size_t>(index) >= all_.size()) [[unlikely]]
            ThrowMissing();
        return all_[static_cast<size_t>(index)];
    }
    size_t Size() const { return all_.size(); }
    bool IsOwnedBy(const void* machine) const { return owner_ == machine; }
    uint32_t Identity() const { return identity_.Get(); }
    uint32_t Module() const { return module_; } // later tables have higher numbers
    // The URL on a server whose script has loaded or evaluated this code; empty when none has. All that the
    // code defines keeps the table, and so the origin.
    const std::string& Origin() const { return origin_; }

private:
    [[noreturn]] static void ThrowMissing();

    const std::vector<OzrvmSymbol> symbols_;
    const std::span<const OzrvmSymbol> all_{symbols_}; // which counts them without a division
    std::string origin_;
    const void* owner_;
    uint32_t module_;
    IdentityNumber identity_;
};
