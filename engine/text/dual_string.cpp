#include "engine/text/dual_string.h"

#include "platform/base/text/codepage.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <optional>
#include <utility>

namespace {

// A converted text, made when first asked for; threads that share the buffer may ask at once.
template <class Text>
class KeptForm {
public:
    ~KeptForm() { Drop(); }

    void Drop() { delete text_.exchange(nullptr); }

    template <class Make>
    const Text& Get(Make make) {
        if (const Text* text = text_.load(std::memory_order_acquire)) return *text;
        auto made = std::make_unique<const Text>(make());
        const Text* first = nullptr;
        return text_.compare_exchange_strong(first, made.get()) ? *made.release() : *first;
    }

private:
    std::atomic<const Text*> text_ = nullptr;
};

} // namespace

// A buffer with more than one holder never changes, but for the forms it keeps.
class DualStringBuffer {
public:
    explicit DualStringBuffer(std::string text) : bytes(std::move(text)) {}
    explicit DualStringBuffer(std::u16string text) : isWide(true), units(std::move(text)) {}

    size_t Length() const { return isWide ? units.size() : bytes.size(); }

    const std::string& MultiByte() {
        return isWide ? keptBytes.Get([this] { return plat::ToNarrow(units); }) : bytes;
    }
    const std::u16string& Wide() {
        return isWide ? units : keptUnits.Get([this] { return plat::FromNarrow(bytes); });
    }

    void DropKeptForms() {
        keptBytes.Drop();
        keptUnits.Drop();
    }

    std::atomic<int> holders = 1;
    bool isWide = false;
    std::string bytes;
    std::u16string units;

private:
    KeptForm<std::string> keptBytes;
    KeptForm<std::u16string> keptUnits;
};

namespace {

// Texts end at their first zero character.
template <class Text>
Text Terminated(const Text& text) {
    return text.substr(0, text.find(typename Text::value_type()));
}

size_t Step(const std::string& text, size_t at) {
    return plat::CharLength(text, at);
}
size_t Step(const std::u16string&, size_t) {
    return 1;
}

template <class Text>
bool HoldsAt(const Text& text, size_t at, std::basic_string_view<typename Text::value_type> part) {
    return text.compare(at, part.size(), part) == 0;
}

template <class Text>
int FindFrom(const Text& text, const Text& part, size_t start) {
    for (size_t at = start; at < text.size(); at += Step(text, at))
        if (HoldsAt(text, at, part)) return static_cast<int>(at);
    return -1;
}

template <class Text, class View>
Text Replaced(const Text& text, View part, View replacement) {
    Text out;
    for (size_t at = 0; at < text.size();) {
        if (!part.empty() && HoldsAt(text, at, part)) {
            out += replacement;
            at += part.size();
        } else {
            size_t step = Step(text, at);
            out.append(text, at, step);
            at += step;
        }
    }
    return out;
}

struct Range {
    size_t begin, end;
};

template <class Text>
Range TokenFrom(const Text& text, size_t start, const Text& delimiters) {
    size_t begin = std::min(text.find_first_not_of(delimiters, start), text.size());
    size_t end = begin;
    while (end < text.size() && delimiters.find(text[end]) == Text::npos) end += Step(text, end);
    return {begin, end};
}

} // namespace

DualString::DualString(const char* text) : DualString(text ? std::string(text) : std::string()) {}

DualString::DualString(const char16_t* text) : DualString(text ? std::u16string(text) : std::u16string()) {}

DualString::DualString(const std::string& text) {
    std::string bytes = Terminated(text);
    if (!bytes.empty()) buffer_ = new DualStringBuffer(std::move(bytes));
}

DualString::DualString(const std::u16string& text) : buffer_(new DualStringBuffer(Terminated(text))) {}

DualString::DualString(const DualString& other) : buffer_(other.IsEmpty() ? nullptr : other.buffer_) {
    if (buffer_) buffer_->holders.fetch_add(1, std::memory_order_relaxed);
}

DualString::DualString(DualString&& other) noexcept : buffer_(std::exchange(other.buffer_, nullptr)) {}

DualString::~DualString() {
    Empty();
}

DualString& DualString::operator=(const DualString& other) {
    return *this = DualString(other);
}

DualString& DualString::operator=(DualString&& other) noexcept {
    std::swap(buffer_, other.buffer_);
    if (IsEmpty()) Empty(); // an assigned empty text is not wide
    return *this;
}

void DualString::Empty() {
    DualStringBuffer* buffer = std::exchange(buffer_, nullptr);
    if (buffer && buffer->holders.fetch_sub(1, std::memory_order_acq_rel) == 1) delete buffer;
}

void DualString::Assign(char character) {
    *this = std::string(1, character);
}

void DualString::Assign(char16_t character) {
    Assign(DualString(std::u16string(1, character)));
}

void DualString::Assign(const DualString& text) {
    *this = text;
}

