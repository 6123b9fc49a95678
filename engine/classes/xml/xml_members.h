// How scripts reach what the XML library does. A member of a script class is one row: how scripts see it, and
// a function over the library's classes. The types of its parameters say how the arguments are converted,
// that of its result how it is stored.
#pragma once

#include "engine/classes/member_rows.h"
#include "engine/classes/xml/xml_errors.h"
#include "engine/core/object/ozr_object.h"
#include "xml/dom/xml_node_list.h"
#include "xml/dom/xml_ref.h"

#include <array>
#include <functional>
#include <tuple>

class OzrxmlNode;

struct XmlCall {
    IOzrContext& context;
    std::span<OzrData> arguments;
    OzrData& result;
};

// Converts one argument after the other; false when one cannot be converted.
class XmlArguments {
public:
    explicit XmlArguments(XmlCall& call) : context_(call.context), arguments_(call.arguments) {}

    bool Take(std::string& text);
    bool Take(int& number);
    bool Take(OzrData& value);         // as it is, without references that lead on
    bool Take(OzrxmlNode*& node);      // a script object that stands for a node, or did not get one yet
    bool Take(IOzrContext*& context) { // stands for no argument
        context = &context_;
        return true;
    }
    // None for null, and when there are no more arguments.
    template <class Value>
    bool Take(std::optional<Value>& value) {
        if (next_ == arguments_.size()) return true;
        if (!context_.ResolveReference(arguments_[next_])) return false;
        if (!arguments_[next_].IsNull()) return Take(value.emplace());
        next_++;
        return true;
    }
    // Types of their own read one argument, if there is one.
    template <class Value>
        requires requires(Value value, IOzrContext& context, OzrData& argument) {
            { value.ReadFrom(context, argument) } -> std::same_as<bool>;
        }
    bool Take(Value& value) {
        if (next_ == arguments_.size()) return true;
        OzrData& argument = arguments_[next_++];
        return context_.ResolveReference(argument) && value.ReadFrom(context_, argument);
    }

private:
    IOzrContext& context_;
    std::span<OzrData> arguments_;
    size_t next_ = 0;
};

inline void StoreXml(IOzrContext&, OzrData& result, bool value) {
    result.AssignBool(value);
}
inline void StoreXml(IOzrContext&, OzrData& result, int value) {
    result.SetInteger(value);
}
inline void StoreXml(IOzrContext&, OzrData& result, double value) {
    result.SetNumber(value);
}
inline void StoreXml(IOzrContext&, OzrData& result, const std::string& value) {
    result.SetString(value);
}
void StoreXml(IOzrContext&, OzrData& result, const std::optional<std::string>& value); // none: null
void StoreXml(IOzrContext&, OzrData& result, OzrObject* value);                        // null: null
void StoreXml(IOzrContext& context, OzrData& result, xmlNode* node); // the object that stands for it, or null
void StoreXml(IOzrContext& context, OzrData& result, xmlNodeList nodes);
inline void StoreXml(IOzrContext& context, OzrData& result, const NodeRef<OzrObject>& value) {
    StoreXml(context, result, value.get());
}
// For nodes that the library hands over.
template <class Node>
void StoreXml(IOzrContext& context, OzrData& result, const xmlRef<Node>& node) {
    StoreXml(context, result, static_cast<xmlNode*>(node.get()));
}

template <class Function>
struct XmlSignature;
template <class Return, class On, class... Parameters>
struct XmlSignature<Return (*)(On&, Parameters...)> {
    using Result = Return;
    using Self = On;
    using Values = std::tuple<std::decay_t<Parameters>...>;
};
template <class Return, class On, class... Parameters>
struct XmlSignature<Return (On::*)(Parameters...)> : XmlSignature<Return (*)(On&, Parameters...)> {};
template <class Return, class On, class... Parameters>
struct XmlSignature<Return (On::*)(Parameters...) const> : XmlSignature<Return (*)(On&, Parameters...)> {};

template <auto function>
constexpr auto PlainFunction() {
    if constexpr (std::is_class_v<decltype(function)>)
        return +function; // a lambda
    else
        return function;
}

