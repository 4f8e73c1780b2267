// Kinetiles: moving design elements, some with a sound effect and a movie of their matte.
#pragma once

#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/VideoSettingsPage.h>
#include <korvane3/products/kit/VideoWizards.h>
#include <korvane3/products/loops/LoopCell.h>
#include <korvane3/products/loops/LoopRecord.h>
#include <korvane3/products/loops/TransitionLayout.h>

// Brings together the classes of one product line: a record that adds a matte movie to the loop
// record, settings, output settings, and the facade that joins them. LineFacadeOf gets these
// classes through the aliases in Kinetiles. The record passes what it stores through fields, and
// getTrackMatte reports its matte as an optional, so callers have to expect none.
class KvKtlProductData : public RecordWithSounds<KvKtlProductData, LoopRecord>
{
public:
    // Taken from TransitionLayout, so a change to its last list moves this limit too.
    static constexpr int lastListWithoutSounds = TransitionLayout::lastList;

    using RecordWithSounds::RecordWithSounds;
    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void takePackageSettings (const TzSettingsProductData&) override;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;
    std::span<const Resolution> resolutions() const override;
    int  GetPasteOtionFor (const KvProductData& other) const override;
    juce::File getPreviewIn (const juce::File& folder) const override;
    std::optional<SourceFile> getTrackMatte() const override;    // not every volume has them on its disc

    // The order of the calls is the order of the stored values. Here categoryId goes before the
    // movie fields, under the limit 3, whereas LoopRecord passes it after them under 9, so neither
    // list can take the place of the other.
    template <typename Self, typename Archive>
    static void fields (Self& record, Archive& archive)
    {
        archive.above (3, [&] { archive (record.categoryId); });
        movieFields (record, archive);
        archive.dropped (0);
        archive (record.matteName, record.parentPeerId);
    }

    juce::String matteName, parentPeerId;            // the movie of the matte, and its folder below the sources' root
};

class KvKtlSettings : public LineSettingsOf<KvKtlSettings>
{
public:
    KvKtlSettings();
    std::unique_ptr<KvItemSettings> createCopyForCBK (ProductTypes) const override;
    void wasReadFromList (const KvProductData&) override;

protected:
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;
};

class KvKtlItemOutputSettings : public LineOutputSettingsOf<KvKtlItemOutputSettings>
{
public:
    KvKtlItemOutputSettings();
    std::unique_ptr<KvOutputSettings> createCopyForCBK (ProductTypes) const override;
};

// Renderer and Browser, which Layerbench names for itself, are not named here, so whatever
// LineClasses offers for them stands.
struct Kinetiles : LineClasses
{
    using Record = KvKtlProductData;
    using Settings = KvKtlSettings;
    using Output = KvKtlItemOutputSettings;
    using Page = PageWithSounds;
    using Cell = LoopCell;
    using SettingsPage = SettingsPageWithSounds;
};

class KvKtlFacade : public LineFacadeOf<Kinetiles>
{
public:
    using LineFacadeOf::LineFacadeOf;
    // Hands over the function without calling it; it runs when the caller invokes the result with
    // an item.
    std::function<void (KvBatchItemDS&)> getWizard() override    { return runSwoopetsWizard; }
};
