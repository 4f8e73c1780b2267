// What the panels do to the text that is being edited as a whole: give it another font, look or layout, take that back, and save it
// as a preset. Message thread.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/presets/TextureExporter.h>
#include <korvane3/products/type/AutoSaveThread.h>
#include <korvane3/products/type/TextSettings.h>

// What the user says of a preset that he saves.
struct PresetDetails
{
    juce::String name, designedBy, description, keywords;
    bool discardHiddenLayers = false, discardUnusedEffects = false;
    juce::Colour background = juce::Colours::black;    // of the pictures by which a font is shown
    std::vector<EffectSaveInfo> textures;  // his own pictures, which become packages of the library
};

class LYLayerHolderModel
{
public:
    static LYLayerHolderModel& get();      // the facade's

    void SetBatchItem (KvBatchItemDS*);    // null: none
    void lookChanged()                     { autoSave.requestSave(); }

    // The item's settings with their layers, effects and words are other objects now. Who points at them lets go in the first.
    struct Listener
    {
        virtual ~Listener() = default;
        virtual void itemWillBeReleased() {}
        virtual void lookWillBeReplaced() {}
        virtual void lookReplaced() = 0;
    };
    juce::ListenerList<Listener> listeners;

    //---- Loading. False, with the item as it was, when the package can't be used; the user is told.
    // What is only tried gets a copy of the item: its text is changed instead, and the item's own waits in it with its history.

    bool LoadNewFontFromProductData (const LettrifyProductData&, NewCollectionApplyType, KvBatchItemDS* copyToTryOn = nullptr);

    // The layout can keep the font and look of an item, and be changed before it is shown.
    bool LoadFontLayout (const LettrifyProductData&, const KvBatchItemDS* fontToPreserve = nullptr, KvBatchItemDS* copyToTryOn = nullptr,
                         const std::function<void (LettrifySettings&)>& adapt = nullptr);

    // Puts back what waits in that copy. Words that were typed meanwhile stay, as a step of the history, and
    // so does the canvas under another font.
    void RollBackOldFontFrom (KvBatchItemDS& backUp, bool isLayout, const juce::String& typedIntoLayout = {});

    // The text as a trial has put it aside, once the other font or layout stays. "Undo" leads there when nothing else is left to undo,
    // and "Redo" back. False: there is none.
    void keepLook (std::unique_ptr<KvBatchItemDS> before, bool isLayout);
    bool exchangeLook (bool redoes);

    // Set by who tries another look: that is what "Undo" takes back first. It stays for this, as by "Apply".
    struct
    {
        std::function<bool()> isOn;
        std::function<void()> keep;
    } trial;

    //---- Saving. The new package; none when it fails, which the user is told.

    juce::File getFolderFor (bool isLayout) const;
    juce::String getExtensionFor (bool isLayout) const;
    juce::File SavePreset (const PresetDetails&, bool isLayout);
    juce::File SaveLayoutAgain();          // over the package that it came from, which the settings must have

    // Has the user name and describe it first, and shares it if he wants that. A layout that has no package yet gets a new one.
    void askAndSave (bool isLayout, bool overwrite);

    // The sample by which a font is shown: as its volume lays it out, else these words as large as they fit.
    static bool UpdateStandardDataToEditor (LettrifySettings&, const juce::File& standardFile, const juce::String& words, int width,
                                            int height);

private:
    LettrifySettings& text() const         { return static_cast<LettrifySettings&> (*item->itemSettings); }
    LettrifyProductData& font() const      { return static_cast<LettrifyProductData&> (*item->productData); }

    bool replaceLook (KvBatchItemDS* copyToTryOn, const std::function<bool()>& change);
    void exchangeSettings (KvBatchItemDS& copy);
    void replaceOutput (const KvOutputSettings& next);
    void UpdateAutoSaveThread();
    bool mayReplaceLayout() const;
    void UploadTheFont (const juce::File& package, const PresetDetails&) const;
    juce::File write (const PresetDetails&, bool isLayout, const juce::File& package, const juce::String& uniqueId);

    KvBatchItemDS* item = nullptr;
    juce::String nameOfLook;               // what the file is called by the layout that the item got last, until the user names it
    std::map<juce::File, std::weak_ptr<juce::File>> lastSaved;    // layouts, and the texts they were saved from, told by their drafts
    AutoSaveThread autoSave;
};
