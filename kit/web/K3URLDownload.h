// Downloads one file in the background. Derived classes hear of it on the message thread, where all operations belong.
#pragma once

#include <platform/TransferLimit.h>

class K3URLDownload
{
public:
    explicit K3URLDownload (TransferLimit most) : limit (most) {}
    virtual ~K3URLDownload();                // stops a transfer that runs

    void SetURL (const juce::String& address)                                               { url = address; }
    void SetDowloadDestination (const juce::String& folder, const juce::String& name)       { destinationFolder = folder; fileName = name; }

    // False: this is no web address. An earlier transfer is given up. A file of the destination's name stays until the new
    // one has arrived whole.
    bool StartDownload();

    // Reports neither completion nor failure and leaves nothing behind; false: none was started.
    bool CancelDownload();

    double GetDownloadProgress() const               { return progress; }
    juce::String GetDownloadFileName() const         { return fileName; }
    juce::String GetURL() const                      { return url; }
    juce::File GetDownloadDestination() const        { return juce::File (destinationFolder).getChildFile (fileName); }

protected:
    virtual void DownloadProgress (double fraction)    { progress = fraction; }    // 0 as long as the length is unknown
    virtual void DownloadComplete() {}
    virtual void DownloadFailedWithError() {}          // the last thing it does may be to delete this object; DownloadComplete too

private:
    struct Transfer;

    const TransferLimit limit;
    juce::String url, destinationFolder, fileName;
    double progress = 0;
    std::shared_ptr<Transfer> transfer;
};
