/*
 * Checks the building blocks that deal with threads, memory and callbacks. A thread object has to
 * stop its loop when it is destroyed, the pool hands freed blocks out again by size class, the
 * containers are filled from several threads at once, and a signal is altered by its own
 * listeners. Results are compared after the threads have ended or through atomics, so they don't
 * depend on timing.
 */
#include "base/thread.h"

#include "base/mem_pool.h"
#include "base/safe_containers.h"
#include "base/signal.h"

TEST(Thread, EndsWithItsObject) {
    std::atomic<int> steps = 0, wakes = 0;
    struct Data {
        std::atomic<int>* steps;
        std::atomic<int>* wakes;
    } data{&steps, &wakes};
    {
        // The arguments are the loop, a function that wakes it for its end, and the data both
        // share. Leaving the block destroys the object, which turns isRunning() false before it
        // calls the second function.
        c_thread thread(
            [](void* object) -> void* {
                auto* thread = static_cast<c_thread*>(object);
                while (thread->isRunning()) {
                    // The data comes back locked, so each access needs its unlock, or the other
                    // function would wait forever.
                    ++*static_cast<Data*>(thread->lock_user_data())->steps;
                    thread->unlock_user_data();
                    c_thread::yield();
                }
                return nullptr;
            },
            [](void* object) {
                auto* thread = static_cast<c_thread*>(object);
                EXPECT_FALSE(thread->isRunning());
                ++*static_cast<Data*>(thread->lock_user_data())->wakes;
                thread->unlock_user_data();
            },
            &data);
        while (steps < 2) c_thread::yield();
    }
    EXPECT_EQ(wakes, 1);

    c_thread idle([](void*) -> void* { return nullptr; }, nullptr, nullptr);
    EXPECT_EQ(idle.lock_user_data(), nullptr);
    // Without data no lock is taken, so a second call without an unlock returns as well.
    EXPECT_EQ(idle.lock_user_data(), nullptr) << "nothing was locked";
}

TEST(MemPool, BlocksOfSixteenSizesComeBack) {
    // Request, class and block size. Sizes double from 32 bytes in class 0 to 32 << 15 = 1 MiB in
    // class 15, and a request is rounded up: 33 needs 64. Anything larger has no class and keeps
    // its size.
    const std::tuple<size_t, int, size_t> classes[] = {{0, 0, 32},
                                                       {32, 0, 32},
                                                       {33, 1, 64},
                                                       {100, 2, 128},
                                                       {1 << 20, 15, 1 << 20},
                                                       {(1 << 20) + 1, -1, (1 << 20) + 1}};
    for (auto [size, index, blockSize] : classes) {
        size_t found;
        EXPECT_EQ(c_mem_pool::_size2idx(size, found), index) << size;
        EXPECT_EQ(found, blockSize) << size;
    }

    c_mem_pool pool;
    void* first = pool.alloc(40);
    void* second = pool.alloc(64);
    // Writes all 64 bytes though 40 were asked for, since the whole block belongs to the caller.
    std::memset(first, 1, 64);
    pool.dealloc(first);
    pool.dealloc(second);
    EXPECT_EQ(pool.cachedBytes(), 128u);
    EXPECT_EQ(pool.alloc(50), second) << "the last one first";
    EXPECT_EQ(pool.alloc(50), first);
    // A block without a class is released at once and never enters the cache.
    pool.dealloc(pool.alloc(2 << 20));
    EXPECT_EQ(pool.cachedBytes(), 0u);
    // So close to the largest size that adding a few bytes of bookkeeping would wrap around to a
    // tiny block.
    EXPECT_EQ(pool.alloc(SIZE_MAX - 8), nullptr);
    pool.dealloc(first);
    pool.dealloc(second);
}

TEST(MemPool, AFullCacheKeepsWhatIsReused) {
    c_mem_pool pool;
    void* reused = pool.alloc(100);
    pool.dealloc(reused);
    // Taking the block from the cache is what marks it as reused for the check below.
    ASSERT_EQ(pool.alloc(100), reused);
    std::vector<void*> large;
    // One more than the 16 MiB that the cache holds, so the last block isn't kept.
    for (int i = 0; i < 17; ++i) large.push_back(pool.alloc(1 << 20));
    for (void* block : large) pool.dealloc(block);
    EXPECT_EQ(pool.cachedBytes(), 16u << 20) << "a fresh block makes no room for itself";
    pool.dealloc(reused);
    // The large block freed first makes way for the 128 bytes, which leaves 15 large ones.
    EXPECT_EQ(pool.cachedBytes(), (15u << 20) + 128) << "a reused one does: the oldest large block goes";
    EXPECT_EQ(pool.alloc(1 << 20), large[15]);
    pool.dealloc(large[15]);
}

TEST(SafeContainers, ThreadsShareThem) {
    c_safe_list<int> list;
    c_safe_map<int, std::string> map;
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread) {
        threads.emplace_back([&, thread] {
            for (int i = 0; i < 1000; ++i) {
                list.push_back(i);
                std::list<int> batch = {i, i};
                list.append(batch);
                map.set(thread * 1000 + i, "x");
                // Each thread pushes before it pops, so the list can't be empty here. A round adds
                // 1 + 2 - 1 = 2 items, and 4 threads with 1000 rounds leave 8000.
                list.pop_front();
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(list.take_all().size(), 8000u);
    EXPECT_EQ(map.find(3999), "x");
    map.erase(3999);
    EXPECT_EQ(map.find(3999), std::nullopt);
    EXPECT_EQ(list.pop_front(), std::nullopt);
}

// Each listener writes its name; some change the list while it is called.
TEST(Signal, ListenersMayChangeItWhileItCallsThem) {
    // Held by pointer so that a listener can destroy the signal during its own call.
    auto signal = std::make_unique<c_signal<int>>();
    std::string heard;
    struct Ear {
        void hear(int value) { *heard += name + std::to_string(value) + " "; }
        std::string name;
        std::string* heard;
    };
    Ear a{"a", &heard}, b{"b", &heard}, c{"c", &heard};
    signal->connect(&a, &Ear::hear);
    signal->connect([&](int value) {
        if (value == 1) {
            signal->disconnect(&b, &Ear::hear);
            signal->connect(&c, &Ear::hear);
        }
        if (value == 3) signal = nullptr;
    });
    signal->connect(&b, &Ear::hear);
    signal->connect(&b, &Ear::hear);
    for (int value = 1; value <= 3; ++value) (*signal)(value);
    // In round 1 one of b's two connections goes and the other is still called, while c has to
    // wait for round 2. In round 3 the signal dies after a, and nobody behind it is called.
    EXPECT_EQ(heard, "a1 b1 a2 b2 c2 a3 ");
}
