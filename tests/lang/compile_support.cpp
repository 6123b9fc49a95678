#include "tests/lang/compile_support.h"

#include "engine/lang/code_reader.h"

namespace {

std::string Lower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    return lower;
}

std::string Quoted(std::string_view text) {
    return "'" + std::string(text) + "'";
}

// "PSH    \tR0" becomes "PSH R0".
std::string NameOf(const OpInfo& info) {
    std::string name;
    for (const char* c = info.name; *c; ++c) {
        const bool isBlank = *c == ' ' || *c == '\t';
        if (!isBlank)
            name += *c;
        else if (name.back() != ' ')
            name += ' ';
    }
    return name;
}

class Lister {
public:
    Lister(std::string_view code, bool withPositions, std::vector<std::string>& symbols)
        : reader_(code), withPositions_(withPositions), symbols_(symbols) {}

    std::string List() {
        std::string out;
        OzrData item;
        CodeReader::Result result;
        while ((result = reader_.Next(item)) == CodeReader::Result::Item) {
            const int op = item.Integer();
            const std::string text =
                item.Type() == OzrDataType::Operator ? Instruction(op) : "no instruction";
            const bool isPosition = op == int(Op::SrcPos) || op == int(Op::SrcEos);
            if (isPosition && !withPositions_) continue;
            out += (out.empty() ? "" : "; ") + text;
        }
        return result == CodeReader::Result::End ? out : out + "; damaged";
    }

private:
    std::string Instruction(int op) {
        const OpInfo& info = GetOpInfo(op);
        if (!info.name) return "?" + std::to_string(op);
        std::string text = NameOf(info);
        for (int i = 0; i < info.operands; ++i) {
            OzrData operand;
            if (reader_.Next(operand) != CodeReader::Result::Item) return text + " missing operand";
            text += " " + Operand(op, operand);
        }
        return text;
    }

    std::string Operand(int op, const OzrData& operand) {
        if (op == int(Op::DefSym)) return Symbols(operand.Integer());
        if (op == int(Op::GetRef) || op == int(Op::GetPrp) || (op == int(Op::Supr) && operand.Integer() >= 0))
            return symbols_.at(static_cast<size_t>(operand.Integer()));
        switch (operand.Type()) {
        case OzrDataType::Undefined: return "undefined";
        case OzrDataType::Null: return "null";
        case OzrDataType::String: return Quoted(operand.Text());
        case OzrDataType::Bytecode:
            return "{ " + Lister(operand.Code()->bytes, withPositions_, symbols_).List() + " }";
        case OzrDataType::Object: return "<" + Literal(operand) + ">";
        case OzrDataType::Fixed: return "fixed " + std::to_string(operand.Fixed());
        default: return operand.GetText();
        }
    }

    static std::string Literal(const OzrData& literal) {
        CodeReader items(literal.Text());
        std::string out;
        OzrData item;
        while (items.Next(item) == CodeReader::Result::Item) out += (out.empty() ? "" : " ") + item.GetText();
        return out;
    }

    std::string Symbols(int count) {
        OzrData name;
        symbols_.clear();
        for (int i = 0; i < count && reader_.Next(name) == CodeReader::Result::Item; ++i)
            symbols_.emplace_back(name.Text());
        return std::to_string(count);
    }

    CodeReader reader_;
    bool withPositions_;
    std::vector<std::string>& symbols_;
};

} // namespace

OzrData TestHost::Constant(std::string_view name) const {
    static const std::map<std::string, int> constants{{"$true", 1}, {"change", 11}};
    OzrData value;
    if (const auto found = constants.find(Lower(name)); found != constants.end())
        value.SetInteger(found->second);
    return value;
}

const OzrLiteralTypeEntry* TestHost::LiteralType(std::string_view tag) const {
    static const OzrLiteralTypeEntry types[] = {
        {"<csv>", "CSVDocument", "{", "}", nullptr},
        {"<xml>", "xmlDocument", "<<-", "->>", nullptr},
        {"<json>", "JSONDocument", "<<-", "->>", nullptr},
    };
    for (const OzrLiteralTypeEntry& type : types) {
        if (hasLiteralTypes && Lower(tag) == type.tag) return &type;
    }
    return nullptr;
}

std::optional<std::string> TestHost::ResourceText(std::string_view url, std::string_view name) {
    if (name != "menu.open") return std::nullopt;
    return "Open " + std::string(url);
}

std::string Listing(std::string_view code, bool withPositions) {
    std::vector<std::string> symbols;
    return Lister(code, withPositions, symbols).List();
}

std::string CompileBody(TestHost& host, std::string_view text, bool withPositions) {
    OzrCompiler compiler(host);
    OzrData code;
    if (!compiler.Compile(code, "u", "r", text)) return "error " + ErrorOf(host, text);
    const std::string listing = Listing(code.Code()->bytes, withPositions);
    size_t begin = listing.find("SRC_RES 'u'") + 13;
    if (listing.compare(begin, 7, "DEF_SYM") == 0) begin = listing.find("; ", begin) + 2;
    const size_t end = listing.rfind("; UNLINK");
    return begin < end ? listing.substr(begin, end - begin) : "";
}

std::string ErrorOf(TestHost& host, std::string_view text) {
    OzrCompiler compiler(host);
    OzrData code;
    if (compiler.Compile(code, "u", "r", text)) return "";
    if (!compiler.Error()) return "stopped";
    const auto& [package, number, arguments, position] = *compiler.Error();
    std::string out = std::to_string(number);
    if (!arguments[0].empty()) out += " " + arguments[0];
    if (!arguments[1].empty()) out += "|" + arguments[1];
    return out;
}
