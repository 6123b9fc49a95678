#include "engine/classes/xml/xml_errors.h"

#include "engine/core/object/ozr_object_manager.h"
#include "xml/expression/xpath_exception.h"

namespace {

constexpr int positionMessage = 999; // of the message set "XPath"

void Raise(OzrObject& exception, std::string_view package, int code, std::string_view message) {
    exception.SetProperty(PropertyId::ExceptionMethod, OzrData::OfText(package), false);
    exception.SetProperty(PropertyId::ExceptionCode, OzrData::OfInteger(code), false);
    exception.SetProperty(PropertyId::Value, OzrData::OfText(message), false);
    exception.Context().Errors().SetException(exception);
}

std::string PositionText(IOzrContext& context, int position) {
    return position < 0 ? std::string() : context.Messages().Format("XPath", positionMessage, {position});
}

NodeRef<OzrObject> NewException(IOzrContext& context, const NameKey& className) {
    return NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName(className, {}));
}

} // namespace

void RaiseXmlDomException(OzrObject& exception, const xmlDOMException& error) {
    IOzrContext& context = exception.Context();
    Raise(exception, "DOM", error.code,
          PositionText(context, error.xpathPosition) + context.Messages().Format("DOM", error.code));
}

bool RaiseXmlError(IOzrContext& context) {
    try {
        throw;
    } catch (const XmlError& error) {
        context.Errors().SetError("XML", error.code, {error.first, error.second});
    } catch (const xmlDOMException& error) {
        static const NameKey domException("xmlDOMException");
        if (const auto exception = NewException(context, domException))
            RaiseXmlDomException(*exception, error);
    } catch (const xmlXPathException& error) {
        static const NameKey xpathException("XPathException");
        if (const auto exception = NewException(context, xpathException))
            Raise(*exception, "XPath", error.code,
                  PositionText(context, error.position) + context.Messages().Format("XPath", error.message));
    }
    return false;
}
