#include "engine/io/formats/json_text.h"

#include "engine/text/half_characters.h"
#include "platform/base/system/memory_load.h"
#include "platform/base/text/ascii.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"

#include <algorithm>
#include <cmath>

namespace {

enum class Token { End, BeginObject, EndObject, BeginArray, EndArray, Colon, Comma, Text, Value, Wrong };

int HexDigit(char16_t c) {
    if (c >= '0' && c <= '9') return c - '0';
    const char16_t letter = c | 0x20;
    return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

using plat::IsDigit;

class Lexer {
public:
    explicit Lexer(std::u16string_view text) : text_(text.substr(0, text.find(u'\0'))) {}
    size_t Position() const { return at_; }

    Token Next() {
        at_ = std::min(text_.find_first_not_of(u" \t\r\n", at_), text_.size());
        if (at_ == text_.size()) return Token::End;
        const char16_t first = text_[at_];
        if (first == '"') return ReadText();
        if (first == '-' || IsDigit(first)) return ReadNumber();
        switch (first) {
        case '{': return at_++, Token::BeginObject;
        case '}': return at_++, Token::EndObject;
        case '[': return at_++, Token::BeginArray;
        case ']': return at_++, Token::EndArray;
        case ':': return at_++, Token::Colon;
        case ',': return at_++, Token::Comma;
        default: return ReadWord();
        }
    }

    OzrData value; // of the last text or value

private:
    Token ReadWord() {
        const std::u16string_view rest = text_.substr(at_);
        const auto takes = [&](std::u16string_view word) {
            if (!rest.starts_with(word)) return false;
            at_ += word.size();
            return true;
        };
        if (takes(u"null"))
            value.SetNull();
        else if (takes(u"true"))
            value.SetInteger(1);
        else if (takes(u"false"))
            value.SetInteger(0);
        else
            return Token::Wrong;
        return Token::Value;
    }

    // Signs and letters that do not belong to a number are passed over.
    Token ReadNumber() {
        std::string digits;
        for (; at_ < text_.size(); at_++) {
            const char16_t c = text_[at_];
            if (!IsDigit(c) && c != '+' && c != '-' && c != '.' && c != 'E' && c != 'e') break;
            digits += static_cast<char>(c);
        }
        const double number = plat::ParseDouble(digits);
        if (!std::isfinite(number)) return Token::Wrong;
        value.SetNumber(number);
        return Token::Value;
    }

    Token ReadText() {
        at_++;
        wide_.clear();
        bool isAscii = true;
        for (;;) {
            if (at_ == text_.size()) return Token::Wrong;
            char16_t c = text_[at_++];
            if (c == '"') break;
            if (c < 32 || (c == '\\' && !ReadEscape(c))) return Token::Wrong;
            isAscii &= c < 0x80;
            wide_ += c;
        }
        value.SetString(isAscii ? std::string(wide_.begin(), wide_.end()) : plat::ToNarrow(wide_));
        return Token::Text;
    }

    bool ReadEscape(char16_t& c) {
        if (at_ == text_.size()) return false;
        c = text_[at_++];
        constexpr std::string_view letters = "bfnrt", meant = "\b\f\n\r\t";
        if (c == '"' || c == '/' || c == '\\') return true;
        if (c == 'u') return ReadCode(c);
        const size_t found = c < 0x80 ? letters.find(static_cast<char>(c)) : letters.npos;
        if (found == letters.npos) return false;
        c = static_cast<char16_t>(meant[found]);
        return true;
    }

    bool ReadCode(char16_t& c) {
        int code = 0;
        for (int i = 0; i < 4; i++, at_++) {
            const int digit = at_ < text_.size() ? HexDigit(text_[at_]) : -1;
            if (digit < 0) return false;
            code = code * 16 + digit;
        }
        c = static_cast<char16_t>(code);
        return true;
    }

    std::u16string_view text_;
    size_t at_ = 0;
    std::u16string wide_;
};

class Reader {
public:
    Reader(std::u16string_view text, JsonSink& sink) : lexer_(text), sink_(sink) {}

    JsonReadResult Read() {
        const Token first = lexer_.Next();
        if (first == Token::End) return {};
        const bool isNested = first == Token::BeginObject || first == Token::BeginArray;
        JsonError error = isNested ? ReadValue(first, 1) : JsonError::UnexpectedSymbol;
        if (error == JsonError::None && lexer_.Next() != Token::End) error = JsonError::UnexpectedSymbol;
        return {error, error == JsonError::None ? 0 : lexer_.Position()};
    }

private:
    JsonError ReadValue(Token token, int level) {
        memory_.Grow();
        switch (token) {
        case Token::Text:
        case Token::Value: sink_.Value(lexer_.value); return JsonError::None;
        case Token::BeginObject:
        case Token::BeginArray: break;
        default: return JsonError::InvalidValue;
        }
        if (level > mostJsonLevels) return JsonError::InvalidValue;
        const bool isArray = token == Token::BeginArray;
        sink_.Begin(isArray);
        const JsonError error = isArray ? ReadElements(level) : ReadMembers(level);
        sink_.End();
        return error;
    }

    // A comma may stand behind the last member.
    JsonError ReadMembers(int level) {
        for (;;) {
            Token token = lexer_.Next();
            if (token == Token::EndObject) return JsonError::None;
            if (token != Token::Text) return JsonError::InvalidName;
            sink_.Name(std::string(lexer_.value.Text()));
            if (lexer_.Next() != Token::Colon) return JsonError::NoColon;
            if (const JsonError error = ReadValue(lexer_.Next(), level + 1); error != JsonError::None)
                return error;
            token = lexer_.Next();
            if (token == Token::EndObject) return JsonError::None;
            if (token != Token::Comma) return JsonError::ObjectNotComplete;
        }
    }

    JsonError ReadElements(int level) {
        Token token = lexer_.Next();
        if (token == Token::EndArray) return JsonError::None;
        for (;; token = lexer_.Next()) {
            if (const JsonError error = ReadValue(token, level + 1); error != JsonError::None) return error;
            token = lexer_.Next();
            if (token == Token::EndArray) return JsonError::None;
            if (token != Token::Comma) return JsonError::ArrayNotComplete;
        }
    }

    Lexer lexer_;
    JsonSink& sink_;
    plat::MemoryWatch memory_;
};

} // namespace

JsonReadResult ReadJson(std::u16string_view text, JsonSink& sink) {
    return Reader(text, sink).Read();
}

void JsonWriter::Separate() {
    if (!std::exchange(followsName_, false) && !levels_.empty() &&
        !std::exchange(levels_.back().isEmpty, false))
        text += ", ";
}

bool JsonWriter::Begin(bool isArray) {
    if (levels_.size() >= mostJsonLevels) return false;
    Separate();
    levels_.push_back({isArray, true});
    text += isArray ? "[ " : "{ ";
    return true;
}

void JsonWriter::End() {
    text += levels_.back().isArray ? " ]" : " }";
    levels_.pop_back();
}

void JsonWriter::Name(std::string_view name) {
    Separate();
    Quote(name);
    text += " : ";
    followsName_ = true;
}

void JsonWriter::Value(const OzrData& value) {
    Separate();
    switch (value.Type()) {
    case OzrDataType::String:
    case OzrDataType::ByteString: return Quote(value.Text());
    case OzrDataType::Date: return Quote(value.GetText());
    case OzrDataType::Number: text += std::isfinite(value.Number()) ? value.GetText() : "null"; return;
    case OzrDataType::Boolean:
    case OzrDataType::Integer:
    case OzrDataType::Fixed: text += value.GetText(); return;
    default: text += "null";
    }
}

void JsonWriter::Quote(std::string_view bytes) {
    const std::optional<std::string> mended = MendUnlessUtf8(bytes);
    if (mended) bytes = *mended;
    text += '"';
    for (size_t at = 0; at < bytes.size();) {
        const size_t length = plat::CharLength(bytes, at);
        const char c = bytes[at];
        constexpr std::string_view special = "\"\\\b\f\n\r\t", letters = "\"\\bfnrt";
        if (const size_t found = special.find(c); length == 1 && found != special.npos) {
            text.append("\\").append(1, letters[found]);
        } else if (length == 1 && static_cast<unsigned char>(c) < 0x20) {
            constexpr std::string_view digits = "0123456789abcdef";
            text.append("\\u00").append(1, digits[c >> 4 & 15]).append(1, digits[c & 15]);
        } else {
            text.append(bytes.substr(at, length));
        }
        at += length;
    }
    text += '"';
}
