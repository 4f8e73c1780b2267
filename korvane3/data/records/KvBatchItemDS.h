// One item of a product line: in a browser list, in the batch list, or as a working copy in a wizard.
#pragma once

#include <korvane3/data/records/KvBatchImages.h>
#include <korvane3/data/records/KvItemSettings.h>
#include <korvane3/data/records/KvOutputSettings.h>
#include <korvane3/data/records/KvProductData.h>

class KvBatchItemDS;
class StepHistory;
using KvBatchItems = juce::OwnedArray<KvBatchItemDS>;

// The items of a list whose content isn't installed now. They can't be shown, and go back into the list's file as they were there.
struct LeftOutItems
{
    struct Item
    {
        int place;               // among all items of the list
        juce::MemoryBlock record;
    };

    std::vector<Item> items;
    juce::String notice;         // what the user is told of them; empty: there are none
    int endOfReadable = 0;       // a whole list that couldn't be read, but for that many items: its file has to stay
};

class KvBatchItemDS
{
public:
    KvBatchItemDS();
    ~KvBatchItemDS();

    std::unique_ptr<KvProductData>    productData;
    std::unique_ptr<KvItemSettings>   itemSettings;
    std::unique_ptr<KvOutputSettings> outputSettings;

    juce::Image batchListImage;           // the thumbnail as the batch list shows it
    juce::Image batchListImagePlaying;    // and while the item plays

    int  itemNumber = 0;          // from the item's cell
    bool edited = false;          // the user may have set something for it, so he is asked before it is removed
    bool imageChanged = false;    // the thumbnail is out of date; set together with `edited`
    bool canBeAdded = true;       // to the batch list

    std::unique_ptr<KvBatchItemDS> createCopy() const;    // a deep one, with an empty undo history

    // Made by the product's facade on the first call; null without product data.
    KvBatchImages* getBatchImages();
    void setBatchImages (std::unique_ptr<KvBatchImages>);
    std::unique_ptr<KvBatchImages> releaseBatchImages();

    // Rebuilds both images from the thumbnail; -1, -1 keeps its own size. The caller repaints.
    void changeBatchListItemImage (int width, int height, bool gloss);

    void setOutputValuesFromObject (const KvBatchItemDS&);           // copies of both settings
    void setOutputValuesFromObjectNotName (const KvBatchItemDS&);    // output settings only, but for the save name

    StepHistory& GetUndoManager();

    // The settings, with their history, change places with those of a copy: they wait there while something is tried on the copy's.
    void exchangeSettings (KvBatchItemDS& copy);

    // The batch-list file. An unreadable list is false; what was read before stays in `items`, for the caller to discard.
    static constexpr int GetBatchListVersion()    { return 23; }
    static bool writeBatchToFile (const KvBatchItems&, const juce::File&);    // the old file stays when it fails
    static bool writeBatchToFile (const KvBatchItems&, juce::OutputStream&);
    static bool readBatchFromFile (KvBatchItems& items, juce::InputStream&, LeftOutItems* = nullptr);
    static ProductTypes GetProperProductType (juce::InputStream&);            // whose record of type 7 follows

private:
    std::unique_ptr<KvBatchImages> batchImages;
    std::unique_ptr<StepHistory> undoManager;    // made when asked for: listings make items by the thousand
};
