#include "xml/xml_parser.h"

#include "xml/xml_dom_implementation.h"
#include "xml/xml_encoding.h"
#include "xml/xml_width.h"

#include <expat.h>

#include <algorithm>
#include <cstdio>
#include <exception>
#include <memory>
#include <unordered_map>
#include <vector>

namespace {

constexpr int chunkSize = 32768;
constexpr size_t largestPart = 1 << 30;

class FileSource : public saxInputSource {
public:
    explicit FileSource(const std::string& path) : file_(std::fopen(path.c_str(), "rb"), &std::fclose) {}
    bool IsOpen() const { return file_ != nullptr; }
    int Read(char* buffer, int capacity) override {
        return static_cast<int>(std::fread(buffer, 1, static_cast<size_t>(capacity), file_.get()));
    }

private:
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file_;
};

// expat looks again at an unfinished piece of markup with every part that it gets, so it gets everything at
// once.
std::string ReadAll(saxInputSource& source) {
    std::string text;
    const auto chunk = std::make_unique<char[]>(chunkSize);
    while (const int count = source.Read(chunk.get(), chunkSize))
        text.append(chunk.get(), static_cast<size_t>(count));
    return text;
}

} // namespace

// Turns expat's events into nodes.
template <class Text>
class xmlBasicParser<Text>::Builder {
public:
    explicit Builder(xmlRef<xmlBasicDocument<Text>>& document) : document_(document) { SetHandlers(); }

    bool Parse(const std::string& text);
    XML_Parser expat() const { return expat_.get(); }

private:
    struct Name {
        Text namespaceURI, qualifiedName;
    };

    void SetHandlers();
    static Text Convert(std::string_view utf8);
    static Name Split(std::string_view expatName);

    void Start(const char* name, const char** attributes);
    void End();
    void Characters(std::string_view utf8);
    void Append(xmlBasicNode<Text>* node) { current_->TakeNew(node); }
    void AddAttribute(const Name& name, const char* value);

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
    xmlBasicNode<Text>* current_ = nullptr; // null before the document element
    bool inCdata_ = false;
    Text version_, encoding_;
    std::vector<std::pair<std::string, std::string>> declarations_; // namespaces of the next start tag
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
            builder.declarations_.emplace_back(prefix ? prefix : "", uri ? uri : "");
        });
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
Text xmlBasicParser<Text>::Builder::Convert(std::string_view utf8) {
    Text text;
    xmlWidth<Text>::AppendUtf8(text, utf8);
    return text;
}

// expat gives "name", "uri|name" or "uri|name|prefix".
template <class Text>
typename xmlBasicParser<Text>::Builder::Name
xmlBasicParser<Text>::Builder::Split(std::string_view expatName) {
    const size_t last = expatName.rfind('|');
    if (last == std::string_view::npos) return {Text(), Convert(expatName)};
    const size_t first = last == 0 ? std::string_view::npos : expatName.rfind('|', last - 1);
    if (first == std::string_view::npos)
        return {Convert(expatName.substr(0, last)), Convert(expatName.substr(last + 1))};
    Text qualifiedName = Convert(expatName.substr(last + 1));
    qualifiedName += ':';
    qualifiedName += Convert(expatName.substr(first + 1, last - first - 1));
    return {Convert(expatName.substr(0, first)), std::move(qualifiedName)};
}

template <class Text>
void xmlBasicParser<Text>::Builder::Start(const char* expatName, const char** attributes) {
    const Name name = Split(expatName);
    if (document_) {
        xmlBasicElement<Text>* element =
            name.namespaceURI.empty() ? document_->CreateElement(name.qualifiedName)
                                      : document_->CreateElementNS(name.namespaceURI, name.qualifiedName);
        Append(element);
        current_ = element;
    } else {
        auto& implementation = xmlBasicDOMImplementation<Text>::Instance();
        document_ = xmlAdopt(implementation.CreateDocument(name.namespaceURI, name.qualifiedName));
        if (!version_.empty()) document_->xmlVersion = version_;
        document_->xmlEncoding = encoding_;
        current_ = document_->GetDocumentElement();
    }
    namesAreExact_ = true;
    known_.clear();
    const Text declarationsNamespace = declarations_.empty() ? Text() : xmlMake<Text>(xmlnsNamespace);
    for (const auto& [prefix, uri] : declarations_)
        AddAttribute({declarationsNamespace, Convert(prefix.empty() ? "xmlns" : "xmlns:" + prefix)},
                     uri.c_str());
    declarations_.clear();
    for (; *attributes; attributes += 2) AddAttribute(Split(attributes[0]), attributes[1]);
}

template <class Text>
void xmlBasicParser<Text>::Builder::AddAttribute(const Name& name, const char* value) {
    // expat refuses a name that comes twice. But the conversion can make one name of two, and then the last
    // counts.
    namesAreExact_ = namesAreExact_ && xmlIsAscii<Text>(name.qualifiedName);
    xmlBasicAttr<Text>* attribute = nullptr;
    if (!namesAreExact_) {
        if (known_.empty() && current_->Attributes())
            for (xmlBasicNode<Text>* earlier : *current_->Attributes())
                known_.emplace(earlier->NodeName(), static_cast<xmlBasicAttr<Text>*>(earlier));
        attribute = known_[name.qualifiedName];
    }
    if (!attribute) {
        attribute = name.namespaceURI.empty()
                        ? document_->CreateAttribute(name.qualifiedName)
                        : document_->CreateAttributeNS(name.namespaceURI, name.qualifiedName);
        current_->GetAttributes()->TakeNew(attribute);
        if (!namesAreExact_) known_[name.qualifiedName] = attribute;
    }
    attribute->SetValue(Convert(value));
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
    document_ = {};
    const std::string text = ReadAll(source);
    Builder builder(document_);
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

template <class Text>
bool xmlBasicParser<Text>::ParseFile(const std::string& path) {
    FileSource file(path);
    return file.IsOpen() && Parse(file);
}

template class xmlBasicParser<std::string>;
template class xmlBasicParser<std::u16string>;
