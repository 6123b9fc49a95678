// The text of a script's file, read as the runtime reads it.
#pragma once

#include "designer/base/files/encodings.h"
#include "designer/script/classes/ozr_class_manager_d.h"

// Bytes that are no text in the runtime's encoding are read in the one that they seem to have.
TextEncoding EncodingOfScript(std::string_view bytes, RuntimeTarget target);

// In which encoding a file without a mark has to hold the text: as before, unless its "#encoding" is another
// than in the old one.
TextEncoding EncodingForScript(std::string_view text, std::string_view old, TextEncoding before,
                               RuntimeTarget target);

// UTF-8 with no mark to say so: the runtime reads it as Shift_JIS.
bool LacksMark(std::string_view bytes, RuntimeTarget target);

inline std::string ReadScript(std::string_view bytes, RuntimeTarget target) {
    return ConvertTextToUtf8(bytes, EncodingOfScript(bytes, target)).utf8;
}
