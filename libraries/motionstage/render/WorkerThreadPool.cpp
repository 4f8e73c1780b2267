/*
 * Passes submitted pictures through a list of steps on several threads and gives them back in
 * order. One queue, guarded by `lock`, holds the waiting, running and finished jobs, and every
 * change to it wakes all who wait on `changed`: workers looking for a step, and the taker waiting
 * for the oldest job.
 */
#include <motionstage/render/WorkerThreadPool.h>

// A limit of 0 would let no job start, and GetPicture() would wait forever.
WorkerThreadPool::WorkerThreadPool (int numThreads, int picturesAhead, std::vector<Step> s)
    : limit ((size_t) std::max (1, picturesAhead)), steps (std::move (s))
{
    for (int i = 0; i < numThreads; ++i)
        threads.emplace_back ([this] { run(); });
}

WorkerThreadPool::~WorkerThreadPool()
{
    {
        const std::lock_guard hold (lock);
        ending = true;
        changed.notify_all();
    }

    for (auto& thread : threads)
        thread.join();
}

void WorkerThreadPool::SubmitWork (Layer& layer, int frame)
{
    const std::lock_guard hold (lock);
    jobs.push_back ({ { &layer, frame, {} } });
    changed.notify_all();
}

bool WorkerThreadPool::isShortOfWork()
{
    const std::lock_guard hold (lock);
    return jobs.size() < limit;
}

LayerPicture WorkerThreadPool::GetPicture()
{
    std::unique_lock hold (lock);
    jassert (! jobs.empty());
    changed.wait (hold, [this] { return jobs.front().stepsDone == steps.size(); });

    auto job = std::move (jobs.front());
    jobs.pop_front();
    changed.notify_all();

    // The failure surfaces on the taker's thread. Its job is already gone, so the next call gets
    // the next picture.
    if (job.failure != nullptr)
        std::rethrow_exception (job.failure);

    return std::move (job.picture);
}

// Sources are read in order, and effects belong to one thread at a time.
WorkerThreadPool::Job* WorkerThreadPool::nextJob()
{
    for (size_t i = 0; i < std::min (limit, jobs.size()); ++i)
    {
        auto& job = jobs[i];
        // With frames 5 and 6 of one layer, 6 may pass step 0 while 5 is in step 1, but then waits
        // until 5 has finished step 1.
        const auto isInTheWay = [&] (auto& earlier) { return earlier.picture.layer == job.picture.layer
                                                       && earlier.stepsDone <= job.stepsDone; };

        if (! job.isInWork && job.stepsDone < steps.size() && std::none_of (jobs.begin(), jobs.begin() + (ptrdiff_t) i, isInTheWay))
            return &job;
    }

    return nullptr;
}

void WorkerThreadPool::run()
{
    std::unique_lock hold (lock);

    for (;;)
    {
        Job* job = nullptr;
        changed.wait (hold, [&] { return ending || (job = nextJob()) != nullptr; });

        if (ending)
            return;

        job->isInWork = true;
        // The step runs unlocked. isInWork keeps other workers off the job, and as its steps
        // aren't done, it can't be taken meanwhile.
        hold.unlock();

        try
        {
            steps[job->stepsDone] (job->picture);
        }
        catch (...)
        {
            job->failure = std::current_exception();
        }

        hold.lock();
        job->isInWork = false;
        // A failed job counts as done with all steps, which ends the wait for it and lets later
        // frames of its layer pass.
        job->stepsDone = job->failure == nullptr ? job->stepsDone + 1 : steps.size();
        changed.notify_all();
    }
}
