/*
 * Carries each order from its request to the finished file, as an entry in `pending` that moves
 * from asking by way of dependencies to itself. start() asks the service what the preset needs,
 * fetchNext() queues that a few files at a time, and fetchItself() follows when nothing is left. A
 * completed file is checked on the reader, and takeArrived() then advances, ends or fails the
 * orders that waited for it. Files are awaited by address, so orders that need the same one share
 * a download. Slow calls run on workers and return with an id, not with a reference to an entry.
 */
#include <typeshelf/browser/PresetDownloads.h>
#include <linkpipe/queue/DownloadedFile.h>
#include <toolkit/ForeignName.h>
#include <typeshelf/CustomerSession.h>
#include <typeshelf/ServerMessages.h>

using juce::File;
using juce::String;

static DQConnection& queue()          { return DQConnection::GetInstance(); }
static FontPresetManager service()    { return FontPresetManager (GeneralUtils::GetCustomerInstance()); }

File PresetDownloads::fileOf (const String& url, const File& folder)
{
    // "Sun.tzPattern.zip" and "Sun.tzPattern" thus lead to the same file.
    return ForeignName (WebService::nameOfDownload (url.endsWithIgnoreCase (".zip") ? url.dropLastCharacters (4) : url)).in (folder);
}

File PresetDownloads::giveName (const String& url, const File& arrived)
{
    const auto wanted = fileOf (arrived.getFileName(), arrived.getParentDirectory());
    // A texture or pattern that must be renamed gets a free name beside the wanted one; one that
    // already has its name keeps it.
    const bool isDrawn = wanted != arrived && wanted.hasFileExtension ("tzTexture;tzPattern");
    return wanted != File() ? DownloadedFile::give (url, arrived, isDrawn ? wanted.getNonexistentSibling() : wanted) : File();
}

bool PresetDownloads::isQueued (const String& url) const
{
    // A file passes through these three places in turn: sent but not listed, in the queue, and
    // arrived but still being checked.
    return notListedYet.contains (url) || beingRead.contains (url) || queue().findInQueue (url) != nullptr;
}

// What the user has taken out of the queue is under way no more.
bool PresetDownloads::isUnderWay (const String& uniqueId) const
{
    const auto found = pending.find (uniqueId);
    // One file taken out of the queue is enough to end it, and start() then begins anew. While the
    // service is still being asked nothing is awaited, which counts as under way, so a second
    // click doesn't ask twice.
    return found != pending.end() && std::ranges::all_of (found->second.awaited, [this] (auto& file) { return isQueued (file.first); });
}

std::optional<double> PresetDownloads::getProgress (const String& uniqueId) const
{
    const auto found = pending.find (uniqueId);

    if (found == pending.end() || found->second.stage != Pending::itself)
        return {};

    const auto& url = found->second.order.url;
    const auto* item = queue().findInQueue (url);
    return beingRead.contains (DownloadDescription::keyOf (url)) ? 1 : item != nullptr ? item->progress : 0;
}

void PresetDownloads::start (const Order& order)
{
    if (isUnderWay (order.uniqueId))
    {
        for (auto& [url, id] : pending[order.uniqueId].awaited)
            if (const auto* item = queue().findInQueue (url); item != nullptr && item->state == DownloadDescription::kePause)
                queue().RequestResumeDownload (url);

        return;
    }

    auto& started = pending[order.uniqueId] = { order };

    // Refused before anything is queued. fail() erases the entry, so `started` mustn't be used
    // after it.
    if (! WebService::isWebAddress (order.url) || fileOf (order.url, order.folder) == File())
        return fail (order.uniqueId);

    if (order.dependencyFolder == File())
        fetchItself (started);
    else
        worker.run ([service = service(), id = order.uniqueId] { return service.GetDependeciesOnUniqueId (id); },
                    [this, id = order.uniqueId] (const auto& ids) { ids ? fetchDependencies (id, *ids) : fail (id); });

    onChanged();
}

void PresetDownloads::fetchDependencies (const String& uniqueId, juce::StringArray ids)
{
    ids.strings.removeIf ([&, isRepeated = pending.at (uniqueId).order.isRepeated] (auto& id) { return isInstalled (id, isRepeated); });

    worker.run ([service = service(), ids]
    {
        Infos infos (std::in_place);

        for (auto& id : ids)
        {
            const auto info = service.GetFileInfoOnUnqiueId (id);

            // One unknown file fails the whole order, since the preset would arrive incomplete. An
            // empty list, in contrast, means that nothing is missing.
            if (! info)
                return Infos();

            infos->push_back (*info);
        }

        return infos;
    }, [this, uniqueId] (const Infos& infos) { takeDependencies (uniqueId, infos); });
}

void PresetDownloads::takeDependencies (const String& uniqueId, const Infos& infos)
{
    if (! infos)
        return fail (uniqueId);

    auto& preset = pending.at (uniqueId);
    preset.stage = Pending::dependencies;
    // Reversed, because fetchNext() takes from the back: A, B, C is kept as C, B, A, and A goes
    // first.
    preset.missing = { infos->rbegin(), infos->rend() };
    fetchNext (preset);
}

