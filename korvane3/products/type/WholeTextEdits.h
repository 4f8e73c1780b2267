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
        virtual void trialWillBegin() {}   // see below
        virtual void trialChanged() {}
    };
    juce::ListenerList<Listener> listeners;

    //---- Trying fonts and layouts. Nothing that is tried holds work of the user's: it can be given up at any time, and there is only one
    // text to keep. False, with nothing tried any more, when the package can't be used; the user is told.

    // A font is seen on the text itself. Words and canvas are the user's, who can go on with them: they stay, whatever becomes of the font.
    bool tryFont (const LettrifyProductData&, NewCollectionApplyType);

    // A layout has words of its own. It is shown in place of the text, and takes nothing from the user before it is kept.
    bool tryLayout (const LettrifyProductData&, bool preservesFont);

    void endTrial (bool keeps);            // kept, it is a step of the history
    void applyTrial();                     // the same, because the user has asked for it
    bool takeBackUnasked();                // kept since "Edit" though he hadn't. False: there is none, or he has gone on with it
    static juce::Time getTimeOfLastStep (KvBatchItemDS&);                   // of its words and layers, without its looks and its file
    bool isTrying() const                  { return ownFont != nullptr || triedLayout != nullptr; }
    std::function<void()> onTrialUndone;   // for the page that offers what was tried

    LettrifySettings* getTriedLayout() const;
    const KvBatchItemDS* getOwnFont() const    { return ownFont.get(); }    // the text before a font was tried on it; null: none is
    std::unique_ptr<KvBatchItemDS> copyWithOwnFont() const;                 // as it would be without that; null likewise

    // To the fonts, looks and layouts that the text had before, when nothing else is left to undo. False: there is none.
    bool exchangeLook (bool redoes);

    //---- Saving. The new package; none when it fails, which the user is told.

    juce::File getFolderFor (bool isLayout) const;
    juce::String getExtensionFor (bool isLayout) const;
    juce::File SavePreset (const PresetDetails&, bool isLayout);
    juce::File SaveLayoutAgain();          // over the package that it came from, which the settings must have
    void noteUndone (juce::Time step);     // of before the last save: the text may be another layout's again, and "Save" asks

    // Has the user name and describe it first, and shares it if he wants that. A layout that has no package yet gets a new one.
    void askAndSave (bool isLayout, bool overwrite);

    // His own, which go into the library with the next preset. Those of layers that it discards, too: the text itself keeps them.
    std::vector<EffectSaveInfo> findPictures() const;

    // The sample by which a font is shown: as its volume lays it out, else these words as large as they fit.
    static bool UpdateStandardDataToEditor (LettrifySettings&, const juce::File& standardFile, const juce::String& words, int width,
                                            int height);

private:
    LettrifySettings& text() const         { return static_cast<LettrifySettings&> (*item->itemSettings); }
    LettrifyProductData& font() const      { return static_cast<LettrifyProductData&> (*item->productData); }

    bool replaceLook (KvBatchItemDS* other, const std::function<bool()>& change);
    void exchangeSettings (KvBatchItemDS& other);
    void putBack (KvBatchItemDS& before, bool isLayout);
    void keepLook (std::unique_ptr<KvBatchItemDS> before, bool isLayout);
    void takeFontBack();
    void showLayout (std::unique_ptr<KvBatchItemDS>);
    void openLayout (KvBatchItemDS&);
    void replaceOutput (const KvOutputSettings& next);
    void UpdateAutoSaveThread();
    bool mayReplaceLayout() const;
    void UploadTheFont (const juce::File& package, const PresetDetails&) const;
    juce::File write (const PresetDetails&, bool isLayout, const juce::File& package, const juce::String& uniqueId);

    KvBatchItemDS* item = nullptr;
    std::unique_ptr<KvBatchItemDS> ownFont, triedLayout;
    juce::String nameOfLook;               // what the file is called by the layout that the item got last, until the user names it

    // Layouts that were saved since the start, and the texts they were saved from, told by their drafts. Another computer can have brought a
    // newer one meanwhile.
    struct SavedLayout { std::weak_ptr<juce::File> draft; juce::Time written, lastStep; };
    std::map<juce::File, SavedLayout> lastSaved;
    AutoSaveThread autoSave;
};
