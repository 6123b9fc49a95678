// Object paths as text: "root.form1.rows[2].title", "//.form1", "0x00001234.title".
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/object/ozr_object_manager.h"
#include "engine/core/value/ozr_lexer.h"
#include "platform/base/text/codepage.h"

#include <charconv>

namespace {

class PathWalk {
public:
    PathWalk(IOzrContext& context, OzrObject* start, std::string_view rest)
        : context_(context),
          objects_(context.Objects()),
          lexer_(rest, OzrLexer::Bytes::Narrow, context.Classes().HasClassKeywords()),
          at_(start) {}

    // `afterName`: the start was named by what stands before the rest.
    NodeRef<OzrObject> Run(bool afterName) {
        for (int token = lexer_.NextToken(); at_; token = lexer_.NextToken()) {
            if (token == Tok::End) return at_;
            if (token == Tok::Point || token == Tok::OpenBracket) {
                if (!afterName) return {};
                if (token == Tok::Point)
                    afterName = false;
                else if (!Index())
                    return {};
            } else if (afterName || !Step(token)) {
                return {};
            } else {
                afterName = true;
            }
        }
        return {};
    }

private:
    void MoveTo(OzrObject* object) { at_ = NodeRef<OzrObject>(object); }

    bool Step(int token) {
        if (token == Tok::Integer) {
            MoveTo(ChildByIdentity(static_cast<uint32_t>(lexer_.Integer())));
            return true;
        }
        if (token != Tok::Identifier) return false;
        const std::string name(lexer_.Text());
        if (lexer_.NextToken() != Tok::Colon) {
            lexer_.UngetToken();
            MoveTo(objects_.FindChildObject(*at_, name));
            return true;
        }
        if (lexer_.NextToken() != Tok::Colon || lexer_.NextToken() != Tok::Identifier) return false;
        MoveTo(FunctionOfClass(name, lexer_.Text()));
        return true;
    }

    OzrObject* ChildByIdentity(uint32_t identity) const {
        OzrNode* child = at_->FirstChild();
        while (child && child->Identity() != identity) child = child->NextSibling();
        return AsObject(child);
    }

    OzrObject* FunctionOfClass(std::string_view className, const NameKey& name) const {
        const OzrClassDescriptor* owner = context_.Classes().FindClass(className);
        OzrNode* child = owner ? at_->FindChild(name) : nullptr;
        while (child && (child->IsDeleted() || !AsObject(child)->Origin() ||
                         AsObject(child)->Origin()->owningClass != owner))
            child = at_->FindNextNamesake(*child);
        return AsObject(child);
    }

    // Behind "[".
    bool Index() {
        OzrData key;
        switch (lexer_.NextToken()) {
        case Tok::CloseBracket: return true;
        case Tok::Integer: key.SetInteger(lexer_.Integer()); break;
        case Tok::String: key.SetString(lexer_.Text()); break;
        default: return false;
        }
        if (lexer_.NextToken() != Tok::CloseBracket) return false;
        if (at_->IsArray() && key.Type() == OzrDataType::Integer) {
            MoveTo(key.Integer() < 0 ? nullptr : AsObject(at_->LivingElement(key.Integer())));
            return true;
        }
        const OzrOperatorEntry* access = at_->Class().indexOperator;
        if (!access) return false;
        OzrData item;
        const auto function = access->pathFunction ? access->pathFunction : access->function;
        if (!function(context_, *access, *at_, key, item)) return false;
        at_ = objects_.ObjectOfValue(std::move(item));
        return true;
    }

    IOzrContext& context_;
    OzrObjectManager& objects_;
    OzrLexer lexer_;
    NodeRef<OzrObject> at_;
};

template <class Number>
std::string_view ReadNumber(std::string_view text, Number& number, int base) {
    const auto end = std::from_chars(text.data(), text.data() + text.size(), number, base).ptr;
    return text.substr(end - text.data());
}

} // namespace

// An object that stands for the value: the one it refers to, or a new one that holds it.
NodeRef<OzrObject> OzrObjectManager::ObjectOfValue(OzrData value) {
    if (!context_.ResolveReference(value)) return {};
    if (value.IsReference(ReferenceKind::Property) && value.Node()) {
        OzrData read;
        if (!AsObject(value.Node())->GetProperty(value.Index(), read)) return {};
        value = read;
    }
    if (value.IsReference(ReferenceKind::Object)) return NodeRef<OzrObject>(AsObject(value.Node()));
    if (!value.IsPlain()) return {};
    return NodeRef<OzrObject>::Adopt(CreateValueObject(value));
}

// "0x" and a node's identity, or a frame's identity, ":" and the number of a variable.
NodeRef<OzrObject> OzrObjectManager::FindObjectByHandle(std::string_view path) {
    uint32_t identity = 0;
    std::string_view rest = ReadNumber(path.substr(2), identity, 16);
    NodeRef<OzrObject> start;
    if (rest.starts_with(':')) {
        int32_t variable = 0;
        rest = ReadNumber(rest.substr(1), variable, 10);
        const OzrData value = context_.FrameLocal(identity, variable);
        if (!value.IsNull()) start = ObjectOfValue(value);
    } else {
        start = NodeRef<OzrObject>(AsObject(FindByIdentity(identity).get()));
    }
    return PathWalk(context_, start.get(), rest).Run(true);
}

NodeRef<OzrObject> OzrObjectManager::FindObjectByPath(std::string_view path, OzrObject* base) {
    if (base) return PathWalk(context_, base, path).Run(false);
    if (path.empty() || path == "//" || path == "root") return NodeRef<OzrObject>(context_.Root());
    for (const std::string_view root : {"//.", "root."})
        if (path.starts_with(root))
            return PathWalk(context_, context_.Root(), path.substr(root.size())).Run(false);
    if (path.size() >= 10 && path.starts_with("0x")) return FindObjectByHandle(path);
    if (!context_.Global()) return {};
    size_t end = 0;
    while (end < path.size() && path[end] != '.' && path[end] != '[') end += plat::CharLength(path, end);
    OzrObject* first = AsObject(context_.Global()->FindChild(path.substr(0, end)));
    return PathWalk(context_, first, path.substr(end)).Run(true);
}