// A stranger can name hundreds of files that never come to their end, and the queue keeps what has arrived of each. So the next ones wait
// until those before them are whole.
void PresetDownloads::fetchNext (Pending& preset)
{
    constexpr std::size_t mostAtOnce = 4;

    // Of ten files four are queued now, and takeArrived() calls again for another as each comes
    // in. Installed ones are skipped without using up a place.
    while (preset.awaited.size() < mostAtOnce && ! preset.missing.empty())
    {
        const auto info = preset.missing.back();
        preset.missing.pop_back();

        if (! isInstalled (info.uniqueId, preset.order.isRepeated))    // it may have come with another meanwhile
            enlist (preset, info, preset.order.dependencyFolder);
    }

    // Nothing awaited after the loop means nothing missing either, so the preset's turn has come.
    if (preset.awaited.empty())
        fetchItself (preset);
}

void PresetDownloads::fetchItself (Pending& preset)
{
    preset.stage = Pending::itself;
    enlist (preset, { preset.order.uniqueId, preset.order.name, preset.order.url }, preset.order.folder);

    // Reported when the preset is queued, not when it arrives, and the answer is ignored: a
    // failure here doesn't stop the download.
    if (! preset.order.isRepeated)
        worker.run ([service = service(), id = preset.order.uniqueId] { return service.SetAsViewed (id, "Download"); }, [] (bool) {});
}

void PresetDownloads::enlist (Pending& preset, const FontPresetManager::FileInfo& info, const File& folder)
{
    const auto url = DownloadDescription::keyOf (info.url);
    // Must be found out before the next line, which makes this preset one of those who wait and
    // would make the answer true every time.
    const bool isAwaited = std::ranges::any_of (pending, [&] (auto& other) { return other.second.awaited.contains (url); });
    preset.awaited[url] = info.uniqueId;

    if (beingRead.contains (url) || (isAwaited && isQueued (url)))
        return;

    // Bridges the time until the queue lists the address; without it isUnderWay() would take the
    // order for one the user has removed.
    notListedYet.insert (url);

    if (preset.order.isRepeated)
        noteRepeated (url, info.uniqueId);

    queue().SendForceMessage (info.name, info.url, folder);
}

// Nobody needs the rest of what it waited for.
void PresetDownloads::fail (const String& uniqueId)
{
    // Moved out and erased first, so that the search below sees only other orders. A file that one
    // of them awaits goes on, and one being checked is left to takeArrived().
    const auto files = std::move (pending[uniqueId].awaited);
    pending.erase (uniqueId);

    for (auto& file : files)
        if (! beingRead.contains (file.first)
             && std::ranges::none_of (pending, [&] (auto& other) { return other.second.awaited.contains (file.first); }))
        {
            notListedYet.erase (file.first);
            noteRepeated (file.first, {});
            queue().RequestStopDownload (file.first);
        }

    GeneralUtils::tellUser (ServerProblem);
    onChanged();
}

void PresetDownloads::listsChanged()
{
    std::erase_if (notListedYet, [] (auto& url) { return queue().findInQueue (url) != nullptr; });

    if (! pending.empty())
        onChanged();
}

void PresetDownloads::downloadFailed (const String&)
{
    // Without a connection these can't be expected in the queue, so their orders stop counting as
    // under way and can be started again.
    if (! queue().isConnected())
        notListedYet.clear();

    listsChanged();
}

void PresetDownloads::downloadCompleted (const DQConnection::Completion& done)
{
    const auto waiting = std::ranges::find_if (pending, [&] (auto& preset) { return preset.second.awaited.contains (done.url); });

    // A file that no order here waits for isn't marked as taken.
    if (waiting == pending.end())
        return;

    *done.isTaken = true;
    notListedYet.erase (done.url);
    // From here until takeArrived() the address counts as queued, so that enlist() doesn't fetch
    // it a second time during the check.
    beingRead.insert (done.url);
    reader.run ([isSound = isSound, file = done.file, id = waiting->second.awaited[done.url]] { return isSound (file, id); },
                [this, done] (bool isWhole) { takeArrived (done, isWhole); });
}

// Of those who waited for it some may have failed meanwhile, by another file that they need.
void PresetDownloads::takeArrived (const DQConnection::Completion& done, bool isWhole)
{
    constexpr juce::int64 mostOfPreset = 4ll << 30;    // with all that it needs
    juce::StringArray waiting;
    beingRead.erase (done.url);

    // The ids are collected first, because the loop below erases entries of `pending`. For the
    // same reason isRepeated is worked out before it.
    for (auto& [id, preset] : pending)
        if (preset.awaited.erase (done.url) > 0)
            waiting.add (id);

    const bool isRepeated = std::ranges::any_of (waiting, [this] (auto& id) { return pending.at (id).order.isRepeated; });
    const auto file = isWhole ? giveName (done.url, done.file) : File();
    const bool isUsable = file != File();

    if (! isUsable && DownloadedFile::isFrom (done.url, done.file))    // to read it can take minutes
        done.file.deleteFile();

    for (auto& id : waiting)
    {
        // An unusable file fails each order that waited for it. Otherwise the preset itself
        // completes its order, and a dependency makes room for the next, unless the total passes 4
        // GiB or the user has removed another awaited file; then nothing more is queued.
        if (auto& preset = pending.at (id); ! isUsable)
            fail (id);
        else if (preset.stage == Pending::itself)
            pending.erase (id);
        else if ((preset.bytes += file.getSize()) > mostOfPreset)
            fail (id);
        else if (isUnderWay (id))
            fetchNext (preset);
    }

    if (isRepeated)
        noteRepeated (done.url, {});

    // Told last, when the orders are already up to date, and once per file, however many orders
    // waited for it.
    if (isUsable)
        onArrived (file, isRepeated);

    onChanged();
}
