// Cutbench: elements for editing, some with a sound effect, and photos. A volume may have sets of them in folders.
#pragma once

#include <korvane3/products/elements/ElementSettings.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/StillRenderer.h>
#include <korvane3/products/kit/VideoSettingsPage.h>
#include <korvane3/products/kit/VideoWizards.h>
#include <korvane3/products/loops/TransitionLayout.h>

// Joins a line of clips and photos to the shared kit by filling in the parts in which it is unlike
// other lines. The record, settings, output settings and renderer are named together in one
// struct, and the facade takes that struct as its template argument. Photos have a renderer of
// their own, which the facade keeps beside the one named in the struct.
class KvCbkProductData : public RecordWithSounds<KvCbkProductData, ElementRecord>
{
public:
    // Taken from the layout of the transitions, so a change of the limit there also changes how
    // this record is treated.
    static constexpr int lastListWithoutSounds = TransitionLayout::lastList;

    using RecordWithSounds::RecordWithSounds;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;
    int  GetPasteOtionFor (const KvProductData& other) const override;

    // Self can be deduced as a const record or a plain one, so a single list of fields can serve
    // for writing and for reading.
    template <typename Self, typename Archive>
    static void fields (Self& record, Archive& archive)
    {
        // The order of these calls is the order in the file, so the category has to stay before
        // the movie fields.
        archive.above (3, [&] { archive (record.categoryId); });
        movieFields (record, archive);
    }
};

class KvCbkSettings : public LineSettingsOf<KvCbkSettings, ElementSettings>
{
public:
    KvCbkSettings();
    void applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target) override;
    std::unique_ptr<KvItemSettings> createCopyForCBK (ProductTypes) const override;

protected:
    // The header and the misc block both have a writer and a reader. A field added to one must be
    // added at the same place in the other, or what follows it is read wrongly.
    void writeHeader (SettingsWriter&, const KvProductData&) const override;
    bool readHeader (SettingsReader&, const FileHeader&, juce::String& message) override;
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;
};

class KvCbkItemOutputSettings : public LineOutputSettingsOf<KvCbkItemOutputSettings>
{
public:
    KvCbkItemOutputSettings();
    std::unique_ptr<KvOutputSettings> createCopyForCBK (ProductTypes) const override;
};

class KvCbkRenderer : public PassRenderer
{
protected:
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;
};

// A photo becomes one picture.
class PhotoRenderer : public StillRenderer
{
protected:
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;
    std::vector<Pass> makePasses (const KvVideoProductData&, const KvVideoItemSettings&, KvVideoOutputSettings&) override;
};

struct Cutbench : LineClasses
{
    using Record = KvCbkProductData;
    using Settings = KvCbkSettings;
    using Output = KvCbkItemOutputSettings;
    using Renderer = KvCbkRenderer;
    using Page = PageWithSounds;
    using SettingsPage = SettingsPageWithSounds;
};

class KvCbkFacade : public LineFacadeOf<Cutbench>
{
public:
    using LineFacadeOf::LineFacadeOf;

    KvItemRenderer* getRendererFor (const KvBatchItemDS&) override;
    juce::String refusal (const KvBatchItemDS&) override;
    juce::String previewAddress (KvBatchItemDS&) override;    // of a photo a file: its small picture
    std::function<void (KvBatchItemDS&)> getWizard() override    { return runSwoopetsWizard; }
    juce::String getNameOfDefaults (const KvProductData&) override;

protected:
    RowsBelowVolume getRowsBelowVolumes() const override         { return RowsBelowVolume::foldersInCategories; }
    VolumeStyle getVolumeStyle() const override;
    std::optional<KorvaneDB::Selection> getSelection() override;
    juce::String getPackOfFolders() const override;

private:
    MadeOnce<PhotoRenderer> photoRenderer;
    // juce::TemporaryFile deletes its file when it is destroyed, so the file is gone once this
    // pointer is reset or the facade goes.
    std::unique_ptr<juce::TemporaryFile> shownPhoto;
};
