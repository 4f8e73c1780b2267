// The tabs in which a text is edited, and their panels.
#pragma once

#include <korvane3/editor/LYMvcComponent.h>
#include <korvane3/editor/library/GenericSettingsTabBrowserComp.h>
#include <korvane3/products/type/LettrifyOutputSettings.h>
#include <korvane3/products/type/LettrifyRemixerSettings.h>
#include <korvane3/products/type/tabs/LYBrowseFontComponent.h>
#include <korvane3/products/type/tabs/LYFontLayoutComponent.h>
#include <korvane3/remixer/tabs/KvSettingsTabModel.h>

class KvLettrifySettingsTabModel : public KvSettingsTabModel
{
public:
    enum Tab
    {
        browse, editFont, editLayout, textureLibrary, patternLibrary, gradientLibrary, openLayout, gradientMatteLibrary, powerScale, addEffectToTexture,
        colourFlipFlopLibrary, chooseFont, browseFontsToEdit, browseLibrary, customizeTexture, textureFlipFlopLibrary, assignTextures, typeliftLibrary, numTabs
    };

    KvLettrifySettingsTabModel();

    juce::String GetTabName (int) const override;
    juce::Component* GetComponentAtIndex (int tab, int) override    { return juce::isPositiveAndBelow (tab, (int) numTabs) ? panels[(size_t) tab] : nullptr; }
    int getTabDefaultBandHeight (int) const override                { return 4; }

    void populateAllTabsData() override                             { showMainTabs ({ { browse, editFont, editLayout }, editFont }); }
    void SetCurrentBatchItemSettings (KvBatchItemDS*) override;
    void storeSettings() override;
    void RefereshTabComponent (int tab) override;
    void ResetBatchItemData() override;

    Tab findLibraryTab (const juce::String& title) const;

    std::array<juce::Component*, numTabs> panels {};                // a tab without one isn't opened
    std::function<void()> onReset;

    LettrifyRemixerSettings canvas;
    LettrifyOutputSettings output;
    LYMvcComponent fontEditor;
    LYFontLayoutComponent layoutEditor { canvas, output };
    LYBrowseFontComponent fonts { LYBrowseFontComponent::fonts }, layouts { LYBrowseFontComponent::layouts };
    GenericSettingsTabBrowserComp library;
};
