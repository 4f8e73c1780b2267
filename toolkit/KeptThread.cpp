/*
 * Runs work on threads that are used again: start() takes an idle worker or makes one, join()
 * waits for the work's end and hands the worker back.
 */
#include <toolkit/KeptThread.h>
#include <toolkit/OutOfReach.h>
#include <semaphore>

struct KeptThread::Worker
{
    ~Worker()
    {
        work = nullptr;
        begun.release();
        thread.join();
    }

    void run()
    {
        for (begun.acquire(); work != nullptr; begun.acquire())
        {
            attemptOfThread = 0;
            // The moved-out function dies at the end of this line, so what it captured is gone
            // before join() returns.
            std::exchange (work, nullptr)();
            ended.release();
        }
    }

    // Those without work
    static std::pair<std::mutex, std::vector<std::unique_ptr<Worker>>>& idle()
    {
        static auto& workers = *new std::pair<std::mutex, std::vector<std::unique_ptr<Worker>>>();    // used until the program's last moment
        return workers;
    }

    std::function<void()> work;
    std::binary_semaphore begun { 0 }, ended { 0 };
    // Last, since the thread runs at once and needs the members above.
    std::thread thread { [this] { run(); } };
};

KeptThread::KeptThread() = default;

KeptThread::~KeptThread()
{
    if (joinable())
        join();
}

void KeptThread::start (std::function<void()> work)
{
    jassert (! joinable() && work != nullptr);

    {
        auto& [lock, workers] = Worker::idle();
        const std::lock_guard hold (lock);

        if (! workers.empty())
        {
            worker = std::move (workers.back());
            workers.pop_back();
        }
    }

    if (worker == nullptr)
        worker = std::make_unique<Worker>();

    worker->work = std::move (work);
    worker->begun.release();
}

void KeptThread::join()
{
    // Waits before it locks, so that long work blocks no other start() or join().
    worker->ended.acquire();
    auto& [lock, workers] = Worker::idle();
    const std::lock_guard hold (lock);
    workers.push_back (std::move (worker));
}
