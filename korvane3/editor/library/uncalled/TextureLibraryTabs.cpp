/*
 * Puts two tabs above one shared browser page and refreshes that page for textures or blends
 * whenever the tab changes.
 */
#include <korvane3/editor/library/uncalled/TextureLibraryTabs.h>

LYTextureLibrary::LYTextureLibrary()
{
    for (const auto* name : { "Textures", "Grainblend" })
        tabs.addTab (name, {}, -1);

    tabs.addChangeListener (this);
    addAndMakeVisible (tabs);
    addAndMakeVisible (page);
}

void LYTextureLibrary::RefreshComponent (Effect& fill, SourceInfoGroup& blendsOfText)
{
    // Both are kept as pointers, so they must outlive the visit. They are set before the page is
    // refreshed, which may need them.
    effect = &fill;
    page.blendsOfText = &blendsOfText;
    currentTabChanged();
}

// What was chosen in one tab stays until something else is chosen in the other.
void LYTextureLibrary::currentTabChanged()
{
    // Adding the first tab selects it, and the bar reports this later by a message, which can
    // arrive before any visit has set an effect.
    if (effect != nullptr)
        page.RefreshComponent (*effect,
                               GetCurrentTabIndex() == 1 ? GenericSettingsBrowserAction::blends : GenericSettingsBrowserAction::textures);
}

void LYTextureLibrary::resized()
{
    auto area = getLocalBounds();
    tabs.setBounds (area.removeFromTop (35));
    page.setBounds (area);
}
