#include <toolkit/WorkPool.h>
#include <sched.h>
#include <semaphore>

namespace WorkPool
{
    namespace
    {
        using Clock = std::chrono::steady_clock;
        using Hold = juce::SpinLock::ScopedLockType;

        struct Job
        {
            const std::function<void (int)>& work;
            const int pieces;
            std::atomic<int> next { 0 };
            std::atomic<int> helpers { 0 };      // changed under the pool's lock, like the rest
            std::exception_ptr failure;
            bool isWaitedFor = false;
            std::binary_semaphore finished { 0 };
        };

        struct Helper
        {
            std::binary_semaphore wanted { 0 };
            int core = -1;                       // where it waits; -1 while it works
            Helper* next = nullptr;              // of those that sleep
        };

        class Pool
        {
        public:
            Pool() : helpers ((size_t) numThreads() - 1)
            {
                for (auto& own : helpers)
                    threads.emplace_back ([this, &own] { help (own); });
            }

            ~Pool()
            {
                {
                    const Hold hold (lock);
                    ending = true;
                }

                wake (asleep);

                for (auto& t : threads)
                    t.join();
            }

            void run (Job& job)
            {
                wake (open (job));
                work (job);

                {
                    const Hold hold (lock);
                    std::erase (jobs, &job);
                }

                // Pieces are short: falling asleep and being woken would take longer than most of them.
                for (const auto end = Clock::now() + std::chrono::microseconds (50); job.helpers != 0 && Clock::now() < end;)
                    ;

                {
                    const Hold hold (lock);
                    job.isWaitedFor = job.helpers != 0;
                }

                if (job.isWaitedFor)
                {
                    job.finished.acquire();
                    const Hold untilTheHelperHasLeft (lock);
                }

                if (job.failure != nullptr)
                    std::rethrow_exception (job.failure);
            }

        private:
            // Returns whom to wake: no more than there are pieces, and first those that fell asleep last.
            Helper* open (Job& job)
            {
                const Hold hold (lock);
                jobs.push_back (&job);
                ++opened;

                auto* const first = asleep;
                auto** end = &asleep;

                for (int i = 1; i < job.pieces && *end != nullptr; ++i)
                    end = &(*end)->next;

                asleep = std::exchange (*end, nullptr);
                return first;
            }

            static void wake (Helper* first)
            {
                while (first != nullptr)
                {
                    auto* const helper = std::exchange (first, first->next);    // it may soon sleep again
                    helper->wanted.release();
                }
            }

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
                    const Hold hold (lock);

                    if (job.failure == nullptr)
                        job.failure = std::current_exception();
                }
            }

            void help (Helper& own)
            {
                for (;;)
                {
                    const auto known = opened.load();

                    if (auto* job = join (own))
                    {
                        work (*job);
                        leave (*job);
                    }
                    else
                    {
                        settle (own);
                        waitAwake (known);

                        if (! fallAsleep (own, known))
                            return;
                    }
                }
            }

            // The oldest job that has pieces left.
            Job* join (Helper& own)
            {
                const Hold hold (lock);

                for (auto* job : jobs)
                    if (job->next.load (std::memory_order_relaxed) < job->pieces)
                    {
                        ++job->helpers;
                        own.core = -1;
                        return job;
                    }

                return nullptr;
            }

            void leave (Job& job)
            {
                const Hold hold (lock);
                const bool isWaitedFor = job.isWaitedFor;    // the job may end as soon as nobody helps

                if (--job.helpers == 0 && isWaitedFor)
                    job.finished.release();
            }

            // Some systems wake a thread on the core where it fell asleep, even if another one works there and others idle, and leave
            // both there for milliseconds. So each waits on a core of its own.
            void settle (Helper& own)
            {
                const auto isTaken = [&] (int core)
                {
                    return std::any_of (helpers.begin(), helpers.end(), [&] (auto& h) { return &h != &own && h.core == core; });
                };
                cpu_set_t allowed, one;

                {
                    const Hold hold (lock);
                    own.core = sched_getcpu();

                    if (! isTaken (own.core))
                        return;
                }

                if (sched_getaffinity (0, sizeof (allowed), &allowed) != 0)
                    return;

                {
                    const Hold hold (lock);
                    int core = 0;

                    while (core < CPU_SETSIZE && (isTaken (core) || ! CPU_ISSET (core, &allowed)))
                        ++core;

                    if (core == CPU_SETSIZE)
                        return;

                    own.core = core;
                }

                CPU_ZERO (&one);
                CPU_SET (own.core, &one);
                sched_setaffinity (0, sizeof (one), &one);
                sched_setaffinity (0, sizeof (allowed), &allowed);    // from there the system may move it
            }

            // Jobs follow one another closely, and to wake a thread takes longer than many of them. Whoever else wants to run may.
            void waitAwake (unsigned known) const
            {
                for (const auto end = Clock::now() + std::chrono::microseconds (100); opened == known && Clock::now() < end;)
                    std::this_thread::yield();
            }

            // Until there is another job than the known ones. False: the process ends.
            bool fallAsleep (Helper& own, unsigned known)
            {
                {
                    const Hold hold (lock);

                    if (ending || opened != known)
                        return ! ending;

                    own.next = std::exchange (asleep, &own);
                }

                own.wanted.acquire();
                return true;
            }

            juce::SpinLock lock;                 // held for a few instructions only
            std::atomic<unsigned> opened { 0 };
            std::vector<Job*> jobs;              // the oldest first
            Helper* asleep = nullptr;            // who fell asleep last comes first
            std::vector<Helper> helpers;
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
