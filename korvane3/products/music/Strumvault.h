// Strumvault: music tracks, from discs with sound files or from audio CDs.
#pragma once

#include <korvane3/products/kit/AudioLineSettings.h>
#include <korvane3/products/kit/AudioListPage.h>
#include <korvane3/products/kit/AudioSettingsPage.h>
#include <korvane3/products/kit/AudioWizard.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/SoundRecord.h>
#include <korvane3/products/music/KvStrumvaultRenderer.h>
#include <kit/ProductNumbers.h>

// The record of one music track. fillFromCatalog() sets its fields from a catalog row, and
// readProductDataFromFile() restores them from a stream. Display names, preview paths and the
// check of a disc are derived from the fields at each call, so a changed field takes effect at
// once.
class KvStrumvaultProductData : public SoundRecordOf<KvStrumvaultProductData>
{
public:
    using SoundRecordOf::SoundRecordOf;

    // Both are stored with the record. The ID is also part of the disc's name in the first series,
    // so it turns up in the request to insert a disc.
    juce::String categoryId, categoryName;
    // isValidPath() looks here for the wave file that is named after the item's ID.
    juce::String contentFolder;            // of the sound file, below the root of its disc
    // Set by fillFromCatalog(); getPreviewFileName() uses it in place of the item's ID.
    juce::String previewPrefix;            // with the number of the track: what the previews of the first series are called

    // Two volumes whose discs are audio CDs, one for each category.
    bool isOfFirstSeries() const;

    juce::String getCategoryID() const override                          { return categoryId; }
    juce::String getCategoryName() const override                        { return categoryName; }
    juce::String getSongLengthInDisplayFormat() const override;          // "mm:ss:00"
    // "2:47" is compared as "2.47".
    juce::String getSongLengthForComparison() const override             { return songLength.replaceCharacter (':', '.'); }
    juce::String getDiscIDWithProductName() const override;
    juce::String getPreviewFileName() const override;
    bool hasStoredPicture() const override                               { return false; }
    juce::String getPreviewsPathInDisc() const override;
    const char* getUsualPreviewSuffix() const override                   { return ".mp3"; }
    bool isValidPath (const juce::String& root) const override;

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void writeProductDataToFile (juce::OutputStream&) const override;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;

    // One list of fields serves writing and reading, which keeps their order the same. Self is a
    // template parameter because the record is const when it is written and not when it is read.
    template <typename Self, typename Archive>
    static void fields (Self&, Archive&, int recordVersion);
};

class KvStrumvaultSettings : public AudioSettingsOf<KvStrumvaultSettings, kStrumvault> {};
class KvStrumvaultOutputSettings : public AudioOutputSettingsOf<KvStrumvaultOutputSettings, kStrumvault> {};

// One picture for all songs of a length.
class KvStrumvaultBatchImages : public KvBatchImages
{
public:
    void loadImages (KvBatchItemDS&) override;
    // Goes by the text behind the last colon of the length; the result is part of the picture's
    // file name, so a new value needs a picture of that name.
    static juce::String getStrumvaultSongType (const KvProductData&);    // "10", "15", "30", "60" seconds or "main"
};

struct KvStrumvaultSettingsUI : AudioSettingsPage
{
    KvStrumvaultSettingsUI() : AudioSettingsPage (kStrumvault) {}
};

// Names the classes of the line in one place, from which LineFacadeOf takes them as its template
// argument. Cell is void, as no class is given for it.
struct Strumvault : LineClasses
{
    using Record = KvStrumvaultProductData;
    using Settings = KvStrumvaultSettings;
    using Output = KvStrumvaultOutputSettings;
    using BatchImages = KvStrumvaultBatchImages;
    using Renderer = KvStrumvaultRenderer;
    using Page = AudioListPage;
    using SettingsPage = KvStrumvaultSettingsUI;
    using Cell = void;
};

// Adds to the common facade what is special about music: web addresses for previews, the audio CD
// as a source, and tracks listed by category.
class KvStrumvaultFacade : public LineFacadeOf<Strumvault>
{
public:
    using LineFacadeOf::LineFacadeOf;
    VolumeStyle getVolumeStyle() const override    { return { .iconLeft = { 30 } }; }

    // Needs an item with a record, which is used without a test. Like the address of the list, it
    // is empty as long as no link for previews is set.
    juce::String previewAddress (KvBatchItemDS&) override;
    juce::String previewListAddress (const KvProductData&) override;
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;

    juce::String askForSources (const KvBatchItemDS& item) override
    {
        // The same disc name appears in the message of convertFromCd() when the CD isn't found, so
        // both requests name the disc alike.
        return "Please Insert " + item.productData->getDiscIDWithProductName();
    }

    std::function<void (KvBatchItemDS&)> getWizard() override    { return runAudioWizard; }

protected:
    // Belongs together with getSelection(), which picks the tracks by the active category: with
    // other rows below the volumes there would be no category to go by.
    RowsBelowVolume getRowsBelowVolumes() const override    { return RowsBelowVolume::categories; }
    std::optional<KorvaneDB::Selection> getSelection() override;
};
