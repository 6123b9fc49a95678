// The XPath classes: expressions are compiled with the namespaces of a node, evaluated at any node, and leave
// a result that is read by its type.
#include "engine/classes/system/ozr_exception_object.h"
#include "engine/classes/xml/xml_classes.h"
#include "engine/classes/xml/xml_node_object.h"
#include "engine/core/object/ozr_object_manager.h"
#include "xml/expression/xpath_exception.h"
#include "xml/xpath/xpath_evaluator.h"

namespace {

// A script object that holds one thing of the XPath library, or nothing when a script made it with "new".
template <class Target, class Held, const XmlMembers<Target>& members>
class OzrXPathHolder : public OzrxmlMemberObject<Target> {
public:
    using OzrxmlMemberObject<Target>::OzrxmlMemberObject;
    OzrNode* Clone() const override { return new OzrXPathHolder(*this); }
    void OnLastRelease() override { held = {}; }

    Held held;

protected:
    OzrXPathHolder(const OzrXPathHolder& source) : OzrxmlMemberObject<Target>(source) {}
    const XmlMembers<Target>& Members() const override { return members; }
    Target* GetTarget() override { return held.get(); }
};

template <class Object, class Held>
NodeRef<OzrObject> Hold(IOzrContext& context, const NameKey& className, Held held) {
    auto made = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName(className, {}));
    if (!made) throw XmlError{XmlError::NotAnObject, className.text};
    static_cast<Object&>(*made).held = std::move(held);
    return made;
}

template <class Object>
Object& ObjectOf(const OzrData& value, const NameKey& className) {
    if (!value.IsReference(ReferenceKind::Object) || !value.Node()) throw XmlError{XmlError::NotAnObject};
    OzrObject& object = *AsObject(value.Node());
    if (!object.IsKindOfClassName(className))
        throw XmlError{XmlError::WrongArgumentClass, object.Class().Name()};
    return static_cast<Object&>(object);
}

constexpr XmlMethod<xmlXPathNSResolver> resolverMethods[] = {
    {Reads("lookupNamespaceURI", 36, "String", 1, "prefix"),
     CallXml<xmlXPathNSResolver, &xmlXPathNSResolver::LookupNamespaceURI>},
};
constexpr XmlMembers<xmlXPathNSResolver> resolverMembers({}, resolverMethods);
using OzrXPathNSResolver = OzrXPathHolder<xmlXPathNSResolver, xmlRef<xmlXPathNSResolver>, resolverMembers>;

template <auto function>
constexpr auto ReadsResult = CallXml<xmlXPathResult, function>;

constexpr int invalidIteratorState = 76; // the one property that an empty result has

constexpr XmlProperty<xmlXPathResult> resultProperties[] = {
    {ReadOnly("resultType", 71, OzrDataType::Integer), ReadsResult<&xmlXPathResult::GetResultType>},
    {ReadOnly("numberValue", 72, OzrDataType::Number), ReadsResult<&xmlXPathResult::GetNumberValue>},
    {ReadOnly("stringValue", 73, OzrDataType::String), ReadsResult<&xmlXPathResult::GetStringValue>},
    {ReadOnly("booleanValue", 74, OzrDataType::Integer), ReadsResult<&xmlXPathResult::GetBooleanValue>},
    {ReadOnly("singleNodeValue", 75, OzrDataType::Reference),
     ReadsResult<&xmlXPathResult::GetSingleNodeValue>},
    {ReadOnly("invalidIteratorState", invalidIteratorState, OzrDataType::Integer),
     ReadsResult<&xmlXPathResult::GetInvalidIteratorState>},
    {ReadOnly("snapshotLength", 77, OzrDataType::Integer), ReadsResult<&xmlXPathResult::GetSnapshotLength>},
};
constexpr XmlMethod<xmlXPathResult> resultMethods[] = {
    {Acts("iterateNext", 34, "xmlNode"), ReadsResult<&xmlXPathResult::IterateNext>},
    {Reads("snapshotItem", 35, "xmlNode", 1, "index"), ReadsResult<&xmlXPathResult::SnapshotItem>},
};
constexpr XmlMembers<xmlXPathResult> resultMembers(resultProperties, resultMethods);

