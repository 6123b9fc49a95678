// The class httpAsyncSession: requests that run beside the script. Each has a name, and ends with the event
// SessionEnd.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/net/http/background_requests.h"
#include "engine/net/loader/ozr_request_loader.h"

#include <chrono>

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
    using Time = std::chrono::steady_clock::time_point;

    // Scripts see it on their own thread only. The thread of the request fills in what came, and then hands
    // it over.
    struct Entry {
        std::string name;
        std::shared_ptr<OzrHttpSession> session; // until the answer has come
        bool isAborted = false;
        HttpAnswer answer;
        Time sentAt, cameAt;
        std::atomic<bool> isOver = false; // its event has come, or the machine had stopped
        Time askedSince = Time::min();    // by the script that runs, whether it has ended
        int asks = 0;
    };

    bool CheckName(const std::string& name);
    bool IsOpen(Entry& entry); // to the script that runs
    std::shared_ptr<Entry> OwnerOf(const OzrHttpRequest& request);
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

    std::vector<std::shared_ptr<Entry>> entries_;
};

extern const OzrClassEntry httpAsyncSessionClass;
