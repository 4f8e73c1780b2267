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

// Some telephones and programs leave notes behind the end.
static bool looksWhole (const File& picture)
{
    constexpr struct { std::string_view start, end; } formats[] { { "\x89PNG", "IEND" }, { "\xff\xd8", "\xff\xd9" }, { "GIF8", ";" } };
    constexpr std::size_t longestEnd = 1 << 16;
    juce::MemoryBlock bytes;
    picture.loadFileAsData (bytes);
    const std::string_view all (bytes.begin(), bytes.getSize()), end = all.substr (all.size() - std::min (all.size(), longestEnd));
    return std::ranges::any_of (formats, [&] (auto& f) { return all.starts_with (f.start) && end.find (f.end) != end.npos; });
}

void PresetImages::fetchNext()
{
    makeRoom();

    constexpr std::size_t mostAtOnce = 4;

    while (running.size() < mostAtOnce && ! wanted.empty())
    {
        const auto address = wanted.extract (std::prev (wanted.end())).mapped();
        waiting.erase (address);
        auto& download = *(running[address] = std::make_unique<NAURLDownload> (address, false, TransferLimit::picture()));
        download.SetPatience (15);    // the others wait meanwhile
        folder.createDirectory();
        download.SetDownloadDestination (folder.getFullPathName(), fileOf (address).getFileName());

        download.looksWhole = looksWhole;

        download.RegisterCallBacks ([this, address, alive = std::weak_ptr (life)] (auto&)
        {
            juce::MessageManager::callAsync ([this, address, alive] { if (! alive.expired()) ended (address); });
        });

        download.StartDownload();
    }
}

void PresetImages::ended (const String& address)
{
    const auto download = std::move (running.extract (address).mapped());
    *size += download->GetDownloadedSize();
    fetchNext();

    if (download->CheckWhetherDownloadIsComplete())
    {
        ThumbnailLoader::getInstance()->forget (fileOf (address));
        onArrived (address);
    }
    else
    {
        download->CancelDownload();
        failed.insert (address);
    }
}
