#include <fetchqueue/DownloadItem.h>

using juce::String;

DownloadItem::DownloadItem (const DownloadDescription& description, std::function<void()> onEnded)
    : DownloadDescription (description), transfer (url, false, size > 0 ? TransferLimit::fileOf (size) : TransferLimit::file())
{
    transfer.SetDownloadDestination (destination, name);
    transfer.SetFileSize (size);
    transfer.RegisterCallBacks ([onEnded] (auto&) { onEnded(); });
}

void DownloadItem::SetDownloadItemState (DownloadItemState newState)
{
    if (! isInQueue())
        return;

    state = newState;
    const bool wasTransferring = std::exchange (isTransferring, isActive());

    if (state == keCancel)
        transfer.CancelDownload();
    else if (! isActive())
        transfer.PauseDownload();

    if (isTransferring && ! wasTransferring && ! isComplete())
    {
        startTime = juce::Time::getCurrentTime();

        if (const auto file = transfer.GetFile(); file != juce::File())
            file.getParentDirectory().createDirectory();

        if (transfer.GetPartialFile().existsAsFile())
            transfer.ResumeDownload();
        else
            transfer.StartDownload();
    }
    else if (wasTransferring && ! isTransferring && startTime)
    {
        downloadSeconds += (juce::Time::getCurrentTime() - *std::exchange (startTime, {})).inSeconds();
    }
}

void DownloadItem::SetDownloadType (DownloadType newType)
{
    if (newType == keDownloaded && isComplete())    // a transfer that runs goes on
        SetDownloadItemState (kePause);

    type = newType;
}

void DownloadItem::learnSize()    { size = transfer.GetFileSize(); }

// What an earlier run has fetched shows before this one goes on with it.
String DownloadItem::getProgressRecord() const
{
    const auto arrived = isTransferring ? transfer.GetDownloadedSize() : transfer.GetPartialFile().getSize();
    const double fraction = isComplete() ? 1 : size > 0 ? juce::jmin (0.999, double (arrived) / double (size)) : 0;
    return DMMessage::join ({ url, String::formatted ("%.5f", fraction), String::formatted ("%.5f", transfer.GetTimeRemaining()),
                              String (size), String (arrived) });
}
