// Everything that a script can name: packages, classes, constants, literal types, operators.
#pragma once

#include "engine/core/ozr_class_descriptor.h"

#include <functional>

enum class Edition : uint8_t { Run, Design };

// The built-in part for one edition and API word: built once, shared, never changed afterwards.
class OzrClassCatalog {
public:
    // Factories and rows that one edition has in place of the tables' own.
    struct Override {
        const char* className;
        OzrObjectFactory factory;
    };

    static std::shared_ptr<const OzrClassCatalog> Get(Edition edition, uint16_t apiWord,
                                                      std::span<const OzrPackageEntry* const> packages,
                                                      std::span<const Override> overrides = {});
    ~OzrClassCatalog();

private:
    friend class OzrClassManager;
    OzrClassCatalog();
    struct Tables;
    std::unique_ptr<Tables> tables_;
};

class OzrClassManager {
public:
    OzrClassManager(std::shared_ptr<const OzrClassCatalog> catalog, Edition edition, uint16_t apiWord);
    virtual ~OzrClassManager();

    uint16_t ApiWord() const { return apiWord_; }
    Edition GetEdition() const { return edition_; }
    bool mobile = false; // the project's compatibility flag

    // The three rules that read the API word.
    bool CountsBytes() const; // text positions are bytes, not characters
    bool HasUtf8Mode() const;
    bool HasClassKeywords() const; // package, class, extends, instanceof

    const OzrPackageDescriptor* FindPackage(std::string_view name) const;
    const OzrClassDescriptor* FindClass(std::string_view name) const;
    OzrData GetConstant(std::string_view name, bool hasDebugger = false) const; // undefined when absent
    const OzrLiteralTypeEntry* FindLiteralType(std::string_view tag) const;
    const OzrOperatorEntry* FindOperator(int opcode, std::string_view className,
                                         std::string_view operand) const;
    void ForEachOperator(int opcode,
                         const std::function<bool(const OzrOperatorEntry&)>& visit) const; // true ends it
    void
    ForEachClass(const std::function<void(const OzrClassDescriptor&)>& visit) const; // in registration order
    void ForEachPackage(const std::function<void(const OzrPackageDescriptor&)>& visit) const;
    static OzrData MakeConstantValue(const OzrConstantEntry& row);

    // Classes and packages that scripts and plug-ins add; UnloadPackages takes them out again.
    OzrPackageDescriptor& RegisterPackage(std::unique_ptr<OzrPackageDescriptor> package);
    OzrClassDescriptor& RegisterClass(OzrPackageDescriptor& package,
                                      std::unique_ptr<OzrClassDescriptor> added);
    virtual void UnloadPackages();

    void DumpClassMap(std::FILE* file) const;

    // The designer's managers know a project's classes and references.
    virtual void LoadProjectReferences(std::string_view /*archiveUrl*/, const void* /*document*/) {}

private:
    struct Added;
    std::shared_ptr<const OzrClassCatalog> catalog_;
    std::unique_ptr<Added> added_;
    Edition edition_;
    uint16_t apiWord_;
};
