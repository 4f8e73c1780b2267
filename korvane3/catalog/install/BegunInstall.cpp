#include <korvane3/catalog/install/BegunInstall.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <platform/desktop/Documents.h>

using juce::File;

static constexpr const char* kind = "install";

BegunInstall::BegunInstall (const File& folder, const juce::String& previewDiscId)
{
    if (! folder.exists())
        job.emplace (kind, juce::StringArray (folder.getFullPathName(), previewDiscId));
}

void BegunInstall::settle()
{
    desktop::BegunJob::settle (kind, [] (const juce::StringArray& note)
    {
        const File folder (note[0]);

        if (KorvaneDB::exists (SqlStatement ("SELECT 1 FROM All_Products_Table WHERE productInfo IN (1, 3) AND previewDiscId = ?", note[1]))
             || ! folder.exists())
            return true;

        juce::Logger::writeToLog (folder.getFullPathName() + " is removed: its install was interrupted");
        return desktop::makeWritable (folder, true) && folder.deleteRecursively();
    });
}
