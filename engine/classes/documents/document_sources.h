// Where documents get their text from, and where they write it: other objects, URLs, literal blocks.
#pragma once

#include "engine/core/object/ozr_object.h"

#include <optional>

// Null unless the object's class has the method and demands just so many arguments.
const OzrMethodEntry* FindStreamMethod(const OzrObject& stream, const char* name, int arguments);

// An object that a script hands over to be read or written: a file, a converter, a response.
class DocumentStream {
public:
    // Has an object unless the argument is something else, a function or deleted.
    DocumentStream(IOzrContext& context, OzrData argument);
    explicit operator bool() const { return static_cast<bool>(object_); }

    const std::string& ClassName() const { return object_->Class().Name(); }
    const std::string& Name() const { return object_->Name(); }

    const OzrMethodEntry* FindMethod(const char* name, int arguments) const {
        return FindStreamMethod(*object_, name, arguments);
    }

    // All are false when the call fails, with the error that it raised. A null result is no text.
    bool Read(const OzrMethodEntry& method, std::optional<std::string>& text);
    bool Write(const OzrMethodEntry& method, std::string_view text);
    bool Finish(); // after the last text

private:
    NodeRef<OzrObject> object_;
};

// What a script reads is in Shift_JIS, unless it begins with a byte-order mark.
std::string TextOfBytes(std::string bytes);

// What the first argument, a URL, leads to; with more of them they are posted. None with an error pending.
struct FetchedDocument {
    std::string bytes, charset;
    std::string Text() const; // narrow
};
std::optional<FetchedDocument> FetchDocument(OzrObject& document, std::span<OzrData> arguments);

// A literal block of a script: csv (names) { text }
struct LiteralBlock {
    explicit LiteralBlock(const OzrData& literal);

    std::vector<std::string> names;
    std::string text;
};
