// The design-time variants of the classes that show nothing.
#include "designer/script/objects/design_classes.h"
#include "designer/script/objects/designed.h"
#include "engine/classes/arrays/ozr_array_object.h"
#include "engine/classes/arrays/ozr_byte_array_object.h"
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
#include "engine/classes/strings/ozr_string_object.h"
#include "engine/classes/system/core_classes.h"
#include "engine/classes/system/ozr_date_object.h"
#include "engine/classes/system/ozr_number_object.h"
#include "engine/classes/xml/xml_document_object.h"
#include "engine/classes/xml/xml_dom_implementation_object.h"
#include "engine/io/plugins/ozr_plugin_object.h"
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

constexpr OzrClassCatalog::Override factories[] = {
    {"ByteArray", MakeDesigned<OzrByteArrayObject>},
    {"String", MakeDesigned<OzrStringObject>},
    {"Number", MakeDesigned<OzrNumberObject>},
    {"Fixed", MakeDesigned<OzrFixedObject>},
    {"Date", MakeDesigned<OzrDateObject>},
    {"Record", MakeDesigned<OzrRecordObject>},
    {"Function", MakeDesigned<OzrFunctionObject>},
    {"Event", MakeDesigned<OzrEventObject>},
    {"Array", MakeDesigned<OzrArrayObject>},
    {"CSVDocument", MakeDesigned<OzrcsvObject>},
    {"JSONDocument", MakeDesigned<OzrjsonDocument>},
    {"xmlDocument", MakeDesigned<OzrxmlDocumentObject>},
    {"xmlDOMImplementation", MakeDesigned<OzrxmlDOMImplementationObject>},
    {"Runtime", MakeDesigned<OzrRuntimeObject>},
    {"FileSystem", MakeObject<OzrFileSystemObjectD>},
    {"Encryptor", MakeDesigned<OzrEncrypterObject>},
    {"Decryptor", MakeDesigned<OzrDecrypterObject>},
    {"Hash", MakeDesigned<OzrHashObject>},
    {"TextConverter", MakeDesigned<OzrTextConverter>},
    {"NullConverter", MakeDesigned<OzrNullConverter>},
    {"NewLineConverter", MakeDesigned<OzrNewLineConverter>},
    {"Base64Decoder", MakeDesigned<OzrBase64Decoder>},
    {"Base64Encoder", MakeDesigned<OzrBase64Encoder>},
    {"LocalDB", MakeDesigned<OzrLocalDBObject>},
    {"LocalDBStatement", MakeDesigned<OzrObject>},
    {"ExternalObject", MakeDesigned<OzrExternalObject>},
    {"ExtVal", MakeDesigned<OzrExtVal>},
    {"Intent", MakeDesigned<OzrIntentObject>},
    {"ExternalService", MakeDesigned<OzrObject>},
    {"httpAsyncSession", MakeDesigned<OzrAsyncSessionObject>},
    {"SpeechSynthesizer", MakeDesigned<OzrObject>},
    {"Voice", MakeDesigned<OzrObject>},
    {"Utterance", MakeDesigned<OzrObject>},
};

} // namespace

std::span<const OzrClassCatalog::Override> PlainObjectFactories() {
    return factories;
}

OzrObject* CreatePluginObjectD(IOzrContext& context, const OzrClassDescriptor& itsClass,
                               std::string_view name) {
    return new OzrPluginObjectD(context, itsClass, name);
}
