// How scripts call the global functions. A plain C++ function becomes one through Calls<function>: the types
// of its parameters say how the arguments are converted, that of its result how it is stored.
#pragma once

#include "engine/classes/functions/counted_text.h"
#include "engine/core/value/ozr_date.h"
#include "engine/text/url_text.h"
#include "engine/vm/context/ozr_context.h"

#include <tuple>

struct GlobalCall {
    OzrContext& context;
    uint32_t& randomState;
    CountedTexts& countedTexts;
    std::span<OzrData> arguments;
    OzrData& result;

    bool Fail(FuncErrors::Code error) const {
        context.Errors().SetError("Func", error);
        return false;
    }
};

using GlobalFunction = bool (*)(GlobalCall& call);

// Converts one argument after the other. An absent one leaves the value as it is; when one cannot be
// converted, its error is pending and the others are not looked at.
class ArgumentReader {
public:
    explicit ArgumentReader(GlobalCall& call) : call_(call) {}
    bool HasFailed() const { return hasFailed_; }

    void Take(int& value) {
        if (const OzrData* argument = Next(&OzrContext::ToInteger)) value = argument->Integer();
    }
    void Take(double& value) {
        if (const OzrData* argument = Next(&OzrContext::ToNumber)) value = argument->Number();
    }
    void Take(bool& value) {
        if (const OzrData* argument = Next(&OzrContext::ToBoolean)) value = argument->Integer() != 0;
    }
    void Take(std::string_view& value) {
        if (const OzrData* argument = Next(&OzrContext::ToString)) value = argument->Text();
    }
    void Take(CountedText& text) {
        if (const OzrData* argument = Next(&OzrContext::ToString)) text = call_.countedTexts.Of(*argument);
    }
    void Take(OzrData& value) {
        if (const OzrData* argument = Next(&OzrContext::ResolveValue)) value = *argument;
    }
    void Take(DateSerial& date) {
        if (const OzrData* argument = Next(&OzrContext::ToDate)) date.days = argument->Number();
    }
    // Only some targets let a script ask for bytes; the argument must convert all the same.
    void Take(TextUnit& unit) {
        int wantsBytes = 0;
        Take(wantsBytes);
        if (wantsBytes && call_.context.Classes().AllowsByteUnits()) unit = TextUnit::Byte;
    }
    // The values of all arguments that are left, as far as they lead to objects and arrays.
    void Take(std::vector<double>& values);
    template <class Value>
    void Take(std::optional<Value>& value) {
        if (next_ < call_.arguments.size()) Take(value.emplace());
    }

    // These stand for no argument.
    void Take(const OzrLocale*& locale) const { locale = &call_.context.Locale(); }
    void Take(UrlUtf8Mode& mode) const {
        mode = call_.context.Classes().HasCharacterMode() ? UrlUtf8Mode::On : UrlUtf8Mode::Off;
    }

private:
    OzrData* Next(bool (OzrContext::*convert)(OzrData&)) {
        if (hasFailed_ || next_ == call_.arguments.size()) return nullptr;
        OzrData& argument = call_.arguments[next_++];
        hasFailed_ = !(call_.context.*convert)(argument);
        return hasFailed_ ? nullptr : &argument;
    }

    GlobalCall& call_;
    size_t next_ = 0;
    bool hasFailed_ = false;
};

inline bool StoreResult(const GlobalCall& call, int value) {
    return call.result.SetInteger(value), true;
}
inline bool StoreResult(const GlobalCall& call, double value) {
    return call.result.SetNumber(value), true;
}
inline bool StoreResult(const GlobalCall& call, std::string_view value) {
    return call.result.SetString(value), true;
}
inline bool StoreResult(const GlobalCall& call, OzrData value) {
    return call.result = std::move(value), true;
}
inline bool StoreResult(const GlobalCall& call, std::optional<double> value) {
    return value ? call.result.SetNumber(*value) : call.result.SetUndefined(), true;
}
template <class Value>
bool StoreResult(const GlobalCall& call, const Checked<Value>& value) {
    if (const auto* error = std::get_if<FuncErrors::Code>(&value)) return call.Fail(*error);
    return StoreResult(call, std::get<Value>(value));
}

template <class Result, class... Parameters>
bool CallPlain(Result (*function)(Parameters...), GlobalCall& call) {
    std::tuple<std::decay_t<Parameters>...> values{};
    ArgumentReader arguments(call);
    std::apply([&](auto&... value) { (arguments.Take(value), ...); }, values);
    return !arguments.HasFailed() && StoreResult(call, std::apply(function, values));
}

template <auto function>
bool Calls(GlobalCall& call) {
    return CallPlain(function, call);
}

// One part of a date.
template <int OzrDateParts::* part>
bool DatePart(GlobalCall& call) {
    DateSerial date;
    ArgumentReader arguments(call);
    arguments.Take(date);
    return !arguments.HasFailed() && StoreResult(call, SplitDateSerial(date.days).*part);
}
