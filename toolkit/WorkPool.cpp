#include <toolkit/WorkPool.h>

namespace WorkPool
{
    namespace
    {
        struct Job
        {
            const std::function<void (int)>& work;
            const int pieces;
            std::atomic<int> next { 0 };
            std::atomic<int> helpers { 0 };      // changed under the pool's lock, like the rest
            std::exception_ptr failure;
            std::condition_variable finished;
        };

        class Pool
        {
            using Clock = std::chrono::steady_clock;

        public:
            Pool()
            {
                for (int i = 1; i < numThreads(); ++i)
                    threads.emplace_back ([this] { help(); });
            }

            ~Pool()
            {
                {
                    const std::lock_guard hold (lock);
                    ending = true;
                }

                wanted.notify_all();

                for (auto& t : threads)
                    t.join();
            }

            void run (Job& job)
            {
                bool areAsleep;

                {
                    const std::lock_guard hold (lock);
                    open.push_back (&job);
                    ++opened;
                    areAsleep = sleepers > 0;
                }

                if (areAsleep)
                    wanted.notify_all();

                work (job);

                std::unique_lock hold (lock);
                std::erase (open, &job);

                // Pieces are short: falling asleep and being woken would take longer than most of them.
                hold.unlock();
                for (const auto end = Clock::now() + std::chrono::microseconds (50); job.helpers != 0 && Clock::now() < end;)
                    ;
                hold.lock();

                job.finished.wait (hold, [&] { return job.helpers == 0; });

                if (job.failure != nullptr)
                    std::rethrow_exception (job.failure);
            }

        private:
            void work (Job& job)
            {
                try
                {
                    for (int i; (i = job.next.fetch_add (1, std::memory_order_relaxed)) < job.pieces;)
                        job.work (i);
                }
                catch (...)
                {
                    job.next = job.pieces;
                    const std::lock_guard hold (lock);

                    if (job.failure == nullptr)
                        job.failure = std::current_exception();
                }
            }

            Job* oldest() const
            {
                for (auto* job : open)
                    if (job->next.load (std::memory_order_relaxed) < job->pieces)
                        return job;

                return nullptr;
            }

            void help()
            {
                std::unique_lock hold (lock);

                for (;;)
                {
                    auto* job = oldest();

                    if (job == nullptr && ! ending)
                    {
                        const auto known = opened.load();
                        hold.unlock();
                        waitAwake (known);
                        hold.lock();

                        ++sleepers;
                        wanted.wait (hold, [&] { return ending || (job = oldest()) != nullptr; });
                        --sleepers;
                    }

                    if (ending)
                        return;

                    ++job->helpers;
                    hold.unlock();

                    work (*job);
                    hold.lock();

                    if (--job->helpers == 0)
                        job->finished.notify_one();
                }
            }

            // Jobs follow one another closely, and to wake a thread takes longer than many of them. Whoever else wants to run may.
            void waitAwake (unsigned known) const
            {
                for (const auto end = Clock::now() + std::chrono::microseconds (100); opened == known && Clock::now() < end;)
                    std::this_thread::yield();
            }

            std::mutex lock;
            std::condition_variable wanted;
            std::atomic<unsigned> opened { 0 };
            int sleepers = 0;
            std::vector<Job*> open;              // the oldest first
            std::vector<std::thread> threads;
            bool ending = false;
        };
    }

    int numThreads()    { return std::max (1, (int) std::thread::hardware_concurrency()); }

    void run (int pieces, const std::function<void (int)>& work)
    {
        if (pieces <= 1)
        {
            if (pieces == 1)
                work (0);

            return;
        }

        static Pool pool;
        Job job { work, pieces };
        pool.run (job);
    }
}

void inBands (long rows, long rowsPerBand, const std::function<void (long, long)>& band)
{
    rowsPerBand = std::max (1L, rowsPerBand);
    WorkPool::run ((int) ((rows + rowsPerBand - 1) / rowsPerBand),
                   [&] (int i) { band (i * rowsPerBand, std::min (rows, (i + 1) * rowsPerBand)); });
}
