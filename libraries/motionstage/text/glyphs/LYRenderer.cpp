/*
 * Runs a queue of glyph jobs on a fixed set of threads, to which a waiting caller can add its own
 * through helpWith. Each job is taken out under the mutex, rendered without it and reported
 * through the callback, whatever the outcome. Looks that have rendered are remembered, so that
 * their resources can be unloaded once the queue has been quiet for a while.
 */
#include <motionstage/text/glyphs/LYRenderer.h>
#include <platform/media/OpenedMovie.h>
#include <toolkit/WorkPool.h>

LYRenderer::LYRenderer (Finished f) : finished (std::move (f))
{
    for (int i = 0; i < WorkPool::numThreads(); ++i)
        threads.emplace_back ([this] { run(); });
}

LYRenderer::~LYRenderer()
{
    {
        const std::scoped_lock lock (mutex);
        // Set under the mutex, so that a thread can't test it, miss the notification and then
        // sleep on.
        ending = true;
        jobs.clear();
    }

    changed.notify_all();

    for (auto& thread : threads)
        thread.join();
}

void LYRenderer::CreateImageFor (GlyphJob job)
{
    {
        const std::scoped_lock lock (mutex);
        jobs.push_back (std::move (job));
    }

    changed.notify_one();
}

void LYRenderer::ClearList (juce::int64 lookNumber)
{
    const std::scoped_lock lock (mutex);
    std::erase_if (jobs, [=] (auto& job) { return std::get<0> (job.key) == lookNumber; });
}

void LYRenderer::ShouldHaltRendering (bool halt)
{
    {
        const std::scoped_lock lock (mutex);
        halted = halt;
    }

    changed.notify_all();
}

bool LYRenderer::isIdle() const
{
    const std::scoped_lock lock (mutex);
    // Halted counts as idle once the begun glyphs are done, even with jobs in the queue.
    return jobsInWork == 0 && (jobs.empty() || halted);
}

void LYRenderer::run()
{
    // Textures and the like stay for a while, as whoever types goes on.
    constexpr std::chrono::seconds timeToKeepTextures (5);
    media::readersEndWhen = [this] { return ending.load(); };    // a letter can have thousands of effects
    std::unique_lock lock (mutex);

    while (! ending)
    {
        if (jobs.empty() || halted)
        {
            // With nothing to unload there is no need for a timeout. Otherwise each notification
            // starts the five seconds afresh.
            if (looksInUse.empty())
                changed.wait (lock);
            else if (changed.wait_for (lock, timeToKeepTextures) == std::cv_status::timeout && jobs.empty() && jobsInWork == 0)
                unloadLooks();

            continue;
        }

        const auto job = std::move (jobs.front());
        jobs.pop_front();
        // Counted under the same lock that takes the job out, so isIdle() can't see it in neither
        // place.
        ++jobsInWork;
        lock.unlock();
        render (job);
        lock.lock();
        --jobsInWork;
    }
}

void LYRenderer::helpWith (const GlyphKey& key)
{
    std::unique_lock lock (mutex);
    const auto found = std::find_if (jobs.begin(), jobs.end(), [&] (auto& job) { return job.key == key; });

    // Another thread has begun it or it was cleared; the caller has to wait or ask again.
    if (found == jobs.end() || halted)
        return;

    const auto job = std::move (*found);
    jobs.erase (found);
    ++jobsInWork;
    lock.unlock();
    render (job);
    lock.lock();
    --jobsInWork;
}

void LYRenderer::render (const GlyphJob& job)
{
    GlyphPicture picture;

    if (const auto look = job.look.lock())
    {
        try
        {
            picture = look->RenderCharacter (job.request);
        }
        catch (const std::exception& error)
        {
            juce::Logger::writeToLog (juce::String ("A glyph can't be rendered: ") + error.what());
        }

        const std::scoped_lock lock (mutex);
        // Noted even after a failed render, which may have loaded textures too.
        const auto isKnown = [&] (auto& used) { return used.lock() == look; };

        if (std::none_of (looksInUse.begin(), looksInUse.end(), isKnown))
            looksInUse.push_back (look);
    }

    // Also called when the look is gone, and after the lock above has ended, since the callback
    // takes the cache's mutex.
    finished (job, std::move (picture));
}

void LYRenderer::unloadLooks()
{
    // Called with the mutex held, so no job can begin meanwhile. The emptied list lets the threads
    // sleep without a timeout.
    for (auto& used : std::exchange (looksInUse, {}))
        if (const auto look = used.lock())
            look->UnloadResources();
}