class OzrXPathResult : public OzrXPathHolder<xmlXPathResult, std::unique_ptr<xmlXPathResult>, resultMembers> {
public:
    using OzrXPathHolder::OzrXPathHolder;
    OzrNode* Clone() const override { return new OzrXPathResult(*this); }

protected:
    // Most results answer to one of the properties only.
    bool ReadForDump(int id, OzrData& value) const override {
        const auto* property = resultMembers.FindProperty(id);
        if (!property || !held) return true;
        try {
            XmlCall call{Context(), {}, value};
            return property->read(*held, call);
        } catch (const xmlXPathException&) {
            return false;
        }
    }
    void CheckEmptyRead(int id) const override {
        if (id != invalidIteratorState) throw XmlError{XmlError::IsEmpty};
    }
};

// What members take: without its part of the library an argument fails them, with or without a reason.
struct ContextNode {
    xmlNode* node = nullptr;
    bool ReadFrom(IOzrContext&, const OzrData& argument) {
        node = GetXmlNodeArgument(argument).Node();
        return node != nullptr;
    }
};

struct Resolver {
    xmlXPathNSResolver* resolver = nullptr;
    bool ReadFrom(IOzrContext&, const OzrData& argument) {
        if (argument.IsNull()) return false;
        resolver = ObjectOf<OzrXPathNSResolver>(argument, "XPathNSResolver").held.get();
        return resolver != nullptr;
    }
};

struct ReusedResult {
    OzrXPathResult* object = nullptr;
    bool ReadFrom(IOzrContext&, const OzrData& argument) {
        if (argument.IsNull()) return true;
        object = &ObjectOf<OzrXPathResult>(argument, "XPathResult");
        if (!object->held) throw XmlError{XmlError::NotAnObject};
        return true;
    }
};

// Fills the given result, else a new one.
NodeRef<OzrObject> Evaluate(const xmlXPathExpression& expression, const ContextNode& at,
                            const std::optional<int>& type, const ReusedResult& reused,
                            IOzrContext* context) {
    const int wanted = type.value_or(xmlXPathResult::ANY_TYPE);
    if (reused.object) {
        expression.Evaluate(at.node, wanted, *reused.object->held);
        return NodeRef<OzrObject>(reused.object);
    }
    auto result = std::make_unique<xmlXPathResult>();
    expression.Evaluate(at.node, wanted, *result);
    return Hold<OzrXPathResult>(*context, "XPathResult", std::move(result));
}

constexpr XmlMethod<const xmlXPathExpression> expressionMethods[] = {
    {Reads("evaluate", 33, "XPathResult", {1, 3}, "contextNode, type, result"),
     CallXml<const xmlXPathExpression, Evaluate>},
};
constexpr XmlMembers<const xmlXPathExpression> expressionMembers({}, expressionMethods);
using OzrXPathExpression =
    OzrXPathHolder<const xmlXPathExpression, std::unique_ptr<const xmlXPathExpression>, expressionMembers>;

NodeRef<OzrObject> CreateExpression(xmlXPathEvaluator&, const std::string& text, const Resolver& given,
                                    IOzrContext* context) {
    std::unique_ptr<const xmlXPathExpression> made =
        xmlXPathEvaluator::CreateExpression(text, given.resolver);
    return Hold<OzrXPathExpression>(*context, "XPathExpression", std::move(made));
}

NodeRef<OzrObject> CreateNSResolver(xmlXPathEvaluator&, const ContextNode& at, IOzrContext* context) {
    return Hold<OzrXPathNSResolver>(*context, "XPathNSResolver",
                                    xmlXPathEvaluator::CreateNSResolver(at.node));
}

NodeRef<OzrObject> EvaluateText(xmlXPathEvaluator&, const std::string& text, const ContextNode& at,
                                const Resolver& given, const std::optional<int>& type,
                                const ReusedResult& reused, IOzrContext* context) {
    return Evaluate(xmlXPathExpression(text, given.resolver), at, type, reused, context);
}

