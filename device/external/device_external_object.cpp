#include "device/external/device_external_object.h"

#include "device/external/external_values.h"
#include "device/external/invoker_link.h"
#include "device/shell/device_shell.h"
#include "engine/classes/errors/extobj_errors.h"
#include "platform/base/text/codepage.h"

namespace {

using enum InvokerCommand::Reply;

struct MemberRow {
    int method;
    const char* keyword;
    InvokerCommand::Reply reply; // only a message: it sets a value
    bool isStatic;
};
constexpr MemberRow memberRows[] = {
    {ExternalId::GetMember, "#GETPROP", Result, false},
    {ExternalId::SetMember, "#SETPROP", Message, false},
    {ExternalId::Invoke, "#INVOKE", ResultAndOutValues, false},
    {ExternalId::GetStatic, "#GETPROPS", Result, true},
    {ExternalId::SetStatic, "#SETPROPS", Message, true},
    {ExternalId::InvokeStatic, "#INVOKES", ResultAndOutValues, true},
};

} // namespace

DeviceExternalObject::~DeviceExternalObject() {
    if (const std::shared_ptr<InvokerLink> link = link_.lock(); link && number_ != 0) link->Release(number_);
}

bool DeviceExternalObject::Fail(int code, MessageArguments arguments) const {
    Context().Errors().SetError("EXTOBJ", code, arguments);
    return false;
}

void DeviceExternalObject::Bind(int32_t number, std::string_view type) {
    link_ = DeviceShell::Of(ContextOf(*this)).Invoker();
    number_ = number;
    SetProperty(ExternalId::ObjectId, OzrData::OfInteger(number), false);
    SetProperty(ExternalId::Type, OzrData::OfText(type), false);
}

NodeRef<OzrObject> DeviceExternalObject::Make(IOzrContext& context, const ExternalValue& object,
                                              std::string_view name) {
    auto made = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName("ExternalObject", name));
    if (made)
        static_cast<DeviceExternalObject&>(*made).Bind(static_cast<int32_t>(object.integer), object.second);
    return made;
}

bool DeviceExternalObject::AddName(InvokerCommand& command, OzrData name) {
    if (!ContextOf(*this).ResolveValue(name)) return false;
    command.Text(name.IsNull() ? std::string() : name.GetText());
    return true;
}

bool DeviceExternalObject::AddValues(InvokerCommand& command, std::span<const OzrData> arguments) {
    std::vector<ExternalValue> values(arguments.size());
    for (size_t i = 0; i < values.size(); i++)
        if (!ToExternalValue(ContextOf(*this), arguments[i], values[i])) return false;
    command.Values(values);
    return true;
}

// Type, library, and what the constructor takes.
bool DeviceExternalObject::Initialize(std::span<OzrData> arguments) {
    if (!OzrExternalObject::Initialize(arguments) || !Context().ToString(arguments[0])) return false;
    const std::span<const OzrData> values = arguments.subspan(std::min<size_t>(arguments.size(), 2));
    InvokerCommand command("#CREATE", NewObject);
    command.Text(arguments[0].Text());
    if (!AddName(command, arguments.size() > 1 ? arguments[1] : OzrData::OfText({}))) return false;
    const std::optional<InvokerAnswer> answer = AddValues(command, values) ? Send(command) : std::nullopt;
    if (!answer || !Succeeded(*answer)) return false;
    Bind(static_cast<int32_t>(answer->value.integer), arguments[0].Text());
    return TakeOutValues(*answer, values);
}

// The names come first, then the value to set, if any, and the rest. That value is sent last.
bool DeviceExternalObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (!OzrExternalObject::CallMethod(id, arguments, result)) return false;
    const MemberRow* row = std::ranges::find(memberRows, id, &MemberRow::method);
    if (row == std::end(memberRows)) return true;
    InvokerCommand command(row->keyword, row->reply);
    if (OzrData number; !row->isStatic && GetProperty(ExternalId::ObjectId, number))
        command.Int(number.ToInteger());
    const size_t names = row->isStatic ? 3 : 1;
    for (const OzrData& name : arguments.first(names))
        if (!AddName(command, name)) return false;
    const bool sets = row->reply == Message;
    const std::span<const OzrData> values = arguments.subspan(names + sets);
    ExternalValue toSet;
    if ((sets && !ToExternalValue(ContextOf(*this), arguments[names], toSet)) || !AddValues(command, values))
        return false;
    if (sets) command.Value(toSet);
    const std::optional<InvokerAnswer> answer = Send(command);
    return answer && Succeeded(*answer) && FromExternalValue(ContextOf(*this), answer->value, result) &&
           TakeOutValues(*answer, values);
}

std::optional<InvokerAnswer> DeviceExternalObject::Send(const InvokerCommand& command) {
    OzrContext& context = ContextOf(*this);
    InvokerLink::Outcome outcome = [&] {
        const OzrVm::Lending lending(*context.Vm());
        return DeviceShell::Of(context).Invoker()->Exchange(command, context.Vm()->Stopping());
    }();
    if (auto* answer = std::get_if<InvokerAnswer>(&outcome)) return std::move(*answer);
    if (const auto* error = std::get_if<std::error_code>(&outcome))
        Fail(ExtObjErrors::SystemError, {plat::NarrowFromUtf8(error->message())});
    else if (const auto failure = std::get<InvokerLink::Failure>(outcome);
             failure != InvokerLink::Failure::Stopped)
        context.Errors().SetError("OZR", failure);
    return {};
}

bool DeviceExternalObject::Succeeded(const InvokerAnswer& answer) {
    switch (answer.outcome) {
    case InvokerAnswer::Outcome::Done: return true;
    case InvokerAnswer::Outcome::Refused: return Fail(ExtObjErrors::InvokerError, {answer.message});
    case InvokerAnswer::Outcome::Thrown: return Throw(answer), false;
    default: return Fail(ExtObjErrors::Inconsistent);
    }
}

// The script finds the program's own exception as a child of the one that it catches.
void DeviceExternalObject::Throw(const InvokerAnswer& answer) {
    OzrContext& context = ContextOf(*this);
    const NodeRef<OzrObject> inner = Make(context, answer.value, "ExtException");
    Fail(ExtObjErrors::UserException, {answer.message});
    const OzrData exception = context.Errors().Pending();
    if (inner && exception.IsReference(ReferenceKind::Object) && exception.Node())
        exception.Node()->InsertBefore(*inner, nullptr);
}

bool DeviceExternalObject::TakeOutValues(const InvokerAnswer& answer, std::span<const OzrData> arguments) {
    OzrContext& context = ContextOf(*this);
    for (const auto& [place, external] : answer.outValues) {
        OzrObject* holder = ObjectOfClass(context, arguments[place], "ExtVal");
        if (!holder) return DeviceShell::Of(context).Invoker()->End(), Fail(ExtObjErrors::Inconsistent);
        OzrData value;
        if (!FromExternalValue(context, external, value) ||
            !holder->SetProperty(PropertyId::Value, value, true))
            return false;
    }
    return true;
}
