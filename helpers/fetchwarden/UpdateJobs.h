// The jobs of the updates manager. The main program names one by a word.
#pragma once

#include <fetchwarden/UpdateJob.h>

class DMMainApplication
{
public:
    // "CHECK", "DOWNLOAD", "INSTALL", "TRAINING" or "TPKDownload"; nothing happens for any other word.
    void carryOut (const juce::String& word);

private:
    void check();
    void download();
    bool areWanted();    // asks the user
    void DownloadUpdates();
    bool fetchTrainings();
    bool UnzipAndMoveFiles (const juce::File& folder);
    void ScanHotFixFolder();

    void InstallUpdates();    // InstallAtNextStart.cpp

    DMUpdatesDataManager data;
};
