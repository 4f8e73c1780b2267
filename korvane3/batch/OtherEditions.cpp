/*
 * Finds out which editions of packages, letters and previews the items use, and compares them with
 * those noted in a saved list. findEditionsOf fills a map whose keys are a package's entry or a
 * volume and a part of it, joined by a tab. takeOtherEditions gets the differing entries, makes
 * the affected items drop their pictures, and returns a text about those that the user hasn't been
 * told of. The origin of an item, its package or else its volume, is what links it to a key.
 */
#include <korvane3/batch/OtherEditions.h>
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/ItemThumbnail.h>
#include <korvane3/catalog/packages/FormerTextures.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <kit/files/FirstLines.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

static constexpr auto beforePart = "\t";    // of a volume

// Keys also stand in the lines of a list, where a line break in a name would split the entry.
static String asKey (const String& volume, const String& part)    { return (volume + beforePart + part).removeCharacters ("\r\n"); }
// A key without a tab comes back whole.
static String asName (const String& key)                          { return key.upToFirstOccurrenceOf (beforePart, false, false); }

// Where its previews lie on this machine. No file: they don't, or a server would have to be asked for each.
static File findPreviews (const KvBatchItemDS& item)
{
    String folder;
    auto option = kPreviewsOnWeb;
    item.productData->getPreviewsInstallPath (folder, option);
    // Whether the folder lies on a server is asked before anything tries to reach it.
    const bool isHere = option == kPreviewsInstalled && File::isAbsolutePath (folder) && ! desktop::hasServer (File (folder));
    return isHere && desktop::answers (File (folder)) ? File (folder) : File();
}

// A list is saved often, and letters hardly ever change. Message thread.
static String contentsOf (const File& letters)
{
    // Shared by all calls without a lock, so this must stay on one thread.
    static std::map<File, std::tuple<juce::int64, juce::Time, String>> known;
    auto& [size, written, contents] = known[letters];

    // Size and time together decide whether the file is read again. An empty result is never taken
    // from the cache, so a file that gave nothing is tried anew at each call.
    if (const auto sizeNow = letters.getSize(); sizeNow != size || written != letters.getLastModificationTime() || contents.isEmpty())
    {
        size = sizeNow;
        written = letters.getLastModificationTime();
        contents = FormerTextures::printsOf (letters).whole;
    }

    return contents;
}

// Of a font; other volumes have none.
static void addLetters (const String& volume, const File& previews, PicturesOfDocument::Editions& editions)
{
    for (const auto& letters : previews.findChildFiles (File::findFiles, false, "*.phf;*.tzf"))    // and their pictures
        if (const auto contents = contentsOf (letters); contents.isNotEmpty())
            editions[asKey (volume, letters.getFileName())] = contents;
}

// Lists don't keep at which speed it played, and each speed has its own.
static File findPreview (KvBatchItemDS& item, const File& previews)
{
    if (const auto* clip = dynamic_cast<const KvVideoProductData*> (item.productData.get()))
        if (const auto preview = clip->getFullPreviewIn (previews); preview != File())
            return preview;

    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType);
    const auto path = facade != nullptr ? facade->previewFiles (item, previews.getFullPathName()).movieFile : String();
    return File::isAbsolutePath (path) ? File (path) : File();
}

// Another edition has another one. Packages change with their descriptions.
static void addPreview (KvBatchItemDS& item, const File& previews, PicturesOfDocument::Editions& editions)
{
    // The preview has to lie below the folder, as its relative path becomes part of the key.
    // Several items can share one preview; the first entry stays.
    if (const auto preview = findPreview (item, previews); preview.existsAsFile() && preview.isAChildOf (previews)
         && ! desktop::isOfOwnKind (preview))
        editions.try_emplace (asKey (item.productData->volumeName, preview.getRelativePathFrom (previews)), String (preview.getSize()));
}

PicturesOfDocument::Editions findEditionsOf (const std::vector<KvBatchItemDS*>& items)
{
    const auto packages = InstalledPackage::getDigests();
    std::map<std::tuple<String, String, ProductTypes>, File> places;    // of volumes. Bundles have parts in several
    PicturesOfDocument::Editions editions;

    for (auto* item : items)
    {
        const auto& data = *item->productData;

        // A package's digest covers the item, so its folders aren't looked at.
        if (const auto package = packages.find (data.qffFileName); package != packages.end())
        {
            editions.insert (*package);
            continue;
        }

        // The folder is looked up for the first item of a volume only. An empty File is remembered
        // as well, so a volume without previews here isn't searched again for its next item.
        const auto [place, isNew] = places.try_emplace ({ data.volumeName, data.volumeVersion, data.itemProductType });

        if (isNew && data.qffFileName.isEmpty())
            place->second = findPreviews (*item);

        if (place->second == File())
            continue;

        if (isNew)
            addLetters (data.volumeName, place->second, editions);

        addPreview (*item, place->second, editions);
    }

    return editions;
}

static String originOf (const KvBatchItemDS& item)
{
    const auto& data = *item.productData;
    return data.qffFileName.isNotEmpty() ? data.qffFileName : data.volumeName;
}

std::set<String> originsOf (const std::vector<KvBatchItemDS*>& items)
{
    std::set<String> origins;
    std::ranges::transform (items, std::inserter (origins, origins.end()), [] (auto* item) { return originOf (*item); });
    return origins;
}

bool isEditionOfAny (const String& line, const std::set<String>& origins)
{
    // The key follows the first space: "12 Vol A", a tab and "x.phf" give "Vol A", which is looked
    // up among the origins.
    return PicturesOfDocument::isEdition (line) && origins.contains (asName (line.fromFirstOccurrenceOf (" ", false, false)));
}

String takeOtherEditions (const File& list, const PicturesOfDocument& saved, const juce::OwnedArray<KvBatchItemDS>& items)
{
    constexpr int mostShown = 10;
    PicturesOfDocument::OtherEditions others;

    // Grouped by origin, so a volume with five changed parts is named once.
    for (const auto& edition : saved.findOtherEditions (findEditionsOf ({ items.begin(), items.end() })))
        others[asName (edition.first)].insert (edition);

    const auto mayShowAnother = [&] (const KvBatchItemDS& item)
    {
        return others.contains (originOf (item))
            || (saved.hasOtherTextures() && isShownOtherwise (item));
    };

    // Pictures are dropped even when the user has been told of the edition before, since they may
    // still show the former one.
    for (auto* item : items)
        if (item->getBatchImages() != nullptr && mayShowAnother (*item))
        {
            item->getBatchImages()->releaseImages();
            item->imageChanged = isShownOtherwise (*item);
        }

    // others is moved away here. The loop above reads it through the lambda's reference, and so
    // has to be finished.
    const auto untold = saved.leaveUntold (std::move (others));

    if (untold.empty())
        return {};

    // Noted only when somebody can read the text; otherwise it is due again the next time.
    if (isSomeoneReading())
        saved.noteTold (untold);

    juce::StringArray names;

    for (const auto& [name, itsEditions] : untold)
        names.add (name);

    return (list == File() ? String ("The batch list") : firstLines (list.getFileName().quoted(), 1))
         + " was saved with other editions of these. What comes from them may look or sound different now:\n\n"
         + firstLines (names, mostShown);
}
