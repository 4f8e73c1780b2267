/*
 * Fetches pictures into a folder among the temporary files. An address waits in wanted and
 * waiting, which hold the same entries under opposite keys, moves to running in fetchNext, and
 * leaves it in ended, which starts the next. One that fails is noted in failed, and want passes
 * over it until fetchAnew or tryFailedAgain takes it out.
 */
#include <typeshelf/browser/PresetImages.h>
#include <netfetch/WebService.h>
#include <toolkit/ForeignName.h>
#include <widgetry/grid/ThumbnailLoader.h>

using juce::File;
using juce::String;

PresetImages::PresetImages (const String& name)
    : folder (File::getSpecialLocation (File::tempDirectory).getChildFile ("Tessary").getChildFile (name))
{
}

File PresetImages::fileOf (const String& address) const
{
    return ForeignName (WebService::fileNameIn (address)).in (folder);
}

bool PresetImages::want (const String& address)
{
    if (fileOf (address).existsAsFile())
        return true;

    if (! failed.contains (address))
        fetchAnew (address);

    return false;
}

void PresetImages::fetchAnew (const String& address)
{
    if (fileOf (address) == File() || running.contains (address))
        return;

    failed.erase (address);

    // An address asked for again gets a new number: after A, B, A the queue has B at 2 and A at 3,
    // so A goes first. Both maps must lose the old entry, or fetchNext would meet a number whose
    // address no longer waits.
    if (const auto before = waiting.extract (address))
        wanted.erase (before.mapped());

    waiting[address] = ++timesWanted;
    wanted[timesWanted] = address;
    fetchNext();
}

// The folder is emptied when it has become large.
void PresetImages::makeRoom()
{
    constexpr juce::int64 largest = 1 << 30;

    // size adds up the ended downloads, failed ones too, so it is an estimate. Past the limit the
    // folder itself is counted before anything is deleted.
    if (size && *size <= largest)
        return;

    auto files = folder.findChildFiles (File::findFiles, false);
    size = std::accumulate (files.begin(), files.end(), juce::int64(), [] (auto sum, auto& file) { return sum + file.getSize(); });

    if (*size <= largest)
        return;

    for (auto& [address, download] : running)
        files.removeAllInstancesOf (download->GetPartialFile());

    for (auto& file : files)
        file.deleteFile();

    size = 0;
}

// Some telephones and programs leave notes behind the end, and photos can have a small one before their own lines.
static bool looksWhole (const File& picture)
{
    using namespace std::string_view_literals;
    constexpr struct { std::string_view start, lines, end; } formats[] { { "\x89PNG", "IDAT", "IEND" },
                                                                          { "\xff\xd8", "\xff\xda", "\xff\xd9" } };
    constexpr std::size_t longestNote = 200;
    juce::MemoryBlock bytes;
    picture.loadFileAsData (bytes);
    const std::string_view all (bytes.begin(), bytes.getSize());

    // The end has to follow the last start of lines, so the end of a small picture before it
    // doesn't count. Without lines rfind gives npos, and the search from there fails.
    for (auto& [start, lines, end] : formats)
        if (all.starts_with (start))
            return all.find (end, all.rfind (lines)) != all.npos;

    // In 1000 bytes the search starts at 800, in 150 at 0.
    return all.starts_with ("GIF8") && all.find ("\0;"sv, all.size() - std::min (all.size(), longestNote)) != all.npos;
}

void PresetImages::fetchNext()
{
    makeRoom();

    constexpr int mostAtOnce = 4, patience = 15, morePatience = 60;

    while (! wanted.empty())
    {
        const auto address = std::prev (wanted.end())->second;
        const bool isSlow = failed.contains (address);

        // Slow ones are counted apart, so four of them don't hold up the others.
        if (std::ranges::count_if (running, [&] (auto& other) { return failed.contains (other.first) == isSlow; }) >= mostAtOnce)
            return;

        wanted.erase (waiting.extract (address).mapped());
        auto& download = *(running[address] = std::make_unique<NAURLDownload> (address, false, TransferLimit::picture()));
        download.SetPatience (isSlow ? morePatience : patience);
        folder.createDirectory();
        download.SetDownloadDestination (folder.getFullPathName(), fileOf (address).getFileName());

        download.looksWhole = looksWhole;

        download.RegisterCallBacks ([this, address, alive = std::weak_ptr (life)] (auto&)
        {
            // ended destroys the download, so it runs later and not within the download's own
            // callback. life ends with this object, and a message that comes after that does
            // nothing.
            juce::MessageManager::callAsync ([this, address, alive] { if (! alive.expired()) ended (address); });
        });

        download.StartDownload();
    }
}

void PresetImages::ended (const String& address)
{
    const auto download = std::move (running.extract (address).mapped());
    const bool isWhole = download->CheckWhetherDownloadIsComplete();
    *size += download->GetDownloadedSize();

    if (isWhole)
    {
        failed.erase (address);
    }
    else
    {
        download->CancelDownload();

        // The insertion succeeds for the first failure only, so a retry that fails isn't queued
        // again. With timesWanted at 7 the retry gets -8, below all new wishes.
        if (failed.insert (address).second && download->GetErrorType() == keInternetDown)    // once more, after all others
        {
            waiting[address] = -++timesWanted;
            wanted[-timesWanted] = address;
        }
    }

    fetchNext();

    if (isWhole)
    {
        // This comes before onArrived, so that listeners who draw the picture again don't get the
        // thumbnail of an earlier file.
        ThumbnailLoader::getInstance()->forget (fileOf (address));
        onArrived (address);
    }
}
