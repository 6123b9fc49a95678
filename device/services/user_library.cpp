#include "device/services/user_library.h"

#include "device/services/yox_library.h"
#include "device/shell/device_shell.h"
#include "engine/classes/errors/rtm_errors.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"

#include <filesystem>

static_assert(sizeof(YoxValue) == 24 && offsetof(YoxValue, value) == 8 && offsetof(YoxValue, bytes) == 16);

namespace {

constexpr int cannotLoad = 100; // in several message sets

struct Argument {
    YoxValue record{};
    std::string bytes; // what the record points to

    void Hold(uint8_t type, std::string_view held) {
        bytes = held;
        const auto length = static_cast<uint32_t>(bytes.size());
        record.type = type;
        record.value.size = {length, length + (type == YOX_STRING)};
        record.bytes = bytes.data();
    }
};

bool ConvertDllArgument(OzrContext& context, OzrData value, Argument& argument) {
    if (!context.ResolveReference(value)) return false;
    const OzrObject* object = value.IsReference(ReferenceKind::Object) ? AsObject(value.Node()) : nullptr;
    if (object && object->IsKindOfClassName("ByteArray"))
        return argument.Hold(YOX_BYTES, object->OwnValue().Text()), true;
    const auto holdsValue = [&](const char* name) { return object->IsKindOfClassName(name); };
    if (object && !std::ranges::any_of(std::array{"String", "Number", "Date"}, holdsValue)) return false;
    if (!context.ResolveValue(value)) return false;
    if (value.Type() == OzrDataType::Number) value.SetNumber(value.Number()); // a whole one is an integer
    switch (value.Type()) {
    case OzrDataType::Integer:
        argument.record.type = YOX_INTEGER;
        argument.record.value.integer = value.Integer();
        return true;
    case OzrDataType::Number:
    case OzrDataType::Date:
        argument.record.type = value.Type() == OzrDataType::Date ? YOX_DATE : YOX_NUMBER;
        argument.record.value.number = value.Number();
        return true;
    case OzrDataType::String: return argument.Hold(YOX_STRING, value.Text()), true;
    default: return false;
    }
}

std::string TakeText(const YoxValue& record) {
    const std::unique_ptr<char, void (*)(void*)> owned(record.value.size.allocated ? record.bytes : nullptr,
                                                       std::free);
    return record.bytes ? record.bytes : "";
}

bool TakeResult(const YoxValue& record, OzrData& result) {
    switch (record.type) {
    case YOX_NOTHING: return true;
    case YOX_INTEGER: return result.SetInteger(record.value.integer), true;
    case YOX_NUMBER: return result.SetNumber(record.value.number), true;
    case YOX_DATE: return result.SetDateSerial(record.value.number), true;
    case YOX_STRING: return result.SetString(TakeText(record)), true;
    default: return false;
    }
}

} // namespace

std::shared_ptr<plat::Library> LoadUserLibrary(OzrContext& context, std::string_view name,
                                               std::string_view messageSet) {
    const DeviceShell& shell = DeviceShell::Of(context);
    const std::filesystem::path inner = plat::DiskName("/" + std::string(name));
    const bool leadsOut = std::ranges::find(inner, "..") != inner.end();
    std::string whyNot;
    if (!inner.empty() && !leadsOut)
        if (auto library = plat::Library::Load(
                plat::SpellAsOnDisk(shell.programFolder + "/dll" + inner.string()), &whyNot))
            return library;
    const std::string text =
        whyNot.empty() ? shell.Texts().Narrow(Say::LibraryFailed, {ENOENT}) : plat::NarrowFromUtf8(whyNot);
    context.Errors().SetError(messageSet, cannotLoad, {text});
    return nullptr;
}

bool CallUserLibrary(OzrContext& context, const plat::Library* library, std::span<OzrData> arguments,
                     OzrData& result) {
    const auto fail = [&](const std::string& text) {
        return context.Errors().SetError("RTM", RtmErrors::LibraryFailed, {text}), false;
    };
    if (!context.ToString(arguments[0])) return false;
    YoxFunction* function = library ? library->FindOwn<YoxFunction>(arguments[0].GetText().c_str()) : nullptr;
    if (!function) return fail(DeviceShell::Of(context).Texts().Narrow(Say::NoSuchFunction));

    std::deque<Argument> held;
    std::vector<YoxValue*> records;
    for (const OzrData& value : arguments.subspan(1)) {
        if (!ConvertDllArgument(context, value, held.emplace_back())) return false;
        records.push_back(&held.back().record);
    }
    YoxValue answer{};
    bool isDone;
    {
        const OzrVm::Lending lending(*context.Vm());
        const OzrContext::ForeignCall call(context);
        isDone = function(static_cast<int>(records.size()), records.data(), &answer, nullptr);
    }
    if (isDone) return TakeResult(answer, result);
    return answer.type == YOX_ERROR && fail(TakeText(answer));
}
