// Installs packages that the user opens, or that have come into a watch folder, with all questions that belong to it. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class QFFileReader;
class TzDownloadInstallerThread;
class WatchFolderScan;

class TzDownloadInstaller
{
public:
    // False: it was refused, or the user gave up. A package that is there already is installed anew only after a question, and not
    // at all when it isn't the one that is expected under this name.
    static bool Install (const juce::File& package, const juce::String& expectedName = {});

    // Those that failed. The browser shows the downloads. Others of their names make way only if the user has agreed.
    static std::vector<juce::File> Install (const std::vector<juce::File>& packages, bool mayReplace);

    // While the program starts, after it was killed: a package that made way for another one, and watch folders that were moving.
    static void settle();
    static void settleWatchFolders();

    // All packages in the watch folders that the catalog lacks, under progress windows. Quietly: no window tells that there are none.
    static void ScanAndInstall (bool isQuiet);

    // What follows an install: fonts for other programs, the browser, and why packages had no room.
    static void complete (const TzDownloadInstallerThread&);

    // With all its packages and what they unpacked. False: all is where it was, and the user knows. The new place is kept before he reads
    // what has stayed in the old one.
    static bool RelocateWatchFolder (const juce::File& oldFolder, const juce::File& newFolder,
                                     const std::function<void()>& keepPlace = [] {});

    // The package of an item is gone: asks where it is now. True when it is back.
    static bool RelocateQFF (const juce::File& expected);
    static void locateSoon (const juce::File& expected);            // for cells and rows, which are gone once it is back

    // Asks when a package that wasn't installed before says that it belongs to a font of the user's.
    static bool isFontWanted (const juce::String& name, const QFFileReader& package);

    static std::optional<bool> isValid (const juce::File&);         // reads all of it. Nothing: the user has given up
    static void DisplayCorruptedQFF (const std::vector<juce::File>&);
    static void tellNamesakes (const std::vector<juce::File>&);     // of installed ones, which a scan doesn't replace

    // Of what a scan has found the user chooses what would change his saved work, or a font of his. If he may not be asked, he is told.
    static std::vector<juce::File> findWanted (const WatchFolderScan&, bool mayAsk);

    // The name that a package had when it was made. Items find it by that.
    static juce::String getStoredName (const juce::File& package);

    static void showDownloads (const juce::StringArray& packages);    // and selects what came from these
};
