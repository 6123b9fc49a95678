// The text tables, icons and help pages that are built into the program.
#pragma once

#include <span>
#include <string_view>

struct DesignerFile {
    std::string_view path; // in the sources: "lang/designer/base.tsv"
    std::string_view bytes;
};

std::span<const DesignerFile> BuiltInFiles();

// Also for the files in a room's folder "data". Empty when there is none.
std::string_view ReadBuiltIn(std::string_view path);
