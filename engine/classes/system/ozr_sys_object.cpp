#include "engine/classes/system/ozr_sys_object.h"

#include "engine/classes/member_rows.h"
#include "engine/core/object/silent_attempt.h"
#include "engine/net/http/ozr_http_session.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/number_text.h"

namespace {

enum : int {
    ApplicationRoot = 39,
    UserName,
    Client,
    ClientVersion,
    HostName,
    System,
    SystemVersion,
    Proxy,
    ProxyPort,
    Server,
    ServerPort,
    HelpUrl,
    ModelName = 58,
    Platform,
    DeviceId,
    LanguageId,
    Compatibility = 63,
    LoginParameter,
};

constexpr OzrPropertyEntry properties[] = {
    {.name = "APPROOT", .id = ApplicationRoot, .type = OzrDataType::String},
    ReadOnly("USERNAME", UserName, OzrDataType::String),
    ReadOnly("CLIENT", Client, OzrDataType::String),
    ReadOnly("CLIENT_VERSION", ClientVersion, OzrDataType::Number),
    ReadOnly("HOSTNAME", HostName, OzrDataType::String),
    ReadOnly("OS", System, OzrDataType::String),
    ReadOnly("OS_VERSION", SystemVersion, OzrDataType::Number),
    ReadOnly("PROXY", Proxy, OzrDataType::String),
    ReadOnly("PROXY_PORT", ProxyPort, OzrDataType::Integer),
    ReadOnly("SERVER", Server, OzrDataType::String),
    ReadOnly("SERVER_PORT", ServerPort, OzrDataType::Integer),
    {.name = "HELPURL", .id = HelpUrl, .type = OzrDataType::String},
    ReadOnly("MODELNAME", ModelName, OzrDataType::String),
    ReadOnly("PLATFORM", Platform, OzrDataType::String),
    ReadOnly("DEVICEID", DeviceId, OzrDataType::String),
    ReadOnly("LANGUAGEID", LanguageId, OzrDataType::Number),
    {.name = "Compatibility", .id = Compatibility, .type = OzrDataType::String},
    ReadOnly("LoginParam", LoginParameter, OzrDataType::String),
};

struct HostRow {
    int property, hostValue;
};
constexpr HostRow hostRows[] = {
    {Client, HostValue::Client},
    {ClientVersion, HostValue::ClientVersion},
    {HostName, HostValue::HostName},
    {System, HostValue::System},
    {SystemVersion, HostValue::SystemVersion},
    {ModelName, HostValue::Model},
    {Platform, HostValue::Platform},
    {DeviceId, HostValue::DeviceId},
    {LanguageId, HostValue::LanguageId},
};

// "host:port" in two; an address without a port has the given one.
struct Address {
    Address(std::string_view text, int defaultPort) : host(text.substr(0, text.find(':'))) {
        if (text.empty()) return;
        port = host.size() == text.size() ? defaultPort : plat::ParseInt(text.substr(host.size() + 1));
    }
    std::string_view host;
    int port = 0;
};

class OzrSysObject : public OzrObject {
public:
    OzrSysObject(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name)
        : OzrObject(context, itsClass, name) {
        for (const HostRow& row : hostRows) {
            OzrData value;
            if (ContextOf(*this).GetHostValue(row.hostValue, value)) SetProperty(row.property, value, false);
        }
        Create(); // scripts find it complete, and change it from then on
    }

    bool ReadProperty(int id, OzrData& value) override {
        if (id == UserName || (id >= Proxy && id <= ServerPort)) ReadFromSession(id, value);
        return true;
    }

private:
    // The object that offers sessions, and the one in use.
    struct Found {
        const OzrClassDescriptor* providerClass = nullptr;
        NodeRef<OzrObject> session;
    };

    void ReadFromSession(int id, OzrData& value) {
        std::string text;
        if (const Found found = FindSession(); found.session)
            text = id == UserName ? UserNameOf(*found.session)
                                  : AddressOf(found, id == Proxy || id == ProxyPort ? "proxy" : "server");
        switch (id) {
        case ProxyPort: value.SetInteger(Address(text, 0).port); break;
        case ServerPort: value.SetInteger(Address(text, 80).port); break;
        case UserName: value.SetString(text); break;
        default: value.SetString(Address(text, 0).host);
        }
    }

    // An application's own object under the root goes before the one that serves the class.
    Found FindSession() {
        OzrObject* provider = nullptr;
        for (OzrObject* place : {Context().Root(), Context().Global()})
            if (place && !provider) provider = Context().Objects().FindChildObject(*place, "httpSession");
        const OzrMethodEntry* method = provider ? provider->Class().FindStaticMethod("GetSession") : nullptr;
        if (!method) return {};
        OzrData session;
        const SilentAttempt attempt(Context().Errors());
        if (!provider->CallMethod(method->id, {}, session)) return {};
        OzrNode* node = session.IsReference(ReferenceKind::Object) ? session.Node() : nullptr;
        return {&provider->Class(), NodeRef<OzrObject>(AsObject(node))};
    }

    static std::string UserNameOf(OzrObject& session) {
        auto* holder = dynamic_cast<IHttpSessionObject*>(&session);
        OzrHttpSession* native = holder ? holder->NativeSession() : nullptr;
        return native ? native->GetUserName() : std::string();
    }

    static std::string AddressOf(const Found& found, const NameKey& property) {
        const OzrPropertyEntry* entry = found.providerClass->FindProperty(property);
        const OzrPropertySlot* slot = entry ? found.session->GetPropertyEntry(entry->id) : nullptr;
        return slot ? slot->value.GetText() : std::string();
    }
};

} // namespace

const OzrClassEntry systemObjectClass{
    .name = "_sys_OBJECT",
    .valueType = OzrDataType::String,
    .flags = {.notAsElement = true, .notInArrays = true, .arrayedChildren = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrSysObject>,
    .number = 0x8000,
    .properties = properties,
};
