// Lines for whoever has started the program. He may read them late, or never: nobody here waits for him.
#pragma once

#include <functional>
#include <memory>
#include <string>

class LineWriter {
public:
    using Notice = std::function<std::string(size_t lines)>; // tells the reader how many were dropped

    LineWriter(int descriptor, Notice notice);
    ~LineWriter() { Finish(); }
    LineWriter(const LineWriter&) = delete;
    LineWriter& operator=(const LineWriter&) = delete;

    void Write(std::string line); // from any thread
    void Finish();                // gives the reader a second for what is left

private:
    struct Queue;
    static void Run(Queue& queue);

    std::shared_ptr<Queue> queue_; // outlives this object while the reader keeps its thread
};
