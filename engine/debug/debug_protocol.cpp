#include "engine/debug/debug_protocol.h"

#include "engine/archive/key_texts.h"
#include "engine/archive/little_endian.h"
#include "engine/net/http/ozr_http_settings.h"

#include <utility>

namespace {

constexpr size_t wordSize = 4, frameHead = 2 * wordSize;
constexpr size_t textAt = 4, urlAt = 1028, value1At = 1292, value2At = 1296, flagAt = 1300;

std::string TextAt(std::string_view record, size_t at, size_t longest) {
    const std::string_view field = record.substr(at, longest);
    return std::string(field.substr(0, field.find('\0')));
}

int32_t NumberAt(std::string_view bytes, size_t at) {
    return static_cast<int32_t>(DecodeWord(bytes.substr(at)));
}

bool IsDesignersOwn(int32_t code) {
    using enum DebugNotification::Code;
    return code == ProcessEnded || code == Connected || code == Disconnected;
}

} // namespace

std::string EncodeWord(uint32_t word) {
    std::string bytes;
    AppendLittle(bytes, word);
    return bytes;
}

uint32_t DecodeWord(std::string_view bytes) {
    return ReadLittle<uint32_t>(bytes, 0);
}

uint32_t ProofOf(uint32_t challenge) {
    const std::string& proof = KeyTexts::Installed().debugProof;
    return challenge ^ static_cast<uint32_t>(std::strtoul(proof.c_str(), nullptr, 16));
}

std::string DebugSocketPath(const std::string& folder, const std::string& linkId) {
    return folder + '/' + linkId + ".sock";
}

std::optional<std::string> DebugCommand::Encode() const {
    if (text.size() > longestText || url.size() > longestUrl) return std::nullopt;
    std::string record(size, '\0');
    const auto put = [&](size_t at, const std::string& bytes) { record.replace(at, bytes.size(), bytes); };
    put(0, EncodeWord(static_cast<uint32_t>(code)));
    put(textAt, text);
    put(urlAt, url);
    put(value1At, EncodeWord(static_cast<uint32_t>(value1)));
    put(value2At, EncodeWord(static_cast<uint32_t>(value2)));
    record[flagAt] = flag;
    return record;
}

DebugCommand DebugCommand::Decode(std::string_view record) {
    return {
        NumberAt(record, 0),        TextAt(record, textAt, longestText), TextAt(record, urlAt, longestUrl),
        NumberAt(record, value1At), NumberAt(record, value2At),          record[flagAt] != 0};
}

std::string DebugNotification::Encode() const {
    return EncodeWord(static_cast<uint32_t>(code)) + EncodeWord(static_cast<uint32_t>(payload.size())) +
           payload;
}

void NotificationReader::Add(std::string_view bytes) {
    bytes_.erase(0, std::exchange(at_, 0));
    if (!isBroken_) bytes_ += bytes;
}

bool NotificationReader::HasBegun(DebugNotification::Code code) const {
    const std::string_view rest = std::string_view(bytes_).substr(at_);
    return rest.size() >= frameHead && NumberAt(rest, 0) == code;
}

std::optional<DebugNotification> NotificationReader::Next() {
    const std::string_view rest = std::string_view(bytes_).substr(at_);
    if (isBroken_ || rest.size() < frameHead) return std::nullopt;
    const int32_t code = NumberAt(rest, 0);
    const size_t length = DecodeWord(rest.substr(wordSize));
    isBroken_ = IsDesignersOwn(code) || length > HttpLimits().longestBody;
    if (isBroken_ || rest.size() - frameHead < length) return std::nullopt;
    at_ += frameHead + length;
    return DebugNotification{code, std::string(rest.substr(frameHead, length))};
}
