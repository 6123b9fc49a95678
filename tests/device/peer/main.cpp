// Stands in for the program that holds external objects. It shares no code with the runtime's end of the
// link. Its objects keep what is set; what its methods do, and how they misbehave, is in their names.
#include "platform/base/system/msg_queue.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <unistd.h>
#include <vector>

namespace {

using Messages = std::vector<std::string>; // a value as it came: tag and payload

class Peer {
public:
    explicit Peer(const std::string& name)
        : in_(plat::MsgQueue::Open(name + " Write", true)),
          out_(plat::MsgQueue::Open(name + " Read", false)) {}

    bool Serve() {
        const std::string keyword = Text();
        const bool isStatic = keyword == "#GETPROPS" || keyword == "#SETPROPS" || keyword == "#INVOKES";
        if (keyword == "#QUIT") return Reply(0, "bye"), false;
        if (keyword == "#CREATE") return Create(), true;
        std::string owner = isStatic ? Text() : std::to_string(Int());
        if (isStatic) owner += Text();
        if (keyword == "#DELETE") return living_--, Reply(0, ""), true;
        std::string member = Text();
        const std::vector<Messages> values = Values();
        if (keyword.starts_with("#INVOKE")) return Invoke(member, values), true;
        for (const Messages& index : values) member += index.back();
        if (keyword.starts_with("#SET")) return stored_[owner + member] = Value(), Reply(0, ""), true;
        const auto found = stored_.find(owner + member);
        if (found == stored_.end()) return Reply(refused, "no such property"), true;
        return Put(withValue), Put(found->second), true;
    }

private:
    enum : int32_t {
        thrown = 0xEFF,
        refused = 0xFFF,
        withValue = 0x1000,
        withoutValue = 0x2000,
        byRef = 0x10000
    };

    void Create() {
        const std::string type = Text();
        Text();
        const std::vector<Messages> values = Values();
        if (type == "Missing") return Reply(refused, "no such type");
        Put(0), Put(NewObject()), OutValues(values);
    }

    int32_t NewObject() { return living_++, ++last_; }

    void Invoke(const std::string& method, const std::vector<Messages>& values) {
        if (method == "Die") _exit(1);
        while (method == "Hang") pause();
        if (method == "WrongStatus") return Put(5);
        if (method == "Throw") return Reply(thrown, "it broke"), Put(15), Put(NewObject()), Put("Trouble");
        method == "Nothing" ? Reply(withoutValue, "") : Put(withValue);
        if (method == "WrongTag") return Put(99);
        if (method == "TooLong") return Put(12), Put(INT32_MAX);
        if (method == "Echo") Put(values.at(0));
        if (method == "Tag") Put(0), Put(IntOf(values.at(0)[0]));
        if (method == "Living") Put(0), Put(living_);
        if (method == "Child") Put(15), Put(NewObject()), Put("Child");
        if (method == "WrongPlace") return Put(18), Put(1), Put(7);
        OutValues(values);
    }

    // Every number that came by reference goes back twice as large.
    void OutValues(const std::vector<Messages>& values) {
        const auto isOut = [](const Messages& value) { return IntOf(value[0]) == byRef; };
        Put(static_cast<int32_t>(std::ranges::count_if(values, isOut)));
        for (size_t i = 0; i < values.size(); i++)
            if (isOut(values[i])) Put(static_cast<int32_t>(i)), Put(0), Put(2 * IntOf(values[i][1]));
    }

    static int32_t IntOf(const std::string& message) {
        int32_t number;
        std::memcpy(&number, message.data(), sizeof number);
        return number;
    }
    int32_t Int() { return IntOf(in_->Read()); }
    void Block(Messages& into) {
        for (int64_t left = IntOf(into.emplace_back(in_->Read())); left > 0;)
            left -= std::ssize(into.emplace_back(in_->Read()));
    }
    std::string Text() { // of letters
        Messages pieces;
        Block(pieces);
        std::string text;
        for (size_t piece = 1; piece < pieces.size(); piece++)
            for (size_t i = 0; i < pieces[piece].size(); i += 2) text += pieces[piece][i];
        return text;
    }
    Messages Value() {
        Messages value{in_->Read()};
        const int32_t type = IntOf(value[0]) & 0xFFFF;
        if (type == 16) Block(value);
        if (type == 16 || (type >= 12 && type <= 14))
            Block(value);
        else if (type != 17 && type != 18)
            value.push_back(in_->Read());
        return value;
    }
    std::vector<Messages> Values() {
        std::vector<Messages> values(static_cast<size_t>(Int()));
        for (Messages& value : values) value = Value();
        return values;
    }

    void Put(int32_t number) { out_->Write({reinterpret_cast<const char*>(&number), sizeof number}); }
    void Put(const Messages& messages) {
        for (const std::string& message : messages) out_->Write(message);
    }
    void Put(const char* letters) {
        std::string text;
        for (; *letters; letters++) text += {*letters, '\0'};
        Put(static_cast<int32_t>(text.size()));
        if (!text.empty()) out_->Write(text);
    }
    void Reply(int32_t status, const char* text) { Put(status), Put(text); }

    std::shared_ptr<plat::MsgQueue> in_, out_;
    std::map<std::string, Messages> stored_;
    int32_t last_ = 0, living_ = 0;
};

} // namespace

int main(int count, char** words) {
    constexpr std::string_view prefix = "/queueName:";
    if (count != 2 || !std::string_view(words[1]).starts_with(prefix)) return 2;
    try {
        for (Peer peer(words[1] + prefix.size()); peer.Serve();) continue;
    } catch (const std::system_error&) { // the runtime has gone
        return 1;
    }
}
