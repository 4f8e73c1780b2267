/*
 * Keeps glyph pictures in one map and has missing ones rendered in the background. GetImageFor
 * enters a queued entry and passes a job to the renderer, whose callback stores the picture, wakes
 * WaitForImage and starts a short timer that tells listeners what has finished. Drafts share the
 * map but are read on the calling thread. One mutex guards the entries, the byte count and the
 * unannounced glyphs; it is not held while a glyph is rendered, a draft is read or listeners are
 * called.
 */
#include <motionstage/text/glyphs/LYRenderer.h>
#include <platform/media/InTime.h>

//---- What is kept

struct LYGlyphCache::Pictures
{
    // An entry stays queued while its glyph is being rendered, too. One that arrives without an
    // image is failed, and stays so until it is removed.
    enum State { queued, finished, failed };

    struct Entry
    {
        State state = queued;
        GlyphPicture picture;
        std::weak_ptr<const void> origin;           // its look or container: nobody can ask for the picture without
        juce::uint64 lastUse = 0;
    };

    // Four bytes a pixel: 512 by 512 makes 1 MiB, so the default limit holds 512 such pictures.
    static size_t sizeOf (const GlyphPicture& picture)
    {
        return (size_t) picture.image.getWidth() * (size_t) picture.image.getHeight() * sizeof (uint32_t);
    }

    void keep (Entry& entry, GlyphPicture picture)
    {
        // Size and validity are read before the move below, which takes the image out of the
        // parameter.
        bytes += sizeOf (picture);
        bytes -= sizeOf (entry.picture);
        entry.state = picture.image.isValid() ? finished : failed;
        entry.picture = std::move (picture);
        entry.lastUse = ++uses;
        // The new entry is spared, so even a picture larger than the whole limit is kept until a
        // later call makes room.
        makeRoom (&entry);
    }

    template <typename Condition>
    void remove (Condition&& condition)
    {
        std::erase_if (entries, [&] (auto& entry)
        {
            const bool goes = condition (entry);

            if (goes)
                bytes -= sizeOf (entry.second.picture);

            return goes;
        });
    }

    void forgetUnreachable()    { remove ([] (auto& entry) { return entry.second.origin.expired(); }); }

    // Each render of a text has a look of its own. That of the one before has gone by then.
    void begin (Entry& entry, const std::shared_ptr<const void>& look)
    {
        // Set before the sweep below: an entry with an empty origin counts as expired and would be
        // erased here, while the caller still refers to it.
        entry.origin = look;

        // The sweep goes through all entries, so it is made when the look changes and not for each
        // glyph.
        if (std::exchange (newestLook, look).lock() != look)
            forgetUnreachable();
    }

    void makeRoom (const Entry* newest)
    {
        if (bytes <= limit)
            return;

        forgetUnreachable();

        while (bytes > limit)
        {
            // A linear search for the finished picture with the lowest use number. Queued entries
            // must stay, or their glyph would be queued twice; failed ones must stay, or they
            // would be tried again at each request.
            auto oldest = entries.end();

            for (auto entry = entries.begin(); entry != entries.end(); ++entry)
                if (entry->second.state == finished && &entry->second != newest
                     && (oldest == entries.end() || entry->second.lastUse < oldest->second.lastUse))
                    oldest = entry;

            // Nothing more can go, so the total may remain above the limit.
            if (oldest == entries.end())
                return;

            bytes -= sizeOf (oldest->second.picture);
            entries.erase (oldest);
        }
    }

    mutable std::mutex mutex;                       // for all
    std::condition_variable changed;
    std::map<GlyphKey, Entry> entries;
    std::vector<FinishedGlyph> unannounced;
    std::weak_ptr<const void> newestLook;
    size_t bytes = 0, limit = (size_t) 512 << 20;
    juce::uint64 uses = 0;
};

//---- The cache

static std::mutex instanceLock;
static LYGlyphCache* instance = nullptr;

