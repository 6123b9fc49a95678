#include "xml/text/xml_parser.h"

#include "platform/base/files/files.h"
#include "xml/text/xml_encoding.h"
#include "xml/text/xml_width.h"

#include <expat.h>

#include <algorithm>
#include <exception>
#include <memory>
#include <unordered_map>
#include <vector>

namespace {

constexpr size_t largestPart = 1 << 29; // expat doubles it, in 32 bits

// Returns less than the size only at the end.
int Fill(char* part, int size, saxInputSource& source) {
    int length = 0;
    while (const int count = source.Read(part + length, size - length)) length += count;
    return length;
}

// The namespace and the qualified name of "name", "uri|name" or "uri|name|prefix".
template <class Text>
std::pair<Text, Text> Split(std::string_view expatName) {
    const size_t last = expatName.rfind('|');
    if (last == std::string_view::npos) return {Text(), xmlFromUtf8<Text>(expatName)};
    const std::string_view tail = expatName.substr(last + 1);
    const std::string_view head = expatName.substr(0, last);
    const size_t first = head.rfind('|');
    if (first == std::string_view::npos) return {xmlFromUtf8<Text>(head), xmlFromUtf8<Text>(tail)};
    std::string qualifiedName(tail);
    qualifiedName += ':';
    qualifiedName += head.substr(first + 1);
    return {xmlFromUtf8<Text>(head.substr(0, first)), xmlFromUtf8<Text>(qualifiedName)};
}

} // namespace

// Turns expat's events into nodes.
template <class Text>
class xmlBasicParser<Text>::Builder {
public:
    Builder(xmlRef<xmlBasicDocument<Text>>& document, std::optional<plat::MemoryWatch>& memory,
            bool restoresControls)
        : document_(document), memory_(memory), restoresControls_(restoresControls) {
        SetHandlers();
    }
    ~Builder() {
        if (document_) document_->isLoading_ = false;
    }
    Builder(const Builder&) = delete;
    Builder& operator=(const Builder&) = delete;

    bool Parse(saxInputSource& source);
    XML_Parser expat() const { return expat_.get(); }

private:
    struct Name {
        const xmlBasicName<Text>* name;
        xmlNameCodes codes;
    };
    struct Hash {
        using is_transparent = void;
        size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    // By the names that expat gives, so that each is converted and looked up once.
    using Names = std::unordered_map<std::string, Name, Hash, std::equal_to<>>;

    void SetHandlers();
    static Text Convert(std::string_view utf8) { return xmlFromUtf8<Text>(utf8); }
    void AppendContent(Text& content, std::string_view utf8) const;
    template <class FindCodes>
    const Name& Find(Names& known, std::string_view expatName, FindCodes findCodes);

    void Start(const char* name, const char** attributes);
    void End();
    void Characters(std::string_view utf8);
    void FinishText();
    xmlBasicNode<Text>* Append(std::unique_ptr<xmlBasicNode<Text>> node) {
        if (memory_) memory_->Grow();
        return current_->Take(std::move(node));
    }
    void AddAttribute(std::string_view expatName, std::string_view value);
    xmlBasicAttr<Text>& AttributeNamed(const Name& name);

    // Runs a handler; an exception must not cross expat, so it waits until the parser has stopped.
    template <class Action>
    static void Guard(void* builder, Action action) {
        auto& self = *static_cast<Builder*>(builder);
        if (self.failure_) return;
        try {
            action(self);
        } catch (...) {
            self.failure_ = std::current_exception();
            XML_StopParser(self.expat(), XML_FALSE);
        }
    }

