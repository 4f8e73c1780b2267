// One job of the updates manager: what the check found, what the user chose, and how the download ended. The items that are left
// in the runner are the updates.
#pragma once

#include <fetchwarden/ScriptFolders.h>

enum UpdateType : int { softwareItem, productItem, skinItem, trainingItem, patchItem };    // an item's "itemType"

struct DMUpdatesDataManager
{
    enum DownloadStatus { kNotConnected, kDownloadComplete, kDownloadFailed, kCancelled };

    DMXmlCommands xmlCommands;
    juce::String korvaneVersion;    // the installed one, until a software update is taken

    bool softwareUpdatesFound = false, productUpdatesFound = false;
    int patchFound = 0;             // its number in the list
    bool downloadSoftwareUpdates = false, downloadProductUpdates = false;
    bool userWasTold = false;       // of a version that can't be installed from here
    DownloadStatus downloadStatus = kDownloadComplete;
    std::vector<ItemData> missing;  // what the server couldn't send, while it sent others

    static constexpr const char* ServerNotFound = "Korvane is unable to connect to Tessary web server. Please try again after some time.";
};
