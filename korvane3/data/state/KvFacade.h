// The one interface through which the program reaches a product line. What a call makes anew belongs to the caller; pages,
// renderer and controllers are made on the first request and stay with the facade. Message thread, but for the operations
// that say otherwise.
#pragma once

#include <korvane3/data/records/ItemProductSettings.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/ProductLine.h>

class Composition;
class K4BaseProductBrowserController;
class KvBrowserUI;
class KvItemRenderer;
class KvProductTreeItem;
class KvSettingsTabComponent;
class KvSettingsTabController;
class KvSettingsTabModel;
class KvSettingsUI;
class LYLayerHolderModel;
class ProductTabInfo;
class SettingsHeaderComp;
struct ListSettings;

struct PreviewFiles
{
    juce::String movieFile;    // or a still, or a song
    juce::String audioFile;    // plays beside a silent movie
};

// A quality in which a line's sources are installed. Items that lie on a disc of their own in it name that under two keys.
struct SourceQuality
{
    InstallationType type;
    juce::String     folder;
    const char       *discKey = nullptr, *discNumberKey = nullptr;    // none: the category's disc
};

class KvFacade
{
public:
    KvFacade (ProductTypes type, const juce::String& name) : productType (type), facadeName (name) {}
    virtual ~KvFacade() = default;

    ProductTypes getProductType() const                { return productType; }
    const juce::String& getFacadeName() const          { return facadeName; }    // also names the line's folder in a skin
    void SetProductName (const juce::String& name)     { facadeName = name; }

    // Browser
    virtual KvBrowserUI* getBrowserUI() = 0;                                   // null: no page
    virtual void setCellSettings (ListSettings&) {}                            // the grid's cell size, preset to 164 x 144
    virtual void addTreeItems (KvProductTreeItem&) = 0;
    virtual bool isAlwaysVisibleInTreeView() const                             { return false; }
    virtual juce::Image loadProductItemImages (const ProductTabInfo&) = 0;     // of this row in the tree
    // The start page takes the place of the items as long as no volume is chosen.
    virtual juce::Component* getStartPage()                                    { return nullptr; }
    virtual juce::Image getBrowserDragImage() = 0;                             // for several items
    virtual std::unique_ptr<KvBatchItems> getPlayItemList() = 0;               // of the current selection; null: nothing to list
    virtual std::vector<folderDataJuceStr> getFolderSetList (bool)             { return {}; }
    virtual void UpdatePreviewInstallPathOnVolume (const juce::String& volume, const juce::String& version, KvBatchItems&) {}
    virtual void LoadBrowser() {}
    virtual K4BaseProductBrowserController* getBrowserController()             { return nullptr; }    // any thread

    // Cells of the thumbnail grid: each a KvThumbnailPreviewCell. Null: the line's browser has its own.
    virtual std::unique_ptr<juce::Component> newCell (KvBatchItemDS&)                       { return {}; }
    virtual std::unique_ptr<juce::Component> newFolderCell (const folderDataJuceStr&)       { return {}; }

    // Double-clicks on what holds items of its own
    virtual bool openItem (KvBatchItemDS&)                                     { return false; }    // false: it is no folder
    virtual std::unique_ptr<KvBatchItems> getFolderItems (const KvBatchItemDS&)    { return {}; }   // null likewise
    virtual void openFolder (const folderDataJuceStr&) {}
    virtual std::unique_ptr<KvBatchItems> getItemsOfFolder (const folderDataJuceStr&)    { return {}; }    // for a drop; null: none

    // What the menu of an item offers beside Info (ProductLine::wizard). False: that is a wizard.
    virtual bool openInEditor (const KvBatchItemDS&)                           { return false; }
    virtual bool offersWizard()                                                { return getWizard() != nullptr; }    // or an editor
    virtual void addToMenu (juce::PopupMenu&, const KvBatchItemDS&) {}         // further entries, with their own actions
    virtual juce::StringArray getFilesToDrag (const KvBatchItemDS&)            { return {}; }    // out of the window; none: it can't be

    // Items
    virtual std::unique_ptr<KvProductData> newRecord() = 0;                    // empty, to be filled from the catalog
    virtual std::unique_ptr<KvProductData> newRecordFor (const juce::String& categoryOrItemId)    // sounds may have another line's
                                                                               { return newRecord(); }
    // Search hits whose details are still to be read. Null: the line finds whole items.
    virtual KvBatchItems* itemsToComplete();
    virtual std::unique_ptr<KvBatchImages> getBatchImages() = 0;
    virtual std::unique_ptr<KvOutputSettings> getOutputSettingsForBatch (const KvProductData&) = 0;
    virtual juce::String nameOfOutput (const KvProductData& data)              { return data.getItemID(); }    // until the user names it
    virtual void getItemSettingsForBatch (const KvProductData&, KvItemSettings&) {}
    virtual std::unique_ptr<KvBatchItemDS> getBatchFromFile (juce::InputStream&, ProductTypes) = 0;    // null: unreadable
    virtual std::unique_ptr<KvBatchItemDS> convert (const KvBatchItemDS&, ProductTypes)    { return {}; }    // to that line

