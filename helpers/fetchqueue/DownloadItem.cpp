#include <fetchqueue/DownloadItem.h>
#include <linkpipe/queue/DownloadedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <qffcodec/QFFileReader.h>

using juce::File;
using juce::String;

// The size that the shop names is that of an older edition sometimes, and the new one is far larger. What is shared, and previews, are
// never as large.
static TransferLimit limitOf (const DownloadDescription& file)
{
    return file.purchaseType == DownloadDescription::keFree
               ? TransferLimit::preview()
               : TransferLimit::upTo (std::max (TransferLimit::file().bytes, TransferLimit::fileOf (file.size).bytes));
}

// The end of a ZIP archive has this mark, with a comment of at most 64 KB behind it.
static bool hasEndOfArchive (juce::FileInputStream& in)
{
    constexpr juce::int64 longestEnd = (1 << 16) + 22;
    constexpr char mark[] { 'P', 'K', 5, 6 };
    juce::MemoryBlock end;
    in.setPosition (std::max<juce::int64> (0, in.getTotalLength() - longestEnd));
    in.readIntoMemoryBlock (end, longestEnd);
    return std::search (end.begin(), end.end(), std::begin (mark), std::end (mark)) != end.end();
}

// Packages and archives say where they end. What is shared can be called an archive and be none.
static bool looksWhole (const File& arrived, const File& wanted, bool isPurchase)
{
    if (wanted.hasFileExtension ("tzd;tzmusic;tzslidewisps;tzplugin;tzproject;tzprojects"))
        return QFFileReader().LoadFile (arrived.getFullPathName());

    juce::FileInputStream in (arrived);
    const bool isArchive = (isPurchase && wanted.hasFileExtension ("zip")) || in.readShortBigEndian() == ('P' << 8 | 'K');
    return arrived.getSize() > 0 && (! isArchive || hasEndOfArchive (in));
}

// No file: a shop that isn't the usual one could bring a program among the user's files, whatever it is called.
static File giveName (const String& url, const File& whole, const File& wanted)
{
    const bool isProgram = desktop::wouldBeRun (wanted, [&] { return std::make_unique<juce::FileInputStream> (whole); });
    return isProgram ? File() : DownloadedFile::give (url, whole, wanted);
}

DownloadItem::DownloadItem (const DownloadDescription& description, std::function<void()> onEnded)
    : DownloadDescription (description), transfer (url, false, limitOf (*this))
{
    if (destination.startsWithChar ('/') && DownloadedFile::mayComeTo (destination))
        transfer.SetDownloadDestination (destination, name);

    transfer.SetFileSize (size);
    transfer.giveName = [address = url] (auto& whole, auto& wanted) { return ::giveName (address, whole, wanted); };
    transfer.looksWhole = [wanted = transfer.GetFile(), isPurchase = purchaseType == kePurchased] (auto& arrived)
    {
        return looksWhole (arrived, wanted, isPurchase);
    };
    transfer.RegisterCallBacks ([onEnded] (auto&) { onEnded(); });

    if (type == keDownloaded && isThere() && transfer.GetFile().getSize() == size)
        DownloadedFile::adopt (url, transfer.GetFile());
}

bool DownloadItem::isLost() const
{
    return type == keDownloaded && ! isThere() && DownloadedFile::isLost (url, transfer.GetFile());
}

// It is made when it is missing. Another drive can have the name of the one that is meant, above all its backup.
bool DownloadItem::lacksFolder() const
{
    const auto folder = transfer.GetFile().getParentDirectory();
    return transfer.GetFile() != File() && (desktop::isOnNamesake (folder) || ! folder.createDirectory() || ! folder.hasWriteAccess());
}

bool DownloadItem::isHeldUp() const
{
    return transfer.GetFile() != File() && ! desktop::answers (transfer.GetFile().getParentDirectory());
}

bool DownloadItem::lacksRoom() const
{
    constexpr juce::int64 unknown = 32 << 20;    // nobody told it, or more has come than that
    const auto told = transfer.GetFileSize() - transfer.GetPartialFile().getSize(), needed = told > 0 ? told : unknown;
    return needed > TransferLimit::upTo (needed).fittingOnDriveOf (transfer.GetPartialFile()).bytes;
}

DownloadErrorType DownloadItem::GetErrorStatus() const
{
    if (! isActive() || isDue)    // the former transfer's says nothing of the next
        return keNoError;

    return isFolderAway ? keFailed : transfer.GetErrorType();
}

bool DownloadItem::isSilent() const    { return GetErrorStatus() == keInternetDown && transfer.isRunning(); }

