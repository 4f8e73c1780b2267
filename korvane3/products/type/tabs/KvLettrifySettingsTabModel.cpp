#include <korvane3/products/type/tabs/KvLettrifySettingsTabModel.h>

static constexpr const char* tabNames[KvLettrifySettingsTabModel::numTabs]
{
    "Browse", "Edit Font", "Edit Layout", "Texture Library", "Pattern Library", "Gradient Library", "Open Layout", "Gradient Matte Library", "Power Scale",
    "Add Effect to Texture", "Color FlipFlop Library", "Choose Font", "Browse Library", "Browse Library", "Customize Texture", "Texture Flip Flop Library",
    "Assign Textures", "Typelift Library"
};

KvLettrifySettingsTabModel::KvLettrifySettingsTabModel()
{
    panels[browse] = &fonts;
    panels[editFont] = &fontEditor;
    panels[editLayout] = &layoutEditor;
    panels[openLayout] = &layouts;

    for (const auto tab : { textureLibrary, patternLibrary, gradientLibrary, gradientMatteLibrary, colourFlipFlopLibrary, browseLibrary, textureFlipFlopLibrary, typeliftLibrary })
        panels[tab] = &library;

    fontEditor.targetsShowLibraries = fontEditor.targetsSaveFonts = true;
    KvLettrifySettingsTabModel::populateAllTabsData();
}

juce::String KvLettrifySettingsTabModel::GetTabName (int tab) const    { return juce::isPositiveAndBelow (tab, (int) numTabs) ? tabNames[tab] : ""; }

KvLettrifySettingsTabModel::Tab KvLettrifySettingsTabModel::findLibraryTab (const juce::String& title) const
{
    for (int tab = 0; tab < numTabs; ++tab)
        if (panels[(size_t) tab] == &library && title == tabNames[tab])
            return (Tab) tab;

    return browseLibrary;
}

void KvLettrifySettingsTabModel::SetCurrentBatchItemSettings (KvBatchItemDS* item)
{
    for (auto* panel : std::initializer_list<KvSettingsComponent*> { &fontEditor, &canvas, &output })
        panel->setItemBatchData (item);

    fonts.SetCurrentBatchItemSettings (item);
    layouts.SetCurrentBatchItemSettings (item);
}

void KvLettrifySettingsTabModel::storeSettings()
{
    canvas.updateSettingsFromUI();
    output.updateSettingsFromUI();
}

void KvLettrifySettingsTabModel::RefereshTabComponent (int tab)
{
    if (tab == browse || tab == openLayout)
        (tab == browse ? fonts : layouts).RefreshComponent();
}

void KvLettrifySettingsTabModel::ResetBatchItemData()
{
    juce::NullCheckedInvocation::invoke (onReset);
    fonts.ResetBatchItemData();
    layouts.ResetBatchItemData();
}
