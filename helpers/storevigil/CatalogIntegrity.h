// Finds and removes orphans in a copy of the catalog: volumes in which nothing is placed, and places whose content has no items.
// A volume with one of them goes as a whole. One thread at a time; a thread that is told to end stops early.
#pragma once

#include <kit/database/SqlDbConnection.h>

namespace diagnostics
{
    struct VolumeInfo
    {
        juce::String productName;
        juce::StringArray volumeNames;
    };

    struct Findings
    {
        enum State { sound, hasOrphans, damaged } state = sound;    // damaged: the file itself, or a table is missing

        std::set<std::string> affectedVolumeIds, affectedContentIds;
        std::vector<VolumeInfo> volumeDetails;
    };

    class CatalogIntegrity
    {
    public:
        explicit CatalogIntegrity (const juce::File& copy) : database (copy.getFullPathName(), SqlDbConnection::refused) {}

        Findings scan();
        bool repair (const Findings&);    // all of it or nothing; true when the copy is sound afterwards

    private:
        RowSet query (const SqlStatement&);
        bool CheckForDatabaseIntegrity();
        void DoCheckForCategoryInfoTable (Findings&);
        void DoCheckForProductDataTable (Findings&);
        void GetVolumeDetailsOnVolumeIds (Findings&);
        bool DeleteUnWantedEntriesFromTable (const char* table, const char* column, const std::set<std::string>& ids);

        SqlDbConnection database;
        bool hasFailed = false;
    };
}
