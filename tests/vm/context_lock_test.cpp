#include "engine/vm/context/context_lock.h"

#include <gtest/gtest.h>

#include <atomic>
#include <vector>

using namespace std::chrono_literals;

TEST(ContextLock, ServesWaitersInOrderAndAnswersATimeOut) {
    ContextLock lock;
    std::atomic<int> waiting{0};
    lock.onWaiting = [&] { waiting++; };
    ASSERT_TRUE(lock.Lock(0ms));
    ASSERT_TRUE(lock.Lock(0ms)); // again by the same thread
    lock.Unlock();

    std::vector<int> order;
    std::vector<std::thread> threads;
    for (int i = 0; i < 5; i++) {
        threads.emplace_back([&, i] {
            ASSERT_TRUE(lock.Lock(0ms));
            order.push_back(i);
            lock.Unlock();
        });
        while (waiting <= i) std::this_thread::yield();
    }
    std::thread hasty([&] { EXPECT_FALSE(lock.Lock(1ms)); });
    hasty.join();

    // Lending lets all of them in, although it is taken back at once.
    lock.Lock(0ms);
    const int levels = lock.Lend();
    lock.Regain(levels);
    EXPECT_EQ(order, (std::vector{0, 1, 2, 3, 4}));
    EXPECT_EQ(levels, 2);
    lock.Unlock();
    EXPECT_TRUE(lock.IsMine());
    lock.Unlock();
    EXPECT_FALSE(lock.IsMine());
    for (std::thread& each : threads) each.join();
}
