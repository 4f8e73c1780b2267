// The operations that scripts are made of. Each says whether it succeeded, and the command log says why not. One thread at a time.
#pragma once

#include <toolkit/toolkit.h>

class NAURLDownload;
struct TransferLimit;

class FileManager
{
public:
    using File = juce::File;
    using Progress = std::function<bool (double fraction)>;    // false: stop

    static bool Copy (const File& source, const File& dest);
    static bool Move (const File& source, const File& dest);
    static bool Rename (const File& source, const File& dest);
    static bool Delete (const File&);                          // what is gone already counts as deleted
    static bool Run (const File&);                             // a program is started, a document opened
    static bool CreateNewFile (const File&);
    static bool CreateFolder (const File&);
    static bool ZipFile (const File& source, const File& archive, const Progress& = {});
    static bool UnzipFile (const File& archive, const File& folder, const Progress& = {});
    static bool UnzipSkinFile (const File& archive, const File& folder, const Progress& = {});
    static bool DbRestore (const File& bundle, const File& folder);

    // True only when the file has its final name. One whose size is known may differ from it by five bytes; one whose digest is known
    // not at all. It ends after so many seconds without data.
    bool DownloadURL (const juce::String& address, const File& dest, std::atomic<double>& progress, TransferLimit,
                      juce::int64 size = -1, int patience = 600, const juce::String& digest = {});

    // Any thread. Downloads that begin later fail at once, until this is taken back.
    void CancelDownload (bool cancel = true);

private:
    std::mutex lock;
    NAURLDownload* running = nullptr;
    bool isCancelled = false;
};
