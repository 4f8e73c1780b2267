// Moves, copies, assigns and removes the folder in which a volume is installed. On the install thread; the job's record gets to know the
// new place, the catalog doesn't.
#pragma once

#include <korvane3/catalog/install/InstallReport.h>
#include <korvane3/data/queries/InstallRecords.h>
#include <markupscan/XMLParser.h>

class InstalledFolder
{
public:
    InstalledFolder (CatalogManagerData& toWorkOn, InstallReport& toReportTo, KvThread& worker)
        : job (toWorkOn), report (toReportTo), thread (worker) {}

    ProcedureStatus copyFiles()    { return relocate (false); }    // to the job's install path
    ProcedureStatus moveFiles()    { return relocate (true); }
    void leaveCopyToUser() const;    // once the catalog names the new place: until then the same job could go on with what it has copied

    // The install path is the volume's folder, or the one in which that lies.
    bool assignFolder();

    // What an aborted install has copied. The volume is no longer owned when nothing is left of it.
    ProcedureStatus RemoveCatalogFolder();
    // For notes: the disc, the folder, the volume's name and version, and the number of the stick
    static constexpr const char* removing = "giving up an install";

private:
    ProcedureStatus relocate (bool removeSource);
    bool isVolumeFolder (const juce::File&) const;

    CatalogManagerData& job;
    InstallReport& report;
    KvThread& thread;
};
