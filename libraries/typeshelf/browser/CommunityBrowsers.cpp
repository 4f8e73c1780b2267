#include <typeshelf/browser/CommunityBrowsers.h>
#include <typeshelf/browser/CommunityGrid.h>
#include <widgetry/grid/RUiBrowserCustomizationDialog.h>
#include <widgetry/skin/SkinSelector.h>

using namespace GeneralUtils;

JUCE_IMPLEMENT_SINGLETON (BrowserController)
JUCE_IMPLEMENT_SINGLETON (GBKBrowserController)
JUCE_IMPLEMENT_SINGLETON (AfterEffectsBrowserController)

BaseController* GeneralUtils::GetCurrentBrowser()
{
    switch (browsing().browserType)
    {
        case keTzFontsBrowser:       return BrowserController::GetInstance();
        case keAEProjectsBrowser:    return AfterEffectsBrowserController::GetInstance();
        case keTGBKBrowser:          return GBKBrowserController::GetInstance();
        default:                     return nullptr;
    }
}

void deleteCommunityBrowsers()
{
    browsing().browserType = keNothing;
    BrowserController::deleteInstance();
    GBKBrowserController::deleteInstance();
    AfterEffectsBrowserController::deleteInstance();
}

//---- Fonts

BrowserController::BrowserController()
    : BaseController ({ .type = keTzFontsBrowser, .cacheFolder = "Fonts", .extension = ".tzfont", .kindWord = "Font",
                        .hasBackCell = true, .hasPosters = true, .hasDependencies = true, .offersSuggestions = true })
{
    for (auto* child : std::initializer_list<Component*> { &showsFilters, &refreshLink, &customizeButton, &filterPanel, grid.get(), &resizer })
        addAndMakeVisible (child);

    showsFilters.setToggleState (true, juce::dontSendNotification);
    showsFilters.onClick = [this] { resized(); };
    refreshLink.onClick = [this] { juce::ModifierKeys::currentModifiers.isShiftDown() ? DeleteAllImages() : GetPresetList(); };
    customizeButton.setImages ({ "batch_arrow_normal.png"_skin, "batch_arrow_over.png"_skin, "batch_arrow_down.png"_skin });
    customizeButton.onClick = [this] { customizeThumbnails(); };

    resizer.onNewPosition = [this] (int distance)
    {
        filtersWidth = juce::jlimit (100, 400, resizer.getX() + distance);
        resized();
    };
}

void BrowserController::customizeThumbnails()
{
    juce::PopupMenu menu;
    menu.addItem (1, "Customize");

    if (menu.showAt (&customizeButton) == 1)
        if (const auto view = RUiBrowserCustomizationDialog::show (grid->getView(), false))
            grid->setView (*view);
}

void BrowserController::resized()
{
    auto area = getLocalBounds();
    auto toolbar = area.removeFromTop (toolbarHeight).reduced (8, 4);
    showsFilters.setBounds (toolbar.removeFromLeft (85));
    refreshLink.setBounds (toolbar.removeFromLeft (60));
    customizeButton.setBounds (toolbar.removeFromRight (20));

    filterPanel.setVisible (showsFilters.getToggleState());
    filterPanel.setBounds (area.removeFromLeft (filterPanel.isVisible() ? filtersWidth : 0));
    resizer.setBounds (area.withWidth (filterPanel.isVisible() ? 5 : 0));
    grid->setBounds (area.withTrimmedLeft (1));
}

void BrowserController::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    BaseController::paint (g);
    g.setColour (skin.getColour (SkinColour::Remixer_ToolbarBg));
    g.fillRect (0, 0, getWidth(), toolbarHeight);
    g.setColour (skin.getColour (SkinColour::VideoPlayerInBorderColour));
    g.drawRect (0, 0, getWidth(), toolbarHeight);
    g.fillRect (grid->getX() - 1, toolbarHeight, 1, getHeight());
}

//---- Blended textures

GBKBrowserController::GBKBrowserController()
    : BaseController ({ .type = keTGBKBrowser, .cacheFolder = "Grainblend", .extension = ".tzGrainblend", .kindWord = "Grainblend", .ratio = eNormal, .cellSize = 120 })
{
    for (auto* name : { "Textures", "Grainblend" })
        tabs.addTab (name, SkinSelector::getSkinInstance().getBrowserBackgroundColour(), -1);

    tabs.setCurrentTabIndex (1);

    tabs.getTabButton (0)->onClick = [this]
    {
        tabs.setCurrentTabIndex (1);
        goBack (0);
    };

    filterPanel.AddExtraFilter ("Back", 1);
    filterPanel.AddExtraFilter ("Items not downloaded", 2);
    filterPanel.AddExtraFilter ("Downloaded Mix", 4);
    addAndMakeVisible (filterPanel);
    addAndMakeVisible (tabs);
    addAndMakeVisible (*grid);
}

void GBKBrowserController::UpdateThumbnailSize (const ThumbnailView& view)    { grid->setView (view); }

void GBKBrowserController::resized()
{
    auto area = getLocalBounds();
    filterPanel.setBounds (area.removeFromLeft (200));
    tabs.setBounds (area.removeFromTop (35));
    grid->setBounds (area);
}

//---- Projects

AfterEffectsBrowserController::AfterEffectsBrowserController()
    : BaseController ({ .type = keAEProjectsBrowser, .cacheFolder = "AEProjects", .extension = ".aep", .kindWord = "Project", .isPlain = true })
{
    addAndMakeVisible (*grid);
}

void AfterEffectsBrowserController::resized()    { grid->setBounds (getLocalBounds()); }
