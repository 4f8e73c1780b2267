/*
 * Supplies the settings tabs of a text with names, tips, band heights and components, and hands
 * the edited item to the panels. Four tabs are its own; any other number is looked up in a map
 * that getPage() fills on demand, so a page has a title and a component here only once it was
 * requested there. Showing and resetting tabs is passed on through callbacks.
 */
#include <korvane3/products/type/tabs/TextTabs.h>
#include <korvane3/editor/widgets/FillChooser.h>

KvLettrifySettingsTabModel::KvLettrifySettingsTabModel()
{
    fontEditor.targetsShowLibraries = fontEditor.targetsSaveFonts = true;
    LYCustomPatternComp::canEditSources = Grainblends::GetXmlElementFor != nullptr;    // or the edited texture would be lost on saving
    // Named with its class because a constructor runs this class's version even when a derived
    // class overrides it.
    KvLettrifySettingsTabModel::populateAllTabsData();
}

juce::String KvLettrifySettingsTabModel::GetTabName (int tab) const
{
    static constexpr const char* names[numOwnTabs] { "Browse", "Edit Font", "Edit Layout", "Open Layout" };
    const auto page = pages.find (tab);
    return page != pages.end() ? page->second->getTitle() : juce::isPositiveAndBelow (tab, (int) numOwnTabs) ? names[tab] : "";
}

juce::String KvLettrifySettingsTabModel::getTabTip (int tab) const
{
    return tab == browse     ? "Another font for the text"
         : tab == editFont   ? "Layers, colours, strokes and effects"
         : tab == editLayout ? "Size of the picture, and the file that is written"
                             : "";
}

int KvLettrifySettingsTabModel::getTabDefaultBandHeight (int tab) const
{
    // Matched by title and not by number, ignoring case: a page whose title changes has to be
    // changed here too, or it gets the usual band.
    static const juce::StringArray withoutBand { "Customize Texture", "Texture Flip Flop Library", "Assign Textures" };
    return withoutBand.contains (GetTabName (tab), true) ? 0 : KvSettingsTabModel::getTabDefaultBandHeight (tab);
}

juce::Component* KvLettrifySettingsTabModel::GetComponentAtIndex (int tab, int)
{
    juce::Component* const own[numOwnTabs] { &fonts, &fontEditor, &layoutEditor, &layouts };
    const auto page = pages.find (tab);
    return page != pages.end() ? page->second.get() : juce::isPositiveAndBelow (tab, (int) numOwnTabs) ? own[tab] : nullptr;
}

SettingsPage& KvLettrifySettingsTabModel::getPage (VIDEOSETTINGS_MSG request)
{
    auto& page = pages[request];

    // The lookup above has left an empty entry if the page is new. It is made once and kept, so
    // onPageMade runs a single time for each page, before the caller gets it.
    if (page == nullptr)
    {
        page = SettingsPage::make (request);
        juce::NullCheckedInvocation::invoke (onPageMade, *page);
    }

    return *page;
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
    juce::NullCheckedInvocation::invoke (onShown);

    if (tab == browse || tab == openLayout)
        (tab == browse ? fonts : layouts).RefreshComponent();
}

void KvLettrifySettingsTabModel::ResetBatchItemData()
{
    // Comes first, so the listener runs before the two lists are reset.
    juce::NullCheckedInvocation::invoke (onReset);
    fonts.ResetBatchItemData();
    layouts.ResetBatchItemData();
}