String DownloadItem::tellTrouble() const
{
    if (GetErrorStatus() == keInternetDown)
        return DMMessage::InternetConnectionIssue;

    if (destination.startsWithChar ('/') && ! DownloadedFile::mayComeTo (destination))
        return name + " can't be saved in " + destination + ", as other programs keep their settings in hidden folders. Please choose "
               "another folder, and resume the download.";

    if (lacksFolder())
    {
        const auto folder = transfer.GetFile().getParentDirectory();
        const bool isClosed = folder.isDirectory() && ! desktop::isOnNamesake (folder);
        return name + " can't be saved in " + destination
             + (isClosed ? ", as you may not write there. Please choose another folder, and resume the download."
                         : ". Please connect the drive of that folder, or choose the folder anew, and resume the download.");
    }

    return lacksRoom() ? name + " has no room in " + destination + ". Please free some space there, and resume the download."
                       : String (DMMessage::ServerDisconnected);
}

void DownloadItem::SetDownloadItemState (DownloadItemState newState)
{
    if (! isInQueue())
        return;

    state = newState;
    const bool wasTransferring = std::exchange (isTransferring, isActive());

    if (! isActive())
    {
        transfer.PauseDownload();
        isDue = false;
    }

    if (isTransferring && ! wasTransferring && ! isComplete())
    {
        startTime = juce::Time::getCurrentTime();
        begin();
    }
    else if (wasTransferring && ! isTransferring && startTime)
    {
        downloadSeconds += (juce::Time::getCurrentTime() - *std::exchange (startTime, {})).inSeconds();
    }
}

void DownloadItem::begin()
{
    isFolderAway = lacksFolder();
    isDue = ! isFolderAway && transfer.isRunning();

    if (isFolderAway || isDue || isComplete())    // the former one may have come to its end
        return;

    if (transfer.findPart())
        transfer.ResumeDownload();
    else
        transfer.StartDownload();
}

// A line that has fallen silent can be dead, as after the laptop slept. Another one is tried where that had brought something new. What an
// earlier run has fetched counts from the beginning on, so one step says nothing.
void DownloadItem::goOn()
{
    if (const auto arrived = isTransferring ? transfer.GetDownloadedSize() : 0; arrived > noticed)
    {
        noticed = arrived;
        ++timesGrown;
    }

    if (isSilent() && std::exchange (timesGrown, 0) > 1)
    {
        transfer.PauseDownload();
        isDue = true;
    }

    if (isDue && ! transfer.isRunning())
        begin();
}

bool DownloadItem::mayCome() const    { return isInQueue() && (state == keQueued || (isActive() && GetErrorStatus() == keNoError)); }

bool DownloadItem::stops()
{
    constexpr int longestMs = 2000;    // usually it takes some 20
    return ! isHeldUp() && transfer.stopsWithin (longestMs);
}

void DownloadItem::end()
{
    if (state == keCancel)
        transfer.CancelDownload();
}

void DownloadItem::SetDownloadType (DownloadType newType)
{
    if (newType == keDownloaded && isComplete())    // a transfer that runs goes on
        SetDownloadItemState (kePause);

    type = newType;
}

// What has arrived is kept in a file that is called after the whole one. The user may have a file of that name, too.
void DownloadItem::findFreeName (const std::function<bool (const String&)>& isTakenInQueue)
{
    constexpr int mostNames = 1000;
    const auto wanted = transfer.GetFile();

    for (int number = 2; (transfer.GetPartialFile().exists() || isTakenInQueue (name)) && number <= mostNames; ++number)
    {
        name = DownloadedFile::numbered (wanted, number).getFileName();
        transfer.SetDownloadDestination (destination, name);
    }
}

bool DownloadItem::wasCompleteBefore() const
{
    return DownloadedFile::isFrom (url, transfer.GetFile()) && ! transfer.GetPartialFile().exists();
}

void DownloadItem::learn()
{
    size = transfer.GetFileSize();

    if (isComplete())
        name = transfer.GetFile().getFileName();
}

// What an earlier run has fetched shows before this one goes on with it.
String DownloadItem::getProgressRecord() const
{
    const auto arrived = isTransferring ? transfer.GetDownloadedSize() : transfer.GetPartialFile().getSize();
    const double fraction = isComplete() ? 1 : size > 0 ? juce::jmin (0.999, double (arrived) / double (size)) : 0;
    return DMMessage::join ({ url, String::formatted ("%.5f", fraction), String::formatted ("%.5f", transfer.GetTimeRemaining()),
                              String (size), String (arrived) });
}
