/*
 * Cuts rows into pieces that the calling thread and sleeping pool threads take from a shared
 * counter until none is left. The job lives on the caller's stack and the pool keeps a mere
 * pointer to it, so run() must take it off the list and see its helpers leave before it returns.
 * As the caller works too, a job gets done even when no helper is free, and so a band can start a
 * job of its own.
 */
#include <toolkit/Bands.h>

namespace
{
    struct Job
    {
        const std::function<void (long, long)>& band;
        const long rows, rowsPerBand;
        std::atomic<long> next { 0 };
        int helpers = 0;                    // guarded by the pool's lock
        std::exception_ptr failure;         // likewise

        bool exhausted() const    { return next.load (std::memory_order_relaxed) >= rows; }
    };

    class Pool
    {
    public:
        Pool()
        {
            for (long i = 0; i < threads; ++i)
                std::thread ([this] { help(); }).detach();
        }

        void run (Job& job)
        {
            {
                const std::lock_guard guard (lock);
                open.push_back (&job);
            }
            // One helper for each piece but the caller's own: 100 rows in bands of 30 are 4
            // pieces, (100 - 1) / 30 = 3 wake-ups.
            for (auto wanted = std::min ((job.rows - 1) / job.rowsPerBand, threads); wanted > 0; --wanted)
                workArrived.notify_one();

            work (job);

            // Only pieces that were begun are waited for, never threads that have yet to wake up.
            std::unique_lock guard (lock);
            // Must come before the wait and under the same lock: from here on no helper can find
            // the job, so the count can only fall.
            std::erase (open, &job);
            helperLeft.wait (guard, [&] { return job.helpers == 0; });
        }

    private:
        void work (Job& job)
        {
            for (;;)
            {
                // Relaxed is enough to give each piece out once. What the bands wrote reaches the
                // caller through the lock that helpers take on leaving.
                const auto first = job.next.fetch_add (job.rowsPerBand, std::memory_order_relaxed);
                if (first >= job.rows)
                    return;

                try
                {
                    job.band (first, std::min (first + job.rowsPerBand, job.rows));
                }
                catch (...)
                {
                    const std::lock_guard guard (lock);
                    if (job.failure == nullptr)
                        job.failure = std::current_exception();
                    job.next = job.rows;
                }
            }
        }

        void help()
        {
            std::unique_lock guard (lock);

            for (;;)
            {
                // The oldest first: jobs that arrive in a row finish in a row.
                const auto found = std::find_if (open.begin(), open.end(), [] (auto* job) { return ! job->exhausted(); });
                if (found == open.end())
                {
                    workArrived.wait (guard);
                    continue;
                }

                auto& job = **found;
                // Counted before the lock is let go, or run() could see 0 and return while this
                // thread still uses the job.
                ++job.helpers;
                guard.unlock();
                work (job);
                guard.lock();

                // The last touch of the job, as its owner may destroy it once the lock is free.
                // Callers of several jobs share the condition, so all are woken.
                if (--job.helpers == 0)
                    helperLeft.notify_all();
            }
        }

        const long threads = std::max (1L, (long) std::thread::hardware_concurrency()) - 1;     // and the caller
        std::mutex lock;
        std::condition_variable workArrived, helperLeft;
        std::vector<Job*> open;
    };
}

void inBands (long rows, long rowsPerBand, const std::function<void (long, long)>& band)
{
    if (rows <= 0)
        return;

    rowsPerBand = std::max (1L, rowsPerBand);
    if (rows <= rowsPerBand)
        return band (0, rows);

    static auto& pool = *new Pool;          // never destroyed: its threads sleep until the process ends
    Job job { band, rows, rowsPerBand };
    pool.run (job);

    if (job.failure != nullptr)
        std::rethrow_exception (job.failure);
}
