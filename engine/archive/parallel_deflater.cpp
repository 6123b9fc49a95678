#include "engine/archive/parallel_deflater.h"

#include <zlib.h>

#include <algorithm>
#include <new>

namespace {

// One thread's compressor. Its memory serves every buffer, which for small ones is most of the work.
class Deflater {
public:
    Deflater() {
        constexpr int usualMemory = 8;
        isReady_ = deflateInit2(&stream_, Z_BEST_COMPRESSION, Z_DEFLATED, -MAX_WBITS, usualMemory,
                                Z_DEFAULT_STRATEGY) == Z_OK;
    }
    ~Deflater() { deflateEnd(&stream_); }
    Deflater(const Deflater&) = delete;
    Deflater& operator=(const Deflater&) = delete;

    std::optional<std::string> Pack(const std::string& data) {
        if (!isReady_ || deflateReset(&stream_) != Z_OK) return {};
        const size_t most = deflateBound(&stream_, data.size());
        if (out_.size() < most) out_.resize(most);
        stream_.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
        stream_.avail_in = static_cast<uInt>(data.size());
        stream_.next_out = reinterpret_cast<Bytef*>(out_.data());
        stream_.avail_out = static_cast<uInt>(most);
        if (deflate(&stream_, Z_FINISH) != Z_STREAM_END) return {};
        return out_.substr(0, stream_.total_out);
    }

private:
    z_stream stream_{};
    bool isReady_;
    std::string out_;
};

} // namespace

ParallelDeflater::ParallelDeflater(std::vector<std::string>& buffers)
    : buffers_(buffers), results_(buffers.size()) {
    const size_t cores = std::max(1u, std::thread::hardware_concurrency());
    for (size_t i = 0; i < std::min(cores, buffers.size()); ++i) threads_.emplace_back([this] { Work(); });
}

// The threads end after the buffer in hand.
ParallelDeflater::~ParallelDeflater() {
    next_ = buffers_.size();
}

void ParallelDeflater::Work() {
    Deflater deflater;
    for (size_t i = next_++; i < buffers_.size(); i = next_++) {
        std::optional<std::string> packed;
        try {
            packed = deflater.Pack(buffers_[i]);
        } catch (const std::bad_alloc&) { // reported as a failed entry
        }
        std::string().swap(buffers_[i]);
        const std::lock_guard lock(mutex_);
        results_[i] = {true, std::move(packed)};
        finished_.notify_one();
    }
}

std::optional<std::string> ParallelDeflater::Take(size_t index) {
    std::unique_lock lock(mutex_);
    finished_.wait(lock, [&] { return results_[index].ready; });
    return std::move(results_[index].packed);
}