    // What a listed item becomes in the batch list: itself, or one of another line. Null: the line did something else with it, or
    // has told the user why it can't be added.
    virtual std::unique_ptr<KvBatchItemDS> forBatchList (std::unique_ptr<KvBatchItemDS> item)    { return item; }
    // True: the line has opened a window of its own, so the settings card stays away.
    virtual bool editInOwnWindow (KvBatchItemDS&)                              { return false; }

    // The picture of an item whose settings were changed: which frame of its composition. Layers can be switched off for it.
    virtual int prepareThumbnail (const KvBatchItemDS&, Composition&)          { return 0; }

    // Files of an item. Without an own rule the sources are looked for as the render queue does for every line.
    virtual PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder);
    virtual PreviewFiles previewFilesOnDisc (KvBatchItemDS&, const juce::String& root);    // which ends in a separator
    // Where the preview lies on the web: by default the line's link with the item's id. Empty: nowhere.
    virtual juce::String previewAddress (KvBatchItemDS&);
    // Where the web lists the previews that the volume has there. Empty: it has all.
    virtual juce::String previewListAddress (const KvProductData&)             { return {}; }
    virtual bool needsItemPlayer (const KvBatchItemDS&)                        { return false; }    // what a movie player can't show
    virtual std::optional<juce::String> sourceRoot (KvBatchItemDS&)            { return {}; }    // on the queue's thread
    // What the user is asked when sources are missing. Empty: the usual request for the item's disc.
    virtual juce::String askForSources (const KvBatchItemDS&)                  { return {}; }
    // This and the next may be asked on any thread.
    virtual bool needsDisc (const KvBatchItemDS& item)                         { return ! item.productData->isFromContainer(); }
    struct Disc { juce::String id, name; };
    virtual Disc getNeededDisc (const KvBatchItemDS&);                         // by the render; no id: none. Any thread
    // The qualities in which discs have the sources. None: there is only one, in the folders of the categories.
    virtual std::vector<SourceQuality> sourceQualities() const                 { return {}; }
    virtual juce::String refusal (const KvBatchItemDS&)                        { return {}; }    // why it can't be rendered; empty: it can
    virtual KvItemRenderer* getItemRenderer() = 0;                             // null: nothing to render; any thread
    virtual KvItemRenderer* getRendererFor (const KvBatchItemDS&)              { return getItemRenderer(); }    // of a line with several

    // Settings card
    virtual KvSettingsUI* getSettingsUI() = 0;
    virtual KvSettingsTabModel* GetSettingsTabModel()                          { return nullptr; }
    virtual KvSettingsTabController* GetSettingsTabController()                { return nullptr; }
    virtual KvSettingsTabComponent* GetSettingsTabComponent()                  { return nullptr; }
    virtual SettingsHeaderComp* GetSettingsHeaderComponent()                   { return nullptr; }
    virtual LYLayerHolderModel* GetLayerHolderModel()                          { return nullptr; }
    virtual std::function<void (KvBatchItemDS&)> getWizard()                   { return {}; }    // null: the line has none

    // The user's defaults. A line without factory defaults for items keeps none.
    virtual juce::String getNameOfDefaults (const KvProductData& item)         { return item.productName; }    // whose they are
    virtual std::unique_ptr<KvItemSettings> getDefaultItemSettingsForUserPrefs() = 0;
    virtual std::unique_ptr<KvOutputSettings> getDefaultOutputSettingsForUserPrefs() = 0;
    virtual std::unique_ptr<AdditionalSettings> getDefaultAdditionalSettingsForUserPrefs()    { return {}; }

    // What the caller fills from the preference file; an attribute that is missing there keeps the factory's value.
    virtual std::unique_ptr<KvItemSettings> getItemSettingsFromPrefXml()             { return getDefaultItemSettingsForUserPrefs(); }
    virtual std::unique_ptr<KvOutputSettings> getOutputSettingsFromPrefXml()         { return getDefaultOutputSettingsForUserPrefs(); }
    virtual std::unique_ptr<AdditionalSettings> getAdditionalSettingForUserPrefs (const juce::XmlElement& defaultSettings)    { return {}; }
    virtual bool writeAdditionalSettingsForUserPref (juce::XmlElement&, const AdditionalSettings&)    { return false; }

    virtual void prepareDefaultSettingsForUse (ItemProductSettings&, const KvBatchItemDS&) {}    // before the item takes them
    virtual void updateAdditionalDefaultSettings (ItemProductSettings&, KvBatchItemDS&) {}       // the item's became the defaults
    virtual void defaultFolderChosen (ItemProductSettings&, const KvBatchItemDS&) {}             // for items like this one

private:
    const ProductTypes productType;
    juce::String facadeName;
};
