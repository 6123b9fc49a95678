#include "designer/base/texts/built_in_files.h"

std::string_view ReadBuiltIn(std::string_view path) {
    for (const DesignerFile& file : BuiltInFiles()) {
        if (file.path == path) return file.bytes;
    }
    return {};
}
