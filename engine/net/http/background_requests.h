// Requests that run beside the scripts, each on a thread of its own.
#pragma once

#include "engine/net/http/ozr_http_session.h"

#include <condition_variable>
#include <functional>
#include <list>
#include <thread>

class BackgroundRequests {
public:
    struct Job {
        std::shared_ptr<OzrHttpSession> session; // the request's own
        std::string method;
        std::unique_ptr<OzrHttpRequest> request;
        std::function<void(HttpAnswer)> whenOver; // called on the request's thread
    };

    BackgroundRequests() = default;
    ~BackgroundRequests() { CancelAll(); }

    void Start(Job job); // throws std::system_error when there is no thread for it
    void CancelAll();    // and waits for their ends
    bool IsBusy() const;
    size_t CountStarted() const; // since the beginning

    std::function<void()> onIdle; // called on some thread when the last one has ended

private:
    struct Worker {
        Job job; // empty when it is over
        std::thread thread;

        bool IsOver() const { return !job.session; }
    };
    void Run(Worker& worker);
    void JoinEnded();

    mutable std::mutex lock_;
    std::list<Worker> workers_;
    size_t started_ = 0;
};
