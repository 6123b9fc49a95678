#include "tests/vm/test_host.h"

#include "engine/classes/packages.h"
#include "engine/vm/events/focus_target.h"

using namespace std::chrono_literals;

namespace {

enum Method : int { Ask = 900, Block, Call, RunThis, Fail };

class HostObject : public OzrObject {
public:
    using OzrObject::OzrObject;

    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        OzrContext& context = ContextOf(*this);
        switch (id) {
        case Ask: return AskUser(context);
        case Block: {
            const OzrVm::Lending lending(*context.Vm());
            result.SetInteger(context.Vm()->Stopping().WaitFor(1h));
            return false;
        }
        case Call: {
            int called = 0;
            const bool isDone = context.CallInterface([&] { called = 7; });
            result.SetInteger(called);
            return isDone;
        }
        case Fail: throw std::runtime_error("thrown");
        case RunThis: return context.CallFunctionValue(arguments[0], arguments.subspan(1), result);
        default: return OzrObject::CallMethod(id, arguments, result);
        }
    }

private:
    bool AskUser(OzrContext& context) {
        auto question = std::make_unique<ShellMessage>(ShellMessageKind::MessageBox);
        const auto reply = [](OzrObject&, ShellMessage& answered, OzrData& value) {
            if (answered.answer < 0) return false;
            value.SetInteger(answered.answer);
            return true;
        };
        return context.WaitForShell(*this, *question, reply) && context.PostShellMessage(std::move(question));
    }
};

OzrObject* CreateHost(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name) {
    return new HostObject(context, itsClass, name);
}

constexpr OzrMethodEntry methods[] = {
    {.name = "ask", .id = Ask, .hasResult = true},
    {.name = "block", .id = Block, .hasResult = true},
    {.name = "call", .id = Call, .hasResult = true},
    {.name = "fail", .id = Fail},
    {.name = "run", .id = RunThis, .hasResult = true, .minArguments = 1, .maxArguments = -1},
};
constexpr OzrClassEntry hostClass{.name = "Host",
                                  .flags = {.attachable = true},
                                  .baseClass = "Object",
                                  .factory = CreateHost,
                                  .methods = methods};
// Tells of the focus that it gets; its value 1 makes the keyboard pass it over, 2 refuses the focus.
class Widget : public OzrObject, public IFocusTarget {
public:
    using OzrObject::OzrObject;
    bool IsSkippedByTab() const override { return Mark() == 1; }
    bool RefusesFocus() const override { return Mark() == 2; }
    void RequestFocus() override { ContextOf(*this).Print("focus on " + Name()); }

private:
    int Mark() const {
        OzrData value;
        const_cast<Widget*>(this)->GetProperty(PropertyId::Value, value);
        return value.ToInteger();
    }
};

OzrObject* CreateWidget(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name) {
    return new Widget(context, itsClass, name);
}

constexpr OzrPropertyEntry widgetProperties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::Integer}};
constexpr OzrClassEntry widgetClass{.name = "Widget",
                                    .kind = ClassKind::Control,
                                    .flags = {.attachable = true, .focusable = true},
                                    .baseClass = "Object",
                                    .factory = CreateWidget,
                                    .properties = widgetProperties};
// Its events do not wait in the queue.
constexpr OzrClassEntry paneClass{.name = "Pane",
                                  .kind = ClassKind::Container,
                                  .flags = {.attachable = true, .topLevel = true, .innerDisplay = true},
                                  .baseClass = "Object",
                                  .factory = CreateWidget,
                                  .properties = widgetProperties};
constexpr const OzrClassEntry* classes[] = {&hostClass, &widgetClass, &paneClass};
constexpr OzrPackageEntry hostPackage{.name = "Test", .classes = classes};

std::span<const OzrPackageEntry* const> Packages() {
    static const std::vector<const OzrPackageEntry*> packages = [] {
        std::vector<const OzrPackageEntry*> all(AllPackages().begin(), AllPackages().end());
        all.push_back(&hostPackage);
        return all;
    }();
    return packages;
}

} // namespace

