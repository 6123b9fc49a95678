#include "engine/io/parallel_deflater.h"

#include <zlib.h>

#include <algorithm>
#include <new>

namespace {

std::optional<std::string> Deflate(const std::string& data) {
    z_stream stream{};
    constexpr int usualMemory = 8;
    if (deflateInit2(&stream, Z_BEST_COMPRESSION, Z_DEFLATED, -MAX_WBITS, usualMemory, Z_DEFAULT_STRATEGY) !=
        Z_OK)
        return {};
    std::string out(deflateBound(&stream, data.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
    stream.avail_in = static_cast<uInt>(data.size());
    stream.next_out = reinterpret_cast<Bytef*>(out.data());
    stream.avail_out = static_cast<uInt>(out.size());
    const int result = deflate(&stream, Z_FINISH);
    out.resize(stream.total_out);
    deflateEnd(&stream);
    if (result != Z_STREAM_END) return {};
    out.shrink_to_fit();
    return out;
}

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
    for (size_t i = next_++; i < buffers_.size(); i = next_++) {
        std::optional<std::string> packed;
        try {
            packed = Deflate(buffers_[i]);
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
