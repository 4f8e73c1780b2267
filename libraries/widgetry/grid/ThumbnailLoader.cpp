/*
 * Decodes thumbnails on a background thread and hands them out on the message thread. request
 * files a job in wanted, run takes a batch and moves the results to done, and handleAsyncUpdate
 * keeps them in known and calls the receivers. wanted and done are shared and need the lock; the
 * other containers belong to the message thread and have none.
 */
#include <widgetry/grid/ThumbnailLoader.h>
#include <platform/desktop/Answers.h>
#include <platform/media/ForeignPicture.h>
#include <toolkit/WorkPool.h>

JUCE_IMPLEMENT_SINGLETON (ThumbnailLoader)

static constexpr size_t mostBytes = 48 << 20;     // 600 pictures of 160 x 120, and fewer where the user has enlarged them
static constexpr size_t decodedAtOnce = 64;       // about a page

ThumbnailLoader::ThumbnailLoader() : Thread ("Thumbnails") {}

ThumbnailLoader::~ThumbnailLoader()
{
    // Waits without limit, because a batch in hand still uses members that are about to go.
    stopThread (-1);
    clearSingletonInstance();
}

void ThumbnailLoader::request (const ThumbnailPlace& place, Receiver& receiver)
{
    const auto key = place.getKey();

    if (const auto found = known.find (key); found != known.end())
        return receiver.thumbnailLoaded (found->second);

    // Asked before the receiver is added. A key stays in waiting while its job is being decoded,
    // so further receivers join it without a second job.
    const bool isWanted = waiting.count (key) > 0;
    waiting.emplace (key, &receiver);

    if (isWanted)
        return;

    {
        const std::lock_guard hold (lock);
        wanted.push_back ({ place, {} });
    }

    startThread();
    notify();
}

void ThumbnailLoader::cancel (Receiver& receiver)
{
    for (auto i = waiting.begin(); i != waiting.end();)
    {
        if (i->second != nullptr && i->second != &receiver)
        {
            ++i;
            continue;
        }

        const auto key = i->first;
        i = waiting.erase (i);

        // The job is withdrawn when nobody else waits for it. One the thread has already taken is
        // finished, and its picture can still be kept.
        if (waiting.count (key) == 0)
        {
            const std::lock_guard hold (lock);
            std::erase_if (wanted, [&] (auto& job) { return job.place.getKey() == key; });
        }
    }
}

void ThumbnailLoader::run()
{
    while (! threadShouldExit())
    {
        std::vector<Job> jobs;

        {
            const std::lock_guard hold (lock);
            // Taken from the back, where the newest are: of 100 wanted, jobs 36 to 99 go now and
            // 36 stay.
            const auto first = wanted.size() - std::min (wanted.size(), decodedAtOnce);
            jobs.assign (wanted.begin() + (std::ptrdiff_t) first, wanted.end());
            wanted.resize (first);
        }

        if (jobs.empty())
        {
            wait (-1);
            continue;
        }

        decode (jobs);

        {
            const std::lock_guard hold (lock);
            std::move (jobs.begin(), jobs.end(), std::back_inserter (done));
        }

        triggerAsyncUpdate();
    }
}

void ThumbnailLoader::decode (std::vector<Job>& jobs)
{
    struct File
    {
        const ThumbnailPlace& place;
        std::vector<int> entries {};
        std::vector<Job*> jobs {};
    };
    std::vector<File> files;

    for (auto& job : jobs)
    {
        const auto& place = job.place;
        // Entries of one pack are read in a single call: A/3, B/0 and A/5 make two groups, A with
        // 3 and 5, and B with 0. A file that is itself the picture has entry -1 and stays alone.
        auto pack = std::ranges::find_if (files, [&] (auto& f)
        {
            return place.entry >= 0 && f.entries[0] >= 0 && f.place.file == place.file && f.place.read == place.read;
        });

        if (pack == files.end())
        {
            files.push_back ({ place });
            pack = std::prev (files.end());
        }

        pack->entries.push_back (place.entry);
        pack->jobs.push_back (&job);
    }

    WorkPool::run ((int) files.size(), [&] (int i)
    {
        const desktop::CallLimit limit (desktop::CallLimit::whileUserWaits);
        const auto& [place, entries, wanted] = files[(size_t) i];
        const auto images = place.read != nullptr ? place.read (place.file, entries) : std::vector { media::loadThumbnail (place.file) };

        // A reader may return fewer images than asked for; the jobs left over count as not there,
        // so they aren't kept and a later request tries again.
        for (size_t n = 0; n < std::min (images.size(), wanted.size()); ++n)
        {
            wanted[n]->image = images[n];
            wanted[n]->isThere = images[n].isValid() || place.file.exists();
        }
    });
}

void ThumbnailLoader::handleAsyncUpdate()
{
    std::vector<Job> arrived;

    {
        // The lock covers the swap and not the calls below: receivers may call request or cancel,
        // which take it themselves.
        const std::lock_guard hold (lock);
        arrived.swap (done);
    }

    for (const auto& job : arrived)
    {
        const auto key = job.place.getKey();

        // A drive can come, and another program may restore a pack at any time.
        if (job.image.isValid() || (job.isThere && ! job.place.file.hasFileExtension ("tpk")))
            keep (key, job.image);

        // A receiver may ask for another picture, or go.
        for (auto next = waiting.find (key); next != waiting.end(); next = waiting.find (key))
        {
            const auto receiver = next->second;
            waiting.erase (next);

            if (receiver != nullptr)
                receiver->thumbnailLoaded (job.image);
        }
    }
}

// The answer that there is no picture takes room too.
static size_t bytesOf (const juce::Image& image)    { return 256 + (size_t) image.getWidth() * (size_t) image.getHeight() * 4; }

void ThumbnailLoader::keep (const Key& key, const juce::Image& image)
{
    const auto [kept, isNew] = known.try_emplace (key);

    if (isNew)
        oldestFirst.push_back (key);
    else
        bytesKept -= bytesOf (kept->second);

    kept->second = image;
    bytesKept += bytesOf (image);

    // A picture of 160 x 120 counts 77,056 bytes, so 653 fit. The last one stays even if it is
    // larger than the limit. The order is that of first arrival, not of use.
    while (bytesKept > mostBytes && oldestFirst.size() > 1)
    {
        const auto oldest = known.find (oldestFirst.front());
        bytesKept -= bytesOf (oldest->second);
        known.erase (oldest);
        oldestFirst.pop_front();
    }
}

void ThumbnailLoader::forget (const juce::File& file)
{
    std::erase_if (oldestFirst, [&] (const Key& key)
    {
        if (key.first != file.getFullPathName())
            return false;

        // Both containers hold the same keys, so known[key] finds an entry here and doesn't add
        // one.
        bytesKept -= bytesOf (known[key]);
        known.erase (key);
        return true;
    });
}

void ThumbnailLoader::forgetAll()
{
    known.clear();
    oldestFirst.clear();
    bytesKept = 0;
}