LYGlyphCache& LYGlyphCache::GetInstance()
{
    const std::scoped_lock lock (instanceLock);

    if (instance == nullptr)
        instance = new LYGlyphCache;

    return *instance;
}

void LYGlyphCache::DestroyInstance()
{
    // Takes no lock here, because the destructor locks instanceLock itself and a std::mutex can't
    // be locked twice by one thread.
    delete instance;
}

LYGlyphCache::LYGlyphCache() : pictures (std::make_unique<Pictures>())
{
    renderer = std::make_unique<LYRenderer> ([this] (const GlyphJob& job, GlyphPicture picture)
    {
        {
            const std::scoped_lock lock (pictures->mutex);

            // The entry may have been released since the job was begun. The picture is dropped
            // then, but the glyph is still announced.
            if (const auto entry = pictures->entries.find (job.key); entry != pictures->entries.end())
                pictures->keep (entry->second, std::move (picture));

            pictures->unannounced.push_back ({ job.fontHash, job.request.character });
        }

        pictures->changed.notify_all();

        constexpr int announcementDelayMs = 20;

        // The first glyph of a burst starts the timer. Those that finish in the next 20 ms find
        // the flag set and go out with the same message.
        if (! isAnnouncing.exchange (true))
            startTimer (announcementDelayMs);
    });
}

LYGlyphCache::~LYGlyphCache()
{
    // The threads are joined first, as their callback uses the pictures and can start the timer.
    // Stopping the timer earlier could leave it running.
    renderer = nullptr;
    stopTimer();

    const std::scoped_lock lock (instanceLock);
    instance = nullptr;
}

void LYGlyphCache::timerCallback()
{
    stopTimer();
    // Cleared after the timer is stopped and before the list is taken. A glyph that finishes in
    // between starts the timer anew; in another order its announcement could be lost.
    isAnnouncing = false;
    std::vector<FinishedGlyph> glyphs;

    {
        const std::scoped_lock lock (pictures->mutex);
        std::swap (glyphs, pictures->unannounced);
    }

    if (! glyphs.empty())
        sendSynchronousChangeMessage (glyphs);
}

static GlyphKey keyFor (const GlyphRequest& request, const GlyphLook& look)
{
    return { look.number, request.character, look.GetVariant (request.glyphIndex, request.wordIndex), request.renderSizeSuffix };
}

GlyphPicture LYGlyphCache::GetImageFor (const GlyphRequest& request)
{
    const auto look = request.face->GetLook();
    GlyphJob job { keyFor (request, *look), request, look, request.face->GetHashCodeForFont() };
    job.request.face = nullptr;

    {
        const std::scoped_lock lock (pictures->mutex);
        // Lookup and insertion are one step under the lock, so of several threads that ask for the
        // same glyph one queues it.
        const auto [entry, isNew] = pictures->entries.try_emplace (job.key);
        entry->second.lastUse = ++pictures->uses;

        // Still without an image if the glyph is queued or has failed.
        if (! isNew)
            return entry->second.picture;

        pictures->begin (entry->second, look);
    }

    // Called without the pictures' mutex, as the renderer locks its own.
    renderer->CreateImageFor (std::move (job));
    return {};
}

GlyphPicture LYGlyphCache::WaitForImage (const GlyphRequest& request, const std::atomic<bool>* halt)
{
    constexpr std::chrono::milliseconds untilHaltIsSeen (20);

    for (;;)
    {
        if (auto picture = GetImageFor (request); picture.image.isValid())
            return picture;

        if (HasFailed (request) || IsRenderingStopped() || (halt != nullptr && *halt))
            return {};

        if (media::Patience::getEnd() < media::Patience::in (0))
        {
            ++media::timesLate;
            return {};
        }

        // Made anew on each turn, because the face can get another look meanwhile.
        const auto key = keyFor (request, *request.face->GetLook());

        // Helping can't be broken off at a deadline, so a caller whose patience may end just
        // waits.
        if (! media::Patience::mayEnd())    // a texture can take long
            renderer->helpWith (key);

        std::unique_lock lock (pictures->mutex);

        // The state is tested under the mutex that the callback stores it with, so a picture that
        // came since the test above isn't slept through.
        if (const auto entry = pictures->entries.find (key); entry != pictures->entries.end() && entry->second.state == Pictures::queued)
            pictures->changed.wait_for (lock, untilHaltIsSeen);
    }
}

