#include "engine/text/euc_triples.h"

#include "engine/text/japanese_codes.h"
#include "platform/base/text/codepage.h"

#include <string>
#include <unordered_map>

namespace {

constexpr int eucPage = 51932;

class Triples {
public:
    Triples() {
        for (int row = 0xA2; row <= 0xF4; ++row)
            for (int cell = 0xA1; cell <= 0xFE; ++cell)
                codes_ += {'\x8F', static_cast<char>(row), static_cast<char>(cell), '\n'};
        const std::u16string characters = plat::FromCodePage(codes_, eucPage).value_or(u"");
        for (size_t at = 0, begin = 0; at < codes_.size(); at += eucTripleLength + 1) {
            const size_t end = characters.find(u'\n', begin);
            if (end == characters.npos) return;
            if (end == begin + 1)
                Add(std::string_view(codes_).substr(at, eucTripleLength), characters[begin]);
            begin = end + 1;
        }
    }

    char16_t CharacterOf(std::string_view code) const {
        const auto found = characters_.find(code);
        return found == characters_.end() ? u'\0' : found->second;
    }

    std::string_view CodeOf(char16_t character) const {
        const auto found = codeOf_.find(character);
        return found == codeOf_.end() ? std::string_view() : found->second;
    }

private:
    void Add(std::string_view code, char16_t character) {
        characters_[code] = character;
        const auto narrow = plat::ToNarrowExact({&character, 1});
        if (!narrow || SjisToEuc(*narrow).size() == eucTripleLength) codeOf_[character] = code;
    }

    std::string codes_; // the others look into it
    std::unordered_map<std::string_view, char16_t> characters_;
    std::unordered_map<char16_t, std::string_view> codeOf_;
};

const Triples& AllTriples() {
    static const Triples triples;
    return triples;
}

} // namespace

char16_t CharacterOfEucTriple(std::string_view bytes) {
    return bytes.starts_with('\x8F') ? AllTriples().CharacterOf(bytes.substr(0, eucTripleLength)) : u'\0';
}

std::string_view EucTripleOf(char32_t character) {
    return character < 0x80 || character > 0xFFFF ? std::string_view()
                                                  : AllTriples().CodeOf(static_cast<char16_t>(character));
}