// A buffer of the string's own, wide when that is asked for or it was before, without kept forms.
DualStringBuffer& DualString::MakeWritable(Encoding encoding) {
    bool isWide = IsWide() || encoding == Encoding::Wide;
    bool isOwn =
        buffer_ && buffer_->isWide == isWide && buffer_->holders.load(std::memory_order_acquire) == 1;
    if (!isOwn) {
        DualString own;
        own.buffer_ = isWide ? new DualStringBuffer(GetWide()) : new DualStringBuffer(GetMultiByte());
        std::swap(buffer_, own.buffer_);
    }
    buffer_->DropKeptForms();
    return *buffer_;
}

void DualString::Append(char character) {
    if (character == 0) return;
    if (!IsWide()) {
        MakeWritable(Encoding::MultiByte).bytes += character;
    } else if (!plat::IsLeadByte(static_cast<unsigned char>(character))) {
        Append(plat::FromNarrow({&character, 1})[0]);
    }
}

void DualString::Append(char16_t character) {
    if (character != 0) MakeWritable(Encoding::Wide).units += character;
}

void DualString::Append(const DualString& text) {
    Insert(std::string::npos, text);
}

void DualString::Insert(size_t position, const DualString& text) {
    if (text.IsEmpty()) return;
    const DualString source = text; // may be this string
    DualStringBuffer& buffer = MakeWritable(source.IsWide() ? Encoding::Wide : Encoding::MultiByte);
    position = std::min(position, buffer.Length());
    if (buffer.isWide) {
        buffer.units.insert(position, source.GetWide());
    } else {
        buffer.bytes.insert(position, source.GetMultiByte());
    }
}

DualString DualString::Concat(const DualString& text) const {
    DualString result = *this;
    result.Append(text);
    return result;
}

void DualString::SetLength(size_t length, Encoding encoding) {
    DualStringBuffer& buffer = MakeWritable(encoding);
    if (buffer.isWide) {
        buffer.units.resize(length);
    } else {
        buffer.bytes.resize(length);
    }
}

char* DualString::MultiByteText() {
    return IsWide() ? nullptr : MakeWritable(Encoding::MultiByte).bytes.data();
}

char16_t* DualString::WideText() {
    return IsWide() ? MakeWritable(Encoding::Wide).units.data() : nullptr;
}

bool DualString::IsEmpty() const {
    return !buffer_ || buffer_->Length() == 0;
}

bool DualString::IsWide() const {
    return buffer_ && buffer_->isWide;
}

const std::string& DualString::GetMultiByte() const {
    static const std::string none;
    return buffer_ ? buffer_->MultiByte() : none;
}

const std::u16string& DualString::GetWide() const {
    static const std::u16string none;
    return buffer_ ? buffer_->Wide() : none;
}

char16_t DualString::GetAt(int index) const {
    if (!buffer_ || index < 0 || static_cast<size_t>(index) > buffer_->Length()) throw bad_index();
    if (!IsWide()) throw bad_encoding();
    return buffer_->units[static_cast<size_t>(index)];
}

DualString DualString::Mid(int position, int count) const {
    if (position < 0 || count <= 0 || IsEmpty() || static_cast<size_t>(position) >= buffer_->Length())
        return {};
    size_t from = static_cast<size_t>(position), length = static_cast<size_t>(count);
    return IsWide() ? DualString(buffer_->units.substr(from, length))
                    : DualString(buffer_->bytes.substr(from, length));
}

int DualString::Find(char character, int start) const {
    if (plat::IsLeadByte(static_cast<unsigned char>(character))) return -1; // half a character
    return Find(DualString(std::string(1, character)), start);
}

int DualString::Find(char16_t character, int start) const {
    const std::u16string text(1, character);
    if (IsWide()) return Find(DualString(text), start);
    std::optional<std::string> bytes = plat::ToNarrowExact(text);
    return bytes && bytes->size() == 1 ? Find(DualString(*bytes), start) : -1;
}

int DualString::Find(const DualString& text, int start) const {
    if (start < 0 || IsEmpty() || text.IsEmpty()) return -1;
    size_t from = static_cast<size_t>(start);
    return IsWide() ? FindFrom(GetWide(), text.GetWide(), from)
                    : FindFrom(GetMultiByte(), text.GetMultiByte(), from);
}

DualString DualString::Replace(std::string_view text, std::string_view replacement) const {
    return Replaced(GetMultiByte(), text, replacement);
}

DualString DualString::Replace(std::u16string_view text, std::u16string_view replacement) const {
    return Replaced(GetWide(), text, replacement);
}

int DualString::Tokenize(int start, const DualString& delimiters, DualString& token) const {
    if (IsEmpty() || start < 0 || static_cast<size_t>(start) >= buffer_->Length()) return -1;
    size_t from = static_cast<size_t>(start);
    Range range = IsWide() ? TokenFrom(GetWide(), from, delimiters.GetWide())
                           : TokenFrom(GetMultiByte(), from, delimiters.GetMultiByte());
    int end = static_cast<int>(range.end);
    token = Mid(static_cast<int>(range.begin), static_cast<int>(range.end - range.begin));
    return end;
}

std::strong_ordering DualString::operator<=>(const DualString& other) const {
    if (IsWide() || other.IsWide()) return GetWide() <=> other.GetWide();
    return GetMultiByte() <=> other.GetMultiByte();
}
