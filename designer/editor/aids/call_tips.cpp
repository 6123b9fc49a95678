#include "designer/editor/aids/call_tips.h"

#include "designer/base/texts/texts.h"
#include "designer/editor/aids/expression.h"
#include "designer/editor/aids/script_lookup.h"
#include "designer/editor/styles/word_list.h"
#include "engine/vm/machine/ozr_function_object.h"
#include "platform/base/text/codepage.h"

namespace {

std::string TipOfDefinition(const OzrScriptDocument& document, const Definition& parent,
                            const NameKey& name) {
    for (const Definition* child : parent.children) {
        const bool isFunction = child->kind == Definition::Kind::Function;
        if ((!isFunction && child->kind != Definition::Kind::Object) || !name.Names(child->key)) continue;
        std::string parameters;
        for (const std::string_view word :
             SplitWords(isFunction ? document.TextOf(child->argumentsAt) : "", ", \t\r\n"))
            parameters += (parameters.empty() ? " " : ",  ") + std::string(word);
        return std::string(child->name) + '(' + parameters + (parameters.empty() ? ")" : " )");
    }
    return {};
}

// Of several with one name, the one that was loaded last hides the others.
std::string TipOfFunctionObject(const OzrObject* parent, const NameKey& name) {
    const OzrFunctionObject* newest = nullptr;
    for (const OzrObject* child : ChildrenOf(parent)) {
        const auto* function = dynamic_cast<const OzrFunctionObject*>(child);
        if (function && name.Names(child->Name()) &&
            function->origin.module > (newest ? newest->origin.module : 0))
            newest = function;
    }
    if (!newest) return {};
    const OzrClassDescriptor* owner = newest->origin.owningClass;
    std::string tip = plat::Utf8FromNarrow((owner ? owner->Name() + '.' : "") + newest->Name()) + '(';
    for (int i = 1; i <= newest->parameterCount; ++i) tip += (i > 1 ? ", arg" : "arg") + std::to_string(i);
    return tip + ')';
}

std::string TipOfRow(const OzrClassManagerP& classes, const OzrClassDescriptor& owner,
                     const OzrMethodEntry& method) {
    std::string text = classes.DescriptionOf(owner, method);
    if (text.empty()) text = std::string(method.name) + '(' + method.arguments + ')';
    return method.returnType && *method.returnType ? method.returnType + (' ' + text) : text;
}

std::string TipOfMethod(const OzrClassManagerP& classes, const LookupTarget& target, const NameKey& name) {
    if (!target.objectClass) return {};
    const OzrClassDescriptor& owner = *target.objectClass;
    const OzrMethodEntry* method = target.isClass ? owner.FindStaticMethod(name) : owner.FindMethod(name);
    if (!method) return {};
    const bool isOldTarget = classes.ApiWord() > 0 && classes.ApiWord() < 0x300;
    if (isOldTarget && name.Names("truncate") && NameKey("CSVDocument").Names(owner.Name()))
        return "void " + Tr("editor.oldTruncate").toStdString();
    return TipOfRow(classes, owner, *method);
}

std::string TipOfMember(const ScriptLookup& lookup, const LookupTarget& target, const NameKey& name) {
    std::string tip = target.definition ? TipOfDefinition(lookup.Document(), *target.definition, name) : "";
    if (tip.empty()) tip = TipOfFunctionObject(target.object, name);
    if (tip.empty()) tip = TipOfMethod(lookup.Classes(), target, name);
    if (tip.empty() && target.isArray && (name.Names("insert") || name.Names("truncate"))) {
        const std::string member = LowerAscii(name.text), text = lookup.Classes().DescriptionOfCommon(member);
        tip = "void " + (text.empty() ? member + "()" : text);
    }
    return tip;
}

std::string TipOfGlobals(const ScriptLookup& lookup, const NameKey& name) {
    const OzrClassDescriptor* global = lookup.GlobalFunctions();
    if (!global) return {};
    std::string tip;
    for (const OzrMethodEntry* method : global->Members().methods.Rows())
        if (name.Names(method->name))
            tip += (tip.empty() ? "" : " ") + TipOfRow(lookup.Classes(), *global, *method);
    return tip;
}

} // namespace

std::string CallTipOf(const ScriptLookup& lookup, const SplitExpression& function) {
    const std::string name = plat::NarrowFromUtf8(function.prefix);
    const std::optional<LookupTarget> target = lookup.Resolve(function.objects);
    const std::string tip = target ? TipOfMember(lookup, *target, name) : "";
    return tip.empty() ? TipOfGlobals(lookup, name) : tip;
}
