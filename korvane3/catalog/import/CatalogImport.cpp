/*
 * Brings the catalog document of a volume into the database. read() walks the XML and keeps the
 * result and its filters in the object, and store() writes them in one transaction, then attaches
 * sounds where the line has them. The other functions reuse the same reading: attachSoundsTo for
 * kept documents of sound volumes, and storeWhatOthersCanTake for files or attachments alone.
 */
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/import/CatalogWriter.h>
#include <korvane3/catalog/import/FilterWriter.h>
#include <korvane3/catalog/import/CatalogDocumentReader.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/database/CatalogDatabase.h>
#include <markupscan/ForeignXml.h>

ProcedureStatus CatalogImport::read (const juce::File& file, const juce::File& filterFile)
{
    const auto text = xml::openForeign (file);
    // The reader gets a bare pointer, so text has to outlive the walk.
    XMLReader reader (text.get());
    const auto status = reader.StartParsing();

    if (status == ProcedureStatus::Success)
    {
        // Only a successful walk replaces the document, so half-read data never gets into the
        // object.
        document = std::move (reader.catalog);
        filters = xml::parseForeign (filterFile);
        // A filter file that isn't there is normal. One that is there but can't be parsed is only
        // logged, and the volume is still read successfully.
        filtersAreDamaged = filters == nullptr && filterFile.existsAsFile();
    }

    if (filtersAreDamaged)
        juce::Logger::writeToLog ("The volume " + document.volume.name + " has no filters, as " + filterFile.getFullPathName()
                                  + " is damaged");

    return status;
}

// Drops items that the catalog already has for this preview disc, unless they have the same parent
// as the first category. The categories stay, so the places that items hold in that list remain
// right.
void CatalogImport::leaveOutShared()
{
    const auto& categories = document.categories;
    const auto known = KorvaneDB::GetCntsForSdwDownloadsVolume (document.volume.previewDiscId);
    std::erase_if (document.items, [&] (auto& item)
    {
        return categories[item.category].parentId != categories.front().parentId && known.contains (item.id());
    });
}

// Packs of one volume share their sounds, which came with the first.
static void attachSounds (const CatalogDocument& document)
{
    const auto numbers = KorvaneDB::GetCntsForSdwDownloadsVolume (document.volume.previewDiscId);
    std::vector<KorvaneDB::AttachedSounds> attached;

    // 0 stands for an id that the catalog doesn't know.
    const auto numberOf = [&] (const juce::String& id)
    {
        const auto found = numbers.find (id);
        return found != numbers.end() ? found->second : 0;
    };

    for (const auto& item : document.items)
    {
        // For a missing column indexOf gives -1, and JUCE then returns an empty string instead of
        // failing.
        const KorvaneDB::AttachedSounds sounds { numberOf (item.id()), numberOf (item.values[item.keys.indexOf ("audio_file1", true)]),
                                                 numberOf (item.values[item.keys.indexOf ("audio_file2", true)]) };

        // An item is attached only if it and both of its sounds are known.
        if (sounds.itemIdentifier > 0 && sounds.first > 0 && sounds.second > 0)
            attached.push_back (sounds);
    }

    KorvaneDB::UpdateDBWithSlidewispsNWXData (attached);
}

juce::StringArray findDiscsOfSounds()
{
    juce::StringArray discs;

    // SQL narrows the volumes down, but whether a line's sounds match animations is known only to
    // ProductLine.
    for (const auto row : KorvaneDB::select ("SELECT v.previewDiscId, p.productCategory FROM All_Products_Table v JOIN "
                                             "Products_Schema_Table p USING (productIdentifier) WHERE v.productInfo IN (1, 3) ORDER BY "
                                             "v.rowid"))
        if (ProductLine::named (row.text (1)).catalog.matchesAnimations)
            discs.add (row.text (0));

    return discs;
}

// Sounds that the user has may have been made for these animations, which have come later.
bool CatalogImport::attachSoundsTo (int firstItem) const
{
    std::set<juce::String> animations;

    for (const auto& item : document.items)
        animations.insert (item.id().toLowerCase());

    desktop::AllowanceForOthers allowance;    // whoever shares the catalog can have made any number of them, and all are read for each volume

    for (const auto& disc : findDiscsOfSounds())
    {
        CatalogImport sounds;
        const auto kept = SavedDocument::placeOf (disc);

        // The allowance is asked before the file is read. A document that is gone or refused is
        // skipped, since it shouldn't keep the new volume from being stored.
        if (! allowance.covers (desktop::SharedFile (kept)) || sounds.read (kept) != ProcedureStatus::Success)
            continue;

        // Both sides are in lower case, as ids may differ in case between volumes.
        std::erase_if (sounds.document.items, [&] (auto& sound) { return ! animations.contains (sound.matchingAnimation.toLowerCase()); });

        // With 100 as the first item and 3 items this is { 100, 103 }, which relies on their being
        // numbered in sequence.
        if (! CatalogWriter (sounds.document).attachTo ({ firstItem, firstItem + int (document.items.size()) }))
            return false;
    }

    return true;
}

ProcedureStatus CatalogImport::store (const std::function<void (double)>& progress)
{
    const auto line = document.product.type;
    FilterWriter filterWriter (document);
    CatalogWriter writer (document);

    // A step that returns false fails the whole transaction, so steps have to pass their failures
    // on.
    const auto isStored = Databasefunc::Instance()->inTransaction ([&]
    {
        if (ProductLine::of (line).catalog.form == CatalogTraits::Form::packages)
        {
            // Several packages may belong to one volume, so it is written only if the catalog
            // doesn't know it yet.
            const bool isKnown = KorvaneDB::getVolumeAndVerForPreviewDiscID (document.volume.previewDiscId).name.isNotEmpty();
            return (isKnown || writer.writeWithoutItems()) && filterWriter.writeForTemplates (filters.get());
        }

        // The filters need the numbers that the writer gives to the volume and its items, so they
        // come second.
        if (! writer.write (progress) || ! filterWriter.write (filters.get(), writer.getVolumeIdentifier(), writer.getFirstItem()))
            return false;

        if (ProductLine::of (line).install.growsByPacks && document.product.downloadable)
            attachSounds (document);

        return ProductLine::of (line).catalog.soundKey == nullptr || attachSoundsTo (writer.getFirstItem());
    });

    // The transaction reports only true or false; the thread's flag tells cancelling from failure.
    return isStored ? ProcedureStatus::Success
         : juce::Thread::currentThreadShouldExit() ? ProcedureStatus::UserCanceld : ProcedureStatus::Failed;
}

bool CatalogImport::storeFiles()      { return CatalogWriter (document).writeFiles(); }
bool CatalogImport::attachAgain()     { return CatalogWriter (document).attachAgain(); }

ProcedureStatus importCatalogDocument (const juce::File& document, const juce::File& filterDocument,
                                       const std::function<void (double)>& progress)
{
    CatalogImport volume;
    const auto status = volume.read (document, filterDocument);
    return status == ProcedureStatus::Success ? volume.store (progress) : status;
}

bool storeWhatOthersCanTake (const ProductLine& line, const juce::File& document)
{
    const bool areFonts = line.catalog.form == CatalogTraits::Form::fonts;
    CatalogImport volume;

    // Nothing to share and an unreadable document both count as success, so false means that
    // storing itself failed.
    if (! (areFonts || line.catalog.matchesAnimations) || volume.read (document) != ProcedureStatus::Success)
        return true;

    return areFonts ? volume.storeFiles() : volume.attachAgain();
}
