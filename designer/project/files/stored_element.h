#pragma once

#include "xml/dom/xml_forward.h"

#include <QString>
#include <memory>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

using StoredAttributes = std::vector<std::pair<QString, QString>>;

// An element of one of the designer's XML files, or none: asking that for anything finds nothing.
class StoredElement {
public:
    // The document itself; none when the bytes are no XML, which then fails in that line.
    static StoredElement Parse(std::string_view bytes, int* badLine = nullptr);

    explicit operator bool() const { return node_ != nullptr; }

    QString Name() const;
    std::optional<QString> Attribute(const char* name) const;
    QString Value(const char* name) const { return Attribute(name).value_or(QString()); }
    int Number(const char* name) const; // 0 when there is none
    StoredAttributes Attributes() const;
    QString Text() const;

    std::vector<StoredElement> Children() const;
    // At any depth, in the order of the file.
    StoredElement First(const char* name) const;
    std::vector<StoredElement> All(const char* name) const;

private:
    StoredElement At(xmlNodeW* node) const;
    xmlNodeW* NextNamed(xmlNodeW* after, const char* name) const;

    std::shared_ptr<xmlNodeW> document_;
    xmlNodeW* node_ = nullptr;
};
