// Everything that a script can name: packages, classes, constants, literal types, operators.
#pragma once

#include "engine/core/classes/ozr_class_catalog.h"

#include <array>
#include <functional>
#include <mutex>

// The classes of one context: the built-in ones, and those that its scripts and plug-ins add. Looking up
// takes no lock and may happen on any thread at any time; only UnloadPackages needs all others to be away.
class OzrClassManager {
public:
    explicit OzrClassManager(std::shared_ptr<const OzrClassCatalog> catalog);
    virtual ~OzrClassManager();
    OzrClassManager(const OzrClassManager&) = delete;
    OzrClassManager& operator=(const OzrClassManager&) = delete;

    uint16_t ApiWord() const { return catalog_->ApiWord(); }
    Edition GetEdition() const { return catalog_->GetEdition(); }
    bool mobile = false; // the project's compatibility flag

    // The three rules that read the API word.
    bool AllowsByteUnits() const;  // text functions may be asked to count bytes
    bool HasCharacterMode() const; // text positions are characters, URLs are UTF-8
    bool HasClassKeywords() const; // package, class, extends, instanceof

    // Another one when a class comes, or all go: what is known of names holds as long as it stays.
    Shape GetShape() const { return shape_.load(std::memory_order_relaxed); }

    const OzrPackageDescriptor* FindPackage(std::string_view name) const;
    const OzrClassDescriptor* FindClass(const NameKey& name) const;
    // For objects that the engine makes itself: the API word only limits the names in scripts.
    const OzrClassDescriptor* FindClassToMake(const NameKey& name) const;
    OzrData GetConstant(const NameKey& name, bool hasDebugger = false) const; // undefined when absent
    const OzrLiteralTypeEntry* FindLiteralType(std::string_view tag) const;
    const OzrOperatorEntry* FindOperator(int opcode, std::string_view className,
                                         std::string_view operand) const;
    void ForEachOperator(int opcode,
                         const std::function<bool(const OzrOperatorEntry&)>& visit) const; // true ends it
    // Both in the order of registration; classes only when they exist for the API word.
    void ForEachClass(const std::function<void(const OzrClassDescriptor&)>& visit) const;
    void ForEachPackage(const std::function<void(const OzrPackageDescriptor&)>& visit) const;
    static OzrData MakeConstantValue(const OzrConstantEntry& row);

    // Classes and packages that scripts and plug-ins add; UnloadPackages takes them out again.
    virtual OzrPackageDescriptor& RegisterPackage(std::unique_ptr<OzrPackageDescriptor> package);
    virtual OzrClassDescriptor& RegisterClass(const OzrPackageDescriptor& package,
                                              std::unique_ptr<OzrClassDescriptor> added);
    virtual void UnloadPackages();

    void DumpClassMap(std::FILE* file) const;

    // The designer's managers know a project's classes and references.
    virtual void LoadProjectReferences(std::string_view /*archiveUrl*/, const void* /*document*/) {}

private:
    std::vector<const OzrClassDescriptor*> AllClasses() const; // those of other API words too

    // Only ever grows at its heads, so that it can be read while it grows.
    struct AddedClass {
        std::unique_ptr<OzrClassDescriptor> descriptor;
        AddedClass* nextInBucket;
        AddedClass* previous;
    };

    const std::shared_ptr<const OzrClassCatalog> catalog_;
    std::array<std::atomic<AddedClass*>, 32> buckets_{};
    std::atomic<AddedClass*> lastAdded_{nullptr};
    std::atomic<Shape> shape_{NewShape()};
    mutable std::mutex packagesLock_; // also held to add a class
    std::vector<std::unique_ptr<OzrPackageDescriptor>> packages_;
};