TestHost::TestHost(Edition edition)
    : classes_(OzrClassCatalog::Get(edition, 0, Packages())),
      context(std::make_unique<OzrContext>(*this, classes_)),
      interface_([this] { ServeMessages(); }) {
    context->printOutput = [this](std::string_view line) {
        const std::lock_guard guard(mutex_);
        (printed_ += line) += '\n';
        changed_.notify_all();
    };
}

TestHost::~TestHost() {
    context->StopVm();
    {
        const std::lock_guard guard(mutex_);
        isOver_ = true;
        changed_.notify_all();
    }
    interface_.join();
    open_.clear();
    messages_.clear();
    context.reset();
}

bool TestHost::PostShellMessage(std::unique_ptr<ShellMessage> message) {
    const std::lock_guard guard(mutex_);
    messages_.push_back(std::move(message));
    changed_.notify_all();
    return true;
}

void TestHost::ServeMessages() {
    std::unique_lock guard(mutex_);
    for (;;) {
        changed_.wait(guard, [this] { return isOver_ || !messages_.empty(); });
        if (messages_.empty()) return;
        std::unique_ptr<ShellMessage> message = std::move(messages_.front());
        messages_.pop_front();
        isServing_ = true;
        guard.unlock();
        Handle(std::move(message));
        guard.lock();
        isServing_ = false;
        changed_.notify_all();
    }
}

void TestHost::Handle(std::unique_ptr<ShellMessage> message) {
    switch (message->kind) {
    case ShellMessageKind::Error: {
        const std::lock_guard guard(mutex_);
        errors_.push_back(static_cast<const ShellError&>(*message));
        return;
    }
    case ShellMessageKind::Status: {
        const auto& status = static_cast<const ShellStatus&>(*message);
        const std::lock_guard guard(mutex_);
        statuses_.emplace_back(status.status, status.phase);
        return;
    }
    case ShellMessageKind::Sync: syncs += context->SyncViews(); return;
    case ShellMessageKind::Call:
        static_cast<const ShellCall&>(*message).function();
        return Answer(std::move(message));
    default: break;
    }
    if (answers) {
        message->answer = answer;
        return Answer(std::move(message));
    }
    const std::lock_guard guard(mutex_);
    open_.push_back(std::move(message));
    changed_.notify_all();
}

bool TestHost::WaitForQuestion() {
    std::unique_lock guard(mutex_);
    return changed_.wait_for(guard, 60s, [&] { return !open_.empty(); });
}

void TestHost::AnswerOpenQuestions() {
    std::vector<std::unique_ptr<ShellMessage>> open;
    {
        const std::lock_guard guard(mutex_);
        open.swap(open_);
    }
    for (auto& each : open) {
        each->answer = answer;
        Answer(std::move(each));
    }
}

std::shared_ptr<OzrRun> TestHost::Start(std::string source, std::chrono::milliseconds timeLimit) {
    return context->RunSource(std::move(source), {.url = "test", .resourceId = "id"}, timeLimit);
}

std::string TestHost::Run(std::string source) {
    Start(std::move(source))->WaitFor(0ms);
    return Printed();
}

std::string TestHost::Printed() {
    const std::lock_guard guard(mutex_);
    return std::exchange(printed_, {});
}

bool TestHost::WaitForPrint(std::string_view text) {
    std::unique_lock guard(mutex_);
    return changed_.wait_for(guard, 60s, [&] { return printed_.find(text) != std::string::npos; });
}

std::unique_lock<std::mutex> TestHost::Settled() {
    std::unique_lock guard(mutex_);
    changed_.wait(guard, [this] { return messages_.empty() && !isServing_; });
    return guard;
}

std::vector<ShellError> TestHost::Errors() {
    const auto guard = Settled();
    return errors_;
}

std::vector<std::pair<int, int>> TestHost::Statuses() {
    const auto guard = Settled();
    return statuses_;
}
