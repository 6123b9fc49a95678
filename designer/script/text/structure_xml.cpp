#include "designer/script/text/structure_xml.h"

#include "designer/script/text/script_scanner.h"
#include "engine/core/classes/ozr_class_manager.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

using Kind = Definition::Kind;
using MemberKind = OzrScriptDocument::MemberKind;

const char* TypeName(OzrDataType type) {
    switch (type) {
    case OzrDataType::Undefined: return "void";
    case OzrDataType::Boolean: return "bool";
    case OzrDataType::Integer: return "integer";
    case OzrDataType::Number: return "number";
    case OzrDataType::Date: return "date";
    case OzrDataType::String: return "string";
    case OzrDataType::Fixed: return "fixed";
    case OzrDataType::Reference: return "reference";
    default: return "?";
    }
}

class Writer {
public:
    Writer(const OzrScriptDocument& document, const ValueEvaluator& evaluate)
        : document_(document),
          evaluate_(evaluate),
          text_(OzrLexer(document.Text(), OzrLexer::Bytes::Single).Source()) {}

    std::string Write() {
        xml_ = "<ozr";
        WriteContent(document_.Root(), "ozr");
        return std::move(xml_);
    }

    std::string Write(const Definition& definition) {
        written_ = std::min(definition.whole.begin, text_.size());
        WriteDefinition(definition);
        return std::move(xml_);
    }

private:
    // XML has no way to write other control characters.
    void Escape(std::string_view text, std::string_view special) {
        for (const char c : text) {
            const bool isControl = static_cast<unsigned char>(c) < ' ' && c != '\t' && c != '\n' && c != '\r';
            if (special.find(c) == special.npos)
                xml_ += isControl ? ' ' : c;
            else
                xml_ += c == '<'   ? "&lt;"
                        : c == '>' ? "&gt;"
                        : c == '&' ? "&amp;"
                                   : "&#" + std::to_string(c) + ';';
        }
    }

    void WriteUpTo(size_t offset) {
        offset = std::clamp(offset, written_, text_.size());
        Escape(text_.substr(written_, offset - written_), "<>&");
        written_ = offset;
    }

    void Attribute(const char* name, std::string_view value) {
        xml_.append(" ").append(name).append("=\"");
        Escape(value, "<>&\"\t\r\n");
        xml_ += '"';
    }

    // Behind the attributes.
    void WriteContent(const Definition& definition, const std::string& tag) {
        xml_ += '>';
        for (const Definition* child : definition.children) WriteDefinition(*child);
        WriteUpTo(definition.whole.end);
        xml_ += "</" + tag + '>';
    }

    std::string TagOf(const Definition& definition) const {
        switch (definition.kind) {
        case Kind::Import: return "import";
        case Kind::Package: return "package";
        case Kind::Class: return "class";
        case Kind::Function: return "function";
        case Kind::EventHandler: return "eventhandler";
        case Kind::Object: return "object";
        default:
            const MemberKind member = document_.Classify(definition);
            return member == MemberKind::Property  ? "property"
                   : member == MemberKind::Unknown ? ""
                                                   : "eventfunc";
        }
    }

    void WriteDefinition(const Definition& definition) {
        const std::string tag = TagOf(definition);
        if (tag.empty()) return;
        // A handler's element is empty, and stands behind its text.
        WriteUpTo(definition.kind == Kind::EventHandler ? definition.whole.end : definition.whole.begin);
        xml_ += '<' + tag;
        if (definition.kind != Kind::EventHandler) Attribute("name", Unquoted(definition.name));
        WriteAttributes(definition);
        WriteContent(definition, tag);
    }

    static std::string Unquoted(std::string_view token) {
        if (!token.starts_with('"')) return std::string(token);
        OzrLexer lexer(token, OzrLexer::Bytes::Single);
        lexer.NextToken();
        return std::string(lexer.Text());
    }

    // With the blanks in front of the first token.
    std::string_view Inside(TextRange brackets, TextRange tokens) const {
        return document_.TextOf({brackets.begin + 1, tokens.end});
    }

    void WriteAttributes(const Definition& definition) {
        switch (definition.kind) {
        case Kind::Import:
            if (!definition.valueAt.IsEmpty())
                Attribute("version", Unquoted(document_.TextOf(definition.valueAt)));
            break;
        case Kind::Class: Attribute("extends", definition.className); break;
        case Kind::Function: Attribute("param", ParametersOf(definition)); break;
        case Kind::EventHandler:
            Attribute("expr", Inside(*definition.parentheses, definition.argumentsAt));
            Attribute("event", EventOf(definition));
            break;
        case Kind::Object: WriteObjectAttributes(definition); break;
        case Kind::Assignment: WriteMemberAttributes(definition); break;
        default: break;
        }
    }

    std::string ParametersOf(const Definition& function) const {
        std::string list;
        ScriptScanner scanner(document_.TextOf(function.argumentsAt), document_.Classes());
        for (; scanner.Code() != Tok::End; scanner.AdvanceToName())
            list += scanner.Code() == Tok::Comma ? ", " : ' ' + std::string(scanner.Text());
        return list.empty() ? list : list + ' ';
    }

    void WriteObjectAttributes(const Definition& object) {
        Attribute("class", object.className);
        Attribute("dataclass", object.dataClass);
        if (object.brackets) Attribute("array", Inside(*object.brackets, object.lengthAt));
        if (object.parentheses) Attribute("arg", Inside(*object.parentheses, object.argumentsAt));
        if (object.listPlace != Definition::ListPlace::Alone)
            Attribute("defcont", std::to_string(static_cast<int>(object.listPlace)));
        if (object.assigns != Definition::Operator::None)
            Attribute("expr", std::to_string(static_cast<int>(object.assigns)));
        if (!object.valueAt.IsEmpty())
            Attribute("initexpr", document_.TextOf({object.operatorAt.end, object.valueAt.end}));
        const OzrClassDescriptor* objectClass = document_.ClassOf(object);
        const bool isDerived = objectClass && objectClass->origin != ClassOrigin::BuiltIn;
        Attribute("baseclass", isDerived ? objectClass->NativeClass().Name() : object.className);
    }

    void WriteMemberAttributes(const Definition& assignment) {
        Attribute("expr", assignment.assigns == Definition::Operator::Bind ? "true" : "false");
        if (const OzrPropertyEntry* property =
                document_.ClassOf(*assignment.parent)->FindProperty(assignment.key))
            Attribute("type", TypeName(property->type));
        if (assignment.assigns == Definition::Operator::Append || assignment.valueAt.IsEmpty()) return;
        const std::string_view expression = document_.TextOf(assignment.valueAt);
        Attribute("value", expression);
        OzrData value;
        if (!evaluate_ || !evaluate_(expression, value)) return;
        Attribute("calctype", TypeName(value.Type()));
        Attribute("calcvalue", plat::Utf8FromNarrow(value.GetText()));
    }

    const OzrScriptDocument& document_;
    const ValueEvaluator& evaluate_;
    const std::string_view text_;
    std::string xml_;
    size_t written_ = 0;
};

} // namespace

std::string StructureXml(const OzrScriptDocument& document, const ValueEvaluator& evaluate) {
    return Writer(document, evaluate).Write();
}

std::string DefinitionXml(const OzrScriptDocument& document, const Definition& definition) {
    return Writer(document, {}).Write(definition);
}
