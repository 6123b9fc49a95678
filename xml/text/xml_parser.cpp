#include "xml/text/xml_parser.h"

#include "platform/base/files/files.h"
#include "xml/dom/xml_dom_implementation.h"
#include "xml/text/xml_encoding.h"
#include "xml/text/xml_width.h"

#include <expat.h>

#include <algorithm>
#include <exception>
#include <memory>
#include <unordered_map>
#include <vector>

namespace {

constexpr int chunkSize = 32768;
constexpr size_t largestPart = 1 << 30;

// expat looks again at an unfinished piece of markup with every part that it gets, so it gets everything at
// once.
std::string ReadAll(saxInputSource& source) {
    std::string text;
    const auto chunk = std::make_unique<char[]>(chunkSize);
    while (const int count = source.Read(chunk.get(), chunkSize))
        text.append(chunk.get(), static_cast<size_t>(count));
    return text;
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
    Builder(xmlRef<xmlBasicDocument<Text>>& document, std::optional<plat::MemoryWatch>& memory)
        : document_(document), memory_(memory) {
        SetHandlers();
    }

    bool Parse(const std::string& text);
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
    template <class FindCodes>
    const Name& Find(Names& known, std::string_view expatName, FindCodes findCodes);

    void Start(const char* name, const char** attributes);
    void End();
    void Characters(std::string_view utf8);
    void Append(xmlBasicNode<Text>* node) {
        current_->TakeNew(node);
        if (memory_) memory_->Grow();
    }
    void AddAttribute(std::string_view expatName, const char* value);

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
    xmlBasicNode<Text>* current_ = nullptr; // null before the document element
    bool inCdata_ = false;
    int entitiesLeft_ = 4096;        // expat follows a chain of them on the stack
    int64_t attributeBytesLeft_ = 0; // defaults are copied into every element
    Text version_, encoding_;
    std::vector<std::pair<std::string, std::string>> declarations_; // attributes of the next start tag
    Names elementNames_, attributeNames_;
    // Attributes of the current tag by name, kept only when different names may have become the same.
    std::unordered_map<Text, xmlBasicNode<Text>*> known_;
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
            if (builder.current_) builder.Append(builder.document_->CreateComment(Convert(text)));
        });
    });
    XML_SetProcessingInstructionHandler(parser, [](void* self, const char* target, const char* data) {
        Guard(self, [=](Builder& builder) {
            if (!builder.current_) return;
            builder.Append(builder.document_->CreateProcessingInstruction(Convert(target), Convert(data)));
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
            const Text& native = xmlWidth<Text>::NativeEncoding();
            return xmlDescribeEncoding(name, std::string(native.begin(), native.end()), *encoding);
        },
        nullptr);
}

template <class Text>
bool xmlBasicParser<Text>::Builder::Parse(const std::string& text) {
    attributeBytesLeft_ = std::max<int64_t>(8 << 20, 100 * std::ssize(text)); // as expat holds entities
    size_t at = 0;
    XML_Status status;
    do {
        const size_t length = std::min(text.size() - at, largestPart);
        status = XML_Parse(expat(), text.data() + at, static_cast<int>(length), at + length == text.size());
        at += length;
    } while (status == XML_STATUS_OK && at < text.size());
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
    if (document_) {
        const Name& name =
            Find(elementNames_, expatName, [](const auto&... texts) { return FindElementCodes(texts...); });
        xmlBasicElement<Text>* element = document_->MakeElement(*name.name, name.codes);
        Append(element);
        current_ = element;
    } else {
        const auto [uri, name] = Split<Text>(expatName);
        document_ = xmlAdopt(xmlBasicDOMImplementation<Text>::Instance().CreateDocument(uri, name));
        if (!version_.empty()) document_->xmlVersion = version_;
        document_->xmlEncoding = encoding_;
        current_ = document_->GetDocumentElement();
    }
    namesAreExact_ = true;
    known_.clear();
    for (const auto& [declaration, uri] : declarations_) AddAttribute(declaration, uri.c_str());
    declarations_.clear();
    for (; *attributes; attributes += 2) AddAttribute(attributes[0], attributes[1]);
    if (attributeBytesLeft_ < 0) XML_StopParser(expat(), XML_FALSE);
}

template <class Text>
void xmlBasicParser<Text>::Builder::AddAttribute(std::string_view expatName, const char* value) {
    attributeBytesLeft_ -= std::ssize(expatName) + std::ssize(std::string_view(value)) + 8;
    const Name& name =
        Find(attributeNames_, expatName, [](const auto&... texts) { return FindAttributeCodes(texts...); });
    // expat refuses a name that comes twice. But the conversion can make one name of two: then the last value
    // counts.
    namesAreExact_ = namesAreExact_ && xmlIsAscii<std::string>(expatName);
    if (!namesAreExact_) {
        if (known_.empty() && current_->Attributes())
            for (xmlBasicNode<Text>* earlier : *current_->Attributes())
                known_.emplace(earlier->NodeName(), earlier);
        xmlBasicNode<Text>*& known = known_[name.name->nodeName];
        if (known) return known->SetNodeValue(Convert(value));
        known = document_->MakeAttribute(*name.name, name.codes, Convert(value));
        return current_->GetAttributes()->TakeNew(known);
    }
    current_->GetAttributes()->TakeNew(document_->MakeAttribute(*name.name, name.codes, Convert(value)));
}

template <class Text>
void xmlBasicParser<Text>::Builder::End() {
    current_ = current_->parentNode();
}

template <class Text>
void xmlBasicParser<Text>::Builder::Characters(std::string_view utf8) {
    if (!current_ || utf8.empty()) return;
    const int16_t kind = inCdata_ ? xmlNodeKinds::CDATA_SECTION_NODE : xmlNodeKinds::TEXT_NODE;
    xmlBasicNode<Text>* last = current_->lastChild();
    if (!last || last->nodeType() != kind) {
        last = inCdata_ ? document_->CreateCDATASection(Text()) : document_->CreateTextNode(Text());
        Append(last);
    }
    xmlWidth<Text>::AppendUtf8(last->nodeValue_, utf8);
}

template <class Text>
bool xmlBasicParser<Text>::Parse(saxInputSource& source) {
    return ParseText(ReadAll(source));
}

template <class Text>
bool xmlBasicParser<Text>::ParseFile(const std::string& diskName) {
    const std::optional<std::string> text = plat::ReadFile(diskName);
    return text && ParseText(*text);
}

template <class Text>
bool xmlBasicParser<Text>::ParseText(const std::string& text) {
    document_ = {};
    Builder builder(document_, memory);
    const auto notePosition = [&] {
        errorLine_ = static_cast<int>(XML_GetCurrentLineNumber(builder.expat()));
        errorColumn_ = static_cast<int>(XML_GetCurrentColumnNumber(builder.expat()));
    };
    try {
        if (builder.Parse(text)) return true;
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

template class xmlBasicParser<std::string>;
template class xmlBasicParser<std::u16string>;
