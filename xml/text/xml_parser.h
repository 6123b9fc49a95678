#pragma once

#include "platform/base/system/memory_load.h"
#include "xml/dom/xml_document.h"
#include "xml/dom/xml_ref.h"
#include "xml/text/sax_input_source.h"

#include <optional>

// Loads a document from text in UTF-8, UTF-16, ISO-8859-1, US-ASCII, EUC-JP or the native encoding. An
// xmlDOMException raised while the tree is built passes through.
template <class Text>
class xmlBasicParser {
public:
    xmlBasicParser() = default;
    xmlBasicParser(const xmlBasicParser&) = delete;
    xmlBasicParser& operator=(const xmlBasicParser&) = delete;
    virtual ~xmlBasicParser() = default;

    std::optional<plat::MemoryWatch> memory; // for texts of any size from anywhere
    // Texts and attributes get the control characters back whose pictures the writer puts there.
    bool restoresControls = false;

    // False when the text is refused; the error then tells why and where.
    bool Parse(saxInputSource& source);
    // The same for a file, by its name on disk; false without an error when it cannot be read.
    bool ParseFile(const std::string& diskName);
    // The loaded document; the caller gets the reference.
    [[nodiscard]] xmlBasicDocument<Text>* DetachDocument() { return document_.Detach(); }

    int errorCode() const { return errorCode_; } // expat's number
    int errorLine() const { return errorLine_; } // from 1
    int errorColumn() const { return errorColumn_; }
    std::string GetErrorText() const { return errorText_; }

private:
    class Builder;

    xmlRef<xmlBasicDocument<Text>> document_;
    int errorCode_ = 0;
    int errorLine_ = 0;
    int errorColumn_ = 0;
    std::string errorText_;
};

extern template class xmlBasicParser<std::string>;
extern template class xmlBasicParser<std::u16string>;
