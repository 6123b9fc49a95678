// The class httpAsyncSession: requests that run beside the script. Each has a name, and ends with the event
// SessionEnd.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/net/http/background_requests.h"
#include "engine/net/loader/ozr_request_loader.h"

#include <map>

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
    // Scripts see it on their own thread only. The thread of the request fills in what came, and then hands
    // it over.
    struct Entry {
        std::string name;
        std::shared_ptr<OzrHttpSession> session;
        bool isRunning = false, isAborted = false;
        HttpAnswer answer;
        std::atomic<bool> isLost = false; // the machine had stopped when the answer came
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

    using Ends = std::map<std::string, bool>; // by name; whether a script was told that it is busy
    Entries entries_;
    std::shared_ptr<Ends> unheard_ = std::make_shared<Ends>(); // whose events are still to come
};

extern const OzrClassEntry httpAsyncSessionClass;