constexpr XmlMethod<xmlXPathEvaluator> evaluatorMethods[] = {
    {Reads("createExpression", 31, "XPathExpression", {1, 2}, "expression, resolver"),
     CallXml<xmlXPathEvaluator, CreateExpression>},
    {Reads("createNSResolver", 32, "XPathNSResolver", 1, "node"),
     CallXml<xmlXPathEvaluator, CreateNSResolver>},
    {Reads("evaluate", 33, "XPathResult", {3, 5}, "expression, contextNode, resolver, type, result"),
     CallXml<xmlXPathEvaluator, EvaluateText>},
};
constexpr XmlMembers<xmlXPathEvaluator> evaluatorMembers({}, evaluatorMethods);

class OzrXPathEvaluator : public OzrxmlMemberObject<xmlXPathEvaluator> {
public:
    using OzrxmlMemberObject::OzrxmlMemberObject;
    OzrNode* Clone() const override { return new OzrXPathEvaluator(*this); }

protected:
    OzrXPathEvaluator(const OzrXPathEvaluator&) = default;
    const XmlMembers<xmlXPathEvaluator>& Members() const override { return evaluatorMembers; }
    xmlXPathEvaluator* GetTarget() override { return &evaluator_; }

private:
    xmlXPathEvaluator evaluator_;
};

constexpr OzrConstantEntry resultTypes[] = {
    {.name = "ANY_TYPE", .integer = 0},
    {.name = "NUMBER_TYPE", .integer = 1},
    {.name = "STRING_TYPE", .integer = 2},
    {.name = "BOOLEAN_TYPE", .integer = 3},
    {.name = "UNORDERED_NODE_ITERATOR_TYPE", .integer = 4},
    {.name = "ORDERED_NODE_ITERATOR_TYPE", .integer = 5},
    {.name = "UNORDERED_NODE_SNAPSHOT_TYPE", .integer = 6},
    {.name = "ORDERED_NODE_SNAPSHOT_TYPE", .integer = 7},
    {.name = "ANY_UNORDERED_NODE_TYPE", .integer = 8},
    {.name = "FIRST_ORDERED_NODE_TYPE", .integer = 9},
};
constexpr OzrConstantEntry errorCodes[] = {
    {.name = "EXPRESSION_ERR", .integer = xmlXPathException::EXPRESSION_ERR},
    {.name = "TYPE_ERR", .integer = xmlXPathException::TYPE_ERR},
};

constexpr auto resolverMethodRows = RowsOf(resolverMethods);
constexpr auto expressionMethodRows = RowsOf(expressionMethods);
constexpr auto evaluatorMethodRows = RowsOf(evaluatorMethods);
constexpr auto resultMethodRows = RowsOf(resultMethods);
constexpr auto resultPropertyRows = RowsOf(resultProperties);

} // namespace

const OzrClassEntry xpathEvaluatorClass{
    .name = "XPathEvaluator",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "Object",
    .factory = MakeObject<OzrXPathEvaluator>,
    .staticMethods = evaluatorMethodRows,
};

const OzrClassEntry xpathExpressionClass{
    .name = "XPathExpression",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "Object",
    .factory = MakeObject<OzrXPathExpression>,
    .methods = expressionMethodRows,
};

const OzrClassEntry xpathNSResolverClass{
    .name = "XPathNSResolver",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "Object",
    .factory = MakeObject<OzrXPathNSResolver>,
    .methods = resolverMethodRows,
};

const OzrClassEntry xpathResultClass{
    .name = "XPathResult",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "Object",
    .factory = MakeObject<OzrXPathResult>,
    .properties = resultPropertyRows,
    .methods = resultMethodRows,
    .constants = resultTypes,
};

const OzrClassEntry xpathExceptionClass{
    .name = "XPathException",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "Exception",
    .factory = CreateExceptionObject,
    .constants = errorCodes,
    .inheritsProperties = true,
};
