#include "designer/script/text/neighbour.h"

#include "designer/script/text/ozr_script_document.h"
#include "engine/core/classes/name_key.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

bool StandsInPath(char letter) {
    return std::isalnum(static_cast<unsigned char>(letter)) || static_cast<unsigned char>(letter) >= 0x80 ||
           std::string_view("_.^/$").find(letter) != std::string_view::npos;
}

std::string_view FirstNameOfPath(std::string_view text, size_t end) {
    size_t begin = std::min(end, text.size());
    while (begin > 0 && StandsInPath(text[begin - 1])) begin--;
    const std::string_view path = text.substr(begin, end - begin);
    return path.substr(0, path.find('.'));
}

} // namespace

std::optional<std::string> FindNeighbour(const OzrScriptDocument& script, size_t offset) {
    const std::string_view name = FirstNameOfPath(script.Text(), offset);
    const Definition* object = script.FindDefinitionAt(offset);
    if (name.empty() || !object) return {};
    const std::string key = plat::NarrowFromUtf8(name);
    std::string way;
    for (; object; object = object->parent, way += "^.") {
        const Definition* found = OzrScriptDocument::FindChildDefinition(*object, key);
        if (!found) continue;
        if (way.empty() || found->kind != Definition::Kind::Object) return {};
        return (object->parent ? way : "//.") + std::string(name);
    }
    return {};
}
