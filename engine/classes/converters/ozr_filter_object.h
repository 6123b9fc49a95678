// The base of converters and crypt objects. One stands before another object, its stream, and turns what a
// script reads from it or writes to it into something else, all in one go: with the first reading, or with
// Close.
#pragma once

#include "engine/vm/context/ozr_context.h"

class OzrFilterObject : public OzrObject {
public:
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    void ReleaseReferences() override;

protected:
    // Where the two families differ.
    struct Family {
        const char* errors; // the message set
        int closeMethod;    // Read, ReadLine, Write and WriteString follow it
        int noWriteMember, noReadMember, wrongOrder, unknownType;
        bool endsWithNull; // Read at the end, which else gives no bytes
    };
    static constexpr int noStream = 1;

    OzrFilterObject(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name,
                    const Family& family)
        : OzrObject(context, itsClass, name), family_(family) {}
    // Works on the same stream, from the beginning.
    OzrFilterObject(const OzrFilterObject& source)
        : OzrObject(source), family_(source.family_), stream_(source.stream_) {}

    // No value with the error pending.
    virtual std::optional<std::string> Transform(std::string_view bytes) = 0;
    virtual void OnReadFailure() {}

    bool Fail(int code, MessageArguments arguments = {}) const;
    bool TakeStream(OzrData& argument); // with its names of files
    bool IsClosed() const { return state_ == State::Closed; }

private:
    enum class State : uint8_t { New, Reading, Writing, Closed };

    bool Enter(State state);
    bool CallStream(const NameKey& member, int missing, std::span<OzrData> arguments, OzrData& result);
    bool Fill();
    bool Read(std::span<OzrData> arguments, OzrData& result);
    bool ReadLine(OzrData& result);
    bool Write(OzrData value);
    bool WriteString(OzrData& value);
    bool Close(std::span<OzrData> arguments);
    bool Flush();
    bool CloseStream();

    const Family& family_;
    OzrData stream_;
    State state_ = State::New;
    bool isFilled_ = false;
    std::string buffer_;
    size_t position_ = 0; // of the reader
};
