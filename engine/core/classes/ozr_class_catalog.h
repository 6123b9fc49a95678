// The built-in classes, constants, literal types and operators for one edition and API word: built once from
// the rooms' tables, shared by all contexts, never changed afterwards.
#pragma once

#include "engine/core/classes/ozr_class_descriptor.h"

#include <deque>

class OzrClassCatalog {
public:
    // A factory that one edition has in place of the table's own.
    struct Override {
        const char* className;
        OzrObjectFactory factory;
    };

    // Packages and overrides are told apart by address: they are tables that live as long as the program.
    static std::shared_ptr<const OzrClassCatalog> Get(Edition edition, uint16_t apiWord,
                                                      std::span<const OzrPackageEntry* const> packages,
                                                      std::span<const Override> overrides = {});
    OzrClassCatalog(Edition edition, uint16_t apiWord, std::span<const OzrPackageEntry* const> packages,
                    std::span<const Override> overrides);

    Edition GetEdition() const { return edition_; }
    uint16_t ApiWord() const { return apiWord_; }

    const OzrClassDescriptor* FindClass(const NameKey& name) const;
    const OzrClassDescriptor* FindAnyClass(const NameKey& name) const; // hidden ones too
    const OzrConstantEntry* FindConstant(const NameKey& name) const;
    const std::vector<std::unique_ptr<OzrPackageDescriptor>>& Packages() const { return packages_; }
    const std::vector<std::unique_ptr<OzrClassDescriptor>>& Classes() const { return classes_; } // hidden too
    std::span<const OzrLiteralTypeEntry* const> LiteralTypes() const { return literalTypes_; }
    std::span<const OzrOperatorEntry* const> Operators() const { return operators_; }

private:
    void AddPackage(const OzrPackageEntry& row);
    void AddClass(const OzrClassEntry& row, const OzrPackageDescriptor& package);
    void AddValues(const OzrClassEntry& row, const OzrPropertyEntry& property);
    void AddConstant(const OzrConstantEntry& row, ApiRange declared);
    std::vector<const OzrClassEntry*> LineOf(const OzrClassEntry& row) const;
    void Resolve(OzrClassDescriptor& each) const;
    const OzrOperatorEntry* FindIndexOperator(const OzrClassDescriptor& each) const;

    Edition edition_;
    uint16_t apiWord_;
    std::vector<std::unique_ptr<OzrPackageDescriptor>> packages_;
    std::vector<const OzrClassEntry*> rows_; // of all classes, before their descriptors exist
    std::vector<std::unique_ptr<OzrClassDescriptor>> classes_;
    PositionIndex classNames_; // of rows and classes alike
    struct Constant {
        const OzrConstantEntry* row;
        uint32_t hash;
        bool exists; // for the API word
    };
    std::vector<Constant> constants_;
    PositionIndex constantNames_;
    std::deque<OzrConstantEntry> eventCodes_;
    std::vector<const OzrLiteralTypeEntry*> literalTypes_;
    std::vector<const OzrOperatorEntry*> operators_;
};
