// Who reads what. Objects are known by their path: the next one at a path gets the readers of the former one.
// All elements of an array have one path, so each has a place of its own beside the one that they share.
#pragma once

#include "engine/core/object/ozr_object.h"

#include <memory>
#include <set>
#include <unordered_map>

class OzrContext;
class OzrTrigger;

// What is read of an object: a property, by its number, or one of these.
namespace Aspect {
constexpr int Presence = -1;          // whether there is anything at all
constexpr int Children = 0xFFFF;      // which objects it has, as its methods may answer
constexpr int WithElements = 1 << 16; // and a property's number: that of all elements too
constexpr int Position = 1 << 17;     // and a number: which element of the array stands there
} // namespace Aspect

// Stays for as long as a binding reads or writes it, or something below it.
class ReaderPlace : public std::enable_shared_from_this<ReaderPlace> {
public:
    using Ref = std::shared_ptr<ReaderPlace>;
    using NameCounts = std::unordered_map<uint32_t, int>; // by hash

    ReaderPlace(NameCounts& names, Ref parent, std::string_view name, uint32_t element);
    ~ReaderPlace();
    ReaderPlace(const ReaderPlace&) = delete;
    ReaderPlace& operator=(const ReaderPlace&) = delete;

    ReaderPlace* FindChild(const NameKey& name) const;
    ReaderPlace* FindElement(uint32_t identity) const;
    Ref Child(const NameKey& name); // made when it is missing
    Ref Element(uint32_t identity);

    struct Reader {
        int aspect;
        OzrTrigger* trigger;
    };
    struct InOrder { // among those who read the same, by the age of the binding
        using is_transparent = void;
        bool operator()(const Reader& left, const Reader& right) const;
        bool operator()(const Reader& reader, int aspect) const { return reader.aspect < aspect; }
    };
    std::set<Reader, InOrder> readers;
    int writers = 0; // bindings that give their value to what stands here

    using Visit = std::function<void(OzrTrigger&)>;
    void ForEachReader(int first, int behind, const Visit& visit) const;
    void ForEachReaderBelow(bool isShared, int first, const Visit& visit) const; // and here

private:
    NameCounts& names_;
    const Ref parent_;
    const std::string name_;
    const uint32_t hash_, element_;                            // 0: named
    std::unordered_multimap<uint32_t, ReaderPlace*> children_; // by the hashes of their names
    std::unordered_map<uint32_t, ReaderPlace*> elements_;
};

class ReaderPlaces {
public:
    explicit ReaderPlaces(OzrContext& context);

    ReaderPlace::Ref At(const OzrObject& object); // null for what hangs in no tree of the context
    // False: surely nobody reads or writes the object. It takes its name only, not its path.
    bool MayKnow(const OzrObject& object) const { return names_.contains(object.Key().hash); }

    // Those whom the change of a property concerns, or of all properties in the object and below it.
    void ForEachReader(const OzrObject& object, int property, const ReaderPlace::Visit& visit) const;
    // Those who have looked for it or something in it, or read that: it comes or goes.
    void ForEachSeeker(const OzrObject& object, const ReaderPlace::Visit& visit) const;
    // Those who ask for the number of elements, or for what stands where this one does or behind it.
    void ForEachReaderOfOrder(const OzrObject& element, const ReaderPlace::Visit& visit) const;

private:
    struct Found {
        const ReaderPlace* place;
        bool isShared; // with the other elements of an array
    };
    std::vector<Found> Find(const OzrObject& object) const;
    bool IsTop(const OzrObject& object) const;

    OzrContext& context_;
    ReaderPlace::NameCounts names_;
    const ReaderPlace::Ref top_;
};
