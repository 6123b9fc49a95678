// The design-time variants of the classes that show nothing.
#include "designer/script/objects/design_classes.h"
#include "designer/script/objects/designed.h"
#include "engine/classes/converters/converters.h"
#include "engine/classes/converters/crypt_objects.h"
#include "engine/classes/documents/ozrcsv_object.h"
#include "engine/classes/documents/ozrjson_document.h"
#include "engine/classes/files/ozr_file_system_object.h"
#include "engine/classes/http/ozr_async_session_object.h"
#include "engine/classes/member_rows.h"
#include "engine/classes/runtime/ozr_external_object.h"
#include "engine/classes/runtime/ozr_intent_object.h"
#include "engine/classes/runtime/ozr_local_db_object.h"
#include "engine/classes/runtime/runtime_object.h"
#include "engine/classes/system/core_classes.h"
#include "engine/classes/system/ozr_array_object.h"
#include "engine/classes/system/ozr_byte_array_object.h"
#include "engine/classes/system/ozr_date_object.h"
#include "engine/classes/system/ozr_number_object.h"
#include "engine/classes/system/ozr_string_object.h"
#include "engine/classes/xml/xml_document_object.h"
#include "engine/classes/xml/xml_dom_implementation_object.h"
#include "engine/io/ozr_plugin_object.h"
#include "engine/vm/events/ozr_event_object.h"
#include "engine/vm/machine/ozr_function_object.h"

namespace {

// A script that is only designed touches no file.
class OzrFileSystemObjectD : public Designed<OzrFileSystemObject> {
public:
    using Designed::Designed;
    OzrNode* Clone() const override { return new OzrFileSystemObjectD(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        return OzrObject::CallMethod(id, arguments, result);
    }
};

// The library knows nothing of it, so a copy needs none.
class OzrPluginObjectD : public Designed<OzrPluginObject> {
public:
    using Designed::Designed;
    OzrNode* Clone() const override { return new Designed<OzrObject>(*this); }
};

template <class Engine>
constexpr OzrObjectFactory Make = MakeObject<Designed<Engine>>;

constexpr OzrClassCatalog::Override factories[] = {
    {"ByteArray", Make<OzrByteArrayObject>},
    {"String", Make<OzrStringObject>},
    {"Number", Make<OzrNumberObject>},
    {"Fixed", Make<OzrFixedObject>},
    {"Date", Make<OzrDateObject>},
    {"Record", Make<OzrRecordObject>},
    {"Function", Make<OzrFunctionObject>},
    {"Event", Make<OzrEventObject>},
    {"Array", Make<OzrArrayObject>},
    {"CSVDocument", Make<OzrcsvObject>},
    {"JSONDocument", Make<OzrjsonDocument>},
    {"xmlDocument", Make<OzrxmlDocumentObject>},
    {"xmlDOMImplementation", Make<OzrxmlDOMImplementationObject>},
    {"Runtime", Make<OzrRuntimeObject>},
    {"FileSystem", MakeObject<OzrFileSystemObjectD>},
    {"Encryptor", Make<OzrEncrypterObject>},
    {"Decryptor", Make<OzrDecrypterObject>},
    {"Hash", Make<OzrHashObject>},
    {"TextConverter", Make<OzrTextConverter>},
    {"NullConverter", Make<OzrNullConverter>},
    {"NewLineConverter", Make<OzrNewLineConverter>},
    {"Base64Decoder", Make<OzrBase64Decoder>},
    {"Base64Encoder", Make<OzrBase64Encoder>},
    {"LocalDB", Make<OzrLocalDBObject>},
    {"LocalDBStatement", Make<OzrObject>},
    {"ExternalObject", Make<OzrExternalObject>},
    {"ExtVal", Make<OzrExtVal>},
    {"Intent", Make<OzrIntentObject>},
    {"ExternalService", Make<OzrObject>},
    {"httpAsyncSession", Make<OzrAsyncSessionObject>},
    {"SpeechSynthesizer", Make<OzrObject>},
    {"Voice", Make<OzrObject>},
    {"Utterance", Make<OzrObject>},
};

} // namespace

std::span<const OzrClassCatalog::Override> PlainObjectFactories() {
    return factories;
}

OzrObject* CreatePluginObjectD(IOzrContext& context, const OzrClassDescriptor& itsClass,
                               std::string_view name) {
    return new OzrPluginObjectD(context, itsClass, name);
}