    std::unique_ptr<XML_ParserStruct, void (*)(XML_Parser)> expat_{XML_ParserCreateNS(nullptr, '|'),
                                                                   &XML_ParserFree};
    std::exception_ptr failure_;
    xmlRef<xmlBasicDocument<Text>>& document_;
    std::optional<plat::MemoryWatch>& memory_;
    bool restoresControls_;
    xmlBasicNode<Text>* current_ = nullptr; // null before the document element
    bool inCdata_ = false;
    // What came since the last markup; expat hands it over in pieces.
    Text text_;
    bool textIsCdata_ = false;
    Text value_;              // of the attribute at hand; the memory serves for all
    int entitiesLeft_ = 4096; // expat follows a chain of them on the stack
    int64_t bytesRead_ = 0;
    int64_t attributeBytes_ = 0; // defaults are copied into every element
    Text version_, encoding_;
    std::vector<std::pair<std::string, std::string>> declarations_; // attributes of the next start tag
    Names elementNames_, attributeNames_;
    // Attributes of the current tag by name, kept only when different names may have become the same.
    std::unordered_map<Text, xmlBasicAttr<Text>*> known_;
    bool namesAreExact_ = true;
};

template <class Text>
void xmlBasicParser<Text>::Builder::SetHandlers() {
    XML_Parser parser = expat();
    if (!parser) throw std::bad_alloc();
    XML_SetUserData(parser, this);
    XML_SetReturnNSTriplet(parser, 1);
    XML_SetXmlDeclHandler(parser, [](void* self, const char* version, const char* encoding, int) {
        Guard(self, [=](Builder& builder) {
            if (version) builder.version_ = Convert(version);
            if (encoding) builder.encoding_ = Convert(encoding);
        });
    });
    XML_SetElementHandler(
        parser,
        [](void* self, const char* name, const char** attributes) {
            Guard(self, [=](Builder& builder) { builder.Start(name, attributes); });
        },
        [](void* self, const char*) { Guard(self, [](Builder& builder) { builder.End(); }); });
    XML_SetCharacterDataHandler(parser, [](void* self, const char* text, int length) {
        Guard(self, [=](Builder& builder) { builder.Characters({text, static_cast<size_t>(length)}); });
    });
    XML_SetCdataSectionHandler(
        parser, [](void* self) { static_cast<Builder*>(self)->inCdata_ = true; },
        [](void* self) { static_cast<Builder*>(self)->inCdata_ = false; });
    XML_SetCommentHandler(parser, [](void* self, const char* text) {
        Guard(self, [=](Builder& builder) {
            if (!builder.current_) return;
            builder.FinishText();
            builder.Append(builder.document_->template MakeData<xmlBasicComment<Text>>(Convert(text)));
        });
    });
    XML_SetProcessingInstructionHandler(parser, [](void* self, const char* target, const char* data) {
        Guard(self, [=](Builder& builder) {
            if (!builder.current_) return;
            builder.FinishText();
            builder.Append(builder.document_->MakeInstruction(Convert(target), Convert(data)));
        });
    });
    XML_SetStartNamespaceDeclHandler(parser, [](void* self, const char* prefix, const char* uri) {
        Guard(self, [=](Builder& builder) {
            std::string name(xmlnsNamespace);
            name += prefix ? "|" + std::string(prefix) + "|xmlns" : "|xmlns";
            builder.declarations_.emplace_back(std::move(name), uri ? uri : "");
        });
    });
    XML_SetEntityDeclHandler(parser, [](void* self, const char*, int, const char*, int, const char*,
                                        const char*, const char*, const char*) {
        auto& builder = *static_cast<Builder*>(self);
        if (--builder.entitiesLeft_ < 0) XML_StopParser(builder.expat(), XML_FALSE);
    });
    XML_SetExternalEntityRefHandler(
        parser, [](XML_Parser, const char*, const char*, const char*, const char*) -> int { return 0; });
    XML_SetUnknownEncodingHandler(
        parser,
        [](void*, const char* name, XML_Encoding* encoding) -> int {
            return xmlDescribeEncoding(name, xmlNativeEncoding, *encoding);
        },
        nullptr);
}

template <class Text>
bool xmlBasicParser<Text>::Builder::Parse(saxInputSource& source) {
    // expat looks again at unfinished markup with every part that it gets, so it gets everything at once.
    XML_Status status = XML_STATUS_OK;
    for (bool isLast = false; status == XML_STATUS_OK && !isLast;) {
        const int size = static_cast<int>(std::min(source.Rest() + 1, largestPart));
        char* part = static_cast<char*>(XML_GetBuffer(expat(), size));
        if (!part) return false;
        const int length = Fill(part, size, source);
        // The declaration may still name the encoding that the text had before.
        if (bytesRead_ == 0 && std::string_view(part, length).starts_with("\xEF\xBB\xBF"))
            XML_SetEncoding(expat(), "UTF-8");
        isLast = length < size;
        bytesRead_ += length;
        status = XML_ParseBuffer(expat(), length, isLast);
    }
    if (failure_) std::rethrow_exception(failure_);
    return status == XML_STATUS_OK;
}

template <class Text>
template <class FindCodes>
const typename xmlBasicParser<Text>::Builder::Name&
xmlBasicParser<Text>::Builder::Find(Names& known, std::string_view expatName, FindCodes findCodes) {
    const auto found = known.find(expatName);
    if (found != known.end()) return found->second;
    const auto [uri, qualifiedName] = Split<Text>(expatName);
    auto& names = document_->names_;
    const auto& name = uri.empty() ? names.Get(qualifiedName) : names.Get(uri, qualifiedName);
    const xmlNameCodes codes = uri.empty() ? findCodes(qualifiedName) : findCodes(uri, name.localName);
    return known.emplace(expatName, Name{&name, codes}).first->second;
}

template <class Text>
void xmlBasicParser<Text>::Builder::Start(const char* expatName, const char** attributes) {
    if (!document_) {
        document_ = xmlAdopt(new xmlBasicDocument<Text>);
        document_->isLoading_ = true;
        if (!version_.empty()) document_->xmlVersion = version_;
        document_->xmlEncoding = encoding_;
        current_ = document_.get();
    }
    FinishText();
    const Name& name =
        Find(elementNames_, expatName, [](const auto&... texts) { return FindElementCodes(texts...); });
    current_ = Append(document_->MakeElement(*name.name, name.codes));
    namesAreExact_ = true;
    known_.clear();
    for (const auto& [declaration, uri] : declarations_) AddAttribute(declaration, uri);
    declarations_.clear();
    for (; *attributes; attributes += 2) AddAttribute(attributes[0], attributes[1]);
    // As much as expat allows entities to hold.
    if (attributeBytes_ > std::max<int64_t>(8 << 20, 100 * bytesRead_)) XML_StopParser(expat(), XML_FALSE);
}

template <class Text>
void xmlBasicParser<Text>::Builder::AddAttribute(std::string_view expatName, std::string_view value) {
    attributeBytes_ += std::ssize(expatName) + std::ssize(value) + 8;
    const Name& name =
        Find(attributeNames_, expatName, [](const auto&... texts) { return FindAttributeCodes(texts...); });
    namesAreExact_ = namesAreExact_ && xmlIsAscii<std::string>(expatName);
    value_.clear();
    AppendContent(value_, value);
    AttributeNamed(name).SetValue(value_);
}

// expat refuses a name that comes twice. But the conversion can make one name of two: then the last value
// counts.
template <class Text>
xmlBasicAttr<Text>& xmlBasicParser<Text>::Builder::AttributeNamed(const Name& name) {
    auto& element = static_cast<xmlBasicElement<Text>&>(*current_);
    const auto make = [&] { return element.TakeAttribute(document_->MakeAttribute(*name.name, name.codes)); };
    if (namesAreExact_) return *make();
    if (known_.empty())
        for (xmlBasicNode<Text>* earlier : element.Attributes())
            known_.emplace(earlier->NodeName(), static_cast<xmlBasicAttr<Text>*>(earlier));
    xmlBasicAttr<Text>*& known = known_[name.name->nodeName];
    if (!known) known = make();
    return *known;
}

template <class Text>
void xmlBasicParser<Text>::Builder::End() {
    FinishText();
    current_ = current_->parentNode();
}

template <class Text>
void xmlBasicParser<Text>::Builder::Characters(std::string_view utf8) {
    if (!current_ || utf8.empty()) return;
    if (textIsCdata_ != inCdata_) FinishText();
    textIsCdata_ = inCdata_;
    AppendContent(text_, utf8);
}

template <class Text>
void xmlBasicParser<Text>::Builder::AppendContent(Text& content, std::string_view utf8) const {
    constexpr std::string_view block = "\xE2\x90"; // the pictures stand in the order of their characters
    size_t at = restoresControls_ ? utf8.find(block) : utf8.npos;
    for (; at != utf8.npos; at = utf8.find(block, at)) {
        const int control = utf8[at + block.size()] & 0x3F;
        at += block.size() + 1;
        if (control == 0 || control >= ' ') continue;
        xmlWidth<Text>::AppendUtf8(content, utf8.substr(0, at - block.size() - 1));
        content += static_cast<typename Text::value_type>(control);
        utf8.remove_prefix(std::exchange(at, 0));
    }
    xmlWidth<Text>::AppendUtf8(content, utf8);
}

template <class Text>
void xmlBasicParser<Text>::Builder::FinishText() {
    if (text_.empty()) return;
    if (textIsCdata_)
        Append(document_->template MakeData<xmlBasicCDATASection<Text>>(text_));
    else
        Append(document_->template MakeData<xmlBasicText<Text>>(text_));
    text_.clear();
}

template <class Text>
bool xmlBasicParser<Text>::Parse(saxInputSource& source) {
    document_ = {};
    Builder builder(document_, memory, restoresControls);
    const auto notePosition = [&] {
        errorLine_ = static_cast<int>(XML_GetCurrentLineNumber(builder.expat()));
        errorColumn_ = static_cast<int>(XML_GetCurrentColumnNumber(builder.expat()));
    };
    try {
        if (builder.Parse(source)) return true;
    } catch (...) {
        notePosition();
        throw;
    }
    notePosition();
    errorCode_ = XML_GetErrorCode(builder.expat());
    errorText_ = XML_ErrorString(static_cast<XML_Error>(errorCode_));
    errorText_ += " : line=" + std::to_string(errorLine_) + "/column=" + std::to_string(errorColumn_);
    return false;
}

template <class Text>
bool xmlBasicParser<Text>::ParseFile(const std::string& diskName) {
    const std::optional<std::string> text = plat::ReadFile(diskName);
    if (!text) return false;
    saxBytesReader reader(*text);
    return Parse(reader);
}

template class xmlBasicParser<std::string>;
template class xmlBasicParser<std::u16string>;