GlyphPicture LYGlyphCache::GetDraftImageFor (const QFontFace& face, int code)
{
    const auto* character = face.GetGlyphFor ((juce::juce_wchar) code);
    const auto drafts = face.GetDrafts();

    if (character == nullptr || character->imageName.isEmpty())
        return {};

    const GlyphKey key { drafts->number, code, 0, {} };

    {
        const std::scoped_lock lock (pictures->mutex);

        if (const auto entry = pictures->entries.find (key); entry != pictures->entries.end())
        {
            entry->second.lastUse = ++pictures->uses;
            return entry->second.picture;
        }
    }

    constexpr int noticedMs = 300;
    const media::Patience patience (media::Patience::ofWindow (noticedMs));
    // Tells a late read from a missing draft: if the count rises during the read, an empty result
    // isn't stored. Otherwise it is stored as failed and not read again until released.
    const auto timesLate = media::timesLate.load();
    const auto& name = character->imageName;
    // "A.png" is looked up as "A_draft.png".
    auto draft = drafts->read ({ name.upToLastOccurrenceOf (".", false, false) + "_draft" + name.fromLastOccurrenceOf (".", true, false) },
                               { QFFContentType::preview, QFFContentType::thumbnail, QFFContentType::source,
                                 QFFContentType::unknowncontent });

    if (! draft.image.isValid() && timesLate != media::timesLate)    // it is asked for again
        return {};

    const std::scoped_lock lock (pictures->mutex);
    auto& entry = pictures->entries[key];
    // Needed before keep(), which may sweep out entries without a living origin, this one
    // included.
    entry.origin = drafts;
    pictures->keep (entry, draft);
    return draft;
}

bool LYGlyphCache::HasRenderedImage (const GlyphRequest& request) const
{
    const std::scoped_lock lock (pictures->mutex);
    const auto entry = pictures->entries.find (keyFor (request, *request.face->GetLook()));
    return entry != pictures->entries.end() && entry->second.state == Pictures::finished;
}

bool LYGlyphCache::HasFailed (const GlyphRequest& request) const
{
    const std::scoped_lock lock (pictures->mutex);
    const auto entry = pictures->entries.find (keyFor (request, *request.face->GetLook()));
    return entry != pictures->entries.end() && entry->second.state == Pictures::failed;
}

void LYGlyphCache::ReleaseAllImagesFor (const QFontFace& face, bool alsoDrafts)
{
    const auto look = face.GetLook()->number, drafts = alsoDrafts ? face.GetDrafts()->number : look;
    // Jobs go before entries. The other way round, a glyph requested in between could lose its job
    // but keep its queued entry, and would never be rendered.
    renderer->ClearList (look);

    const std::scoped_lock lock (pictures->mutex);
    pictures->remove ([=] (auto& entry) { return std::get<0> (entry.first) == look || std::get<0> (entry.first) == drafts; });
}

void LYGlyphCache::SetGlyphCacheSize (size_t bytes)
{
    const std::scoped_lock lock (pictures->mutex);
    pictures->limit = bytes;
    // No entry is spared here: with a limit of 0 all finished pictures go.
    pictures->makeRoom (nullptr);
}

size_t LYGlyphCache::GetMemoryInUse() const
{
    const std::scoped_lock lock (pictures->mutex);
    return pictures->bytes;
}

void LYGlyphCache::ShouldHaltRendering (bool halt)      { renderer->ShouldHaltRendering (halt); }
bool LYGlyphCache::IsRenderingStopped() const           { return renderer->IsRenderingStopped(); }
bool LYGlyphCache::IsRenderingCompleted() const         { return renderer->isIdle(); }
