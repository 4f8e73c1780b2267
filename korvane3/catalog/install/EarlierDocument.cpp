/*
 * Copies a disc's saved document and its filters aside, and imports them again if what is saved
 * has changed since. keep() has to run before the install replaces what SavedDocument has, as
 * bringBack() compares the copy with what is there by then. Only the files on disk link the two
 * calls, so that the program may be restarted between them.
 */
#include <korvane3/catalog/install/EarlierDocument.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/SmallJob.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <kit/database/CatalogDatabase.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>

using juce::File;
using juce::String;

static File copyFor (const String& previewDiscId)
{
    return desktop::Folders::maker().getChildFile ("Earlier documents").getChildFile (previewDiscId + ".xml");
}

static std::pair<File, File> withFilters (const File& document)    { return { document, SavedDocument::filtersOf (document) }; }

static void forget (const File& copy)
{
    const auto [document, filters] = withFilters (copy);

    // The filters' folder comes before the document's, which may hold it and couldn't go while it
    // is there. The latter stays as long as copies of other discs are in it.
    for (const auto& file : { document, filters, filters.getParentDirectory(), document.getParentDirectory() })
        file.deleteFile();    // a folder when it is empty
}

void EarlierDocument::keep (const String& previewDiscId)
{
    if (! isDiscId (previewDiscId))    // then it won't be installed
        return;

    const auto copy = copyFor (previewDiscId);
    const auto [document, filters] = withFilters (SavedDocument::placeOf (previewDiscId));
    forget (copy);

    try
    {
        // The document goes last, as bringBack() takes it for the sign that there is a copy: if
        // copying the filters throws, there is none.
        for (const auto& [from, to] : { std::pair (filters, SavedDocument::filtersOf (copy)), { document, copy } })
            if (from.existsAsFile())
                desktop::copyFile (from, to, {});
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
    }
}

static bool areSame (const File& a, const File& b)    { return a.existsAsFile() ? a.hasIdenticalContentTo (b) : ! b.existsAsFile(); }

void EarlierDocument::bringBack (const String& previewDiscId)
{
    if (! isDiscId (previewDiscId))
        return;

    const auto copy = copyFor (previewDiscId);
    // Set before the checks below, so that the copy goes on every way out from here, also when the
    // import fails.
    const juce::ScopeGuard done { [&] { forget (copy); } };
    const auto [document, filters] = withFilters (copy);
    const auto [documentNow, filtersNow] = withFilters (SavedDocument::placeOf (previewDiscId));
    juce::StringArray disc (previewDiscId);

    if (! document.existsAsFile() || (areSame (document, documentNow) && areSame (filters, filtersNow)) || MyProductsDB::isMyProduct (disc))
        return;

    KvComnEventsThread::runModally ("Restoring the catalog...", [&, from = std::pair (document, filters)] (KvComnEventsThread& thread)
    {
        // The saved document is replaced only if this has succeeded; otherwise it would tell of
        // something that the catalog didn't take in.
        const bool isBack = Databasefunc::Instance()->inTransaction ([&]
        {
            MadeForVolume::forgetTold (previewDiscId);
            return importCatalogDocument (from.first, from.second, [&] (double done) { thread.setProgress (done); })
                == ProcedureStatus::Success;
        });

        if (isBack)
            SavedDocument::keep (previewDiscId, from.first, from.second);

        return String();
    });
}
