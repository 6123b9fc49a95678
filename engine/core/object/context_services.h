// What the rooms below the execution context ask of it: a handful of small interfaces, and one that leads to
// them.
#pragma once

#include "engine/core/value/ozr_data.h"

#include <functional>
#include <initializer_list>
#include <span>
#include <variant>
#include <vector>

class OzrClassManager;
class OzrObject;
class OzrObjectManager;

// One argument of a message; a message that asks for more than it gets shows empty texts.
class MessageArgument {
public:
    MessageArgument(std::string_view text) : value_(std::string(text)) {}
    MessageArgument(const std::string& text) : value_(text) {}
    MessageArgument(const char* text) : value_(std::string(text ? text : "")) {}
    MessageArgument(int number) : value_(int64_t(number)) {}
    MessageArgument(int64_t number) : value_(number) {}
    MessageArgument(double number) : value_(number) {}

    const std::variant<std::string, int64_t, double>& Value() const { return value_; }

private:
    std::variant<std::string, int64_t, double> value_;
};
using MessageArguments = std::initializer_list<MessageArgument>;

struct SourcePosition {
    std::string url;
    std::string resourceId;
    int32_t offset = 0;
};

// The one pending script error of a context.
class IOzrErrors {
public:
    virtual ~IOzrErrors() = default;
    virtual void SetError(std::string_view package, int code, MessageArguments arguments = {}) = 0;
    virtual void SetErrorAt(std::string_view package, int code, const SourcePosition& position,
                            MessageArguments arguments = {}) = 0;
    virtual void SetException(OzrObject& exception) = 0;
    virtual void Clear() = 0;
    virtual bool IsClear() const = 0;
};

class IOzrMessages {
public:
    virtual ~IOzrMessages() = default;
    virtual std::string Format(std::string_view catalogue, int code, MessageArguments arguments = {}) = 0;
};

// Property bindings, as changes of objects concern them.
class IOzrBindings {
public:
    virtual ~IOzrBindings() = default;
    static constexpr int AllProperties = -1;

    virtual void NotifyChange(OzrObject& object, int property) = 0;
    // An object has come into the tree, or is deleted, with everything in it.
    virtual void NotifyAdded(OzrObject& object) = 0;
    virtual void NotifyDeleted(OzrObject& object) = 0;
    // Elements came or went here: this one and those behind it stand elsewhere.
    virtual void NotifyMoved(OzrObject& element) = 0;

    // Collects the bindings that changes hit until Finish runs them; a scope that ends without it forgets
    // them. Only the thread that runs the scripts opens any.
    class ChangeScope {
    public:
        explicit ChangeScope(IOzrBindings& bindings) : bindings_(bindings), isOpen_(bindings.OpenScope()) {}
        ~ChangeScope() {
            if (isOpen_) bindings_.CloseScope(false);
        }
        ChangeScope(const ChangeScope&) = delete;
        ChangeScope& operator=(const ChangeScope&) = delete;
        void Finish() {
            if (std::exchange(isOpen_, false)) bindings_.CloseScope(true);
        }

    private:
        IOzrBindings& bindings_;
        bool isOpen_;
    };
    virtual bool OpenScope() = 0;
    virtual void CloseScope(bool runs) = 0;
};

// What the designer tells the contexts in which it shows a project's forms.
class IDesignHost {
public:
    virtual ~IDesignHost() = default;
    virtual bool CreatesWindows() const = 0;
    virtual uint64_t DesignWindow() const = 0;
    virtual bool IsDefined(const OzrObject& object) const = 0; // in the file that is being edited
};

class IOzrContext {
public:
    virtual ~IOzrContext() = default;

    virtual OzrClassManager& Classes() = 0;
    virtual OzrObjectManager& Objects() = 0;
    virtual IOzrErrors& Errors() = 0;
    virtual IOzrMessages& Messages() = 0;
    virtual IOzrBindings& Bindings() = 0;
    virtual const OzrLocale& Locale() const = 0;

    virtual OzrObject* Root() const = 0; // "//"; null while nothing runs
    virtual OzrObject* Global() const = 0;
    virtual SourcePosition CurrentPosition() const = 0;
    virtual bool IsOnVmThread() const = 0; // on the thread that runs this context's scripts just now

    // Each resolves references first; false with an error pending when the value does not convert.
    [[nodiscard]] virtual bool ResolveReference(OzrData& value) = 0;
    [[nodiscard]] virtual bool ToString(OzrData& value) = 0;
    [[nodiscard]] virtual bool ToInteger(OzrData& value) = 0;

    virtual bool PostEvent(OzrObject& event) = 0; // takes over the caller's count
    // The methods of every object that reach beyond the object tree: GetCSV 1, Get 8, Post 9 and 10,
    // PostEvent 17, Eval 25.
    virtual bool CallContextMethod(OzrObject& object, int method, std::span<OzrData> arguments,
                                   OzrData& result) = 0;
    virtual OzrData FrameLocal(uint32_t frameIdentity, int32_t index) const = 0;
    virtual uint32_t CurrentModule() const = 0; // of the running code, as in FunctionOrigin; 0: none
    virtual void DebugOutput(int colour, std::string_view text) = 0; // to an attached debugger only
    virtual IDesignHost* DesignHost() const { return nullptr; }
    virtual bool HasDebugger() const = 0;
    // While a debugger is attached. An unfolded object's child was made where its class body declares it.
    virtual void OnCreated(const OzrObject&) {}
    virtual void OnUnfolded(const OzrObject& /*child*/, const SourcePosition& /*declaredAt*/) {}
    virtual SourcePosition CreatedAt(const OzrObject&) const { return {}; } // as the debugger was told

    // Runs a change that a window made to its object: at once when no script runs, else on the scripts'
    // thread before the events that are posted later.
    virtual void ChangeFromView(std::function<void()> change) { change(); }

    // Lists compiled code in a dump.
    virtual void DumpCode(std::FILE*, const OzrData& /*code*/) const {}
};
