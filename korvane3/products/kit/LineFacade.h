// What every product line answers through its facade. A line derives from LineFacadeOf, which binds its classes, and changes what is
// particular; numbers, pictures and names stand in the row with which it registers.
//
//     struct Livewalls : LineClasses
//     {
//         using Record = KvLivewallsProductData;
//         using Settings = KvLivewallsSettings;
//         ...
//     };
//
//     class KvLivewallsFacade : public LineFacadeOf<Livewalls> { using LineFacadeOf::LineFacadeOf; };
//
//     static const ProductLine::Registration line { { .type = kLivewalls, .create = newFacade<KvLivewallsFacade>, ... } };
#pragma once

#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/browser/tree/VolumeRow.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/KvSettingsUI.h>
#include <korvane3/products/kit/GridPage.h>
#include <korvane3/products/kit/LineBatchImages.h>
#include <korvane3/products/kit/LineCell.h>
#include <korvane3/products/kit/PassRenderer.h>

class LineFacade : public KvFacade
{
public:
    explicit LineFacade (const ProductLine& row) : KvFacade (row.type, row.facadeName), line (row) {}

    //---- Browser

    void setCellSettings (ListSettings&) override;
    void addTreeItems (KvProductTreeItem&) override;
    juce::Image loadProductItemImages (const ProductTabInfo&) override;
    juce::Image getBrowserDragImage() override;
    std::unique_ptr<KvBatchItems> getPlayItemList() override;
    std::vector<folderDataJuceStr> getFolderSetList (bool) override;
    std::unique_ptr<juce::Component> newFolderCell (const folderDataJuceStr&) override;
    void openFolder (const folderDataJuceStr&) override;
    void UpdatePreviewInstallPathOnVolume (const juce::String& volume, const juce::String& version, KvBatchItems&) override;
    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;    // where the record says

    //---- Items

    std::unique_ptr<KvOutputSettings> getOutputSettingsForBatch (const KvProductData&) override;
    void getItemSettingsForBatch (const KvProductData&, KvItemSettings&) override;
    std::unique_ptr<KvBatchItemDS> getBatchFromFile (juce::InputStream&, ProductTypes) override;
    int prepareThumbnail (const KvBatchItemDS&, Composition&) override;

    //---- The user's defaults

    std::unique_ptr<KvItemSettings> getDefaultItemSettingsForUserPrefs() override;
    std::unique_ptr<KvOutputSettings> getDefaultOutputSettingsForUserPrefs() override;
    std::unique_ptr<AdditionalSettings> getDefaultAdditionalSettingsForUserPrefs() override;
    std::unique_ptr<AdditionalSettings> getAdditionalSettingForUserPrefs (const juce::XmlElement& defaultSettings) override;
    bool writeAdditionalSettingsForUserPref (juce::XmlElement&, const AdditionalSettings&) override;
    void prepareDefaultSettingsForUse (ItemProductSettings&, const KvBatchItemDS&) override;
    void updateAdditionalDefaultSettings (ItemProductSettings&, KvBatchItemDS&) override;

protected:
    virtual std::unique_ptr<KvItemSettings> newSettings() = 0;
    virtual std::unique_ptr<KvOutputSettings> newOutputSettings() = 0;

    //---- What a line changes

    virtual RowsBelowVolume getRowsBelowVolumes() const                { return RowsBelowVolume::none; }
    virtual VolumeStyle getVolumeStyle() const                         { return {}; }
    // The name, without its suffix, of the file that has the pictures of the folders in view.
    virtual juce::String getPackOfFolders() const                      { return {}; }
    // Whether a list is read without its damaged items. Otherwise what couldn't be read keeps its defaults.
    virtual bool dropsDamagedItems() const                             { return false; }
    // Which items of the volume are listed: by default all.
    virtual std::optional<KorvaneDB::Selection> getSelection()         { return KorvaneDB::Selection(); }

    std::unique_ptr<KvBatchItems> getItemsOfVolume (const juce::String& volume, const juce::String& version);
    bool showVolumeOfHit (const KvProductData& folder);                // a search may have found it elsewhere. False: there is none

    static bool hasPreviewsHere (const KvBatchItemDS&);                // installed, or on a disc

    const ProductLine line;

private:
    bool hasFolders() const;
};

// The classes of a line besides its record and settings, which each line has of its own. `void`: none.
struct LineClasses
{
    using BatchImages = LineBatchImages;
    using Renderer = PassRenderer;
    using Page = GridPage;
    using Cell = LineCell;
    using SettingsPage = void;
    using Browser = void;                  // a K4BaseProductBrowserController, of lines with the library browser
};

// Made on the first request. The render thread may be the first to want a renderer.
template <typename Class>
struct MadeOnce
{
    Class* get()
    {
        std::call_once (once, [&] { object = std::make_unique<Class>(); });
        return object.get();
    }

private:
    std::once_flag once;
    std::unique_ptr<Class> object;
};

template <>
struct MadeOnce<void>
{
    std::nullptr_t get()    { return nullptr; }
};

template <typename Line>
class LineFacadeOf : public LineFacade
{
public:
    using LineFacade::LineFacade;

    KvBrowserUI* getBrowserUI() override                               { return page.get(); }
    KvSettingsUI* getSettingsUI() override                             { return settingsPage.get(); }
    K4BaseProductBrowserController* getBrowserController() override    { return browserController.get(); }
    KvItemRenderer* getItemRenderer() override                         { return renderer.get(); }

    std::unique_ptr<KvProductData> newRecord() override
    {
        return std::make_unique<typename Line::Record> (getProductType());
    }

    std::unique_ptr<juce::Component> newCell (KvBatchItemDS& item) override
    {
        if constexpr (std::is_void_v<typename Line::Cell>)
            return {};
        else
            return std::make_unique<typename Line::Cell> (item);
    }

    std::unique_ptr<KvBatchImages> getBatchImages() override           { return std::make_unique<typename Line::BatchImages>(); }

protected:
    std::unique_ptr<KvItemSettings> newSettings() override             { return std::make_unique<typename Line::Settings>(); }
    std::unique_ptr<KvOutputSettings> newOutputSettings() override     { return std::make_unique<typename Line::Output>(); }

private:
    MadeOnce<typename Line::Renderer> renderer;
    MadeOnce<typename Line::SettingsPage> settingsPage;
    MadeOnce<typename Line::Page> page;
    MadeOnce<typename Line::Browser> browserController;
};

template <typename Facade>
std::unique_ptr<KvFacade> newFacade (const ProductLine& line)    { return std::make_unique<Facade> (line); }