template <class Target, auto function>
bool CallXml(Target& target, XmlCall& call) {
    using Signature = XmlSignature<decltype(PlainFunction<function>())>;
    typename Signature::Values values{};
    XmlArguments arguments(call);
    const auto take = [&](auto&... value) { return (arguments.Take(value) && ...); };
    if (!std::apply(take, values)) return false;
    const auto invoke = [&](auto&... value) -> typename Signature::Result {
        return std::invoke(PlainFunction<function>(), static_cast<typename Signature::Self&>(target),
                           value...);
    };
    if constexpr (std::is_void_v<typename Signature::Result>)
        std::apply(invoke, values);
    else
        StoreXml(call.context, call.result, std::apply(invoke, values));
    return true;
}

template <class Target>
struct XmlMethod {
    OzrMethodEntry row;
    bool (*call)(Target&, XmlCall&);
};

enum class XmlWriting : uint8_t {
    Usual,
    Quiet,        // tells nobody
    WithoutTarget // also for an object that stands for nothing, which keeps the value itself
};

template <class Target>
struct XmlProperty {
    OzrPropertyEntry row;
    bool (*read)(Target&, XmlCall&); // without arguments
    void (*write)(Target&, const std::string& value) = nullptr;
    XmlWriting writing = XmlWriting::Usual;
};

// What scripts see of the rows, for their class.
template <class Member, size_t count>
constexpr auto RowsOf(const Member (&members)[count]) {
    std::array<decltype(members[0].row), count> rows{};
    for (size_t i = 0; i < count; i++) rows[i] = members[i].row;
    return rows;
}

// The members of a class by their numbers, and those of its base class.
template <class Target>
class XmlMembers {
public:
    using Property = XmlProperty<Target>;
    using Method = XmlMethod<Target>;

    constexpr XmlMembers(std::span<const Property> properties, std::span<const Method> methods,
                         const XmlMembers* base = nullptr)
        : base_(base) {
        for (const Property& each : properties) properties_[each.row.id] = &each;
        for (const Method& each : methods) methods_[each.row.id] = &each;
    }

    const Property* FindProperty(int id) const { return Find(&XmlMembers::properties_, id); }
    const Method* FindMethod(int id) const { return Find(&XmlMembers::methods_, id); }

private:
    static constexpr int idLimit = 104;
    template <class Member>
    using Table = std::array<const Member*, idLimit>;

    template <class Member>
    const Member* Find(Table<Member> XmlMembers::* table, int id) const {
        const Member* found = nullptr;
        if (id < 0 || id >= idLimit) return found;
        for (const XmlMembers* each = this; each && !found; each = each->base_) found = (each->*table)[id];
        return found;
    }

    Table<Property> properties_{};
    Table<Method> methods_{};
    const XmlMembers* base_;
};

// A script object whose members are those of something in the XML library: its target.
template <class Target>
class OzrxmlMemberObject : public OzrObject {
public:
    using OzrObject::OzrObject;

    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        const auto* method = Members().FindMethod(id);
        if (!method) return OzrObject::CallMethod(id, arguments, result);
        return Guard([&] {
            XmlCall call{Context(), arguments, result};
            return method->call(RequireTarget(), call);
        });
    }

    bool ReadProperty(int id, OzrData& value) override {
        const auto* property = Members().FindProperty(id);
        const bool isRead = !property || Guard([&] {
            if (GetTarget()) return Read(*property, value);
            CheckEmptyRead(id);
            return true;
        });
        if (!isRead) value.ResetToTypeDefault();
        return isRead;
    }

    bool SetProperty(int id, const OzrData& value, bool notify) override {
        const auto* property = Members().FindProperty(id);
        if (!property || !property->write) return OzrObject::SetProperty(id, value, notify);
        return Guard([&] {
            Target* target = GetTarget();
            if (property->writing != XmlWriting::WithoutTarget) target = &RequireTarget();
            if (property->writing != XmlWriting::Quiet && !OzrObject::SetProperty(id, value, notify))
                return false;
            if (target) property->write(*target, value.GetText());
            return true;
        });
    }

protected:
    virtual const XmlMembers<Target>& Members() const = 0;
    virtual Target* GetTarget() = 0; // null for an object that a script made with "new"
    // Properties then have the values that were stored in them, unless this throws.
    virtual void CheckEmptyRead(int /*property*/) const {}

private:
    template <class Action>
    bool Guard(Action action) {
        try {
            return action();
        } catch (...) {
            return RaiseXmlError(Context());
        }
    }
    Target& RequireTarget() {
        if (Target* target = GetTarget()) return *target;
        throw XmlError{XmlError::IsEmpty};
    }
    bool Read(const XmlProperty<Target>& property, OzrData& value) {
        XmlCall call{Context(), {}, value};
        return property.read(*GetTarget(), call);
    }
};
