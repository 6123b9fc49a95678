// The help texts of a package, its classes and their members in the user's language, for the designer.
#pragma once

#include "engine/lang/ozr_lang_context.h"
#include "xml/dom/xml_document.h"
#include "xml/dom/xml_ref.h"

class PackageDescriptions {
public:
    enum class Member { Property, Method, Event }; // static methods are methods

    // From the file "PACKAGE_def.xml" of the language, or the English one. Without one all texts are empty.
    PackageDescriptions(const OzrLangContext& language, const std::string& package);
    // From an element of another document: an archive's or a plug-in's.
    PackageDescriptions(xmlRef<xmlDocument> document, const xmlNode& package)
        : document_(std::move(document)), package_(&package) {}

    std::string OfPackage() const;
    std::string OfClass(std::string_view name) const;
    std::string OfMember(std::string_view className, Member kind, std::string_view name,
                         bool isOverload = false) const;

    // Null when there is none.
    const xmlNode* PackageElement() const { return package_; }
    const xmlNode* FindClass(std::string_view name) const;

private:
    xmlRef<xmlDocument> document_;
    const xmlNode* package_ = nullptr; // in the document
};
