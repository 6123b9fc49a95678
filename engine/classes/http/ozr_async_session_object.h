// The class httpAsyncSession: requests that run beside the script. Each has a name, and ends with the event
// SessionEnd.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/net/http/background_requests.h"
#include "engine/net/loader/ozr_request_loader.h"

class OzrAsyncSessionObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    ~OzrAsyncSessionObject() override { CancelAll(); }
    OzrNode* Clone() const override { return new OzrAsyncSessionObject(*this); }
    bool ReadProperty(int id, OzrData& value) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool Destroy() override;

protected:
    OzrAsyncSessionObject(const OzrAsyncSessionObject& source) : OzrObject(source) {} // without its requests

private:
    using AskingPlace = std::pair<uint32_t, int32_t>; // the script that runs, and where

    // Scripts see it on their own thread only. The thread of the request fills in what came, and then hands
    // it over.
    struct Entry {
        std::string name;
        std::shared_ptr<OzrHttpSession> session;
        bool isRunning = false, isAborted = false;
        HttpAnswer answer;
        std::atomic<bool> isLost = false; // the machine had stopped when the answer came
        bool hasEnded = false;
        AskingPlace lastAsked{}; // whether it is busy
    };
    using Entries = std::vector<std::shared_ptr<Entry>>;

    bool CheckName(const std::string& name);
    Entry* Find(std::string_view name);
    // Null with an error pending.
    std::unique_ptr<OzrHttpRequest> NewRequest(const std::string& name, const OzrData& url);
    bool CreateRequest(std::span<OzrData> arguments, OzrData& result);
    bool Send(const char* method, std::span<OzrData> arguments);
    bool SendObject(const char* method, OzrData& argument);
    bool Start(const char* method, std::unique_ptr<OzrHttpRequest> request);
    bool Abort(std::span<OzrData> arguments);
    bool IsBusy(std::span<OzrData> arguments, OzrData& result);
    void Finish(const std::shared_ptr<Entry>& entry);
    void CancelAll();

    Entries entries_;
};

extern const OzrClassEntry httpAsyncSessionClass;
