#include "engine/net/http/background_requests.h"

#include <algorithm>

void BackgroundRequests::Start(Job job) {
    JoinEnded();
    const std::lock_guard guard(lock_);
    Worker& worker = workers_.emplace_back();
    worker.job = std::move(job);
    try {
        worker.thread = std::thread([this, &worker] { Run(worker); });
    } catch (...) {
        workers_.pop_back();
        throw;
    }
    started_++;
}

void BackgroundRequests::Run(Worker& worker) {
    worker.job.whenOver(worker.job.session->Send(worker.job.method, *worker.job.request));
    bool isLast;
    {
        const std::lock_guard guard(lock_);
        worker.job = {}; // with its connection
        isLast = std::ranges::all_of(workers_, &Worker::IsOver);
    }
    if (isLast && onIdle) onIdle();
}

void BackgroundRequests::JoinEnded() {
    std::list<Worker> ended;
    {
        const std::lock_guard guard(lock_);
        for (auto each = workers_.begin(); each != workers_.end();) {
            const auto next = std::next(each);
            if (each->IsOver()) ended.splice(ended.end(), workers_, each);
            each = next;
        }
    }
    for (Worker& each : ended) each.thread.join();
}

void BackgroundRequests::CancelAll() {
    std::list<Worker>::iterator each;
    {
        const std::lock_guard guard(lock_);
        for (const Worker& worker : workers_)
            if (!worker.IsOver()) worker.job.session->Cancel();
        each = workers_.begin();
    }
    for (; each != workers_.end(); ++each) each->thread.join();
    const std::lock_guard guard(lock_);
    workers_.clear();
}

bool BackgroundRequests::IsBusy() const {
    const std::lock_guard guard(lock_);
    return !std::ranges::all_of(workers_, &Worker::IsOver);
}

size_t BackgroundRequests::CountStarted() const {
    const std::lock_guard guard(lock_);
    return started_;
}
