// Copies folders of a disc to where a volume is installed, on the calling thread, which may be told to end. Archives are unpacked at
// their place. Links are left out: on a disc of files they could only lead away from it.
#pragma once

#include <korvane3/catalog/install/InstallReport.h>
#include <markupscan/XMLParser.h>

class DiscCopy
{
public:
    struct Folder
    {
        juce::File from, to;
    };

    using Filter = std::function<bool (const juce::File&)>;

    DiscCopy (InstallReport& toReportTo, bool keepExistingFiles, Filter filesToCopy = {})
        : report (toReportTo), keepExisting (keepExistingFiles), isWanted (std::move (filesToCopy)) {}

    // Looks for room first. What was copied stays when the thread is told to end, and when something fails.
    ProcedureStatus copy (const std::vector<Folder>&);
    bool isLocationLost() const    { return locationLost; }    // the drive that was copied to has gone

private:
    struct Entry
    {
        juce::File from, to;
        juce::int64 size;
    };

    bool collect (const juce::File& from, const juce::File& to);
    bool hasRoom() const;
    ProcedureStatus copy (const Entry&);

    InstallReport& report;
    const bool keepExisting;
    const Filter isWanted;
    std::vector<Entry> entries;
    juce::int64 total = 0, copied = 0;
    bool locationLost = false;
};
