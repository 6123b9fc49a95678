// Between a file's bytes and the editor's UTF-8, so that saving changes nothing but what was edited. It also
// knows the file as it was last read or saved, so that nobody else's version is written over unseen.
#pragma once

#include "designer/base/files/encodings.h"

struct RuntimeTarget;

struct FileForm {
    TextEncoding encoding;
    bool hasMark; // if the encoding has one
};

class FileText {
public:
    // The file as it was read or saved. encodingPlain asks for detection, which also goes by what XML and
    // HTML declare. Answers its text.
    std::string Read(std::string bytes, TextEncoding encoding);

    void Keep(std::string bytes) { bytes_ = std::move(bytes); } // of a file that is no text
    const std::string& Bytes() const { return bytes_; }

    // The same bytes in another encoding, which then holds for saving too.
    std::string Reinterpret(TextEncoding encoding);

    TextEncoding Encoding() const { return encoding_; }
    TextEncoding EncodingAsRead() const { return encodingAsRead_; }
    bool HasMark() const { return hasMark_; }

    // How to write the next version. A mark tells an encoding that the user has chosen.
    FileForm Form() const { return {encoding_, hasMark_ || encoding_ != encodingAsRead_}; }

    // In which encoding a script without a mark has to hold a new text.
    TextEncoding EncodingForScript(std::string_view utf8, const RuntimeTarget& target) const;

    // The same for any other text: XML and HTML can name theirs.
    TextEncoding EncodingForMarkup(std::string_view utf8) const;

    // Nothing but a script's line tells ISO-8859-1 from Shift_JIS. What did not decode before it was typed
    // has been ISO-8859-1 all along.
    bool IsMisread(TextEncoding encoding) const;

    // Lines that have not changed keep their bytes: also those that did not decode, and characters that
    // have a second code.
    EncodedText Encode(std::string_view utf8, TextEncoding encoding, bool withMark) const;

private:
    std::string bytes_;
    TextEncoding encoding_ = encodingSjis, encodingAsRead_ = encodingSjis;
    bool hasMark_ = false;
};

std::string_view ByteOrderMark(TextEncoding encoding); // empty for those that have none
