#include "device/program/line_writer.h"

#include "platform/base/files/descriptor.h"

#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>

using namespace std::chrono_literals;

static constexpr size_t mostBytes = 1 << 20;

struct LineWriter::Queue {
    void Append(std::string_view text) {
        waiting += text;
        unwritten += text.size();
        changed.notify_all();
    }
    void TellDropped() {
        if (dropped > 0) Append(notice(std::exchange(dropped, 0)) + '\n');
    }

    const int descriptor;
    Notice notice;
    std::mutex mutex = {}; // guards the rest
    std::condition_variable changed = {};
    std::string waiting = {};
    size_t unwritten = 0, dropped = 0; // bytes, with those on their way; lines
    bool hasThread = false, isEnding = false, isOver = false;
};

LineWriter::LineWriter(int descriptor, Notice notice) : queue_(new Queue{descriptor, std::move(notice)}) {}

void LineWriter::Write(std::string line) {
    line += '\n';
    const std::lock_guard guard(queue_->mutex);
    if (queue_->isEnding) return;
    if (queue_->unwritten > 0 && queue_->unwritten + line.size() > mostBytes) {
        queue_->dropped++;
        return;
    }
    queue_->TellDropped();
    queue_->Append(line);
    if (std::exchange(queue_->hasThread, true)) return;
    std::thread([queue = queue_] { Run(*queue); }).detach();
}

void LineWriter::Run(Queue& queue) {
    std::unique_lock guard(queue.mutex);
    for (;;) {
        queue.changed.wait(guard, [&] { return !queue.waiting.empty() || queue.isEnding; });
        if (queue.waiting.empty() || queue.isOver) break;
        const std::string lines = std::exchange(queue.waiting, {});
        guard.unlock();
        (void)plat::WriteAll(queue.descriptor, lines); // what a full disk does not take is lost
        guard.lock();
        queue.unwritten -= lines.size();
        if (!queue.isOver && queue.waiting.empty()) queue.TellDropped();
    }
    queue.hasThread = false;
    queue.changed.notify_all();
}

void LineWriter::Finish() {
    std::unique_lock guard(queue_->mutex);
    queue_->isEnding = true;
    queue_->changed.notify_all();
    queue_->changed.wait_for(guard, 1s, [this] { return !queue_->hasThread; });
    queue_->isOver = true; // what the notice needs may go now
}
