#include <korvane3/browser/ItemLamp.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <platform/desktop/Answers.h>

using Downloads = K3MovieDownloadStack;
using juce::File;

static bool isThere (const juce::String& path)    { return File::isAbsolutePath (path) && desktop::isThere (File (path)); }

// Of a transition either size counts.
static bool isKept (const KvProductData& data)
{
    constexpr int leastSound = 2048;    // less is the start of a download that broke off
    const auto& line = ProductLine::of (data.productType);
    const auto kept = Downloads::getKeptFile (data);

    if (! desktop::answers (kept.getParentDirectory()))
        return false;

    if (line.isSound())
        return std::max (kept.getSize(), kept.withFileExtension (line.kind == ItemKind::song ? "lhm" : "mp3").getSize()) >= leastSound;

    const auto hasSize = [&] (const char* ending)
    {
        return kept.getSiblingFile (File::createLegalFileName (data.getItemID()) + ending).existsAsFile();
    };
    return kept.existsAsFile() || (line.preview.twoMovies && (hasSize ("_full.mov") || hasSize ("_lite.mov")));
}

// Of transitions and the sounds that come with them, whose sources are installed beside the previews.
static bool hasSourceBeside (const KvProductData& data)
{
    const bool isSound = ProductLine::of (data.productType).isSound();

    if (! ProductLine::of (isSound ? data.itemProductType : data.productType).preview.twoMovies || ! isThere (data.catalogFolder))
        return false;

    const File preview (data.catalogFolder);
    return preview.getParentDirectory().getSiblingFile ("Source").getChildFile (data.getCategoryID())
               .getChildFile (isSound ? preview.getFileNameWithoutExtension() + ".wav" : preview.getFileName()).existsAsFile();
}

static bool hasLayeredDocument (const KvProductData& data, ItemLamp::View view)
{
    const auto kind = kindOf (data.productType);
    return (kind == ItemKind::layeredPicture || kind == ItemKind::bundle) && doesQDFExist (data)
            && (kind == ItemKind::bundle || view == ItemLamp::inList || KorvaneDB::isVolumeInstalled (data.volumeName, data.volumeVersion));
}

static eLEDType find (const KvProductData& data, ItemLamp::View view, Downloads::Status status)
{
    const auto& line = ProductLine::of (data.productType);
    const bool isInstalled = data.option == kPreviewsInstalled && isThere (data.catalogFolder);

    // What the library shows on its other tabs always comes whole. Songs are heard from their disc, too.
    if (line.browse.libraryBrowser && (isInstalled || (line.browse.lampTellsOfSource && data.option == kPreviewsOnDisc)))
        return isThere (data.sourceInstallPath) || K4BrowserController::GetInstance()->GetCurrentTabIndex() > 0 ? eAmber : eActive;

    const bool wasFetched = isKept (data);

    if (hasSourceBeside (data) || (wasFetched && view == ItemLamp::inList && ! line.isSound()))
        return eAmber;

    // Beside a layered picture the light tells of its layers: an installed flat preview alone has none.
    const bool showsPreview = isInstalled && (line.kind != ItemKind::layeredPicture || view == ItemLamp::inList);

    if (showsPreview || wasFetched || hasLayeredDocument (data, view))
        return eActive;

    switch (status)
    {
        case Downloads::Status::running:    return eBlinking;
        case Downloads::Status::queued:     return eDisable;
        case Downloads::Status::none:       break;
    }

    return line.browse.lampTellsOfSource ? eDisable : eNoLED;    // songs always have one
}

// A list asks for each of its rows whenever it is painted. What a server far away takes long to tell holds for a while.
eLEDType ItemLamp::of (const KvProductData& data, View view)
{
    struct Known
    {
        eLEDType lamp;
        juce::uint32 since, holdsForMs;
    };

    constexpr juce::uint32 longMs = 100, timesLonger = 100, longestMs = 60'000;
    static std::map<juce::String, Known> lamps;
    const auto status = Downloads::GetInstance()->getMovieStreamAndDownloadStatus (data);
    const juce::StringArray item { data.getItemID(), data.catalogFolder, data.sourceInstallPath, juce::String (data.option),
                                   juce::String (int (data.productType)), juce::String (int (view)), juce::String (int (status)) };
    const auto key = item.joinIntoString ("\n");
    const auto now = juce::Time::getMillisecondCounter();

    if (const auto known = lamps.find (key); known != lamps.end() && now - known->second.since < known->second.holdsForMs)
        return known->second.lamp;

    const auto lamp = find (data, view, status);

    if (const auto ms = juce::Time::getMillisecondCounter() - now; ms > longMs)
        lamps[key] = { lamp, now + ms, std::min (longestMs, timesLonger * ms) };

    return lamp;
}
